#include "Common/Veltrak/Projects/JobPage.h"

#include "Appframe/Jobs/JobHelper.h"
#include "Common/Veltrak/Projects/JobConfig.h"
#include "Common/Veltrak/Shell/Texts.h"
#include "Registry/Messages.h"

namespace VK {
namespace {
using System = ABL::AppSystemInfoC;

enum LineIdT : long { ID_Name = 1, ID_Description1, ID_Description2, ID_Creator, ID_Device };
constexpr unsigned short MAX_TEXT = 16;
constexpr std::size_t MAX_COMMENT = 63;

// A first line that is empty is left out.
std::pair<StringC, StringC> SplitComment(const StringC& comment)
{
    const std::size_t end = comment.find(L'\n');
    if (end == StringC::npos)
        return {comment, {}};
    return end == 0 ? std::pair(comment.substr(1), StringC())
                    : std::pair(comment.substr(0, end), comment.substr(end + 1));
}
} // namespace

JobPageDialogC::JobPageDialogC(const JobDescriptionT& before, long subKind, unsigned short helpTok)
    : StandardDialogC(APPL_Road), m_oBefore(before), m_lSubKind(subKind)
{
    const auto addText = [this](LineIdT id, GUI::TextT label, const StringC& text) {
        const auto length = std::max(MAX_TEXT, static_cast<unsigned short>(text.size()));
        AddLine(*this, {.id = id, .label = label, .maxChars = length, .emptyAllowed = true})->SetString(text);
    };
    const auto [first, second] = SplitComment(before.comment);
    SetHelpTok(helpTok);
    addText(ID_Name, T::Name, before.job.name);
    InsertEmptyLineHalf();
    addText(ID_Description1, T::Description, first);
    addText(ID_Description2, {}, second);
    InsertEmptyLineHalf();
    addText(ID_Creator, T::Creator, before.creator);
    InsertEmptyLineHalf();
    L* const device = AddLine(*this, {.id = ID_Device,
                                      .kind = L::IC_ComboBox,
                                      .label = T::Device,
                                      .state = before.job.name.empty() ? L::CS_ReadWrite : L::CS_FocusUnable,
                                      .choices = {{T::Card, System::DEV_Card}, {T::Internal, System::DEV_Internal}},
                                      .visible = GetDevices().size() > 1});
    device->SetSelectedId(before.job.device);
}

JobDescriptionT JobPageDialogC::GetDescription() const
{
    const auto text = [this](LineIdT id) { return GetLine(*this, id)->GetString(); };
    return {{UTL::Trim(text(ID_Name)), static_cast<DeviceT>(GetLine(*this, ID_Device)->GetSelectedId())},
            (text(ID_Description1) + L"\n" + text(ID_Description2)).substr(0, MAX_COMMENT),
            text(ID_Creator)};
}

bool JobPageDialogC::CheckName(GUI::TabbedDialogC& pages)
{
    const JobT job = GetDescription().job;
    const bool isOwn = UTL::Compare(job.name, m_oBefore.job.name, true) == 0;
    if (job.name.empty())
        ABL::ShowMessage(MSG::InputMissing, Text(T::Name));
    else if (!isOwn && ABL::JobHelperC::DoesExist(job.name, job.device, m_lSubKind))
        ABL::ShowMessage(MSG::NameTaken, job.name);
    else
        return true;
    pages.SelectPage(0);
    SetFocus(ID_Name);
    return false;
}

StringC GetDeviceTitle(const StringC& title, DeviceT device)
{
    return title + L" (" + Text(device == System::DEV_Card ? T::Card : T::Internal) + L")";
}

std::optional<DeviceT> GetOtherDevice(DeviceT device)
{
    const auto devices = GetDevices();
    return devices.size() > 1 ? std::optional(devices[0] == device ? devices[1] : devices[0]) : std::nullopt;
}
} // namespace VK
