#pragma once

#include "Common/StationBase/MeasCtrl/MeasErrorHandler.h"

namespace SOA {
class SetsModelC;

// The errors of a measurement while the sets run: their messages close by themselves, or are only a note.
class SoaMeasErrorHandlerC : public WBL::MeasErrorHandlerC {
public:
    explicit SoaMeasErrorHandlerC(const SetsModelC& model) : m_oModel(model) {}

    HandlingKindT HandleMeasError(MeasErrorT, MeasErrorSourceT, unsigned long datum) override;

    // Of the time since Clear: an error was handled; and the last one leaves the target to be measured again
    bool HasHandledError() const { return m_bHandled; }
    bool RemeasurePoint() const { return m_bRemeasure; }
    void Clear() { m_bHandled = m_bRemeasure = false; }

private:
    const SetsModelC& m_oModel;
    bool m_bHandled = false;
    bool m_bRemeasure = false;
};
} // namespace SOA
