#pragma once

#include "Common/Veltrak/Projects/ProjectManager.h"
#include "Common/Veltrak/Shell/Screens.h"

namespace VK {
// Name, description, creator and device of a project or a design job. One without a name is new, and may go on either
// device. The name must be free among the jobs of its kind there.
class JobPageDialogC : public GUI::StandardDialogC {
public:
    JobPageDialogC(const JobDescriptionT&, long subKind, unsigned short helpTok);

    JobDescriptionT GetDescription() const;

    // False: the user has been told, and the page is shown with the focus on the name
    bool CheckName(GUI::TabbedDialogC& pages);

private:
    const JobDescriptionT m_oBefore;
    const long m_lSubKind;
};

// What the list of one device is called
StringC GetDeviceTitle(const StringC& title, DeviceT);

// The one of both that is not shown; none where the instrument has only one
std::optional<DeviceT> GetOtherDevice(DeviceT);
} // namespace VK
