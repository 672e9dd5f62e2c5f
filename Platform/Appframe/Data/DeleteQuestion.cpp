#include "Appframe/Data/DeleteQuestion.h"

#include "Appframe/Data/JobComboBox.h"
#include "Appframe/Shell/Message.h"
#include "Jobstore/DbJob.h"
#include "Registry/Messages.h"

namespace ABL {
bool MayDelete(GUI::ListIteratorC& list, const std::function<bool()>& ask)
{
    const StringC record = list.GetUniqueStr(), name = list.GetElementStr();
    if (list.IsEmpty() || !ask())
        return false;
    list.Refresh();
    if (list.SearchUnique(record, false) && list.GetElementStr() == name)
        return true;
    ShowMessage(MSG::NotPossibleNow);
    return false;
}

bool MayDelete(DatabaseListIteratorC& jobs, const std::function<bool()>& ask)
{
    const auto getTime = [&] { return jobs.IsEmpty() ? 0 : jobs.GetDbJob()->GetCreationTime(); };
    const double time = getTime();
    if (!MayDelete(static_cast<GUI::ListIteratorC&>(jobs), ask))
        return false;
    if (getTime() == time)
        return true;
    ShowMessage(MSG::NotPossibleNow);
    return false;
}
} // namespace ABL
