#include "Unitswap/LeastSquares.h"

#include "Unitswap/Error.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace CVT {
namespace {
constexpr int MAX_STEPS = 30;
constexpr double CONVERGED = 1e-7; // metres; well above the rounding of national grid coordinates
// Below this part of its column a parameter is not determined. Rotations about a far origin come near it.
constexpr double SINGULAR = 1e-12;
} // namespace

LeastSquaresC::LeastSquaresC(const ModelT& model, const Eigen::VectorXd& start, unsigned long flags,
                             Eigen::Index equations)
    : m_oParameters(start), m_oDeviations(Eigen::VectorXd::Zero(start.size()))
{
    std::vector<Eigen::Index> free;
    for (Eigen::Index i = 0; i < start.size(); ++i)
        if (!(flags >> i & 1))
            free.push_back(i);
    const auto unknowns = static_cast<Eigen::Index>(free.size());
    if (equations < unknowns)
        throw ErrorC(ErrorC::EK_TOO_FEW_PAIRS);
    if (equations == 0)
        return;

    Eigen::VectorXd residuals(equations);
    Eigen::MatrixXd derivatives(equations, start.size());
    Eigen::MatrixXd design(equations, unknowns);
    Eigen::MatrixXd inverse(unknowns, unknowns);
    for (int step = 0; unknowns > 0; ++step) {
        model(m_oParameters, residuals, derivatives);
        for (Eigen::Index i = 0; i < unknowns; ++i)
            design.col(i) = derivatives.col(free[static_cast<std::size_t>(i)]);
        const Eigen::VectorXd lengths = design.colwise().norm().transpose();
        if (!design.allFinite() || !residuals.allFinite() || step == MAX_STEPS)
            throw ErrorC(ErrorC::EK_DETERMINATION);
        if (!(lengths.minCoeff() > 0))
            throw ErrorC(ErrorC::EK_TOO_FEW_PAIRS);
        Eigen::ColPivHouseholderQR<Eigen::MatrixXd> qr;
        qr.setThreshold(SINGULAR);
        qr.compute(design * lengths.cwiseInverse().asDiagonal());
        if (qr.rank() < unknowns)
            throw ErrorC(ErrorC::EK_TOO_FEW_PAIRS);
        const Eigen::VectorXd change = qr.solve(-residuals).cwiseQuotient(lengths);
        for (Eigen::Index i = 0; i < unknowns; ++i)
            m_oParameters(free[static_cast<std::size_t>(i)]) += change(i);
        if ((design * change).cwiseAbs().maxCoeff() < CONVERGED) {
            // (AᵀA)⁻¹ = S·P·R⁻¹·R⁻ᵀ·Pᵀ·S without squaring the condition
            const Eigen::MatrixXd triangle = qr.matrixR().topRows(unknowns).triangularView<Eigen::Upper>();
            const Eigen::MatrixXd root = lengths.cwiseInverse().asDiagonal() *
                                         (qr.colsPermutation() * triangle.triangularView<Eigen::Upper>().solve(
                                                                     Eigen::MatrixXd::Identity(unknowns, unknowns)));
            inverse = root * root.transpose();
            break;
        }
    }

    model(m_oParameters, residuals, derivatives);
    if (equations == unknowns)
        return;
    m_dSigma = std::sqrt(residuals.squaredNorm() / static_cast<double>(equations - unknowns));
    for (Eigen::Index i = 0; i < unknowns; ++i)
        m_oDeviations(free[static_cast<std::size_t>(i)]) = m_dSigma * std::sqrt(inverse(i, i));
}

void LeastSquaresC::WriteAccuracies(double* accuracies) const
{
    std::ranges::copy(m_oDeviations, accuracies);
}
} // namespace CVT
