#pragma once

#include "Baselink/ReturnCode.h"
#include "Baselink/Task.h"
#include "Toolbox/RefCounter.h"

#include <cstddef>
#include <string>
#include <vector>

namespace BSS::HAL {
class HardwareControllerC;
}
namespace CCF {
class CommonConfigSetC;
class CommonConfigSetProxyC;
class ConfigBaseC;
class ConfigSetVersionC;
class RecordStreamC;
} // namespace CCF
namespace CCF::SYS {
class CommonSystemConfigSetC;
}
namespace CCF::USR {
class CommonUserConfigSetC;
class DefaultConfigSetI;
} // namespace CCF::USR

namespace CCF {
class ConfigBaseC {
public:
    virtual ~ConfigBaseC() = default;
    virtual RetCodeT serialize2Buffer(unsigned short& unSize, unsigned char* pBuffer) = 0;
    virtual RetCodeT deserializeFromBuffer(unsigned short unSize, const unsigned char* pBuffer) = 0;
    virtual unsigned short getId() const { return 0; }

    // port-use bits, see Interface.h
    virtual unsigned long IsPortUsed(unsigned char) const { return 0; }

    virtual void setDefault() {}
};

// File id 200, two bytes (0, 1)
class ConfigSetVersionC : public ConfigBaseC {
public:
    ConfigSetVersionC(unsigned char ucMajor, unsigned char ucMinor);
    unsigned char getMajor() const;
    unsigned char getMinor() const;
    RetCodeT serialize2Buffer(unsigned short& unSize, unsigned char* pBuffer) override;
    RetCodeT deserializeFromBuffer(unsigned short unSize, const unsigned char* pBuffer) override;
};

// Does each step for the records added to it
class CommonConfigSetC {
public:
    virtual ~CommonConfigSetC() = default;

    // Reads the records; missing or damaged ones keep their values
    virtual RetCodeT load(const char* szName);

    // Refreshes the records from the system
    virtual RetCodeT get();

    // Pushes every record into the system
    virtual RetCodeT activate();

    virtual RetCodeT save();

    // RC_FAILED when a record does not fit into the set
    virtual RetCodeT checkConsistency();

    virtual RetCodeT getPath(std::string&) const;
    virtual RetCodeT getFileName(std::string&) const;

    // Record id − base id = id in the file: 0 system, 2000 user
    virtual unsigned short getBaseId() const;

    // The set's own copy; null when it has none
    ConfigBaseC* getRecord(unsigned short unId) const;

    // Held while a record is copied from or into the set
    BSS::TSK::LockC& getLock();

protected:
    // A member of the derived set, in its constructor
    void addRecord(ConfigBaseC&);
};
namespace SYS {
// Always "system.ffg"
class CommonSystemConfigSetC : public CommonConfigSetC {
public:
    virtual RetCodeT writeFactoryDefaults();
    BSS::HAL::HardwareControllerC* getHardwareController() const;
};
} // namespace SYS
namespace USR {
// built-in sets: images of a ".ffg" and a ".afg" file
class DefaultConfigSetI {
public:
    virtual ~DefaultConfigSetI() = default;
    virtual unsigned char getDefConfigNo(unsigned long ulDefConfigId) = 0;
    virtual unsigned long getFWDefConfigDataSize(unsigned long ulId, unsigned char ucIndex) = 0;
    virtual unsigned long getApplDefConfigDataSize(unsigned long ulId, unsigned char ucIndex) = 0;
    virtual const unsigned char* getFWDefConfigData(unsigned long ulId, unsigned char ucIndex) = 0;
    virtual const unsigned char* getApplDefConfigData(unsigned long ulId, unsigned char ucIndex) = 0;
};
class CommonUserConfigSetC : public CommonConfigSetC {
public:
    const std::wstring& getName() const;
    void setName(const std::wstring&);
    virtual unsigned long IsPortUsed(unsigned char ucPort);
    virtual unsigned long getPortLayoutCode();
    virtual RetCodeT activateInitialConfiguration();
    virtual DefaultConfigSetI* getDefaultConfigSet();
    BSS::HAL::HardwareControllerC* GetHardwareController() const;

protected:
    RetCodeT activateInitConfig(CommonUserConfigSetC&);
    void enableDirectUserConfigStore(bool);
    bool getUniqueConfigSetFileName(const char* szExtension, std::string& strName, bool bFullPath);
};
} // namespace USR

// Handle of a pair of sets
class CommonConfigSetProxyC : public BSS::UTI::RefCounterC {
public:
    // Not active: owns both
    CommonConfigSetProxyC(SYS::CommonSystemConfigSetC*, USR::CommonUserConfigSetC*, bool bActive);

    void getConfigSet(SYS::CommonSystemConfigSetC*&) const;
    void getConfigSet(USR::CommonUserConfigSetC*&) const;
    bool isActive() const;
};

// How every library names a pair of sets; empty = the active sets
using ConfigSetPtrT = UTL::RefPtrC<CommonConfigSetProxyC>;

// The same call writes the fields of a record and reads them
class RecordStreamC {
public:
    // Version of the record
    bool IsReading() const;
    unsigned char GetMinor() const;

    // little-endian; bool 1 byte, enumerations and long 4, texts 16 UTF-16 units, anything else by its own Fields
    template <class... T>
    RecordStreamC& operator()(T&... fields);

    // unCount items in room for unSlots
    template <class T>
    RecordStreamC& Slots(std::vector<T>&, std::size_t unCount, std::size_t unSlots);
};

// Base of every record; Set is one of the two sets above
template <class Set, class Config>
class CommonConfigC : public ConfigBaseC {
public:
    // Copies the set's record into this object
    RetCodeT get(ConfigSetPtrT = {});

    RetCodeT activate(ConfigSetPtrT, bool bNotify = true);

    // The active set
    RetCodeT activate(bool bNotify = true);

    RetCodeT checkConsistency(ConfigSetPtrT = {});

    // True at first: a failed activation puts the old values back into force
    void setRestoreMasterFlag(bool);

    // Config::ID
    unsigned short getId() const override;

    // Version (0, Config::VERSION), then Config::Fields
    RetCodeT serialize2Buffer(unsigned short& unSize, unsigned char* pBuffer) override;

    // Versions Config::OLDEST to VERSION
    RetCodeT deserializeFromBuffer(unsigned short unSize, const unsigned char* pBuffer) override;

protected:
    // Before anything is stored; may correct this object's own values
    virtual RetCodeT checkDataConsistency(Set&) { return CPI::RC_OK; }

    virtual RetCodeT activateInSystem(Set&) { return CPI::RC_OK; }
};
template <class C>
using SystemConfigC = CommonConfigC<SYS::CommonSystemConfigSetC, C>;
template <class C>
using UserConfigC = CommonConfigC<USR::CommonUserConfigSetC, C>;
} // namespace CCF
