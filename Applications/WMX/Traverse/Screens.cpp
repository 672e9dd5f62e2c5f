#include "Applications/WMX/Traverse/Screens.h"

#include "Appframe/Data/DataManagementController.h"
#include "Appframe/Data/PointListIterator.h"
#include "Appframe/Shell/ComboLineFactory.h"
#include "Applications/WMX/Traverse/TraverseModel.h"
#include "Numerix/Angle.h"
#include "Screenkit/Config.h"

namespace TRA {
FncKeys Ask(const ABL::MsgDefC& question, const std::vector<AnswerKeyT>& keys)
{
    GUI::MessageDialogC dialog(APPLICATION);
    question.ApplyTo(dialog);
    for (const auto& [key, token] : keys)
        dialog.SetFunctionKey(key, {token});
    dialog.Execute();
    return dialog.GetResultAsFK();
}

bool WaitForCard()
{
    using S = ABL::AppSystemInfoC;
    while (!(S::GetAvailableDevices() & S::DEV_Card)) {
        if (ABL::ShowMessage(MSG::NoCard) != ABL::AnswerT::MBR_Retry)
            return false;
    }
    return true;
}

StringC AngleText(double radians)
{
    constexpr unsigned short WIDTH = 12;
    return GUI::EditAngleCtrlC::Value2String(radians, WIDTH, false);
}

StringC DistanceText(double metres)
{
    return GUI::EditDistanceCtrlC::Value2String(metres, false);
}

double GetShownTurn(double radians)
{
    const bool isAnticlockwise = GUI::ConfigC::Instance()->GetFormatAngleHoriz() == GUI::ConfigC::NorthAnticlockwise;
    return isAnticlockwise ? -radians : radians;
}

L* AddText(GUI::StandardDialogC& dialog, int label, std::function<StringC()> text)
{
    return AddOutput(dialog, L::IC_String, label, std::move(text));
}

L* AddNumber(GUI::StandardDialogC& dialog, int label, L::InputControlT kind, std::function<double()> number)
{
    return AddOutput(dialog, kind, label, std::move(number));
}

L* AddSwitch(GUI::StandardDialogC& dialog, long id, int label, bool& value, unsigned short number)
{
    auto* const line = AddLine(dialog, ABL::ComboLineFactoryContainerC::CreateComboLineCtrl(number, nullptr), id);
    const GUI::ValueT place(&value);
    line->GetTextCtrl()->SetTextTok(static_cast<unsigned short>(label), APPLICATION);
    line->Bind(place.load, place.store);
    return line;
}

MisclosurePageC::MisclosurePageC(bool& displayNE, unsigned short help)
    : StandardDialogC(APPLICATION), m_bDisplayNE(displayNE)
{
    SetHelpTok(help);
}

void MisclosurePageC::AddMisclosureLines(const std::function<std::optional<AdjustResults>()>& get)
{
    using R = AdjustResults;
    const auto add = [&](int label, L::InputControlT kind, auto value) {
        return AddNumber(*this, label, kind, [=] { return get() ? std::invoke(value, *get()) : NAN; });
    };
    const auto addAccuracy = [&](int label, auto value) {
        AddText(*this, label,
                [=] { return AccuracyText(get() ? std::invoke(value, *get()) : std::nullopt, L"-----"); });
    };
    m_vecPolar = {add(T::LengthOfError, L::IC_Distance, &R::GetLengthOfError),
                  add(T::DirectionOfError, L::IC_Bearing, &R::GetDirectionOfError)};
    m_vecNorthEast = {add(T::NorthError, L::IC_Distance, &R::northError),
                      add(T::EastError, L::IC_Distance, &R::eastError)};
    add(T::HeightError, L::IC_Distance, [](const R& results) { return results.heightError.value_or(NAN); });
    add(T::TotalDistance, L::IC_Distance, &R::totalDistance);
    addAccuracy(T::Accuracy2D, &R::Get2DAccuracy);
    addAccuracy(T::Accuracy1D, &R::Get1DAccuracy);
}

void MisclosurePageC::RefreshControls()
{
    for (auto* const line : m_vecPolar)
        line->SetInvisible(m_bDisplayNE);
    for (auto* const line : m_vecNorthEast)
        line->SetInvisible(!m_bDisplayNE);
    SetFunctionKey(F3, m_bDisplayNE ? T::LengthDirectionKey : T::NorthEastKey, [this] {
        m_bDisplayNE = !m_bDisplayNE;
        RefreshControls();
    });
    StandardDialogC::RefreshControls();
}

void AddAngleLines(GUI::StandardDialogC& dialog, const std::function<double()>& known,
                   const std::function<std::optional<AdjustResults>()>& get)
{
    const auto misclosure = [get] { return get() ? get()->angularMisclosure.value_or(NAN) : NAN; };
    dialog.InsertEmptyLine();
    AddNumber(dialog, T::KnownAzimuth, L::IC_Bearing, [=] { return std::isnan(misclosure()) ? NAN : known(); });
    dialog.InsertEmptyLineHalf();
    AddNumber(dialog, T::MeasuredAzimuth, L::IC_Bearing, [=] { return MAT::AdjustAngle(known() + misclosure()); });
    dialog.InsertEmptyLineHalf();
    AddNumber(dialog, T::AngularMisclosure, L::IC_Angle, [=] { return GetShownTurn(misclosure()); });
}

ControllerPtrT MakeKnownPointList(const TraverseModelC& model)
{
    ABL::DMPointFilterSettingC filter;
    filter.SetNoNonePoints(true);
    auto* const job = model.GetKnownPointsJob();
    return std::make_unique<ABL::DataManagementControllerC>(job, std::make_unique<ABL::PointChoicesC>(job, filter));
}

PointRefT GetChosenPoint(const GUI::ControllerC& list)
{
    return list.GetModelAs<ABL::DataManagementModelC>()->GetPointListIterator()->GetCurrentPointRef();
}
} // namespace TRA
