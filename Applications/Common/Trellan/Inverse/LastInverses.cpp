#include "Appframe/Jobs/MissingCard.h"
#include "Appframe/Jobs/WriteToJob.h"
#include "Applications/Common/Trellan/Inverse/Inverse.h"
#include "Applications/Common/Trellan/Screens/ListPage.h"
#include "Applications/Common/Trellan/Shell/Model.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Screenkit/Lines.h"
#include "Screenkit/Opener.h"

namespace VKE {
namespace {
enum ColumnT : short { CO_From, CO_To, CO_Bearing, CO_HorizDist, CO_Date, CO_Time };

ODM::DbDatabaseC* GetJob()
{
    return ABL::AppSystemInfoC::GetMeasJobDatabase(false);
}

std::vector<GUI::TextT> GetHeaders()
{
    const auto withUnit = [](const StringC& name, const StringC& unit) {
        return unit.empty() ? name : name + L" [" + unit + L"]";
    };
    const bool showsBearings = GUI::ConfigC::Instance()->GetFormatAngleHoriz() == GUI::ConfigC::Bearing;
    return {T::From,
            T::To,
            showsBearings ? LoadText(T::InverseBearing)
                          : withUnit(LoadText(T::Azimuth), GUI::UnitAngleC::GetUnitAbbreviation()),
            withUnit(LoadText(T::HDist), GUI::UnitDistanceC::GetUnitAbbreviation()),
            T::Date,
            T::Time};
}

RowsC::CellsT GetCells(const COG::LastInverseEntryT& entry)
{
    const COG::InverseT& inverse = entry.inverse;
    GUI::EditBearingCtrlC bearing;
    bearing.SetUnitVisible(false);
    bearing.SetValueStd(inverse.HasBearing() ? inverse.bearing : NAN);
    return {entry.fromId,
            entry.toId,
            inverse.HasBearing() ? bearing.GetString() : L"-----",
            GUI::EditDistanceCtrlC::Value2String(inverse.hasPosition ? inverse.horizDist : NAN, false),
            GUI::EditDateCtrlC::Date2String(entry.creationTime, false),
            GUI::EditTimeCtrlC::Time2String(entry.creationTime, false)};
}

class LastInverseControllerC : public GUI::OpenerC<GUI::ControllerC> {
public:
    LastInverseControllerC(bool showsDistances, TakeInverseT take) : OpenerC(APPLICATION), m_fnTake(std::move(take))
    {
        SetTitleTok(T::LastInversesTitle);
        SetFunctionKey(F1, {TXT::CONT});
        std::vector<std::vector<GUI::ColT>> layouts;
        for (short column = CO_Bearing; column <= CO_Time; ++column)
            layouts.push_back({{CO_From, 81}, {CO_To, 81}, {column, 135, RIGHT}});
        m_poPage = AddDialog(0, std::make_unique<ListPageC>(T::LastInversesHelp, m_oRows, GetHeaders(), layouts), true);
        m_poPage->GetTable()->SetConfig(showsDistances);
        m_poPage->SetAcceptKey(F1);
        m_poPage->SetRowKey(F3, TXT::VIEW, [this](std::size_t index) { View(m_aEntries[index]); });
        m_poPage->SetRowKey(F4, TXT::DEL, [this](std::size_t index) { Delete(index); });
    }

private:
    void OnF1Pressed() override
    {
        if (!m_aEntries.empty())
            m_fnTake(m_aEntries[m_oRows.GetCurrent()].inverse);
        Close(EC_KEY_CONT);
    }

    void View(const COG::LastInverseEntryT& entry)
    {
        using L = GUI::ComboLineCtrlC;
        auto view = std::make_unique<GUI::ControllerC>();
        view->SetTitleTok(APPLICATION, T::ViewInverseTitle);
        view->SetFunctionKey(F1, TXT::CONT, [&view = *view] { view.Close(EC_KEY_CONT); });
        auto& page = *view->AddDialog(0, std::make_unique<GUI::StandardDialogC>(APPLICATION), true);
        AddLine(page, {.id = 1, .label = T::From, .state = L::CS_FocusUnable})->SetString(entry.fromId);
        AddLine(page, {.id = 2, .label = T::To, .state = L::CS_FocusUnable})->SetString(entry.toId);
        AddInverseLines(page);
        ShowInverse(page, entry.inverse);
        Open(std::move(view));
    }

    void Delete(std::size_t index)
    {
        auto result = m_aEntries[index].result;
        if (!IsYes(ABL::ShowMessage(MSG::AskDelete, LoadText(T::TheInverse))) || !ABL::CheckJobIsThere(GetJob()) ||
            !ABL::WriteToJob([&] { return result.DeleteObject(), true; }))
            return;
        m_aEntries.erase(m_aEntries.begin() + static_cast<long>(index));
        m_poPage->Select(index > 0 ? index - 1 : 0);
    }

    const TakeInverseT m_fnTake;
    std::vector<COG::LastInverseEntryT> m_aEntries = COG::ReadLastInverses(GetJob());
    RowsC m_oRows{[this] { return m_aEntries.size(); }, [this](std::size_t i) { return GetCells(m_aEntries[i]); }};
    ListPageC* m_poPage;
};
} // namespace

std::unique_ptr<GUI::ControllerC> MakeLastInverseController(bool showsDistances, TakeInverseT take)
{
    return std::make_unique<LastInverseControllerC>(showsDistances, std::move(take));
}
} // namespace VKE
