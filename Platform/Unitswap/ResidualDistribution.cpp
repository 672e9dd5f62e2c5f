#include "Unitswap/ConversionPlan.h"

#include <Eigen/Dense>
#include <cmath>

namespace CVT {
namespace {
enum DistributionKindT { RD_NONE = 0, RD_DISTANCE = 1, RD_DISTANCE_2 = 2, RD_DISTANCE_1_5 = 3, RD_MULTIQUADRATIC = 4 };

// A point at this distance takes the whole residual of the control point.
constexpr double AT_POINT = 1e-9;

double GetExponent(int kind)
{
    return kind == RD_DISTANCE_2 ? 2 : kind == RD_DISTANCE_1_5 ? 1.5 : 1;
}

std::vector<ResidualDistributionC::ControlT> GetControls(const TransformationC& transformation,
                                                         const TransformerC& transformer)
{
    std::vector<ResidualDistributionC::ControlT> controls;
    for (unsigned i = 0; i < transformation.GetNumberControlPointPairs(); ++i) {
        const ControlPointPairC& pair = transformation.GetControlPointPair(i);
        if (pair.GetSourcePoint().GetCoordinateReferenceSystem().GetSystemKind() == SDI::CrsC::SK_Vertical)
            continue; // without a place its residual cannot be spread
        const SDI::CoordinatePointC& from = pair.GetSourcePoint().GetCoordinatePoint();
        const SDI::CoordinatePointC& to = pair.GetDestinationPoint().GetCoordinatePoint();
        double x = 0, y = 0, z = 0;
        transformer.ApplyForward(from.GetOrd1(), from.GetOrd2(), from.GetOrd3(), x, y, z);
        controls.push_back(
            {from.GetOrd1(), from.GetOrd2(), {x - to.GetOrd1(), y - to.GetOrd2(), z - to.GetOrd3()}, pair.GetStatus()});
    }
    return controls;
}
} // namespace

ResidualDistributionC::ResidualDistributionC(const TransformationC& transformation, const TransformerC& transformer,
                                             int kind)
    : ResidualDistributionC(GetControls(transformation, transformer), kind)
{}

ResidualDistributionC::ResidualDistributionC(const std::vector<ControlT>& controls, int kind)
    : m_iKind(kind >= RD_DISTANCE && kind <= RD_MULTIQUADRATIC ? kind : RD_NONE)
{
    for (const auto& [x, y, residual, status] : controls) {
        if (status & ControlPointPairC::PS_Position)
            m_oPlan.nodes.push_back({x, y, {residual.GetOrd1(), residual.GetOrd2()}});
        if (status & ControlPointPairC::PS_Height)
            m_oHeight.nodes.push_back({x, y, {residual.GetOrd3(), 0}});
    }
    if (m_iKind == RD_MULTIQUADRATIC) {
        SolveMultiquadratic(m_oPlan);
        SolveMultiquadratic(m_oHeight);
    }
}

// Cones over the points plus a constant, through all residuals; the coefficients sum up to 0.
void ResidualDistributionC::SolveMultiquadratic(LayerT& layer) const
{
    const auto count = static_cast<Eigen::Index>(layer.nodes.size());
    if (count == 0)
        return;
    Eigen::MatrixXd system = Eigen::MatrixXd::Ones(count + 1, count + 1);
    Eigen::MatrixXd residuals = Eigen::MatrixXd::Zero(count + 1, 2);
    system(count, count) = 0;
    for (Eigen::Index row = 0; row < count; ++row) {
        const NodeT& a = layer.nodes[static_cast<std::size_t>(row)];
        residuals.row(row) << a.residual[0], a.residual[1];
        for (Eigen::Index col = 0; col < count; ++col) {
            const NodeT& b = layer.nodes[static_cast<std::size_t>(col)];
            system(row, col) = std::hypot(a.x - b.x, a.y - b.y);
        }
    }
    // Points that stand twice make it singular: they share their residual then.
    const Eigen::MatrixXd solution = system.completeOrthogonalDecomposition().solve(residuals);
    for (Eigen::Index row = 0; row < count; ++row)
        layer.nodes[static_cast<std::size_t>(row)].residual = {solution(row, 0), solution(row, 1)};
    layer.constant = {solution(count, 0), solution(count, 1)};
}

std::array<double, 2> ResidualDistributionC::GetResidual(const LayerT& layer, double x, double y) const
{
    std::array<double, 2> sum = layer.constant;
    if (m_iKind == RD_MULTIQUADRATIC) {
        for (const NodeT& node : layer.nodes) {
            const double distance = std::hypot(x - node.x, y - node.y);
            sum[0] += distance * node.residual[0];
            sum[1] += distance * node.residual[1];
        }
        return sum;
    }
    double weights = 0;
    for (const NodeT& node : layer.nodes) {
        const double distance = std::hypot(x - node.x, y - node.y);
        if (distance < AT_POINT)
            return node.residual;
        const double weight = std::pow(distance, -GetExponent(m_iKind));
        sum[0] += weight * node.residual[0];
        sum[1] += weight * node.residual[1];
        weights += weight;
    }
    return weights > 0 ? std::array{sum[0] / weights, sum[1] / weights} : sum;
}

void ResidualDistributionC::Correct(double sourceX, double sourceY, double& x, double& y, double& z) const
{
    if (m_iKind == RD_NONE)
        return;
    const std::array<double, 2> plan = GetResidual(m_oPlan, sourceX, sourceY);
    x -= plan[0];
    y -= plan[1];
    z -= GetResidual(m_oHeight, sourceX, sourceY)[0];
}

void ResidualDistributionC::Restore(double& x, double& y, double& z) const
{
    constexpr int STEPS = 5; // each gains the ratio of the residuals to the distances between the points
    if (m_iKind == RD_NONE)
        return;
    const double correctedX = x, correctedY = y;
    for (int step = 0; step < STEPS; ++step) {
        const std::array<double, 2> plan = GetResidual(m_oPlan, x, y);
        x = correctedX + plan[0];
        y = correctedY + plan[1];
    }
    z += GetResidual(m_oHeight, x, y)[0];
}
} // namespace CVT
