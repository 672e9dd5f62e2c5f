#pragma once

#include <optional>
#include <vector>

namespace MAT {

// A small matrix of doubles. Sizes that do not match are a programming error: an assertion in debug builds, an empty
// result otherwise.
class MatrixC {
public:
    MatrixC(unsigned rows = 0, unsigned cols = 0); // zeros
    MatrixC(unsigned rows, unsigned cols, const double* rowMajor);

    // Counted from 0.
    double& operator()(unsigned row, unsigned col);
    double operator()(unsigned row, unsigned col) const;
    unsigned GetRows() const { return m_unRows; }
    unsigned GetCols() const { return m_unCols; }
    MatrixC Transpose() const;

    friend MatrixC operator*(const MatrixC&, const MatrixC&);
    friend MatrixC operator+(const MatrixC&, const MatrixC&);
    friend MatrixC operator-(const MatrixC&, const MatrixC&);
    friend MatrixC operator*(const MatrixC&, double);

    friend std::optional<MatrixC> SolveLeastSquares(const MatrixC&, const MatrixC&);

    // Eigenvalues of a symmetric matrix, ascending; the columns of vectors are unit vectors.
    bool CalcEigenvalueSym(std::vector<double>& values, MatrixC& vectors) const;

private:
    unsigned m_unRows;
    unsigned m_unCols;
    std::vector<double> m_adValues; // row by row
};

// The x for which the squares of a·x − b have the least sum, for each column of b. None unless a has more rows than
// columns, and these are independent.
std::optional<MatrixC> SolveLeastSquares(const MatrixC& a, const MatrixC& b);
} // namespace MAT
