#include "NimboCore/Settings/OwnRecords.h"

#include "Baselink/CommonRecords.h"
#include "Baselink/Files/Archive.h"
#include "NimboCore/Settings/SystemConfigs.h"
#include "Toolbox/Log.h"

namespace NCF::OWN {
namespace {
// With the record's id: its values in a set, those that the other sets share meanwhile, and whose values are in force
enum KeyT : unsigned long { KEY_Values = 5000, KEY_Shared = 6000, KEY_Owner = 7000 };

std::string LoadBytes(CPI::ArchiveC& oArchive)
{
    unsigned short unSize = 0;
    if (!oArchive.Load())
        return {};
    oArchive >> unSize;
    std::string strBytes;
    for (unsigned char uc = 0; strBytes.size() < unSize && oArchive.IsGood(); strBytes += static_cast<char>(uc))
        oArchive >> uc;
    return oArchive.IsGood() ? strBytes : std::string();
}

bool StoreBytes(CPI::ArchiveC& oArchive, const std::string& strBytes)
{
    oArchive << static_cast<unsigned short>(strBytes.size());
    for (const char c : strBytes)
        oArchive << static_cast<unsigned char>(c);
    return UTL_VERIFY(oArchive.Store());
}

std::string LoadValues(const std::wstring& strSet, unsigned short unId)
{
    CPI::ConfigSetArchiveC oArchive(0, KEY_Values + unId);
    return oArchive.SetConfigSetName(strSet) ? LoadBytes(oArchive) : std::string();
}

// One that has been deleted meanwhile keeps nothing.
void StoreValues(const std::wstring& strSet, unsigned short unId, const std::string& strBytes)
{
    CPI::ConfigSetArchiveC oArchive(0, KEY_Values + unId, 1);
    if (oArchive.SetConfigSetName(strSet))
        StoreBytes(oArchive, strBytes);
}

std::string LoadShared(unsigned short unId)
{
    CPI::SystemArchiveC oArchive(0, KEY_Shared + unId);
    return LoadBytes(oArchive);
}

// Whose values are in force. A change that was not finished is repeated when the instrument starts.
struct OwnerT {
    std::wstring strSet; // empty: the shared ones
    bool bDone = true;
};

OwnerT LoadOwner(unsigned short unId)
{
    OwnerT oOwner;
    if (CPI::SystemArchiveC oArchive(0, KEY_Owner + unId); oArchive.Load())
        oArchive >> oOwner.strSet >> oOwner.bDone;
    return oOwner;
}

void StoreOwner(unsigned short unId, const OwnerT& oOwner)
{
    CPI::SystemArchiveC oArchive(0, KEY_Owner + unId, 1);
    oArchive << oOwner.strSet << oOwner.bDone;
    UTL_VERIFY(oArchive.Store());
}

// The values in force stay with their owner before others replace them.
template <class Record>
void Follow(const std::wstring& strSet)
{
    const OwnerT oFormer = LoadOwner(Record::ID);
    const std::string strOwn = LoadValues(strSet, Record::ID);
    const std::wstring strNew = strOwn.empty() ? std::wstring() : strSet;
    Record oRecord;
    if ((oFormer.strSet == strNew && oFormer.bDone) || oRecord.get() != CPI::RC_OK)
        return;
    if (oFormer.bDone && oFormer.strSet.empty()) {
        CPI::SystemArchiveC oShared(0, KEY_Shared + Record::ID, 1);
        if (!StoreBytes(oShared, oRecord.toBytes()))
            return;
    } else if (oFormer.bDone && oFormer.strSet != strSet) {
        StoreValues(oFormer.strSet, Record::ID, oRecord.toBytes());
    }
    StoreOwner(Record::ID, {strNew, false});
    if (oRecord.fromBytes(strOwn.empty() ? LoadShared(Record::ID) : strOwn) == CPI::RC_OK)
        UTL_VERIFY(oRecord.activate() == CPI::RC_OK);
    StoreOwner(Record::ID, {strNew, true});
}
} // namespace

void FollowSet(const std::wstring& strSet)
{
    Follow<CorrectionConfigC>(strSet);
    Follow<LightsConfigC>(strSet);
    Follow<CCF::KeyboardDisplayConfigC>(strSet);
}

std::string LoadFor(const CCF::ConfigSetPtrT& poSets, unsigned short unId)
{
    CPI::ConfigSetArchiveC oArchive(0, KEY_Values + unId);
    const std::string strOwn = oArchive.SetConfigSetProxy(poSets) ? LoadBytes(oArchive) : std::string();
    return strOwn.empty() && !LoadOwner(unId).strSet.empty() ? LoadShared(unId) : strOwn;
}

bool StoreFor(const CCF::ConfigSetPtrT& poSets, unsigned short unId, const std::string& strBytes)
{
    CPI::ConfigSetArchiveC oArchive(0, KEY_Values + unId, 1);
    return oArchive.SetConfigSetProxy(poSets) && StoreBytes(oArchive, strBytes);
}
} // namespace NCF::OWN
