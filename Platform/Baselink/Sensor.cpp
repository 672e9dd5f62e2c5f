#include "Baselink/Sensor.h"

#include "Baselink/ApplCommunicator.h"
#include "Baselink/Files/Archive.h"
#include "Baselink/Files/File.h"

#include <atomic>
#include <bit>

namespace CPI {
namespace {
std::atomic<SensorC*> s_poInstance;

RetCodeT ToRetCode(const std::error_code& oError)
{
    return oError ? RC_FAILED : RC_OK;
}
} // namespace

OperationC::~OperationC() = default;

SensorC::SensorC()
{
    s_poInstance = this;
}

SensorC::~SensorC()
{
    SensorC* poThis = this;
    s_poInstance.compare_exchange_strong(poThis, nullptr);
}

SensorC* SensorC::GetInstance()
{
    if (SensorC* poInstance = s_poInstance)
        return poInstance;
    struct FileServicesC : SensorC {
        FileServicesC() { s_poInstance = nullptr; } // does not stand in the way of a sensor
    };
    static FileServicesC& oFileServices = *new FileServicesC;
    return &oFileServices;
}

SensorC* Sensor()
{
    return SensorC::GetInstance();
}

bool SensorC::Activate()
{
    return false;
}
bool SensorC::Deactivate()
{
    return false;
}
unsigned short SensorC::GetMeasHandleLast() const
{
    return 0;
}
bool SensorC::GetPosition(unsigned short, SDI::PositionC&) const
{
    return false;
}

bool SensorC::GetInstrumentId(std::wstring& strId) const
{
    SystemArchiveC oArchive(0, 160);
    return oArchive.Load() && (oArchive >> strId).IsGood();
}

bool SensorC::GetPath(DeviceT eDevice, long lFileType, std::string& strPath) const
{
    strPath.clear();
    const auto unDevice = static_cast<unsigned>(eDevice);
    return std::has_single_bit(unDevice) && lFileType >= 0 && lFileType <= 0xFFFF &&
           CDT::FIL::PathMapC::getPath(static_cast<unsigned short>(std::countr_zero(unDevice)),
                                       static_cast<unsigned short>(lFileType), strPath);
}

RetCodeT SensorC::MakeDir(const std::filesystem::path& oFolder)
{
    std::error_code oError;
    std::filesystem::create_directories(oFolder, oError);
    return std::filesystem::is_directory(oFolder, oError) ? RC_OK : RC_FAILED;
}

RetCodeT SensorC::RemoveDir(const std::filesystem::path& oFolder)
{
    std::error_code oError;
    if (!std::filesystem::is_directory(oFolder, oError))
        return RC_NOT_AVAILABLE;
    std::filesystem::remove(oFolder, oError);
    return ToRetCode(oError);
}

RetCodeT SensorC::RemoveFile(const std::filesystem::path& oFile)
{
    std::error_code oError;
    if (std::filesystem::is_directory(oFile, oError))
        return RC_FAILED;
    const bool bRemoved = std::filesystem::remove(oFile, oError);
    return bRemoved || oError ? ToRetCode(oError) : RC_NOT_AVAILABLE;
}

RetCodeT SensorC::CopyFile(const std::filesystem::path& oFrom, const std::filesystem::path& oTo)
{
    std::error_code oError;
    if (!std::filesystem::is_regular_file(oFrom, oError))
        return RC_NOT_AVAILABLE;
    return BSS::BIO::CopyWhole(oFrom, oTo) ? RC_OK : RC_FAILED;
}

RetCodeT SensorC::RenameFile(const std::filesystem::path& oFrom, const std::filesystem::path& oTo)
{
    std::error_code oError;
    if (!std::filesystem::exists(oFrom, oError))
        return RC_NOT_AVAILABLE;
    std::filesystem::rename(oFrom, oTo, oError);
    if (oError != std::errc::cross_device_link)
        return ToRetCode(oError);
    const RetCodeT rc = CopyFile(oFrom, oTo);
    return rc == RC_OK ? RemoveFile(oFrom) : rc;
}

ApplCommunicatorC* SensorC::GetApplCommunicator()
{
    static ApplCommunicatorC& oCommunicator = *new ApplCommunicatorC;
    return &oCommunicator;
}
} // namespace CPI
