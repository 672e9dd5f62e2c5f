#pragma once

#include <vector>

namespace MAT {
class MatrixC;
}

namespace MAT {
// Value; Eigen works behind it, in the source file only
class MatrixC {
public:
    // Zeros
    MatrixC(unsigned rows = 0, unsigned cols = 0);

    MatrixC(unsigned rows, unsigned cols, const double* rowMajor);

    // From 0
    double& operator()(unsigned row, unsigned col);
    double operator()(unsigned row, unsigned col) const;

    unsigned GetRows() const;
    unsigned GetCols() const;
    MatrixC Transpose() const;
    friend MatrixC operator*(const MatrixC&, const MatrixC&);
    friend MatrixC operator+(const MatrixC&, const MatrixC&);
    friend MatrixC operator-(const MatrixC&, const MatrixC&);
    friend MatrixC operator*(const MatrixC&, double);

    // Ascending; columns are unit vectors
    bool CalcEigenvalueSym(std::vector<double>& values, MatrixC& vectors) const;
};
} // namespace MAT
