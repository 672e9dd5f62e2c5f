#pragma once

#include "Sensorik/Common/SensorI.h"

#include <filesystem>

namespace LOB {
// Loads a firmware file (SRecords.h) into the sensor board.
class CaldoraFWLoaderC : public BSS::TSK::SysComponentC {
public:
    static constexpr RetCodeT RC_SAME_VERSION = 0x03201012;

    explicit CaldoraFWLoaderC(SEN::RemoteSensorLoaderI& oBoard) : m_oBoard(oBoard) {}

    RetCodeT start(BSS::TSK::StartModeT) override;

    // Nothing is sent of a file that is not sound (RC_INVALID_VALUE; the user is told why), nor, unless it is forced,
    // of the version that the board has. The board's first failure ends the load.
    RetCodeT load(const std::filesystem::path&, bool bForced = false);

private:
    SEN::RemoteSensorLoaderI& m_oBoard;
};
} // namespace LOB
