#pragma once

namespace WBL {
class AdjustmentReminderC;
}

namespace WBL {
// Member of the application task
class AdjustmentReminderC {
public:
    AdjustmentReminderC();
    void AttachToSystemStart(), Detach();
};
} // namespace WBL
