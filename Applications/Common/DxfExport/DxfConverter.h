#pragma once

#include "Applications/Common/DxfExport/DxfWriter.h"
#include "Common/Converters/BaseConverter.h"

namespace EXP {
struct DxfSettingsT : BaseSettingsT, DxfStyleT {};

// A job as a drawing
class DxfConverterC : public BaseConverterC {
public:
    // Unit: that of the drawing, in metres
    DxfConverterC(ODM::DbDatabaseC& job, const DxfSettingsT& settings, double unit, RunC& run)
        : BaseConverterC(job, settings, run), m_oSettings(settings), m_dUnit(unit)
    {}

private:
    void BeginDocument(std::ostream&) override;
    bool WritePoint(const ODM::DbTechnicalPointRefC&) override;
    void WriteFeature(const FeatureT& feature) override { m_oWriter->WriteFeature(feature); }
    void EndDocument() override { m_oWriter->EndDocument(); }

    const DxfSettingsT& m_oSettings;
    const double m_dUnit;
    std::optional<DxfWriterC> m_oWriter;
};
} // namespace EXP
