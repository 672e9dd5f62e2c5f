#include "Numerix/Matrix.h"

#include <Eigen/Dense>
#include <algorithm>
#include <cassert>
#include <functional>

namespace MAT {
namespace {
using RowMajorT = Eigen::Matrix<double, Eigen::Dynamic, Eigen::Dynamic, Eigen::RowMajor>;

Eigen::Map<const RowMajorT> View(const std::vector<double>& values, unsigned rows, unsigned cols)
{
    return {values.data(), static_cast<Eigen::Index>(rows), static_cast<Eigen::Index>(cols)};
}

// False, after the assertion, for sizes that do not match.
bool Match([[maybe_unused]] unsigned a, [[maybe_unused]] unsigned b)
{
    assert(a == b && "matrix sizes");
    return a == b;
}
} // namespace

MatrixC::MatrixC(unsigned rows, unsigned cols)
    : m_unRows(rows), m_unCols(cols), m_adValues(std::size_t{rows} * cols, 0.0)
{}

MatrixC::MatrixC(unsigned rows, unsigned cols, const double* rowMajor)
    : m_unRows(rows), m_unCols(cols), m_adValues(rowMajor, rowMajor + std::size_t{rows} * cols)
{}

double& MatrixC::operator()(unsigned row, unsigned col)
{
    assert(row < m_unRows && col < m_unCols);
    return m_adValues[std::size_t{row} * m_unCols + col];
}

double MatrixC::operator()(unsigned row, unsigned col) const
{
    assert(row < m_unRows && col < m_unCols);
    return m_adValues[std::size_t{row} * m_unCols + col];
}

MatrixC MatrixC::Transpose() const
{
    MatrixC result(m_unCols, m_unRows);
    for (unsigned row = 0; row < m_unRows; ++row)
        for (unsigned col = 0; col < m_unCols; ++col)
            result(col, row) = (*this)(row, col);
    return result;
}

MatrixC operator*(const MatrixC& a, const MatrixC& b)
{
    if (!Match(a.m_unCols, b.m_unRows))
        return {};
    const RowMajorT product = View(a.m_adValues, a.m_unRows, a.m_unCols) * View(b.m_adValues, b.m_unRows, b.m_unCols);
    return {a.m_unRows, b.m_unCols, product.data()};
}

MatrixC operator+(const MatrixC& a, const MatrixC& b)
{
    if (!Match(a.m_unRows, b.m_unRows) || !Match(a.m_unCols, b.m_unCols))
        return {};
    MatrixC result = a;
    std::ranges::transform(a.m_adValues, b.m_adValues, result.m_adValues.begin(), std::plus());
    return result;
}

MatrixC operator-(const MatrixC& a, const MatrixC& b)
{
    return a + b * -1;
}

MatrixC operator*(const MatrixC& a, double factor)
{
    MatrixC result = a;
    for (double& value : result.m_adValues)
        value *= factor;
    return result;
}

bool MatrixC::CalcEigenvalueSym(std::vector<double>& values, MatrixC& vectors) const
{
    if (m_unRows != m_unCols || m_unRows == 0 || !View(m_adValues, m_unRows, m_unCols).allFinite())
        return false;
    const Eigen::SelfAdjointEigenSolver<RowMajorT> solver(View(m_adValues, m_unRows, m_unCols));
    if (solver.info() != Eigen::Success)
        return false;
    const RowMajorT columns = solver.eigenvectors();
    values.assign(solver.eigenvalues().begin(), solver.eigenvalues().end());
    vectors = MatrixC(m_unRows, m_unCols, columns.data());
    return true;
}

std::optional<MatrixC> SolveLeastSquares(const MatrixC& a, const MatrixC& b)
{
    if (!Match(a.m_unRows, b.m_unRows) || a.m_unRows <= a.m_unCols || a.m_unCols == 0)
        return std::nullopt;
    const Eigen::ColPivHouseholderQR<Eigen::MatrixXd> factors(View(a.m_adValues, a.m_unRows, a.m_unCols));
    if (!factors.isInjective())
        return std::nullopt;
    const RowMajorT x = factors.solve(Eigen::MatrixXd(View(b.m_adValues, b.m_unRows, b.m_unCols)));
    return MatrixC(a.m_unCols, b.m_unCols, x.data());
}
} // namespace MAT
