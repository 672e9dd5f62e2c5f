#include "Appframe/Shell/PlugIn.h"
#include "Applications/Common/DXFImport/DxfConfig.h"
#include "Applications/Common/DXFImport/FileBox.h"
#include "Applications/Common/DXFImport/Import.h"
#include "Baselink/Resources.h"
#include "Common/Converters/RunController.h"
#include "Registry/Messages14000.h"
#include "Registry/Texts.h"
#include "Registry/Texts14000.h"
#include "Screenkit/Config.h"

#include <fstream>

namespace DXF {
namespace {
namespace M = MSG14000;
namespace T = TXT14000;
using L = GUI::ComboLineCtrlC;

// The screen of the import: file, job, progress
class DxfControllerC : public EXP::RunControllerC {
public:
    DxfControllerC()
        : RunControllerC(
              {APPLICATION, T::Title, T::ToJob, T::Progress, T::CardInUse, M::NotRead, M::NoSpace, M::AskStop})
    {
        constexpr long ID_File = 1;
        auto& page = GetPage();
        auto files = std::make_unique<FileBoxC>();
        m_poFiles = files.get();
        page.SetHelpTok(T::Help);
        page.InsertEmptyLine();
        AddLine(page, {.id = ID_File, .kind = L::IC_ComboBoxDyn, .label = T::FromFile})
            ->SetInputCtrl(std::move(files), L::IC_ComboBoxDyn);
        AddJobLine();
        for (int i = 0; i < 4; ++i)
            page.InsertEmptyLine();
        AddProgressLine();
        m_poConfig->LoadConfigData();
        m_eFormerUnit = m_poConfig->m_eUnit;
    }

private:
    std::unique_ptr<GUI::ControllerC> CreateConfigController() override
    {
        return std::make_unique<DxfConfigControllerC>(*m_poConfig);
    }

    // A card that has come since shows its files before one is taken.
    void OnF1Pressed() override
    {
        if (!CheckCard())
            return;
        if (!m_poFiles->GetSelectedFile()) {
            m_poFiles->Refresh(true);
            if (!m_poFiles->GetSelectedFile())
                ABL::ShowMessage(M::NoFile);
        } else if (CheckJob()) {
            if (const auto settings = ChooseUnit())
                Perform(TargetT::Job,
                        [&](ODM::DbDatabaseC& job, EXP::RunC& run) { return ImportFile(*settings, job, run); });
        }
    }

    // The drawing may declare another unit than the one that is set, or none on an instrument that has another. None:
    // the user goes on with neither.
    std::optional<SettingsT> ChooseUnit()
    {
        SettingsT settings = *m_poConfig;
        std::ifstream file(m_poFiles->GetSelectedFile()->path, std::ios::binary);
        const auto* const own = ReadUnit(file);
        const auto getName = [](const EXP::DrawingUnitT& unit) { return RSC::LoadTxt(EXP::TEXTS, unit.name); };
        const auto& unit = *EXP::DrawingUnitT::FindByMetres(settings.GetUnit());
        const StringC configured = getName(unit);
        if (!own && m_eFormerUnit == settings.m_eUnit && !unit.Is(GetGroundUnit())) {
            if (!IsUnitConfirmed(configured))
                return std::nullopt;
            m_eFormerUnit.reset();
        }
        if (!own || own->Is(settings.GetUnit()))
            return settings;
        GUI::MessageDialogC question(APPLICATION);
        ABL::MsgDefC(M::AskUnit, getName(*own), configured).ApplyTo(question);
        question.SetResultMask(GUI::MessageDialogC::MBR_Abort);
        question.SetFunctionKey(F1, {T::FromFileKey, APPLICATION});
        question.SetFunctionKey(F4, {TXT::CONF});
        question.Execute();
        const auto key = question.GetResultAsFK();
        if (key == F1)
            settings.m_dOwnUnit = own->metres;
        return key == F1 || key == F4 ? std::optional(settings) : std::nullopt;
    }

    // In metres: what the instrument's user draws the ground in. Nobody does so in kilometres or miles.
    static double GetGroundUnit()
    {
        using U = GUI::UnitDistanceC;
        const auto unit = GUI::ConfigC::Instance()->GetUnitDistance();
        return U::IsMetric(unit) ? 1 : U::GetFoot(unit);
    }

    // Otherwise the user may change it first.
    bool IsUnitConfirmed(const StringC& configured)
    {
        GUI::MessageDialogC question(APPLICATION);
        ABL::MsgDefC(M::NoUnit, configured).ApplyTo(question);
        question.SetResultMask(GUI::MessageDialogC::MBR_Abort);
        question.SetFunctionKey(F1, {TXT::CONT});
        question.SetFunctionKey(F4, {TXT::CONF});
        question.Execute();
        const auto key = question.GetResultAsFK();
        if (key == F4)
            OnF2Pressed();
        return key == F1;
    }

    OutcomeT ImportFile(const SettingsT& settings, ODM::DbDatabaseC& job, EXP::RunC& run) const
    {
        constexpr unsigned short FAULTS[] = {T::Binary, T::NoGroupCode, T::NoNumber, T::CutOff};
        try {
            const auto path = m_poFiles->GetSelectedFile()->path;
            const auto [points, blocks, lines, passedOver] = Import(path, settings, job, run);
            const StringC rest = passedOver ? UTL::Format(RSC::LoadTxt(APPLICATION, T::PassedOver), passedOver) : L"";
            return {true, ABL::MsgDefC(M::Imported, points, blocks, lines, rest)};
        } catch (const BadFileT& bad) {
            return {false, ABL::MsgDefC(M::BadFile, bad.line, RSC::LoadTxt(APPLICATION, FAULTS[bad.fault]))};
        }
    }

    const UTL::RefPtrC<DxfConfigModelC> m_poConfig = UTL::MakeRef<DxfConfigModelC>();
    FileBoxC* m_poFiles;

    // Configured for other drawings, before this screen opened; none: the user has said that it holds here, too
    std::optional<SettingsT::UnitT> m_eFormerUnit;
};

ABL::PlugInC<EXP::BaseApplicationC<DxfControllerC, APPLICATION, T::Caption>, APPLICATION> s_oPlugIn(EXP::GetVersion());
} // namespace
} // namespace DXF

extern "C" unsigned long Start14000(int a, int b)
{
    return DXF::s_oPlugIn.Start(a, b);
}
