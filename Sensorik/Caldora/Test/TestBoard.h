#pragma once

#include "Baselink/System.h"
#include "Baselink/Test/FreshFolders.h"
#include "Sensorik/Caldora/Members.h"
#include "Sensorik/Caldora/SensorCaldora.h"
#include "Sensorik/Caldora/Test/BoardServer.h"
#include "Sensorik/Common/Test/Events.h"

#include <gmock/gmock.h>

// The plain values of anything, one after the other, as the server writes them.
template <class T>
std::string Words(const T& o)
{
    if constexpr (requires { sizeof(CMH::Members<T>); }) {
        return std::apply([](const auto&... members) { return (Words(members) + ...); }, CMH::Members<T>::Of(o));
    } else if constexpr (std::is_same_v<T, std::string>) {
        return " " + o;
    } else if constexpr (std::ranges::range<T>) {
        std::string strWords;
        for (const auto& element : o)
            strWords += Words(element);
        return strWords;
    } else if constexpr (std::is_same_v<T, char>) {
        return Words(static_cast<unsigned char>(o));
    } else {
        char szWord[32];
        std::snprintf(szWord, sizeof szWord, " %.17g", static_cast<double>(o));
        return szWord;
    }
}

// The layer alone, and a server that is not yet started.
class NoBoardYet : public testing::Test {
protected:
    using EventT = EventsC::EventT;
    static constexpr EventT CONNECTED{2, 1}, LOST{2, 0};
    static constexpr auto PATIENCE = std::chrono::seconds(90);

    NoBoardYet()
    {
        UseFreshFolders();
        m_oServer.Announce();
    }

    void SwitchOn()
    {
        ASSERT_EQ(m_oSensor.init(BSS::TSK::SM_NORMAL), RC_OK);
        ASSERT_EQ(m_oSensor.start(BSS::TSK::SM_NORMAL), RC_OK);
    }

    std::optional<EventT> NextChange()
    {
        constexpr EventT HEARTBEAT{1, 0};
        for (auto nLeft = PATIENCE.count(); nLeft > 0; --nLeft)
            if (const auto oEvent = m_oConnection.Next(PATIENCE); oEvent != HEARTBEAT)
                return oEvent;
        return {};
    }

    std::string Heard() { return m_oServer("heard()"); }
    SEN::QrxI& Qrx() { return *m_oSensor.getQrx(); }

    BoardServerC m_oServer;
    SEN::SensorCaldoraC m_oSensor;
    EventsC m_oConnection{m_oSensor.getConnectionSubject()};
};

// Connected.
class Board : public NoBoardYet {
protected:
    void SetUp() override
    {
        m_oServer.Start();
        SwitchOn();
        ASSERT_EQ(NextChange(), CONNECTED);
        Heard();
    }
};
