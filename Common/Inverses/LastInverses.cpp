#include "Common/Inverses/LastInverses.h"

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/MissingCard.h"
#include "Appframe/Jobs/WriteToJob.h"
#include "Appframe/Shell/Message.h"
#include "Common/Inverses/InverseLines.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"
#include "Registry/Texts10020.h"
#include "Screenkit/Controls/Azimuth.h"
#include "Screenkit/Controls/ListIterator.h"
#include "Screenkit/TableDialog.h"

namespace COG {
namespace {
namespace T = TXT10020;

ODM::DbDatabaseC* GetJob()
{
    return ABL::AppSystemInfoC::GetMeasJobDatabase(false);
}

StringC LoadText(unsigned short text)
{
    return GUI::TextT(text).Resolve(INVERSE_TEXTS);
}

StringC WithUnit(unsigned short label, const StringC& unit)
{
    return LoadText(label) + (unit.empty() ? L"" : L" [" + unit + L"]");
}

std::vector<GUI::TextT> GetHeaders()
{
    const bool showsBearings = GUI::ConfigC::Instance()->GetFormatAngleHoriz() == GUI::ConfigC::Bearing;
    const auto length = GUI::UnitDistanceC::GetUnitAbbreviation();
    return {T::From,
            T::To,
            WithUnit(showsBearings ? T::Bearing : TXT::Azimuth, GUI::UnitAngleC::GetUnitAbbreviation()),
            WithUnit(T::HDist, length),
            WithUnit(T::DeltaEasting, length),
            WithUnit(T::DeltaNorthing, length),
            WithUnit(T::DeltaHeight, length),
            TXT::Date,
            TXT::Time};
}

void FillRow(const LastInverseEntryT& entry, GUI::RowC& row)
{
    const auto& inverse = entry.inverse;
    const auto setLength = [&](short column, bool isValid, double value) {
        if (isValid)
            row.SetCellStr(column, GUI::EditDistanceCtrlC::Value2String(value, false));
    };
    row.SetCellStr(LIC_FROM, entry.fromId);
    row.SetCellStr(LIC_TO, entry.toId);
    if (inverse.HasBearing())
        row.SetCellStr(LIC_BEARING, GUI::AzimuthText(inverse.bearing, false));
    setLength(LIC_HORIZ_DIST, inverse.hasPosition, inverse.horizDist);
    setLength(LIC_DIFF_EASTING, inverse.hasPosition, inverse.diffEasting);
    setLength(LIC_DIFF_NORTHING, inverse.hasPosition, inverse.diffNorthing);
    setLength(LIC_DIFF_HEIGHT, inverse.hasHeight, inverse.diffHeight);
    row.SetCellStr(LIC_DATE, GUI::EditDateCtrlC::Date2String(entry.creationTime, false));
    row.SetCellStr(LIC_TIME, GUI::EditTimeCtrlC::Time2String(entry.creationTime, false));
}

std::unique_ptr<GUI::ControllerC> MakeView(const LastInverseEntryT& entry)
{
    auto view = std::make_unique<GUI::ControllerC>();
    view->SetTitleTok(INVERSE_TEXTS, T::ViewInverse);
    view->SetFunctionKey(view->F1, {TXT::CONT}, [&view = *view] { view.Close(view.EC_KEY_CONT); });
    auto& page = *view->AddDialog(0, std::make_unique<GUI::StandardDialogC>(INVERSE_TEXTS), true);
    page.SetHelpTok(T::ViewInverseHelp);
    const auto show = [&](long line, unsigned short label, const StringC& id) {
        AddLine(page, {.id = line, .label = label, .state = GUI::BaseCtrlC::CS_FocusUnable})->SetString(id);
    };
    show(1, T::From, entry.fromId);
    show(2, T::To, entry.toId);
    AddInverseLines(page, entry.inverse, T::HDist);
    return view;
}
} // namespace

class LastInverseControllerC::EntriesC : public GUI::IndexListIteratorC {
public:
    unsigned long GetItemCount() const override { return m_oEntries.size(); }
    const StringC& GetText(unsigned long index) const override { return m_oEntries[index].fromId; }
    const LastInverseEntryT& GetEntry() const { return m_oEntries[Position()]; }

    // False: they are as many as before
    bool ReadAnew()
    {
        const auto former = std::exchange(m_oEntries, ReadLastInverses(GetJob())).size();
        if (former == m_oEntries.size())
            return false;
        SetIndex(0);
        return true;
    }

    // The row before it becomes current; it stays when the job refuses.
    bool Delete() override
    {
        const auto index = Position();
        auto result = GetEntry().result;
        if (!ABL::CheckJobIsThere(GetJob()) || !ABL::WriteToJob([&] { return result.DeleteObject(), true; }))
            return false;
        m_oEntries.erase(m_oEntries.begin() + static_cast<long>(index));
        SetIndex(index > 0 ? index - 1 : 0);
        return true;
    }

private:
    std::vector<LastInverseEntryT> m_oEntries = ReadLastInverses(GetJob());
};

LastInverseControllerC::LastInverseControllerC() : OpenerC(INVERSE_TEXTS)
{
    SetTitleTok(T::LastInverses);
    SetFunctionKey(F1, {TXT::CONT});
    AddList();
    ShowKeys();
}

void LastInverseControllerC::AddList()
{
    auto& table = *AddDialog(0, std::make_unique<GUI::TableDialogC>(INVERSE_TEXTS), true);
    table.SetHelpTok(T::LastInversesHelp);
    table.SetAcceptKey(F1);
    std::vector<std::vector<GUI::ColT>> layouts;
    for (short column = LIC_BEARING; column <= LIC_TIME; ++column)
        layouts.push_back({{LIC_FROM, 81}, {LIC_TO, 81}, {column, 135, GUI::ListConfigColsC::AL_RIGHT}});
    m_poList = table.AddTable(std::make_unique<GUI::ListDynCtrlC>());
    m_poList->SetCols(GetHeaders(), layouts);
    m_poEntries = m_poList->SetRows(std::make_unique<EntriesC>(),
                                    [](EntriesC& entries, GUI::RowC& row) { FillRow(entries.GetEntry(), row); });
}

void LastInverseControllerC::ShowKeys()
{
    SetFunctionKey(F3, {TXT::VIEW, !m_poEntries->IsEmpty()});
    SetFunctionKey(F4, {TXT::DEL, !m_poEntries->IsEmpty()});
}

// Points of them may have moved; while another card is in they stay.
void LastInverseControllerC::Resume()
{
    if (GetJob() && m_poEntries->ReadAnew()) {
        DestroyController(GetActiveControllerID());
        m_poList->Refresh(false);
        ShowKeys();
    }
    OpenerC::Resume();
}

InverseT LastInverseControllerC::GetInverse() const
{
    return m_poEntries->IsEmpty() ? InverseT() : m_poEntries->GetEntry().inverse;
}

void LastInverseControllerC::OnF3Pressed()
{
    Open(MakeView(m_poEntries->GetEntry()));
}

void LastInverseControllerC::OnF4Pressed()
{
    if (ABL::ShowMessage(MSG::AskDelete, LoadText(T::TheInverse)) == ABL::AnswerT::MBR_Yes)
        m_poList->DeleteSelectedItem();
    ShowKeys();
}
} // namespace COG
