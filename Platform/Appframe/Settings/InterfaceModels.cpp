#include "Appframe/Settings/InterfaceModels.h"

#include "Baselink/Files/Archive.h"

namespace ABL {
namespace {
constexpr unsigned long KEY_Prediction = CCF::RtmeInConfigC::ID;
}

bool ConfigRealTimeModeModelC::LoadConfigData()
{
    m_bPrediction = false;
    CPI::ConfigSetArchiveC archive(0, KEY_Prediction);
    if (archive.SetConfigSetProxy(GetConfigSetProxy()) && archive.Load())
        archive >> m_bPrediction;
    return InterfaceRecordModelC::LoadConfigData();
}

bool ConfigRealTimeModeModelC::StoreConfigData()
{
    CPI::ConfigSetArchiveC archive(0, KEY_Prediction, 1);
    archive << m_bPrediction;
    return InterfaceRecordModelC::StoreConfigData() && archive.SetConfigSetProxy(GetConfigSetProxy()) &&
           archive.Store();
}
} // namespace ABL
