#include "NimboCore/Sensor/Loans.h"

#include "Baselink/Lender.h"
#include "NimboCore/Sensor/Config.h"

namespace WPI {
namespace {
using RecordT = NCF::MeasurementConfigC;

void PutHeightBack(RecordT& now, const RecordT& users)
{
    for (const auto last : {&RecordT::m_oLastIR, &RecordT::m_oLastLR}) {
        (now.*last).fReflectorHeight = (users.*last).fReflectorHeight;
        (now.*last).eReflectorHeightSource = (users.*last).eReflectorHeightSource;
    }
    const bool isSameKind = now.m_eEDMKind == users.m_eEDMKind;
    const auto& last = users.getLastUsed(now.m_eEDMKind);
    now.m_fReflectorHeight = isSameKind ? users.m_fReflectorHeight : last.fReflectorHeight;
    now.m_eReflectorHeightSource = isSameKind ? users.m_eReflectorHeightSource : last.eReflectorHeightSource;
}

void PutOffsetsBack(NCF::OffsetConfigC& now, const NCF::OffsetConfigC& users)
{
    now.SetOffsetRight(users.GetOffsetRight());
    now.SetOffsetUp(users.GetOffsetUp());
    now.SetOffsetLength(users.GetOffsetLength());
}

void PutDistanceSettingsBack(RecordT& now, const RecordT& users)
{
    RecordT back = users;
    back.takeReflectorsOf(now);
    for (const auto angleSwitch : {&RecordT::m_bFaceDefinition, &RecordT::m_bCompensator, &RecordT::m_bHzCorrection,
                                   &RecordT::m_bRestoreCompensator, &RecordT::m_bRestoreHzCorrection})
        back.*angleSwitch = now.*angleSwitch;
    back.m_lVerticalAngleMode = now.m_lVerticalAngleMode;
    now = back;
}
} // namespace

void MeasConfigC::PutUsersBack()
{
    CCF::LND::PutBack(m_oRecord);
}

void BorrowReflectorHeight(CCF::LoanC& loan)
{
    loan.Borrow<RecordT>(PutHeightBack);
}

bool IsPoleAway()
{
    MeasConfigC config;
    OffsetC offset;
    return config.Get() && offset.Get() && config.GetReflectorHeight() == 0 && offset.isZero();
}

void PutPoleAway(CCF::LoanC& loan)
{
    BorrowReflectorHeight(loan);
    loan.Borrow<NCF::OffsetConfigC>(PutOffsetsBack);
    MeasConfigC config;
    if (config.Get() && config.GetReflectorHeight() != 0) {
        config.SetReflectorHeight(0, SDI::WMXMeasDataC::DS_Entered);
        config.Activate();
    }
    OffsetC offset;
    if (offset.Get() && !offset.isZero()) {
        PutOffsetsBack(offset, {});
        offset.Activate();
    }
}

void BorrowDistanceSettings(CCF::LoanC& loan)
{
    loan.Borrow<RecordT>(PutDistanceSettingsBack);
}
} // namespace WPI
