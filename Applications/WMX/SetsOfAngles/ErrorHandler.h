#pragma once

#include "Common/StationBase/MeasCtrl/MeasErrorHandler.h"

namespace SOA {
class SetsModelC;

// The errors of a measurement while the sets run: their messages close by themselves, or are only a note.
class SoaMeasErrorHandlerC : public WBL::MeasErrorHandlerC {
public:
    explicit SoaMeasErrorHandlerC(const SetsModelC& model) : m_oModel(model) {}

    // Of the time since Clear: an error has ended a measurement; and the user has answered to measure again
    bool HasHandledError() const { return m_bHandled; }
    bool RemeasurePoint() const { return m_bRemeasure; }
    void Clear() { m_bHandled = m_bRemeasure = false; }

private:
    AnswerT ShowError(const ABL::MsgDefC&, GUI::MessageDialogC&) override;

    const SetsModelC& m_oModel;
    bool m_bHandled = false;
    bool m_bRemeasure = false;
};
} // namespace SOA
