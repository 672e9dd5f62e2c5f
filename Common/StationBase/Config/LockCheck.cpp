#include "Common/StationBase/Config/LockCheck.h"

#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/ExecuteTester.h"
#include "Baselink/Files/Archive.h"
#include "Registry/Commands.h"
#include "Registry/Controllers.h"
#include "Registry/Texts.h"
#include "Screenkit/Lines.h"

namespace WBL {
namespace {
constexpr unsigned long TARGET_CHECK = 174;
constexpr unsigned long VERSION = 1;
} // namespace

bool LockCheckModelC::GetTargetCheck() const
{
    return m_bTargetCheck;
}

void LockCheckModelC::SetTargetCheck(bool on)
{
    m_bTargetCheck = on;
    Modified();
}

double LockCheckModelC::GetPositionTolerance() const
{
    return m_dPositionTolerance;
}

void LockCheckModelC::SetPositionTolerance(double tolerance)
{
    m_dPositionTolerance = tolerance;
    Modified();
}

bool LockCheckModelC::LoadConfigData()
{
    const LockCheckModelC defaults;
    bool isOn = defaults.m_bTargetCheck;
    double tolerance = defaults.m_dPositionTolerance;
    CPI::ConfigSetArchiveC archive(0, TARGET_CHECK);
    archive.SetConfigSetProxy(GetConfigSetProxy());
    if (archive.Load())
        archive >> isOn >> tolerance;
    SetTargetCheck(isOn);
    SetPositionTolerance(tolerance);
    return true;
}

bool LockCheckModelC::StoreConfigData()
{
    CPI::ConfigSetArchiveC archive(0, TARGET_CHECK, VERSION);
    archive.SetConfigSetProxy(GetConfigSetProxy());
    archive << m_bTargetCheck << m_dPositionTolerance;
    return archive.Store();
}

namespace {
class LockCheckDlgC : public GUI::StandardDialogC {
    using L = GUI::ComboLineCtrlC;

public:
    explicit LockCheckDlgC(LockCheckModelC& model) : m_oModel(model)
    {
        SetCaptionTok(TXT::CONFIGURE);
        SetTitleTok(TXT::TargetCheckSettings);
        m_poCheck = AddLine(
            *this,
            {.id = 1, .kind = L::IC_ComboBox, .label = TXT::TargetCheck, .choices = {{TXT::On, ON}, {TXT::Off, OFF}}});
        InsertEmptyLine();
        m_poTolerance =
            AddLine(*this, {.id = 2, .kind = L::IC_Distance, .label = TXT::PosTolerance, .min = 0.01, .max = 0.5});
        m_oCheckObserver.Attach(m_poCheck->GetSubject());
    }

    void RefreshControls() override
    {
        m_poCheck->SetSelectedId(m_oModel.GetTargetCheck() ? ON : OFF);
        m_poTolerance->SetValueStd(m_oModel.GetPositionTolerance());
        EnableTolerance();
    }

    void UpdateData() override
    {
        m_oModel.SetTargetCheck(m_poCheck->GetSelectedId() == ON);
        m_oModel.SetPositionTolerance(m_poTolerance->GetValueStd());
    }

private:
    enum ChoiceT : long { ON = 1, OFF = 2 };

    void EnableTolerance()
    {
        m_poTolerance->SetCtrlState(m_poCheck->GetSelectedId() == ON ? L::CS_ReadWrite : L::CS_Disabled);
    }

    LockCheckModelC& m_oModel;
    L* m_poCheck;
    L* m_poTolerance;
    OBS::ObserverC m_oCheckObserver{&LockCheckDlgC::EnableTolerance, this, OBS::UM_IMMEDIATE};
};

class LockCheckControllerC : public ABL::ConfigControllerC {
public:
    LockCheckControllerC()
    {
        SetModel(new LockCheckModelC);
        AddDialog(1, std::make_unique<LockCheckDlgC>(*GetModelAs<LockCheckModelC>()), true);
    }
};

ABL::ControllerCommandFactoryC<LockCheckControllerC, CMD::TargetCheck, ABL::CT_Controller, TXT::CONFTargetCheck,
                               TXT::TargetCheck, 0, ABL::DefaultExecuteTesterC>
    s_oCommand;
ABL::ControllerFactoryC<LockCheckControllerC, CTR::TargetCheck> s_oController;
} // namespace
} // namespace WBL
