#pragma once

#include "Baselink/ReturnCode.h"
#include "Baselink/Task.h"
#include "Toolbox/RefCounter.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace BSS::HAL {
class HardwareControllerC;
}

// Configuration records live in two sets: the system set, one per instrument, and user sets, several, one active.
// Callers copy a record out, change the copy and activate it.
namespace CCF {
class CommonConfigSetC;
struct SystemRecordsT;
struct UserRecordsT;
namespace SYS {
class CommonSystemConfigSetC;
}
namespace USR {
class CommonUserConfigSetC;
}

class ConfigBaseC {
public:
    virtual ~ConfigBaseC() = default;

    // The size is the room at first and the length afterwards. RC_INVALID_VALUE when the room is too small, RC_TOO_MANY
    // for more items than the record has slots; nothing is written then.
    virtual RetCodeT serialize2Buffer(unsigned short& unSize, unsigned char* pBuffer) = 0;

    // RC_FAILED for another version. The record stays as it was unless the result is 0.
    virtual RetCodeT deserializeFromBuffer(unsigned short unSize, const unsigned char* pBuffer) = 0;
    virtual unsigned short getId() const { return 0; }

    // The two above with a string as buffer; empty when the record cannot be written.
    std::string toBytes();
    RetCodeT fromBytes(std::string_view);

    // Port-use bits, see Interface.h.
    virtual unsigned long IsPortUsed(unsigned char) const { return 0; }

    virtual void setDefault() {}

private:
    // What the sets do with their records; CommonConfigC has it all.
    friend class CommonConfigSetC;
    virtual RetCodeT CheckInSet(CommonConfigSetC&) { return CPI::RC_OK; }
    virtual RetCodeT ActivateInSet(CommonConfigSetC&, bool /* bAsMaster */) { return CPI::RC_OK; }
    virtual std::unique_ptr<ConfigBaseC> Clone() const { return nullptr; }

    // False, and nothing copied, when the other is of another class.
    virtual bool Assign(const ConfigBaseC&) { return false; }
};

// File id 200, two bytes (0, 1). Files with another version are not read.
class ConfigSetVersionC : public ConfigBaseC {
public:
    static constexpr unsigned short FILE_ID = 200;

    ConfigSetVersionC(unsigned char ucMajor, unsigned char ucMinor) : m_ucMajor(ucMajor), m_ucMinor(ucMinor) {}
    unsigned char getMajor() const { return m_ucMajor; }
    unsigned char getMinor() const { return m_ucMinor; }
    RetCodeT serialize2Buffer(unsigned short& unSize, unsigned char* pBuffer) override;
    RetCodeT deserializeFromBuffer(unsigned short unSize, const unsigned char* pBuffer) override;

private:
    unsigned char m_ucMajor, m_ucMinor;
};

// Does each step for the records added to it.
class CommonConfigSetC {
public:
    CommonConfigSetC() = default;
    virtual ~CommonConfigSetC() = default;
    CommonConfigSetC(const CommonConfigSetC&) = delete;
    CommonConfigSetC& operator=(const CommonConfigSetC&) = delete;

    // Reads the records; missing ones keep their values. So do those that are damaged or of an unknown version: the
    // user is told, the file is kept aside and goes on without them.
    virtual RetCodeT load(const char* szName);

    // Refreshes the records from the system.
    virtual RetCodeT get();

    // Pushes every record into the system. One that fails does not keep the others back; the first failure is answered.
    // Values that the instrument cannot take give way to the defaults, and the user is told.
    virtual RetCodeT activate();

    // Makes the file when there is none.
    virtual RetCodeT save();

    // RC_FAILED when a record does not fit into the set.
    virtual RetCodeT checkConsistency();

    // Folder with a slash at the end, and file name; both UTF-8.
    virtual RetCodeT getPath(std::string&) const;
    virtual RetCodeT getFileName(std::string&) const;

    // Record id − base id = id in the file: 0 system, 2000 user.
    virtual unsigned short getBaseId() const { return 0; }

    // The set's own copy; null when it has none.
    ConfigBaseC* getRecord(unsigned short unId) const;

    // Held while a record is copied from or into the set.
    BSS::TSK::LockC& getLock() { return m_oLock; }

    // All records as a new set has them.
    void setDefault();

    // The whole path of the file; empty when the folder cannot be had or the set has no name.
    std::string getFile() const;

    // For the records: the steps of CommonConfigC::get, activate and checkConsistency.
    RetCodeT CopyOut(ConfigBaseC& oRecord, bool bActive);
    RetCodeT StoreRecord(ConfigBaseC& oRecord);
    RetCodeT ActivateRecord(ConfigBaseC& oRecord, bool bNotify, bool bRestore);
    RetCodeT CheckRecord(ConfigBaseC& oRecord);

protected:
    // A member of the derived set, in its constructor.
    void addRecord(ConfigBaseC&);

