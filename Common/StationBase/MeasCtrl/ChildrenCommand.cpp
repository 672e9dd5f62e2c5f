#include "Appframe/Measuring/ChildrenCommand.h"

#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/Message.h"
#include "Baselink/ReturnCode.h"
#include "Common/StationBase/MeasCtrl/GridScale.h"
#include "Common/StationBase/MeasCtrl/MeasJobInfo.h"
#include "Common/StationBase/MeasCtrl/SensorState.h"
#include "Common/StationBase/MeasCtrl/SetupInForce.h"
#include "Common/StationBase/SetupAppl/SetupApp.h"
#include "Common/StationBase/Status/SensorSupervisor.h"
#include "Jobstore/DbMeasurement.h"
#include "NimboCore/Sensor/Config.h"
#include "NimboCore/Sensor/Sensor.h"
#include "NimboCore/Sensor/SensorLoader.h"
#include "NimboCore/System/NimboStatusController.h"
#include "NimboCore/System/NimboSystemAccessor.h"
#include "Numerix/Inverse.h"
#include "Obsrecords/Position.h"
#include "Registry/Commands.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Screenkit/MessageDialog.h"
#include "Sensorik/Common/SensorI.h"
#include "Toolbox/Log.h"

namespace WBL {
namespace {
// False: the user wants to type the scale
bool AskForScale()
{
    GUI::MessageDialogC dialog;
    ABL::MsgDefC(MSG::ScaleNotComputable, 0).ApplyTo(dialog);
    dialog.SetFunctionKey(GUI::FunctionKeyI::F4, {TXT::OK});
    dialog.SetFunctionKey(GUI::FunctionKeyI::F6, {TXT::PPM});
    dialog.Execute();
    return dialog.GetResultAsFK() != GUI::FunctionKeyI::F6;
}

// Answers and does for others what the total station knows.
class ChildrenCommandC : public ABL::ChildrenCommandC {
public:
    long Execute() override { return 0; }

    // Of the query job, which gets a record of this instrument when it has none
    ODM::DbInstrumentInfoRefC GetInstrumentInfoRef() override
    {
        auto* const job = GetInstrumentInfoQueryJob();
        if (!job)
            return MeasJobInfoC::Instance()->GetInstrumentInfo();
        constexpr long TOTAL_STATION = 1;
        WPI::InstrumentInfoC instrument;
        WPI::Sensor()->GetInstrumentInfo(instrument);
        ODM::DbInstrumentInfoRefC found;
        ABL::TransactionManagerC::RunWrite([&] {
            for (const auto& info : ODM::DbInstrumentInfoExtentC(job).SetupIterator()) {
                if (info->GetInstrumentInfoData().IsEqual(instrument)) {
                    found = info;
                    return true;
                }
            }
            found = ODM::DbInstrumentInfoC::CreateInstrumentInfo(job);
            found->SetInstrumentInfoData(instrument);
            found->SetInstrumentGroup(TOTAL_STATION);
            return true;
        });
        return found;
    }

    ODM::DbWMXInstrumentSetupRefC GetWMXInstrumentSetupRef() override
    {
        return MeasJobInfoC::Instance()->GetInstrumentSetup();
    }

    SDI::WMXSetupDataC GetSystemRamSetupData() override { return GetSetupInForce(); }

    // The status of the setup in force stays.
    void SetSystemRamSetupData(const SDI::WMXSetupDataC& data) override
    {
        auto setup = GetSetupInForce();
        const auto status = setup.GetSetupStatus();
        static_cast<SDI::WMXSetupDataC&>(setup) = data;
        setup.ModifySetupStatus(status, ~status);
        UTL_VERIFY(ActivateRemoteWmxIntrumentSetup(&setup));
    }

    SDI::PositionC GetWMXStationPosition() override { return GetSetupInForce().GetStationPosition(); }

    bool HasOpenSetupSession(ODM::DbDatabaseC* job) override { return HasOpenDynamicSetupSession(job); }

    bool ComputeWMXAutoGeometricPPM() override
    {
        WPI::CorrectionC correction;
        if (!correction.Get() || correction.GetGeometricCalcMode() == WPI::CorrectionC::GCM_Manual)
            return true;
        const auto setup = GetSetupInForce();
        const auto& station = setup.GetStationPosition();
        return HasScaleOfPlace(setup, station) ? ComputeWMXAutoGeometricPPM(station) : AskForScale();
    }

    bool ComputeWMXAutoGeometricPPM(const SDI::PositionC& station) override
    {
        WPI::CorrectionC correction;
        if (!correction.Get() || correction.GetGeometricCalcMode() == WPI::CorrectionC::GCM_Manual)
            return true;
        double projection = 0, height = 0, total = 0;
        if (MAT::CalcGeometricPPM(station, projection, height, total) != MAT::RC_OK && !AskForScale())
            return false;
        UseComputedScale(total);
        return true;
    }

    bool CheckCompensator(bool showMessage) override
    {
        if (showMessage)
            return WBL::CheckCompensator();
        const auto status = GetCompensatorStatus();
        return status != CS_OutOfRange && status != CS_Tilt;
    }

    unsigned short GetWmxAutState() override { return SensorSupervisorC::Instance()->GetAutState(); }

    bool IsSensorConnected() override
    {
        const auto* const status = NMN::NimboSystemAccessorC::getNimboStatusController();
        return status && status->isSensorConnected();
    }
};

// RC_MISSING without a remote instrument
class WmxRemoteInstrumentBatteryStatusCmdC : public ABL::RemoteInstrumentBatteryStatusCmdC {
public:
    long Execute() override
    {
        m_ucState = m_ucLevel2 = m_ucLevel0 = 0;
        m_usValue2 = m_usValue0 = 0;
        auto* const remote = SEN::getRemoteInstrument();
        if (!remote)
            return CPI::RC_MISSING;
        auto state = RemoteT::PS_UNKNOWN;
        std::array<RemoteT::BatteryT, 3> batteries;
        if (const auto code = remote->getBatteryStatus(state, batteries); code != CPI::RC_OK)
            return code;
        if (state != RemoteT::PS_EXTERNAL && state != RemoteT::PS_INTERNAL && state != RemoteT::PS_UNKNOWN)
            return CPI::RC_UNKNOWN_STATE;
        m_ucState = state == RemoteT::PS_EXTERNAL ? 2 : state == RemoteT::PS_INTERNAL ? 1 : 0;
        for (const auto& [number, level, value] : batteries) {
            if (number == 0)
                std::tie(m_ucLevel0, m_usValue0) = std::tie(level, value);
            else if (number == 2)
                std::tie(m_ucLevel2, m_usValue2) = std::tie(level, value);
        }
        return CPI::RC_OK;
    }

private:
    using RemoteT = SEN::RmiI;
};

const ABL::CommandFactoryC<ChildrenCommandC, CMD::ChildrenCommand, ABL::CT_Plain, ABL::NO_TOKEN, ABL::NO_TOKEN, 0>
    s_oChildren;
const ABL::CommandFactoryC<WmxRemoteInstrumentBatteryStatusCmdC, CMD::RemoteInstrumentBattery, ABL::CT_Plain,
                           ABL::NO_TOKEN, ABL::NO_TOKEN, 0>
    s_oBattery;
} // namespace
} // namespace WBL
