#include "Sensorik/Caldora/FWLoader.h"

#include "Baselink/System.h"
#include "Sensorik/Caldora/SRecords.h"

#include <fstream>

namespace LOB {

// The instrument starts also without a board.
RetCodeT CaldoraFWLoaderC::start(BSS::TSK::StartModeT)
{
    m_oBoard.resetFirmwareRecoveryFlag();
    return RC_OK;
}

RetCodeT CaldoraFWLoaderC::load(const std::filesystem::path& oPath, bool bForced)
{
    std::ifstream oFile(oPath);
    std::string strFault = "it cannot be read";
    const std::optional<FirmwareT> ooFirmware = oFile ? ReadSRecords(oFile, strFault) : std::nullopt;
    if (!ooFirmware) {
        OAL::TellUser("The firmware file " + oPath.string() + " is not loaded: " + strFault + ".");
        return CPI::RC_INVALID_VALUE;
    }

    constexpr std::array<std::uint16_t, 3> NONE{};
    auto aunHas = NONE;
    const bool bKnown = m_oBoard.getSensorFWVersion(aunHas[0], aunHas[1], aunHas[2]) == RC_OK && aunHas != NONE;
    if (bKnown && aunHas == ooFirmware->aunVersion && !bForced)
        return RC_SAME_VERSION;

    if (const RetCodeT lCode = m_oBoard.openTransfer(ooFirmware->ulLength); lCode != RC_OK)
        return lCode;
    for (const TransferDataT& oBlock : CutIntoBlocks(ooFirmware->vecRecords))
        if (const RetCodeT lCode = m_oBoard.transfer(oBlock); lCode != RC_OK)
            return lCode;
    m_oBoard.closeTransfer();
    return RC_OK;
}

} // namespace LOB