    // Of all records.
    unsigned long GetPortUse(unsigned char ucPort) const;

    // Takes over every record of another set of the same class and pushes it into the system.
    void ActivateAllOf(CommonConfigSetC&);

private:
    std::unique_ptr<ConfigBaseC> Copy(const ConfigBaseC& oMaster);
    RetCodeT ActivateMaster(const ConfigBaseC& oMaster);
    RetCodeT PutIntoForce(ConfigBaseC& oRecord, const ConfigBaseC& oMaster, bool bRestore);
    RetCodeT StoreChecked(ConfigBaseC& oRecord);
    RetCodeT Write(const std::vector<ConfigBaseC*>& vecMasters);
    void WriteThrough(ConfigBaseC& oMaster);
    unsigned short GetFileId(const ConfigBaseC&) const;

    BSS::TSK::LockC m_oLock;
    BSS::TSK::MutexC m_oFileMutex; // the last values stored are the last ones written; taken before the lock
    std::vector<ConfigBaseC*> m_vecRecords;
};

namespace SYS {
// Always "system.ffg".
class CommonSystemConfigSetC : public CommonConfigSetC {
public:
    CommonSystemConfigSetC();
    ~CommonSystemConfigSetC() override;

    // Without a file the records keep their values and the result is 0.
    RetCodeT load(const char* szName) override;
    RetCodeT getPath(std::string&) const override;
    RetCodeT getFileName(std::string&) const override;

    // Replaces "system.ffg" and "system.afg", each as a whole, by those of a new instrument; the records stay.
    virtual RetCodeT writeFactoryDefaults();

    // Only those of the two that are missing.
    RetCodeT writeMissingFiles();
    BSS::HAL::HardwareControllerC* getHardwareController() const;

protected:
    // The two files of a new instrument; here a set without records, and no settings.
    virtual std::string getFactoryRecords() const;
    virtual std::string getFactorySettings() const { return {}; }

private:
    RetCodeT WriteFactoryFiles(bool bReplace);

    const std::unique_ptr<SystemRecordsT> m_poRecords;
};
} // namespace SYS
namespace USR {
// Built-in sets: images of a ".ffg" and a ".afg" file.
class DefaultConfigSetI {
public:
    virtual ~DefaultConfigSetI() = default;
    virtual unsigned char getDefConfigNo(unsigned long ulDefConfigId) = 0;
    virtual unsigned long getFWDefConfigDataSize(unsigned long ulId, unsigned char ucIndex) = 0;
    virtual unsigned long getApplDefConfigDataSize(unsigned long ulId, unsigned char ucIndex) = 0;
    virtual const unsigned char* getFWDefConfigData(unsigned long ulId, unsigned char ucIndex) = 0;
    virtual const unsigned char* getApplDefConfigData(unsigned long ulId, unsigned char ucIndex) = 0;
};

// "<name>.ffg"; characters that a file name cannot hold are replaced by `_`.
class CommonUserConfigSetC : public CommonConfigSetC {
public:
    CommonUserConfigSetC();
    ~CommonUserConfigSetC() override;

    const std::wstring& getName() const;
    void setName(const std::wstring&);

    // Takes the name over. RC_FAILED, and nothing changed, without such a set.
    RetCodeT load(const char* szName) override;

    // Finds a name for a set that has none.
    RetCodeT save() override;
    RetCodeT getPath(std::string&) const override;
    RetCodeT getFileName(std::string&) const override;
    unsigned short getBaseId() const override { return 2000; }

    virtual unsigned long IsPortUsed(unsigned char ucPort);
    virtual unsigned long getPortLayoutCode() { return 0; }

    // The values of a new set come into force.
    virtual RetCodeT activateInitialConfiguration();

    // Null = none.
    virtual DefaultConfigSetI* getDefaultConfigSet() { return nullptr; }
    BSS::HAL::HardwareControllerC* GetHardwareController() const;

protected:
    RetCodeT activateInitConfig(CommonUserConfigSetC&);

    // Off: activations do not reach the file.
    void enableDirectUserConfigStore(bool);

    // The extension with its point. False when the folder cannot be had.
    bool getUniqueConfigSetFileName(const char* szExtension, std::string& strName, bool bFullPath);

private:
    const std::unique_ptr<UserRecordsT> m_poRecords;
};
} // namespace USR

// Handle of a pair of sets.
class CommonConfigSetProxyC : public BSS::UTI::RefCounterC {
public:
    // Not active: owns both.
    CommonConfigSetProxyC(SYS::CommonSystemConfigSetC*, USR::CommonUserConfigSetC*, bool bActive);

