#include "NimboCore/Settings/SensorTypeProperties.h"

#include "Baselink/Registry.h"
#include "NimboCore/Sensor/SensorLoader.h"
#include "NimboCore/Settings/Instrument.h"
#include "Sensorik/Common/SensorI.h"

namespace NCF {

namespace {
struct CodesT {
    unsigned short unFirst, unLast;
    unsigned char ucValue;
};

constexpr CodesT CLASSES[] = {
    {162, 162, 1}, {165, 165, 1},                                                                               //
    {50, 50, 2},   {64, 67, 2},   {320, 323, 2},                                                                //
    {51, 52, 3},   {68, 75, 3},   {140, 141, 3}, {300, 301, 3}, {309, 310, 3}, {324, 331, 3},                   //
    {53, 54, 4},   {76, 83, 4},   {142, 143, 4}, {302, 302, 4}, {311, 311, 4}, {332, 335, 4}, {373, 376, 4},    //
    {55, 55, 5},   {61, 61, 5},   {84, 87, 5},   {108, 111, 5}, {130, 130, 5}, {172, 173, 5}, {200, 200, 5},    //
    {308, 308, 5}, {336, 339, 5}, {360, 363, 5}, {372, 372, 5},                                                 //
    {56, 56, 6},   {88, 91, 6},   {340, 343, 6},                                                                //
    {57, 58, 7},   {62, 63, 7},   {92, 99, 7},   {112, 119, 7}, {160, 160, 7}, {163, 163, 7}, {166, 166, 7},    //
    {170, 171, 7}, {303, 304, 7}, {306, 307, 7}, {344, 351, 7}, {364, 371, 7}, {385, 387, 7},                   //
    {59, 60, 8},   {100, 107, 8}, {161, 161, 8}, {164, 164, 8}, {169, 169, 8}, {305, 305, 8}, {352, 359, 8},    //
    {388, 393, 8}, {397, 399, 8},                                                                               //
    {17, 17, 9},   {27, 27, 10},  {16, 16, 11},  {26, 26, 12},  {18, 18, 13},  {28, 28, 14},  {3900, 3904, 15}, //
    {167, 168, 16}};

constexpr CodesT ACCURACIES[] = {
    {50, 63, 0},     {140, 143, 0},   {160, 162, 0}, {167, 167, 0}, {170, 170, 0},   {200, 200, 0},   {300, 311, 0},
    {3900, 3900, 0}, {163, 164, 1},   {168, 169, 1}, {171, 172, 1}, {130, 130, 2},   {165, 166, 2},   {173, 173, 2},
    {372, 372, 2},   {376, 376, 2},   {391, 393, 2}, {398, 399, 2}, {3901, 3901, 2}, {375, 375, 3},   {387, 387, 3},
    {390, 390, 3},   {3902, 3902, 3}, {374, 374, 4}, {386, 386, 4}, {389, 389, 4},   {3903, 3903, 4}, {373, 373, 5},
    {397, 397, 5},   {3904, 3904, 5}, {385, 385, 6}, {388, 388, 6}};

constexpr unsigned char UNKNOWN_ACCURACY = 7;

unsigned char Find(std::span<const CodesT> aoTable, unsigned short unCode, unsigned char ucElse)
{
    for (const CodesT& oCodes : aoTable)
        if (unCode >= oCodes.unFirst && unCode <= oCodes.unLast)
            return oCodes.ucValue;
    return ucElse;
}

bool IsOneOf(unsigned short unCode, std::initializer_list<unsigned short> aunCodes)
{
    return std::ranges::find(aunCodes, unCode) != aunCodes.end();
}

bool IsReduced(unsigned short unCode)
{
    return unCode >= 3900 && unCode <= 3904;
}

// Made for positions by satellite.
bool IsGnss(unsigned short unCode)
{
    return (unCode >= 16 && unCode <= 18) || (unCode >= 26 && unCode <= 28);
}

bool IsMonitoring(unsigned short unCode)
{
    return IsOneOf(unCode, {160, 163, 166, 172, 173});
}

bool IsOptionFitted(const char* szName)
{
    return BSS::UTI::RegistryC::Instance().GetDword("Configuration", szName) != 0;
}

// What a remote instrument says of itself, where its kind tells it.
std::optional<bool> HasRemoteLock()
{
    constexpr std::uint32_t LOCK = 1 << 11;
    SEN::RmiI* poRemote = SEN::getRemoteInstrument();
    std::uint16_t unKind = 0;
    std::uint32_t ulFeatures = 0;
    if (!poRemote || poRemote->getIdentification(unKind, ulFeatures) != RC_OK)
        return std::nullopt;
    if (unKind == 300 || unKind == 301)
        return (ulFeatures & LOCK) != 0;
    return unKind >= 400 && unKind <= 403 ? std::optional(false) : std::nullopt;
}
} // namespace

SensorTypePropertiesC::SensorClassT SensorTypePropertiesC::getSensorClass(unsigned short unSensorType) const
{
    return static_cast<SensorClassT>(Find(CLASSES, unSensorType, SC_Unknown));
}

// Families of four follow each other from the coarsest number to the finest.
ANG::AccuracyT SensorTypePropertiesC::getSensorAccuracy(unsigned short unSensorType) const
{
    if ((unSensorType >= 64 && unSensorType <= 119) || (unSensorType >= 320 && unSensorType <= 371))
        return static_cast<ANG::AccuracyT>(5 - unSensorType % 4);
    return static_cast<ANG::AccuracyT>(Find(ACCURACIES, unSensorType, UNKNOWN_ACCURACY));
}

double SensorTypePropertiesC::getAngleDeviation(ANG::AccuracyT eClass)
{
    constexpr double SECONDS[] = {0.5, 1, 2, 3, 5, 7, 10};
    return eClass < std::size(SECONDS) ? SECONDS[eClass] : 0;
}

bool SensorTypePropertiesC::isMadeWithTargetRecognition(unsigned short unSensorType) const
{
    const auto eClass = getSensorClass(unSensorType);
    return (eClass >= 5 && eClass <= 8) || IsReduced(unSensorType);
}

bool SensorTypePropertiesC::isKBXHotshoeAvailable() const
{
    return !hasOstrelFeatures() && IsOptionFitted("HWOptionKBXHotshoe");
}
bool SensorTypePropertiesC::isKBXBluetoothAvailable() const
{
    return IsOptionFitted("HWOptionKBXBluetooth");
}
bool SensorTypePropertiesC::hasHarvaneFeatures() const
{
    return getSensorType() >= 160 && getSensorType() <= 173;
}
bool SensorTypePropertiesC::hasMonitoringFeatures() const
{
    return IsMonitoring(getSensorType());
}
bool SensorTypePropertiesC::hasAngleCheckAndRebootFeatures() const
{
    return hasHarvaneFeatures() && SEN::getSensor().getAng().isSensorCalibrationCompleted();
}
bool SensorTypePropertiesC::isQuorixAUTLimited() const
{
    return IsReduced(getSensorType());
}
bool SensorTypePropertiesC::isFieldToOfficeAvailable() const
{
    return (isKBXHotshoeAvailable() || hasProperty(PROP_REMOTE)) && !hasProperty(PROP_NO_GNSS);
}
bool SensorTypePropertiesC::isSensorCalibrationCompleted() const
{
    SEN::SensorI& oSensor = SEN::getSensor();
    SEN::ZsMeasureI& oSearch = oSensor.getAta().getZSMeas();
    return oSensor.getEdm().isSensorCalibrationCompleted() && oSensor.getAng().isSensorCalibrationCompleted() &&
           oSensor.getTmc().isSensorCalibrationCompleted() &&
           (!oSearch.isSensorAvailable() || oSearch.isSensorCalibrationCompleted());
}
bool SensorTypePropertiesC::isTolvikTelescopeAvailable() const
{
    return SEN::getSensor().getEdm().isTolvikAvailable();
}
bool SensorTypePropertiesC::isTolvikTelescopeLoaderOnlyAvailable() const
{
    return SEN::getSensor().getEdm().isTolvikLoaderOnly();
}
bool SensorTypePropertiesC::isSensorFirmwareActual() const
{
    return SEN::getSensor().getCentralServices().checkSensorVersion() == RC_OK;
}
bool SensorTypePropertiesC::isSmallDistanceSensor() const
{
    return getSensorType() == 169;
}
bool SensorTypePropertiesC::isLimitedSpeed() const
{
    return IsOneOf(getSensorType(), {172, 173});
}

unsigned long SensorTypePropertiesC::getDefConfigId() const
{
    const unsigned long ulClass = getSensorClass();
    const bool bHotshoe = isKBXHotshoeAvailable();
    if (ulClass == 1)
        return bHotshoe ? 7 : 20;
    if (ulClass >= 3 && ulClass <= 8)
        return bHotshoe ? ulClass + 5 : ulClass - 2;
    if (ulClass >= 9 && ulClass <= 14)
        return ulClass + 5;
    if (ulClass >= 15)
        return ulClass + 8;
    return bHotshoe ? 7 : 0;
}

bool SensorTypePropertiesC::isInternetInterfaceAvailable() const
{
    return !hasRoboticsFeatures() && hasSerialNet();
}
bool SensorTypePropertiesC::isLockModeAvailable() const
{
    if (hasMonitoringFeatures() || IsReduced(getSensorType()))
        return false;
    const std::optional<bool> obRemote = hasProperty(PROP_REMOTE) ? HasRemoteLock() : std::nullopt;
    return obRemote.value_or(IsFitted(DEV_TARGET_RECOGNITION));
}
bool SensorTypePropertiesC::hasLockModeWithZephAntenna() const
{
    return getSensorType() >= 161 && getSensorType() <= 169 && !IsMonitoring(getSensorType());
}
bool SensorTypePropertiesC::hasEDM() const
{
    return !IsOneOf(getSensorType(), {167, 168});
}
bool SensorTypePropertiesC::useZephStationCnfg() const
{
    return !hasOstrelFeatures();
}
bool SensorTypePropertiesC::isEdmPreciseAvailable() const
{
    return IsOneOf(getSensorType(), {160, 161, 163, 164, 166, 169});
}
bool SensorTypePropertiesC::isAutomaticPrismSearchAvailable() const
{
    return !IsReduced(getSensorType()) && IsFitted(DEV_TARGET_RECOGNITION);
}
bool SensorTypePropertiesC::isEdmAndQtkConfigShared() const
{
    return hasQT44RoboticsFeatures() || IsReduced(getSensorType());
}
bool SensorTypePropertiesC::hasResectionHelmert() const
{
    return !IsReduced(getSensorType()) && hasEDM();
}
bool SensorTypePropertiesC::hasLocalResection() const
{
    return hasResectionHelmert();
}
bool SensorTypePropertiesC::hasGpsRtkInterface() const
{
    return IsGnss(getSensorType()) || isKBXHotshoeAvailable();
}
bool SensorTypePropertiesC::hasExportJobInterface() const
{
    return !hasQT44RoboticsFeatures() && (!IsReduced(getSensorType()) || isKBXHotshoeAvailable());
}
bool SensorTypePropertiesC::hasQuorixModeInterface() const
{
    return !IsGnss(getSensorType()) && !IsOneOf(getSensorType(), {3802, 3855});
}
bool SensorTypePropertiesC::hasTlkModeInterface() const
{
    return !IsGnss(getSensorType()) && !IsReduced(getSensorType());
}
bool SensorTypePropertiesC::hasQzfOutputInterface() const
{
    return !hasQT44RoboticsFeatures();
}
bool SensorTypePropertiesC::hasEasyDeviceConfig() const
{
    return IsReduced(getSensorType()) && !isKBXHotshoeAvailable();
}
bool SensorTypePropertiesC::hasFixPointJob() const
{
    return !IsReduced(getSensorType());
}

} // namespace NCF
