#include "Common/Veltrak/Wizard/SelectElementModel.h"

#include "Common/RCL/Functions.h"
#include "Common/Veltrak/Shell/ActiveModels.h"
#include "Common/Veltrak/Shell/Configuration.h"
#include "Common/Veltrak/Shell/Ground.h"
#include "Common/Veltrak/Shell/Texts.h"
#include "Common/Veltrak/Wizard/ObjectWizardModel.h"
#include "Screenkit/HourGlas.h"

namespace VK {
using RCL::RCL_Abs;

namespace {
ObjectKindT GetKind()
{
    return GetObjectKind(Configs().GetActiveSetoutType());
}
} // namespace

RCL::ChainageC SelectElementModelC::GetPlotChainage() const
{
    return GetTask().m_oPlotChainage;
}

void SelectElementModelC::SetPlotChainage(const RCL::ChainageC& chainage)
{
    GetTask().m_oPlotChainage = chainage;
}

unsigned long SelectElementModelC::GetLineId(LineT role) const
{
    return GetTask().GetData().lineIds[static_cast<int>(role)];
}

void SelectElementModelC::SetLineId(LineT role, unsigned long id)
{
    GetTask().GetData().lineIds[static_cast<int>(role)] = id;
}

std::size_t SelectElementModelC::GetRowsBefore() const
{
    return !m_bSecondLine && GetKind() == ObjectKindT::Crown;
}

std::size_t SelectElementModelC::GetRowsAfter() const
{
    return !m_bSecondLine &&
           (GetKind() == ObjectKindT::Crown || GetKind() == ObjectKindT::Slope || GetKind() == ObjectKindT::XSlope);
}

LineT SelectElementModelC::GetCurrentRole() const
{
    return m_bSecondLine ? LineT::Second : GetRowsAfter() > GetRowsBefore() ? LineT::Left : LineT::Middle;
}

std::optional<std::size_t> SelectElementModelC::FindItemByUniqueId(unsigned long id) const
{
    const auto found = std::ranges::find(m_aoItems, id, &ListItemC::uniqueId);
    return found == m_aoItems.end() ? std::nullopt : std::optional<std::size_t>(found - m_aoItems.begin());
}

std::optional<std::size_t> SelectElementModelC::GetCurrentRow() const
{
    return FindItemByUniqueId(GetLineId(GetCurrentRole()));
}

bool SelectElementModelC::CanSelectRow(std::size_t row) const
{
    return row >= GetRowsBefore() && row + GetRowsAfter() < m_aoItems.size();
}

// A slope that the task has already keeps the user's hinge.
void SelectElementModelC::ProposeHinge(unsigned long leftId, unsigned long rightId) const
{
    const auto leftRow = FindItemByUniqueId(leftId), rightRow = FindItemByUniqueId(rightId);
    if (m_bSecondLine || GetKind() != ObjectKindT::Slope || !leftRow || !rightRow ||
        (leftId == GetTask().GetSelectedLineId(LineT::Left) && rightId == GetTask().GetSelectedLineId(LineT::Right)))
        return;
    const RCL::DoubleC left = m_aoItems[*leftRow].offset,
                       fartherRight = RCL_Abs(m_aoItems[*rightRow].offset) - RCL_Abs(left);
    if (const RCL::DoubleC outwards = fartherRight != 0 ? fartherRight : left; outwards != 0)
        GetTask().GetData().define.refHingeLine = outwards > 0 ? RefHingeLineT::Left : RefHingeLineT::Right;
}

bool SelectElementModelC::SelectRow(std::optional<std::size_t> row)
{
    const bool isChosen = row && CanSelectRow(*row);
    const auto getId = [&](bool isNeeded, std::size_t step) {
        return isChosen && isNeeded ? m_aoItems[*row + step].uniqueId : 0;
    };
    const LineT role = GetCurrentRole();
    if (role != LineT::Second) {
        const unsigned long left = role == LineT::Left ? getId(true, 0) : getId(GetRowsBefore() > 0, -1),
                            right = getId(GetRowsAfter() > 0, 1);
        ProposeHinge(left, right);
        SetLineId(LineT::Left, left);
        SetLineId(LineT::Middle, 0);
        SetLineId(LineT::Right, right);
    }
    SetLineId(role, getId(true, 0));
    return isChosen;
}

void SelectElementModelC::BuildItemList()
{
    m_aoItems.clear();
    const auto layer = GetTask().GetSelectedLayer();
    if (!layer)
        return;
    const bool needsSurface = GetRowsAfter() > 0;
    const bool isOneLine =
        GetKind() == ObjectKindT::ManualSlope || (GetKind() == ObjectKindT::Stringline && GetPlotChainage().IsValid());
    if (m_bSecondLine)
        m_aoItems.push_back({0, Text(TXT::NoneChosen), {}, {}});
    if (m_bSecondLine || (!needsSurface && !isOneLine)) {
        for (const auto& line : layer->GetStringlines())
            m_aoItems.push_back({line->GetUniqueId(), line->GetStringlineName(), {}, {}});
        return;
    }
    const double corridor = GetHzWorkingCorridor();
    for (const auto& node : GetTask().m_poSection->GetNodes()) {
        if (!HasStringlineCutFailed(node, needsSurface) && IsInCorridor(node->GetOffset(), corridor) &&
            (!needsSurface || node->IsInLayerSurface()))
            m_aoItems.push_back({node->GetUniqueId(), node->GetName(), node->GetOffset(), node->GetHeight()});
    }
}

bool SelectElementModelC::SelectDefaultLines()
{
    const auto layer = GetTask().GetSelectedLayer();
    for (const auto row : {GetCurrentRow(), FindItemByUniqueId(layer && !m_bSecondLine ? layer->GetCentrelineId() : 0)})
    {
        if (row && CanSelectRow(*row))
            return SelectRow(row);
    }
    std::optional<std::size_t> nearest;
    for (std::size_t row = 0; row < m_aoItems.size(); ++row) {
        const RCL::DoubleC away = RCL_Abs(m_aoItems[row].offset);
        if (CanSelectRow(row) && away.IsValid() && (!nearest || away < RCL_Abs(m_aoItems[*nearest].offset)))
            nearest = row;
    }
    return SelectRow(nearest);
}

void SelectElementModelC::UpdateCrossSection(bool invalidate)
{
    const GUI::HourGlasC busy;
    if (const auto layer = GetTask().GetSelectedLayer()) {
        if (invalidate)
            layer->InvalidatePolyline3DInfo();
        layer->CutAtChainage(GetPlotChainage(), *GetTask().m_poSection);
    }
    BuildItemList();
    SelectDefaultLines();
}

std::optional<std::pair<unsigned long, unsigned long>>
SelectElementModelC::FindOuterSurfaceLines(const RCL::DoubleC& offset) const
{
    std::vector<unsigned long> surface;
    for (const ListItemC& item : m_aoItems) {
        if (item.height.IsValid() && GetTask().GetSelectedLayer()->GetStringlineById(item.uniqueId)->IsInLayerSurface())
            surface.push_back(item.uniqueId);
    }
    if (surface.size() < 2)
        return std::nullopt;
    const std::size_t first = offset < 0 ? 0 : surface.size() - 2;
    return std::pair(surface[first], surface[first + 1]);
}
} // namespace VK
