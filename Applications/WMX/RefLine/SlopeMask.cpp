#include "Applications/WMX/RefLine/SlopeMask.h"

#include "Appframe/Settings/DisplayMask.h"
#include "Appframe/Shell/Message.h"
#include "Applications/WMX/RefLine/Lines.h"
#include "Applications/WMX/RefLine/RefLineModel.h"
#include "Baselink/Files/Archive.h"
#include "Registry/Messages.h"
#include "Registry/Texts.h"

namespace REF {
namespace {
using enum MaskItemT;
enum LineIdT : long { ID_Name = 1, ID_Visible, ID_Fixed, ID_FirstLine };

std::vector<GUI::ChoiceT> GetItems()
{
    std::vector<GUI::ChoiceT> items{Choice(TXT::LineSpaceFull, FullSpace),
                                    Choice(TXT::LineSpaceHalf, HalfSpace),
                                    Choice(TXT::PointID, PointId),
                                    Choice(T::Chainage, Chainage),
                                    Choice(T::CurrentSlope, CurrentSlope),
                                    Choice(T::ItemCutFill, CutFill),
                                    Choice(T::DesignSlope, DesignSlope),
                                    Choice(T::ItemOffset, Offset),
                                    Choice(T::FromHinge, HingeOffset),
                                    Choice(T::SlopeDistLine, DistanceToReference),
                                    Choice(T::SlopeDistHinge, DistanceToHinge),
                                    Choice(T::SlopeAboveLine, AboveReference),
                                    Choice(T::AboveHinge, AboveHinge),
                                    Choice(T::ItemAlong, Along),
                                    Choice(T::ItemToEnd, ToEnd),
                                    Choice(T::ItemStartChainage, StartChainage),
                                    Choice(T::LocalNorthing, Northing),
                                    Choice(T::LocalEasting, Easting),
                                    Choice(T::LocalHeight, Height)};
    if (IsRover())
        items.insert(items.end(), {Choice(TXT::AntennaHt, AntennaHeight), Choice(TXT::Quality3D, Quality3D),
                                   Choice(TXT::Quality2D, Quality2D), Choice(TXT::RTKPositions, RtkPositions)});
    else
        items.push_back(Choice(TXT::ReflectorHt, ReflectorHeight));
    return items;
}
} // namespace

ConfigMaskC ConfigMaskC::LoadFactoryDefaults()
{
    ConfigMaskC mask{.name = Text(T::SlopeMaskName).substr(0, MAX_NAME)};
    if (IsRover())
        mask.lines = {PointId, HalfSpace, CurrentSlope, Offset, Along, HalfSpace, CutFill, Height, Quality3D};
    else
        mask.lines = {PointId, ReflectorHeight, HalfSpace, CurrentSlope, Offset, Along, HalfSpace, CutFill, Height};
    return mask;
}

ConfigMaskC ConfigMaskC::LoadConfigMaskDef()
{
    ConfigMaskC mask = LoadFactoryDefaults();
    if (CPI::ConfigSetArchiveC archive(APPLICATION, KEY_SlopeMask + IsRover()); archive.Load()) {
        archive >> mask.visible >> mask.name >> mask.fixedLines;
        for (MaskItemT& line : mask.lines)
            archive >> line;
    }
    return mask;
}

bool ConfigMaskC::SaveConfigMaskDef() const
{
    CPI::ConfigSetArchiveC archive(APPLICATION, KEY_SlopeMask + IsRover(), 1);
    archive << visible << name << fixedLines;
    for (const MaskItemT line : lines)
        archive << static_cast<unsigned short>(line);
    return archive.Store();
}

ConfigSlopeMaskControllerC::ConfigSlopeMaskControllerC()
{
    constexpr long MAX_FIXED = 5;
    auto* const page = AddDialog(0, std::make_unique<GUI::StandardDialogC>(APPLICATION), true);
    page->SetTitleTok(T::SlopeMaskTitle);
    page->SetColonPosLong(126);
    AddLine(*page, {.id = ID_Name,
                    .label = TXT::Name,
                    .value = &m_oMask.name,
                    .maxChars = ConfigMaskC::MAX_NAME,
                    .emptyAllowed = true});
    AddLine(*page, {.id = ID_Visible,
                    .kind = L::IC_ComboBox,
                    .label = TXT::Visible,
                    .state = L::CS_FocusUnable,
                    .choices = {{TXT::Yes, 1}}});
    auto* const fixed = AddLine(
        *page, {.id = ID_Fixed, .kind = L::IC_ComboBox, .label = TXT::FixedLines, .value = &m_oMask.fixedLines});
    for (long count = 0; count <= MAX_FIXED; ++count)
        fixed->GetComboBoxInputCtrl()->AddItemStr(std::to_wstring(count), count);
    for (long i = 0; i < std::ssize(m_oMask.lines); ++i)
        AddLine(*page, {.id = ID_FirstLine + i,
                        .kind = L::IC_ComboBox,
                        .label = ABL::GetMaskLineLabel(i),
                        .value = &m_oMask.lines[i],
                        .choices = GetItems()});
    SetFunctionKey(F1, {TXT::CONT});
    SetFunctionKey(F4, TXT::CLEAR, [this, page] {
        page->UpdateData();
        std::fill(m_oMask.lines.begin() + 1, m_oMask.lines.end(), FullSpace);
        page->RefreshControls();
    });
    SetFunctionKey(F5, TXT::DEFLT, [this, page] {
        m_oMask = ConfigMaskC::LoadFactoryDefaults();
        page->RefreshControls();
    });
}

void ConfigSlopeMaskControllerC::OnF1Pressed()
{
    if (!GetDialog(0)->TakeInput())
        return;
    m_oMask.visible = true;
    if (UTL::Trim(m_oMask.name).empty())
        ABL::ShowMessage(MSG::InputMissing, Text(TXT::DisplayMaskNameInText));
    else if (m_oMask.name == Text(TXT::NoValue))
        ABL::ShowMessage(MSG::NameTaken, Text(TXT::DisplayMaskName) + L" (" + m_oMask.name + L")");
    else if (ABL::TellIfNotStored(m_oMask.SaveConfigMaskDef()))
        Close(EC_KEY_CONT);
}
} // namespace REF
