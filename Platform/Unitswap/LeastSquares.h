#pragma once

#include <Eigen/Dense>
#include <functional>

namespace CVT {

// Adjusts the free ones of some parameters until the squares of the residuals are smallest.
class LeastSquaresC {
public:
    // Fills the residuals (computed − wanted, metres) and their derivatives by all parameters.
    using ModelT = std::function<void(const Eigen::VectorXd& parameters, Eigen::VectorXd& residuals,
                                      Eigen::MatrixXd& derivatives)>;

    // flags: bit i keeps parameter i. Throws ErrorC: 51 for fewer equations than unknowns or a geometry that does not
    // determine them, 50 when no solution is found.
    LeastSquaresC(const ModelT& model, const Eigen::VectorXd& start, unsigned long flags, Eigen::Index equations);

    const Eigen::VectorXd& GetParameters() const { return m_oParameters; }
    // Standard deviations; 0 for fixed parameters and without redundancy.
    void WriteAccuracies(double* accuracies) const;
    double GetSigma() const { return m_dSigma; }

private:
    Eigen::VectorXd m_oParameters;
    Eigen::VectorXd m_oDeviations;
    double m_dSigma = 0;
};
} // namespace CVT
