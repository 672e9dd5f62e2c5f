#pragma once

#include "Sensorik/Caldora/Subjects.h"

#include <Caldora.hh>
#include <mutex>
#include <set>
#include <string>

namespace SEN {
// The board's log lines, each in the debug log of its channel.
class SensorLogC {
public:
    // RC_INVALID_VALUE unless the name is a plain one; RC_TOO_MANY for a channel more than there may be.
    RetCodeT write(const std::string& strChannel, std::string strText);

private:
    std::mutex m_oMutex;
    std::set<std::string> m_setChannels;
};

// What the board calls; runs in the broker's threads.
class CallBackCaldoraC_i : public POA_NIMBO::SEN::CallBackCaldoraC {
public:
    explicit CallBackCaldoraC_i(const BoardSubjectsC& oSubjects) : m_oSubjects(oSubjects) {}

    void notify(CORBA::ULong ulCookie, CORBA::UShort unEvent, CORBA::ULong ulValue) override;
    CORBA::Long sendData(CORBA::Char ucKind, const NIMBO::SEN::UNBOUND_BUFFER&, CORBA::ULong ulLength) override;

private:
    const BoardSubjectsC& m_oSubjects;
    SensorLogC m_oLog;
};
} // namespace SEN
