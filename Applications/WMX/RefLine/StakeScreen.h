#pragma once

#include "Applications/WMX/RefLine/Records.h"
#include "Applications/WMX/Stakeout/StakeoutController.h"

// What the stake-outs of lines, arcs, grids and polylines have in common
namespace REF {
// How the reference runs beside the stake point
struct CourseT {
    // Of the stake point
    double offset = 0;

    double bearing = 0;
    ValueC radius{};
};

// Along the reference the lines tell the differences in distance along and in offset. The graphic has the direction of
// the reference at the stake point upwards.
class StakeModelC : public STO::StakeoutModelC {
public:
    using StakeoutModelC::StakeoutModelC;

    const std::optional<CourseT>& GetCourse() const { return m_oCourse; }
    STO::GuidanceT GetGuidance() const override;

protected:
    ValueC GetReferenceBearing() const override { return m_oCourse ? m_oCourse->bearing : ValueC(); }

    std::optional<CourseT> m_oCourse;

    // Stake point minus measured point
    ValueC m_oDeltaAlong, m_oDeltaOffset;
};

// With the reference in its graphic
class StakePageC : public STO::StakePageDialogC {
public:
    explicit StakePageC(StakeModelC& model) : StakePageDialogC(model), m_oModel(model) {}
    void RefreshResults() override;

protected:
    void AddPointLines() override;
    void RefreshBullsEye(WBL::BullsEyeDrawCtrlC&, const STO::GuidanceT&) override;

private:
    const StakeModelC& m_oModel;
};

// With the application's settings and log file, and a map on which a tap turns the telescope
class StakeScreenC : public STO::StakeoutControllerC {
protected:
    StakeScreenC(StakeModelC&, WBL::ApplicationRunC, SDI::PositionC::CoordinateSourceEnumT);

    ConfigModelC& GetConfig() const { return static_cast<ConfigModelC&>(GetStakeoutModel().GetConfigModel()); }

    void OnInitController() override;
    void OnControllerClosed(long code) override;
    std::unique_ptr<GUI::ControllerC> CreateConfigController() override;
    void OnConfigChanged(unsigned short event, unsigned long record) override;
    void SetMeasData(unsigned short handle) override;
    void OnPointStored() override { m_oLog.Add(GetConfig(), GetRun().GetRecord()); }
    void OnEventArrived(unsigned short event, unsigned long datum) override;

private:
    RunLogC m_oLog;
};
} // namespace REF
