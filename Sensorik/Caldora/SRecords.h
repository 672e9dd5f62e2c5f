#pragma once

#include "Sensorik/Common/SensorTypes.h"

#include <array>
#include <istream>
#include <optional>
#include <string>
#include <vector>

// Firmware files of the sensor board: S-records. The text of the header record may hold version and length in bytes,
// as in "board-2.10.0_25600"; without them the version is 0.0.0 and the length that of the data.
namespace LOB {
struct DataRecordT {
    std::uint32_t ulAddress;
    std::string strBytes;
};

struct FirmwareT {
    std::array<std::uint16_t, 3> aunVersion{};
    std::uint32_t ulLength = 0;
    std::vector<DataRecordT> vecRecords;
};

// Nothing unless the whole file is sound; the fault then says what is wrong, and where.
std::optional<FirmwareT> ReadSRecords(std::istream&, std::string& strFault);

// Records whose addresses follow on share a block, as long as they fit into it whole.
std::vector<TransferDataT> CutIntoBlocks(const std::vector<DataRecordT>&);
} // namespace LOB