    void getConfigSet(SYS::CommonSystemConfigSetC*& po) const { po = m_poSystem; }
    void getConfigSet(USR::CommonUserConfigSetC*& po) const { po = m_poUser; }
    bool isActive() const { return m_bActive; }

protected:
    ~CommonConfigSetProxyC() override;

private:
    SYS::CommonSystemConfigSetC* const m_poSystem;
    USR::CommonUserConfigSetC* const m_poUser;
    const bool m_bActive;
};

// How every library names a pair of sets; empty = the active sets.
using ConfigSetPtrT = UTL::RefPtrC<CommonConfigSetProxyC>;

// The set behind a handle; null when there is none.
void FindSet(const ConfigSetPtrT&, SYS::CommonSystemConfigSetC*&);
void FindSet(const ConfigSetPtrT&, USR::CommonUserConfigSetC*&);

// Largest record of a set.
inline constexpr unsigned short RECORD_ROOM = 4096;

// The same call writes the fields of a record and reads them.
class RecordStreamC {
public:
    // Writes the version (0, minor) first.
    RecordStreamC(unsigned char* pBuffer, std::size_t unRoom, unsigned char ucMinor);

    // Reads behind the version.
    RecordStreamC(const unsigned char* pBuffer, std::size_t unLength);

    bool IsReading() const { return m_pWrite == nullptr; }

    // Version of the record.
    unsigned char GetMajor() const { return m_ucMajor; }
    unsigned char GetMinor() const { return m_ucMinor; }

    // Little-endian; bool 1 byte, enumerations and long 4, texts 16 UTF-16 units, arrays each element, anything else by
    // its own Fields.
    template <class... T>
    RecordStreamC& operator()(T&... fields)
    {
        (Field(fields), ...);
        return *this;
    }

    // unCount items in room for unSlots; the rest is written as new items. A larger count is read as unSlots, and
    // cannot be written.
    template <class T>
    RecordStreamC& Slots(std::vector<T>& vecItems, std::size_t unCount, std::size_t unSlots)
    {
        if (IsReading())
            vecItems.assign(std::min(unCount, unSlots), T());
        else if (IsGood() && vecItems.size() > unSlots)
            m_rc = CPI::RC_TOO_MANY;
        for (std::size_t un = 0; un < unSlots; ++un) {
            T oUnused{};
            Field(un < vecItems.size() ? vecItems[un] : oUnused);
        }
        return *this;
    }

    // A field that is stored as another type.
    template <class Stored, class T>
    RecordStreamC& As(T& field)
    {
        auto stored = static_cast<Stored>(field);
        Field(stored);
        field = static_cast<T>(stored);
        return *this;
    }

    // 0 while all went well; RC_INVALID_VALUE when the room ended, RC_TOO_MANY.
    RetCodeT GetResult() const { return m_rc; }
    bool IsGood() const { return m_rc == CPI::RC_OK; }

    // Bytes written or read, the version among them.
    std::size_t GetLength() const { return m_unLength; }

private:
    template <class T>
    void Field(T& field)
    {
        if constexpr (std::is_same_v<T, bool>) {
            unsigned char uc = field;
            Bytes(&uc, 1);
            field = uc != 0;
        } else if constexpr (std::is_enum_v<T>) {
            auto ul = static_cast<std::uint32_t>(field);
            Bytes(&ul, sizeof ul);
            field = static_cast<T>(ul);
        } else if constexpr (std::is_same_v<T, long> || std::is_same_v<T, unsigned long>) {
            using NarrowT = std::conditional_t<std::is_signed_v<T>, std::int32_t, std::uint32_t>;
            auto l = static_cast<NarrowT>(field);
            Bytes(&l, sizeof l);
            field = l;
        } else if constexpr (std::is_arithmetic_v<T>) {
            Bytes(&field, sizeof field);
        } else if constexpr (std::is_same_v<T, std::wstring>) {
            Text(field);
        } else if constexpr (std::is_array_v<T> || requires { std::tuple_size<T>::value; }) {
            for (auto& element : field)
                Field(element);
        } else {
            field.Fields(*this);
        }
    }

    void Bytes(void* pValue, std::size_t unSize);
    void Text(std::wstring&);

    unsigned char* m_pWrite = nullptr;
    const unsigned char* m_pRead = nullptr;
    std::size_t m_unRoom, m_unLength = 0;
    unsigned char m_ucMajor = 0, m_ucMinor = 0;
    RetCodeT m_rc = CPI::RC_OK;
};

// Base of every record; Set is one of the two sets above. The record gives its ID, its VERSION, the OLDEST version that
// it still reads, and Fields; one that also reads other versions hides IsReadable.
template <class Set, class Config>
class CommonConfigC : public ConfigBaseC {
public:
    CommonConfigC() = default;
    CommonConfigC(const CommonConfigC& o) : ConfigBaseC(o) {}
    CommonConfigC& operator=(const CommonConfigC&) { return *this; }

