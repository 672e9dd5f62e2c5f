#include "NimboCore/Settings/OwnRecords.h"

#include "Baselink/CommonRecords.h"
#include "Baselink/Files/Archive.h"
#include "NimboCore/Settings/SystemConfigs.h"
#include "Toolbox/Log.h"

#include <array>

namespace NCF::OWN {
namespace {
using DisplayT = CCF::KeyboardDisplayConfigC;

// With the record's id: what is a set's own, and what the others share meanwhile
enum KeyT : unsigned long { KEY_Own = 5000, KEY_Shared = 6000 };

// --- The parts of the records

template <class Record, auto pmField>
void Take(Record& oTo, const Record& oFrom)
{
    oTo.*pmField = oFrom.*pmField;
}

void TakeWeather(CorrectionConfigC& oTo, const CorrectionConfigC& oFrom)
{
    oTo.SetDryTemp(oFrom.GetDryTemp());
    oTo.SetWetTemp(oFrom.GetWetTemp());
    oTo.SetPressure(oFrom.GetPressure());
    oTo.SetAtmosphericPPM(oFrom.GetAtmosphericPPM());
    oTo.ModifyCorrectionFlag(oFrom.GetCorrectionFlag(), ~oFrom.GetCorrectionFlag());
}

void TakeScale(CorrectionConfigC& oTo, const CorrectionConfigC& oFrom)
{
    oTo.SetGeometricCalcMode(oFrom.GetGeometricCalcMode());
    oTo.SetOffsetCentralMeridian(oFrom.GetOffsetCentralMeridian());
    oTo.SetScaleFactorCentralMeridian(oFrom.GetScaleFactorCentralMeridian());
    oTo.SetProjectionPPM(oFrom.GetProjectionPPM());
    oTo.SetHeightReductionPPM(oFrom.GetHeightReductionPPM());
    oTo.SetIndividualPPM(oFrom.GetIndividualPPM());
}

void TakeRefraction(CorrectionConfigC& oTo, const CorrectionConfigC& oFrom)
{
    oTo.SetRefractionMode(oFrom.GetRefractionMode());
    oTo.SetRefractionCoefficient(oFrom.GetRefractionCoefficient());
    oTo.SetRefractionCoefficientBackup(oFrom.GetRefractionCoefficientBackup());
}

constexpr auto GetParts(const CorrectionConfigC&)
{
    return std::array{&TakeWeather, &TakeScale, &TakeRefraction};
}

constexpr auto GetParts(const LightsConfigC&)
{
    using R = LightsConfigC;
    return std::array{&Take<R, &R::m_ulGuideLight>, &Take<R, &R::m_unLaserGuide>, &Take<R, &R::m_unReticle>,
                      &Take<R, &R::m_unLaserPlummet>};
}

constexpr auto GetParts(const DisplayT&)
{
    using R = DisplayT;
    return std::array{&Take<R, &R::m_eScreenIllum>,   &Take<R, &R::m_eKeyIllum>,   &Take<R, &R::m_nContrast>,
                      &Take<R, &R::m_eHeating>,       &Take<R, &R::m_nBrightness>, &Take<R, &R::m_nFurther>,
                      &Take<R, &R::m_bTouchScreenOn>, &Take<R, &R::m_eScreenBeep>};
}

// Some parts of a record, a bit for each
template <class Record>
struct ValuesT {
    static constexpr unsigned long ALL = 0xFF;

    unsigned long ulParts = 0;
    Record oRecord;

