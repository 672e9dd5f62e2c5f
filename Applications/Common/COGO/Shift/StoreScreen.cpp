#include "Applications/Common/COGO/Shift/StoreScreen.h"

#include "Appframe/Data/JobComboBox.h"
#include "Appframe/Jobs/MissingCard.h"
#include "Appframe/Jobs/OpenJob.h"
#include "Appframe/Shell/ComboLineFactory.h"
#include "Appframe/Shell/Message.h"
#include "Registry/Lines.h"
#include "Registry/Messages.h"

namespace COG {
namespace {
using L = GUI::ComboLineCtrlC;
enum : long { ID_Job = 1, ID_AddIdentifier, ID_Identifier, ID_AddAs };

FieldsT Summarise(const TransformationT& t)
{
    return {ShownDistance(T::DeltaEasting, t.east, ID_Easting),
            ShownDistance(T::DeltaNorthing, t.north, ID_Northing),
            ShownDistance(T::DeltaHeight, t.height),
            Gap(),
            Shown(L::IC_Angle, T::Rotation, t.rotation),
            Gap(),
            ShownScale(t.scale)};
}

// Keeps the receiving job open for its plot.
class ShiftRotateScaleResultTabbedControllerC : public HostC<GUI::TabbedControllerC> {
public:
    ShiftRotateScaleResultTabbedControllerC(const ABL::JobHelperC& job, const StoredPointsT& stored) : m_oJob(job)
    {
        SetTitleTok(T::ShiftResultTitle);
        SetFunctionKey(F1, TXT::CONT, [this] { Close(EC_KEY_CONT); });
        auto& page = *AddPage(MakePage(T::ShiftResultHelp), APPLICATION, T::ShiftResultTab);
        page.SetColonPosLong(189);
        AddFields(page, {Shown(L::IC_Integer, T::NewPointsCreated, static_cast<double>(stored.created.size())), Gap(),
                         Shown(L::IC_Integer, T::PointsSkipped, static_cast<double>(stored.skipped))});
        const auto draw = [points = stored.created](DrawingC& map) {
            for (const auto& point : points)
                map.Given(point);
        };
        AddPage(std::make_unique<PlotControllerC>(draw, job.GetDatabase()), APPLICATION, T::Plot);
    }

private:
    const ABL::JobHelperC m_oJob;
};
} // namespace

ShiftRotateScaleStoreTabbedControllerC::ShiftRotateScaleStoreTabbedControllerC(ShiftRotateScaleModelC& model,
                                                                               TransformedT transformed)
    : m_oModel(model), m_oTransformed(std::move(transformed))
{
    SetTitleTok(T::ShiftStoreTitle);
    SetFunctionKey(F1, {TXT::STORE});
    AddPage(std::make_unique<FieldPageC>(T::ShiftStoreHelp, [this] { return GetFields(); }), APPLICATION, T::General);
    AddFields(*AddPage(MakePage(T::SummaryHelp), APPLICATION, T::Summary), Summarise(m_oTransformed.transformation));
    AddPage(std::make_unique<PlotControllerC>([this](DrawingC& map) { Draw(map); }), APPLICATION, T::Plot);
}

FieldsT ShiftRotateScaleStoreTabbedControllerC::GetFields()
{
    auto& identifier = m_oModel.m_oIdentifier;
    auto text = NewId(ID_Identifier, T::Identifier, identifier.text);
    text.line.maxChars = 4;
    return {Shown(L::IC_Integer, T::PointsToStore, static_cast<double>(m_oTransformed.listed)),
            Gap(),
            Own(ID_Job, [this] { return MakeJobLine(); }),
            Gap(),
            Choice(ID_AddIdentifier, T::AddIdentifier, identifier.isAdded, {TXT::No, TXT::Yes}),
            text.If(identifier.isAdded),
            Choice(ID_AddAs, T::AddAs, identifier.isInFront, {T::Suffix, T::Prefix}).If(identifier.isAdded)};
}

// It begins on the measurement job.
std::unique_ptr<L> ShiftRotateScaleStoreTabbedControllerC::MakeJobLine()
{
    auto line = ABL::ComboLineFactoryContainerC::CreateComboLineCtrl(LIN::MeasurementJob, nullptr);
    line->GetTextCtrl()->SetTextTok(T::StoreInJob, APPLICATION);
    line->SetEmptyAllowed(true); // STORE says what is wrong with the job
    auto& jobs = dynamic_cast<ABL::JobComboBoxC&>(*line->GetInputCtrl());
    auto& chosen = m_oModel.m_oReceivingJob;
    if (!chosen.info.GetJobName().empty())
        jobs.SelectJob(chosen.info, chosen.device);
    line->Bind({}, [&](L&) {
        const auto* const info = jobs.GetSelectedDatabaseInfo();
        chosen = {info ? *info : ODM::DbDatabaseInfoC(), jobs.GetSelectedDevice()};
    });
    return line;
}

void ShiftRotateScaleStoreTabbedControllerC::Draw(DrawingC& map) const
{
    for (const auto& point : m_oTransformed.points)
        map.NewPoint(point.position, m_oModel.m_oIdentifier.ComposePointId(point.id));
}

bool ShiftRotateScaleStoreTabbedControllerC::OpenReceivingJob(ABL::JobHelperC& job) const
{
    using S = ABL::AppSystemInfoC;
    const auto& [info, device] = m_oModel.m_oReceivingJob;
    if (device == S::DEV_Card && !(S::GetAvailableDevices() & S::DEV_Card))
        ABL::ShowMissingCardMessage();
    else if (info.GetJobName().empty())
        ABL::ShowMessage(MSG::InputMissing, LoadText(T::StoreInJob));
    else if (!job.Open(info, device))
        ABL::TellNotOpened(info.GetJobName(), device);
    return job.GetDatabase() && ABL::CheckJobIsThere(GetJob());
}

void ShiftRotateScaleStoreTabbedControllerC::OnF1Pressed()
{
    ABL::JobHelperC job;
    if (!GetTabbedDialog()->TakeInput() || !OpenReceivingJob(job))
        return;
    const auto stored = StorePoints(m_oTransformed, m_oModel, *job.GetDatabase());
    if (!stored)
        return;
    Open(std::make_unique<ShiftRotateScaleResultTabbedControllerC>(job, *stored), [this](auto&, long code) {
        if (code == EC_KEY_CONT)
            Close(code);
    });
}
} // namespace COG