    // Copies the set's record into this object.
    RetCodeT get(ConfigSetPtrT poSets = {})
    {
        Set* poSet = Find(poSets);
        return poSet ? poSet->CopyOut(*this, IsActive(poSets)) : CPI::RC_NOT_AVAILABLE;
    }

    // On the active set: check, push into the system, store, write the file, notify. On a detached one: check and store
    // only.
    RetCodeT activate(ConfigSetPtrT poSets, bool bNotify = true)
    {
        Set* poSet = Find(poSets);
        if (!poSet)
            return CPI::RC_NOT_AVAILABLE;
        return IsActive(poSets) ? poSet->ActivateRecord(*this, bNotify, m_bRestoreMaster) : poSet->StoreRecord(*this);
    }

    // The active set.
    RetCodeT activate(bool bNotify = true) { return activate(ConfigSetPtrT(), bNotify); }

    RetCodeT checkConsistency(ConfigSetPtrT poSets = {})
    {
        Set* poSet = Find(poSets);
        return poSet ? poSet->CheckRecord(*this) : CPI::RC_FAILED;
    }

    // True at first: a failed activation puts the old values back into force.
    void setRestoreMasterFlag(bool bRestore) { m_bRestoreMaster = bRestore; }

    unsigned short getId() const override { return Config::ID; }

    void setDefault() override { Self() = Config(); }

    static bool IsReadable(unsigned char ucMajor, int iMinor)
    {
        return ucMajor == 0 && iMinor >= Config::OLDEST && iMinor <= Config::VERSION;
    }

    RetCodeT serialize2Buffer(unsigned short& unSize, unsigned char* pBuffer) override
    {
        return serializeVersion(Config::VERSION, unSize, pBuffer);
    }

    // As an earlier version was written.
    RetCodeT serializeVersion(unsigned char ucMinor, unsigned short& unSize, unsigned char* pBuffer)
    {
        unsigned char aBytes[RECORD_ROOM];
        RecordStreamC oStream(aBytes, std::min(unSize, RECORD_ROOM), ucMinor);
        Self().Fields(oStream);
        if (!oStream.IsGood())
            return oStream.GetResult();
        unSize = static_cast<unsigned short>(oStream.GetLength());
        std::copy_n(aBytes, unSize, pBuffer);
        return CPI::RC_OK;
    }

    RetCodeT deserializeFromBuffer(unsigned short unSize, const unsigned char* pBuffer) override
    {
        RecordStreamC oStream(pBuffer, unSize);
        if (!oStream.IsGood())
            return CPI::RC_INVALID_VALUE;
        if (!Config::IsReadable(oStream.GetMajor(), oStream.GetMinor()))
            return CPI::RC_FAILED;
        Config oRead(Self());
        oRead.Fields(oStream);
        if (!oStream.IsGood())
            return CPI::RC_INVALID_VALUE;
        Self() = oRead;
        return CPI::RC_OK;
    }

protected:
    // Before anything is stored; may correct this object's own values.
    virtual RetCodeT checkDataConsistency(Set&) { return CPI::RC_OK; }

    // RC_NOT_AVAILABLE counts as done.
    virtual RetCodeT activateInSystem(Set&) { return CPI::RC_OK; }

    // During activateInSystem: these are the set's own values, after loading or after a failed change. Nothing is known
    // of what the system has then.
    bool IsMasterConfig() const { return m_bAsMaster; }

private:
    Config& Self() { return static_cast<Config&>(*this); }
    const Config& Self() const { return static_cast<const Config&>(*this); }

    static bool IsActive(const ConfigSetPtrT& poSets) { return !poSets || poSets->isActive(); }
    static Set* Find(const ConfigSetPtrT& poSets)
    {
        Set* poSet = nullptr;
        FindSet(poSets, poSet);
        return poSet;
    }

    RetCodeT CheckInSet(CommonConfigSetC& oSet) final { return checkDataConsistency(static_cast<Set&>(oSet)); }
    RetCodeT ActivateInSet(CommonConfigSetC& oSet, bool bAsMaster) final
    {
        m_bAsMaster = bAsMaster;
        return activateInSystem(static_cast<Set&>(oSet));
    }
    std::unique_ptr<ConfigBaseC> Clone() const final { return std::make_unique<Config>(Self()); }
    bool Assign(const ConfigBaseC& oOther) final
    {
        const auto* poOther = dynamic_cast<const Config*>(&oOther);
        if (poOther)
            Self() = *poOther;
        return poOther != nullptr;
    }

    bool m_bRestoreMaster = true, m_bAsMaster = false;
};
template <class C>
using SystemConfigC = CommonConfigC<SYS::CommonSystemConfigSetC, C>;
template <class C>
using UserConfigC = CommonConfigC<USR::CommonUserConfigSetC, C>;
} // namespace CCF
