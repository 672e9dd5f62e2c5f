#include "Applications/Common/DxfExport/DxfConverter.h"

#include "Jobstore/DbPoint.h"

namespace EXP {
void DxfConverterC::BeginDocument(std::ostream& out)
{
    m_oWriter.emplace(out, m_oSettings, m_oSettings.m_bHeights, m_dUnit).BeginDocument(ReadExtent());
}

bool DxfConverterC::WritePoint(const ODM::DbTechnicalPointRefC& point)
{
    const auto place = GetReader().GetPlace(point->GetPosition());
    if (!place)
        return false;
    const bool needsCodes =
        m_oSettings.m_eLayers != DxfStyleT::LayersT::One || m_oSettings.m_ulLabelMask & 1 << DxfStyleT::LK_Code;
    const auto owner = point->GetAbstractPoint();
    m_oWriter->WritePoint({ReadPointId(point), *place, point->GetPosition().GetCoordinateClass(),
                           ReadCodes(needsCodes && !owner.IsNull() ? owner->GetCodeInstanceSet() : nullptr)});
    return true;
}
} // namespace EXP
