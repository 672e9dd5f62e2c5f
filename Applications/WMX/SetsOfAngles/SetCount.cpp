#include "Applications/WMX/SetsOfAngles/Screens.h"

#include <regex>

// How many sets are to be measured: a number, or the times of a monitoring.
namespace SOA {
namespace {
class SetNbInputDialogC : public GUI::StandardDialogC {
    enum LineIdT : long { ID_Sets = 1, ID_Targets };

public:
    explicit SetNbInputDialogC(SetsModelC& model) : StandardDialogC(APPLICATION)
    {
        const auto present = model.m_oRun.GetSets().size();
        const auto room = MAX_SETS - present;
        m_unFurther = std::min<std::size_t>(present == 0 ? 2 : 1, room);

        // A run that was cut off in its last set may end with that.
        const bool needsFurther = present < 2 || model.m_oRun.IsComplete();
        SetTitleTok(T::SetCountTitle);
        SetHelpTok(T::SetCountHelp);
        for (const auto line : {T::SetCountLine1, T::SetCountLine2})
            AddCtrl(std::make_unique<GUI::TextCtrlC>(GUI::TextT(line)));
        InsertEmptyLine();
        AddLine(*this, {.id = ID_Sets,
                        .kind = L::IC_Integer,
                        .label = T::FurtherSets,
                        .value = &m_unFurther,
                        .min = needsFurther ? static_cast<double>(m_unFurther) : 0,
                        .max = static_cast<double>(room)});
        InsertEmptyLine();
        AddValue(*this, ID_Targets, T::PointCount, L::IC_Integer,
                 [&model] { return model.m_oRun.GetTargets().size(); });
        SetFunctionKey(F1, T::ContKey, [this, &model, present] {
            if (!TakeInput())
                return;
            model.m_unNumberOfSets = present + m_unFurther;
            Close(EC_KEY_CONT);
        });
    }

private:
    std::size_t m_unFurther;
};

// Hours, minutes and seconds of any length; the value is days.
class EditIntervalCtrlC : public GUI::EditTimeCtrlC {
    StringC Format(double days, bool) const override
    {
        const std::chrono::hh_mm_ss time(ToSeconds(days));
        return UTL::Format(L"%02d:%02d:%02d", time.hours().count(), time.minutes().count(), time.seconds().count());
    }

    bool Parse(const StringC& text, double& days) const override
    {
        const std::wregex pattern(LR"( *(\d{1,3})(?:[:.]([0-5]?\d)(?:[:.]([0-5]?\d))?)? *|(\d\d)([0-5]\d)([0-5]\d)?)");
        std::wsmatch parts;
        if (!std::regex_match(text, parts, pattern))
            return false;
        const std::size_t first = parts[1].matched ? 1 : 4;
        std::chrono::seconds length{};
        for (std::size_t i = first; i < first + 3; ++i)
            length = 60 * length + std::chrono::seconds(parts[i].matched ? std::stoi(parts[i]) : 0);
        days = ToDays(length);
        return true;
    }

    const wchar_t* GetMarks() const override { return L":"; }
};

class DefMonitTimerDialogC : public GUI::StandardDialogC {
    enum LineIdT : long { ID_StartDate = 1, ID_StartTime, ID_EndDate, ID_EndTime, ID_Interval, ID_StopFor };

public:
    explicit DefMonitTimerDialogC(SetsModelC& model)
        : StandardDialogC(APPLICATION), m_oModel(model), m_oConfig(model.GetConfigModel())
    {
        const double now = ToDays(Now());
        SetTitleTok(T::TimerTitle);
        SetHelpTok(T::TimerHelp);
        AddLine(*this, {.id = ID_StartDate, .kind = L::IC_Date, .label = T::BeginDate})->SetValueStd(now);
        AddLine(*this, {.id = ID_StartTime, .kind = L::IC_Time, .label = T::BeginTime})->SetValueStd(now);
        AddLine(*this, {.id = ID_EndDate, .kind = L::IC_Date, .label = T::EndDate})->SetValueStd(now + 1);
        AddLine(*this, {.id = ID_EndTime, .kind = L::IC_Time, .label = T::EndTime})->SetValueStd(now + 1);
        InsertEmptyLineHalf();
        auto interval = std::make_unique<EditIntervalCtrlC>();
        interval->SetRangeStd(MIN_INTERVAL, MAX_INTERVAL);
        AddLine(*this, {.id = ID_Interval, .kind = L::IC_Time, .label = T::Interval, .value = &m_oConfig.m_dInterval})
            ->SetInputCtrl(std::move(interval), L::IC_Time);
        InsertEmptyLineHalf();
        m_oStopFor.AddTo(*this, m_oConfig, ID_StopFor);
        SetFunctionKey(F1, T::ContKey, [this] { Accept(); });
    }

