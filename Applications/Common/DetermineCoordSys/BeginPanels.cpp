#include "Appframe/Data/JobComboBox.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Applications/Common/DetermineCoordSys/Panels.h"
#include "Registry/Controllers.h"
#include "Registry/Lines.h"
#include "Registry/Messages.h"

namespace DET {
namespace {
using SDI::CrsC;

// Name, jobs and method
class BeginPanelControllerC : public PanelC {
public:
    explicit BeginPanelControllerC(ModelT& model) : PanelC(model, T::BeginTitle, T::BeginHelp)
    {
        m_oPage.InsertEmptyLine();
        m_poName = m_oPage.AddName(TXT::Name, m_oSystem.name, {.changed = [this] { m_bChosen = false; }});
        m_oPage.InsertEmptyLine();
        AddJob(T::SourceJob, GetSourcePoints());
        AddJob(T::TargetJob, GetTargetPoints());
        m_oPage.InsertEmptyLine();
        m_oPage.AddList(T::BeginMethod, &model.method, Methods());
        m_oPage.SetBeforeRefresh([this] { ShowSystemKey(); });
        SetFunctionKey(F2, TXT::CONF, [this] {
            m_oModel.config->method = m_oModel.method;
            Open(CTL_Config, MakeConfigPanel(*m_oModel.config));
        });
    }

private:
    enum ChildT : long { CTL_Config = 1, CTL_Systems = 2 };

    // Until the user has chosen a job for these points, it is the measurement job.
    void AddJob(unsigned short label, const PPR::PointSourceT& points)
    {
        using ABL::JobHelperC;
        auto* const line =
            m_oPage.AddChoiceLine(points.job == JobHelperC::JUT_MeasJob ? LIN::MeasurementJob : LIN::DataJob, {});
        line->GetTextCtrl()->SetTextTok(label);
        auto* const jobs = dynamic_cast<ABL::JobComboBoxC*>(line->GetInputCtrl());
        if (JobHelperC job; jobs && !job.Open(points.job) && job.Open(JobHelperC::JUT_MeasJob))
            jobs->SelectJob(*job.GetDatabaseInfo(), job.GetDatabaseDevice());
    }

    void ShowSystemKey()
    {
        if (m_oModel.method != MethodT::Pairs)
            return HideFunctionKey(F6);
        SetFunctionKey(F6, TXT::CSYS, [this] {
            // The choice goes into the measurement job: the one that is shown here.
            m_oPage.ActivateComboBoxDynCtrls();
            Open(CTL_Systems, ABL::ControllerFactoryContainerC::CreateController(CTR::CoordSystems));
        });
    }

    void OnActiveControllerClosed(long id, long code) override
    {
        const auto* const current = ABL::AppSystemInfoC::GetCurrentTransformationSet();
        if (code == EC_KEY_CONT && id == CTL_Config)
            m_oModel.method = m_oModel.config->method;
        if (code == EC_KEY_CONT && id == CTL_Systems && current) {
            m_oSystem.name = current->GetName();
            m_bChosen = true;
        }
        PanelC::OnActiveControllerClosed(id, code);
    }

    bool MayTakeName() const
    {
        const bool isPairs = m_oModel.method == MethodT::Pairs;
        if ((isPairs && m_bChosen) || ABL::FindCoordSysRecord<ODM::DbTransformationSetC>(m_oSystem.name).IsNull())
            return true;
        return ABL::ShowMessage(isPairs ? M::AskOverwrite : M::AskOverwriteFromOnePoint) == ABL::AnswerT::MBR_Yes;
    }

    bool Accept() override
    {
        if (!ABL::CheckCoordSysName(m_oSystem.name) || !MayTakeName()) {
            m_poName->SetFocus();
            return false;
        }
        if (!m_oPage.ActivateComboBoxDynCtrls()) {
            ABL::ShowMessage(M::JobMissing);
            return false;
        }
        BeginSystem(m_oModel);
        m_oModel.onePoint.referenceSystem = GetSystemNameOfJob();
        return CheckGeoid(m_oSystem) != ModelFaultT::Damaged && CheckCscs(m_oSystem) != ModelFaultT::Damaged;
    }

    L* m_poName;

    // The name is that of a system chosen with CSYS.
    bool m_bChosen = false;
};

// Name and type of the transformation, and its heights
class TrafoTypePanelControllerC : public PanelC {
public:
    explicit TrafoTypePanelControllerC(ModelT& model)
        : PanelC(model, IsPlainEdition() ? T::PlainTypeTitle : T::TypeTitle, T::TypeHelp)
    {
        const GUI::ValueT type([this] { return ToType(m_oSystem.kind); },
                               [this](TypeT chosen) { m_oSystem.kind = ToKind(chosen); });
        const GUI::ValueT heights(
            [this] {
                return m_oSystem.heightKind == CrsC::HK_Orthometric ? HeightModeT::Orthometric
                                                                    : HeightModeT::Ellipsoidal;
            },
            [this](HeightModeT mode) {
                m_oSystem.heightKind = mode == HeightModeT::Orthometric ? CrsC::HK_Orthometric : CrsC::HK_Ellipsoidal;
            });
        m_oPage.InsertEmptyLine();
        m_poName = m_oPage.AddName(T::TransformationName, m_oSystem.transformationName);
        auto* const typeLine = m_oPage.AddList(T::TransformType, type, Types());
        m_oPage.InsertEmptyLine();
        m_oPage.AddList(T::HeightMode, heights, HeightModes());
        if (model.takenOver)
            typeLine->SetCtrlState(L::CS_FocusUnable);
        if (model.takenOver && m_oSystem.kind != CLASSIC_3D)
            m_poName->SetCtrlState(L::CS_FocusUnable);
    }

private:
    bool CheckName() const
    {
        const StringC& name = m_oSystem.transformationName;
        if (name.empty())
            ABL::ShowMessage(MSG::InputMissing, GUI::TextT(TXT::TransformName).Resolve());
        else if (name == GUI::TextT(TXT::NoneChosen).Resolve())
            ABL::ShowMessage(MSG::NameTaken, name);
        else
            return MayUseTransformationName(m_oModel, name);
        return false;
    }

    bool Accept() override
    {
        if (!CheckName()) {
            m_poName->SetFocus();
            return false;
        }
        if (!m_oModel.takenOver)
            m_oSystem.parts = ReadPartsOfJob();
        return true;
    }

    L* m_poName;
};
} // namespace

PanelPtrT MakeBeginPanel(ModelT& model)
{
    return std::make_unique<BeginPanelControllerC>(model);
}

PanelPtrT MakeTrafoTypePanel(ModelT& model)
{
    return std::make_unique<TrafoTypePanelControllerC>(model);
}
} // namespace DET
