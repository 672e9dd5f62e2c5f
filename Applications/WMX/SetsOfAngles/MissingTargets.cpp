#include "Applications/WMX/SetsOfAngles/MissingTargets.h"

#include "Applications/WMX/SetsOfAngles/Screens.h"

namespace SOA {
namespace {
// "A, B, C (+2)"
StringC ListIds(const RunC& run, const std::vector<std::size_t>& targets)
{
    constexpr std::size_t MAX_NAMED = 3;
    StringC ids;
    for (std::size_t i = 0; i < std::min(targets.size(), MAX_NAMED); ++i)
        ids += (i == 0 ? L"" : L", ") + run.GetTargets()[targets[i]].pointId;
    return targets.size() > MAX_NAMED ? ids + UTL::Format(L" (+%d)", targets.size() - MAX_NAMED) : ids;
}

bool LeaveOutLastSet(SetsModelC& model)
{
    model.m_oRun.DeleteLastSet();
    model.m_unNumberOfSets = model.m_oRun.GetSets().size();
    return true;
}

// When a further set breaks off, those before it are whole without it. False: NO
bool EndIncompleteSet(SetsModelC& model, std::size_t set, const StringC& no)
{
    RunC& run = model.m_oRun;
    std::vector<std::size_t> missing;
    for (std::size_t target = 0; target < run.GetTargets().size(); ++target) {
        if (!run.IsMeasured(target, set))
            missing.push_back(target);
    }
    const bool isFurther = set > 0 && set + 1 == run.GetSets().size();
    if (isFurther && missing.size() == run.GetTargets().size())
        return IsConfirmed(M::AskLeaveOutSet, set + 1, no) && LeaveOutLastSet(model);
    const ABL::MsgDefC question(isFurther ? M::AskRemoveOrLeaveOut : M::AskRemoveTarget, set + 1, ListIds(run, missing),
                                no);
    GUI::MessageDialogC dialog(APPLICATION);
    question.ApplyTo(dialog);
    if (isFurther)
        dialog.SetFunctionKey(GUI::FunctionKeyI::F2, {T::DropKey});
    if (dialog.Execute() != ABL::AnswerT::MBR_Yes)
        return dialog.GetResultAsFK() == GUI::FunctionKeyI::F2 && LeaveOutLastSet(model);
    for (; !missing.empty(); missing.pop_back())
        run.DeleteTarget(missing.back());
    return true;
}
} // namespace

bool EndIncompleteSets(SetsModelC& model, const std::function<std::optional<std::size_t>()>& findSet,
                       const std::function<StringC()>& describeNo)
{
    while (const auto set = findSet()) {
        if (!EndIncompleteSet(model, *set, describeNo()))
            return false;
        model.OnRunChanged();
    }
    return true;
}
} // namespace SOA