    void RefreshControls() override
    {
        StandardDialogC::RefreshControls();
        m_oStopFor.Follow();
    }

private:
    static std::chrono::seconds Now() { return ToSeconds(GUI::EditTimeCtrlC::GetActualTime()); }

    std::chrono::seconds GetTime(LineIdT date, LineIdT time) const
    {
        const auto value = [this](long id) { return ToSeconds(GetLine(*this, id)->GetValueStd()); };
        return std::chrono::floor<std::chrono::days>(value(date)) + value(time) % std::chrono::days(1);
    }

    void Accept()
    {
        const bool isStartTyped =
            GetLine(*this, ID_StartDate)->GetChangedByUser() || GetLine(*this, ID_StartTime)->GetChangedByUser();
        if (!TakeInput())
            return;
        m_oStopFor.Store(m_oConfig);
        if (!Define({GetTime(ID_StartDate, ID_StartTime), GetTime(ID_EndDate, ID_EndTime),
                     ToSeconds(m_oConfig.m_dInterval)},
                    isStartTyped))
            return void(SetFocus(ID_StartDate));
        ABL::TellIfNotStored(m_oConfig.StoreConfigData());
        Close(EC_KEY_CONT);
    }

    // A start that the screen has proposed a moment ago means now.
    bool Define(ScheduleT schedule, bool isStartTyped)
    {
        const auto now = Now();
        if (schedule.start > schedule.end)
            return SwitchOff(M::AskStartAfterEnd);
        if (now > schedule.end)
            return SwitchOff(M::AskEndPassed);
        if (now > schedule.start && !isStartTyped && now - schedule.start < std::chrono::minutes(2))
            schedule.start = now;
        if (now > schedule.start) {
            schedule.start = schedule.GetDue(schedule.CountPassed(now));
            if (schedule.start > schedule.end)
                return SwitchOff(M::AskEndPassed);
            if (!IsConfirmed(M::AskStartPassed))
                return false;
        }
        const auto present = m_oModel.m_oRun.GetSets().size();
        const auto total = present + static_cast<std::size_t>(schedule.CountCycles());
        if (total > MAX_SETS && !IsConfirmed(M::AskLimitSets))
            return false;
        m_oModel.m_oSchedule = schedule;
        m_oModel.m_unSetsBeforeMonitoring = present;
        m_oModel.m_unNumberOfSets = std::min(total, MAX_SETS);
        return true;
    }

    bool SwitchOff(const ABL::MessageIdT& question)
    {
        m_oConfig.m_bMonitoring = !IsConfirmed(question);
        return !m_oConfig.m_bMonitoring;
    }

    SetsModelC& m_oModel;
    ConfigModelC& m_oConfig;
    StopForLinesC m_oStopFor;
};

template <class DialogC>
ControllerPtrT MakeScreen(SetsModelC& model)
{
    auto screen = std::make_unique<GUI::ControllerC>();
    screen->AddDialog(0, std::make_unique<DialogC>(model), true);
    return screen;
}
} // namespace

ControllerPtrT MakeSetCountScreen(SetsModelC& model)
{
    return MakeScreen<SetNbInputDialogC>(model);
}

ControllerPtrT MakeTimerScreen(SetsModelC& model)
{
    return MakeScreen<DefMonitTimerDialogC>(model);
}
} // namespace SOA
