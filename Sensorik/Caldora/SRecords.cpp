#include "Sensorik/Caldora/SRecords.h"

#include <charconv>
#include <cstdio>
#include <numeric>
#include <stdexcept>

namespace LOB {

namespace {
enum class KindT { Header, Data, Count, End };

struct RecordT : DataRecordT {
    KindT eKind;
};

void Demand(bool bHolds, const char* szElse)
{
    if (!bHolds)
        throw std::invalid_argument(szElse);
}

std::vector<std::uint8_t> FromHex(std::string_view strDigits)
{
    Demand(strDigits.size() % 2 == 0, "wrong length");
    std::vector<std::uint8_t> vecBytes(strDigits.size() / 2);
    for (const char* p = strDigits.data(); std::uint8_t & uc : vecBytes) {
        Demand(std::from_chars(p, p + 2, uc, 16).ptr == p + 2, "no hexadecimal digit");
        p += 2;
    }
    return vecBytes;
}

// "S", type, then as hexadecimal bytes: their count, address, data, checksum.
RecordT ReadRecord(std::string_view strLine)
{
    constexpr std::size_t ADDRESS_BYTES[] = {2, 2, 3, 4, 0, 2, 3, 4, 3, 2};
    Demand(strLine.size() >= 2 && strLine[0] == 'S' && strLine[1] >= '0' && strLine[1] <= '9' && strLine[1] != '4',
           "no S-record");
    const int iType = strLine[1] - '0';
    const std::vector<std::uint8_t> vecBytes = FromHex(strLine.substr(2));
    Demand(vecBytes.size() >= ADDRESS_BYTES[iType] + 2 && vecBytes[0] == vecBytes.size() - 1, "wrong length");
    Demand(std::accumulate(vecBytes.begin(), vecBytes.end(), 0u) % 256 == 255, "wrong checksum");

    const auto itData = vecBytes.begin() + 1 + ADDRESS_BYTES[iType];
    const auto ulAddress =
        std::accumulate(vecBytes.begin() + 1, itData, 0u, [](unsigned ui, unsigned uc) { return ui << 8 | uc; });
    const KindT eKind = iType == 0 ? KindT::Header : iType <= 3 ? KindT::Data : iType <= 6 ? KindT::Count : KindT::End;
    const RecordT oRecord{{ulAddress, std::string(itData, vecBytes.end() - 1)}, eKind};
    Demand(ulAddress + oRecord.strBytes.size() <= 1ull << 8 * ADDRESS_BYTES[iType], "data beyond the last address");
    return oRecord;
}

// The length, when the text names it.
std::optional<std::uint32_t> ReadHeader(const std::string& strText, std::array<std::uint16_t, 3>& aunVersion)
{
    for (std::size_t n = 0; n < strText.size(); ++n) {
        std::array<std::uint16_t, 3> aun{};
        std::uint32_t ulLength = 0;
        if (std::isdigit(static_cast<unsigned char>(strText[n])) &&
            std::sscanf(&strText[n], "%5hu.%5hu.%5hu_%9u", &aun[0], &aun[1], &aun[2], &ulLength) == 4)
        {
            aunVersion = aun;
            return ulLength;
        }
    }
    return std::nullopt;
}

FirmwareT Read(std::istream& oFile, unsigned& uiLine)
{
    FirmwareT o;
    std::optional<std::uint32_t> oulDeclared;
    std::optional<KindT> oeLast;
    for (std::string strLine; std::getline(oFile, strLine);) {
        ++uiLine;
        strLine.erase(strLine.find_last_not_of("\r ") + 1);
        if (strLine.empty())
            continue;
        Demand(oeLast != KindT::End, "a record behind the end record");
        const RecordT oRecord = ReadRecord(strLine);
        Demand((oRecord.eKind == KindT::Header) == !oeLast, "the header record is not the first and only one");
        Demand(oRecord.eKind != KindT::Count || oRecord.ulAddress == o.vecRecords.size(), "wrong count of records");
        if (oRecord.eKind == KindT::Header)
            oulDeclared = ReadHeader(oRecord.strBytes, o.aunVersion);
        if (oRecord.eKind == KindT::Data) {
            o.vecRecords.push_back(oRecord);
            o.ulLength += static_cast<std::uint32_t>(oRecord.strBytes.size());
        }
        oeLast = oRecord.eKind;
    }
    Demand(oeLast == KindT::End, "the end record is missing");
    Demand(o.ulLength > 0, "no data");
    Demand(oulDeclared.value_or(o.ulLength) == o.ulLength, "the length of the data is not that of the header");
    return o;
}
} // namespace

std::optional<FirmwareT> ReadSRecords(std::istream& oFile, std::string& strFault)
{
    unsigned uiLine = 0;
    try {
        return Read(oFile, uiLine);
    } catch (const std::invalid_argument& oFault) {
        strFault = "line " + std::to_string(uiLine) + ": " + oFault.what();
        return std::nullopt;
    }
}

std::vector<TransferDataT> CutIntoBlocks(const std::vector<DataRecordT>& vecRecords)
{
    std::vector<TransferDataT> vecBlocks;
    for (const auto& [ulAddress, strBytes] : vecRecords) {
        const auto Takes = [&](const TransferDataT& o) {
            return std::uint64_t(o.ulAddress) + o.unSize == ulAddress && o.unSize + strBytes.size() <= sizeof o.auiData;
        };
        if (strBytes.empty())
            continue;
        if (vecBlocks.empty() || !Takes(vecBlocks.back()))
            vecBlocks.push_back({ulAddress, 0, {}});
        TransferDataT& oBlock = vecBlocks.back();
        oBlock.unSize += static_cast<std::uint16_t>(strBytes.copy(oBlock.auiData + oBlock.unSize, strBytes.size()));
    }
    return vecBlocks;
}

} // namespace LOB