    void PutInto(Record& o) const
    {
        unsigned long ulPart = 1;
        for (const auto pfnTake : GetParts(o)) {
            if (ulParts & ulPart)
                pfnTake(o, oRecord);
            ulPart <<= 1;
        }
    }
};

template <class Record>
bool IsSame(Record o, Record oOther)
{
    return o.toBytes() == oOther.toBytes();
}

template <class Record>
unsigned long FindChanges(const Record& oBefore, const Record& oAfter)
{
    unsigned long ulChanges = 0;
    for (unsigned long ulPart = 1; ulPart <= ValuesT<Record>::ALL; ulPart <<= 1) {
        Record oChanged = oBefore;
        ValuesT<Record>{ulPart, oAfter}.PutInto(oChanged);
        ulChanges |= IsSame(oChanged, oBefore) ? 0 : ulPart;
    }
    return ulChanges;
}

// --- Where they are kept

template <class Record>
ValuesT<Record> Load(CPI::ArchiveC&& oArchive)
{
    ValuesT<Record> oValues;
    unsigned short unSize = 0;
    if (!oArchive.Load())
        return oValues;
    oArchive >> oValues.ulParts >> unSize;
    std::string strBytes;
    for (unsigned char uc = 0; strBytes.size() < unSize && oArchive.IsGood(); strBytes += static_cast<char>(uc))
        oArchive >> uc;
    if (!oArchive.IsGood() || oValues.oRecord.fromBytes(strBytes) != CPI::RC_OK)
        oValues.ulParts = 0;
    return oValues;
}

template <class Record>
bool Store(CPI::ArchiveC&& oArchive, ValuesT<Record> oValues)
{
    const std::string strBytes = oValues.oRecord.toBytes();
    oArchive << oValues.ulParts << static_cast<unsigned short>(strBytes.size());
    for (const char c : strBytes)
        oArchive << static_cast<unsigned char>(c);
    return UTL_VERIFY(oArchive.Store());
}

// The active set's unless told otherwise
template <class Record>
CPI::ConfigSetArchiveC Own(const CCF::ConfigSetPtrT& poSets = {})
{
    CPI::ConfigSetArchiveC oArchive(0, KEY_Own + Record::ID, 1);
    UTL_VERIFY(oArchive.SetConfigSetProxy(poSets));
    return oArchive;
}

template <class Record>
CPI::SystemArchiveC Shared()
{
    return {0, KEY_Shared + Record::ID, 1};
}

// --- What comes and goes with the sets

// Until the new values are in force, all of the shared ones are kept: a change that a power failure ends is repeated.
template <class Record>
void Follow()
{
    Record oNow;
    if (oNow.get() != CPI::RC_OK)
        return;
    const auto oOwn = Load<Record>(Own<Record>());
    const auto oAside = Load<Record>(Shared<Record>());
    Record oShared = oNow;
    oAside.PutInto(oShared);
    Record oNew = oShared;
    oOwn.PutInto(oNew);
    if (oAside.ulParts == oOwn.ulParts && IsSame(oNew, oNow))
        return;
    if (Store<Record>(Shared<Record>(), {ValuesT<Record>::ALL, oShared}) && UTL_VERIFY(oNew.activate() == CPI::RC_OK))
        Store<Record>(Shared<Record>(), {oOwn.ulParts, oShared});
}

template <class Record>
void KeepInFile()
{
    auto oOwn = Load<Record>(Own<Record>());
    if (oOwn.ulParts != 0 && oOwn.oRecord.get() == CPI::RC_OK)
        Store(Own<Record>(), oOwn);
}
} // namespace

template <class Record>
bool Read(Record& oRecord, const CCF::ConfigSetPtrT& poSets)
{
    if (oRecord.get() != CPI::RC_OK)
        return false;
    if (!poSets || poSets->isActive())
        return true;
    Load<Record>(Shared<Record>()).PutInto(oRecord);
    Load<Record>(Own<Record>(poSets)).PutInto(oRecord);
    return true;
}

template <class Record>
bool Keep(Record& oRecord, const CCF::ConfigSetPtrT& poSets)
{
    if (!poSets || poSets->isActive())
        return oRecord.activate() == CPI::RC_OK;
    Record oBefore;
    if (!Read(oBefore, poSets))
        return false;
    const unsigned long ulChanges = FindChanges(oBefore, oRecord);
    const unsigned long ulOwn = Load<Record>(Own<Record>(poSets)).ulParts;
    return ulChanges == 0 || Store<Record>(Own<Record>(poSets), {ulOwn | ulChanges, oRecord});
}

template bool Read(CorrectionConfigC&, const CCF::ConfigSetPtrT&);
template bool Read(LightsConfigC&, const CCF::ConfigSetPtrT&);
template bool Read(DisplayT&, const CCF::ConfigSetPtrT&);
template bool Keep(CorrectionConfigC&, const CCF::ConfigSetPtrT&);
template bool Keep(LightsConfigC&, const CCF::ConfigSetPtrT&);
template bool Keep(DisplayT&, const CCF::ConfigSetPtrT&);

void FollowActiveSet()
{
    Follow<CorrectionConfigC>();
    Follow<LightsConfigC>();
    Follow<DisplayT>();
}

void OnRecordChanged(unsigned short unId)
{
    if (unId == CorrectionConfigC::ID)
        KeepInFile<CorrectionConfigC>();
    else if (unId == LightsConfigC::ID)
        KeepInFile<LightsConfigC>();
    else if (unId == DisplayT::ID)
        KeepInFile<DisplayT>();
}
} // namespace NCF::OWN
