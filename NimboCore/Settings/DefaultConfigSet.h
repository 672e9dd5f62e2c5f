#pragma once

#include "Baselink/Config.h"

#include <string>

namespace NCF {
namespace USR {
// The configuration sets that an instrument is delivered with, by SensorTypePropertiesC::getDefConfigId and their
// number from 0. Size 0 and null where there is none; the images stay as long as the program runs.
class DefaultConfigSetC : public CCF::USR::DefaultConfigSetI {
public:
    unsigned char getDefConfigNo(unsigned long ulDefConfigId) override;
    unsigned long getFWDefConfigDataSize(unsigned long ulId, unsigned char ucIndex) override;
    unsigned long getApplDefConfigDataSize(unsigned long ulId, unsigned char ucIndex) override;
    const unsigned char* getFWDefConfigData(unsigned long ulId, unsigned char ucIndex) override;
    const unsigned char* getApplDefConfigData(unsigned long ulId, unsigned char ucIndex) override;
};
} // namespace USR

// "system.ffg" and "system.afg" of a new instrument.
std::string GetFactoryRecords();
std::string GetFactorySettings();
} // namespace NCF
