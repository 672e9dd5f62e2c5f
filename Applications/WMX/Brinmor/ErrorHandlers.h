#pragma once

#include "Common/StationBase/MeasCtrl/MeasErrorHandler.h"

namespace BMR {
class ComInterfaceC;

// Nobody stands at the instrument: the rover is told of each error, in place of a message.
class StandardErrorHandlerC : public WBL::MeasErrorHandlerC {
public:
    explicit StandardErrorHandlerC(ComInterfaceC& rover) : m_oRover(rover) {}

    HandlingKindT HandleMeasError(MeasErrorT, MeasErrorSourceT, unsigned long datum) override;

private:
    ComInterfaceC& m_oRover;
};
} // namespace BMR
