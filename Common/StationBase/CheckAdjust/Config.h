#pragma once

#include "Appframe/Settings/AppConfig.h"

namespace WBL {
inline constexpr unsigned long APPL_CheckAndAdjust = 10100;

// After how long the user is reminded of check and adjust; about so many weeks
enum RemindAfterT : short {
    REMIND_Never = 0,
    REMIND_TwoWeeks = 2,
    REMIND_OneMonth = 4,
    REMIND_ThreeMonths = 13,
    REMIND_SixMonths = 26,
    REMIND_TwelveMonths = 52
};

struct ReminderIntervalT {
    RemindAfterT id;
    unsigned short text;
    int months, days;
};

// Null for never, and for a number that is no interval
const ReminderIntervalT* FindInterval(RemindAfterT);

class CheckAndAdjustConfigModelC : public ABL::AppConfigModelC {
public:
    CheckAndAdjustConfigModelC();

    RemindAfterT m_nRemindAfter = REMIND_Never;

protected:
    void SetDefaults() override { m_nRemindAfter = REMIND_Never; }
    void Fields(ABL::FieldsC& field) override { field.As<short>(m_nRemindAfter); }
};

// CONF: the reminder and the log file
class CheckAndAdjustConfigControllerC : public ABL::AppConfigControllerC {
public:
    CheckAndAdjustConfigControllerC(GUI::ControllerC* parent, CheckAndAdjustConfigModelC&);
};
} // namespace WBL
