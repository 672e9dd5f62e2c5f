#pragma once

#include "NimboCore/Settings/InterfaceConfigs.h"
#include "Toolbox/Observer.h"

#include <string>
#include <string_view>

namespace WBL {
class QZFOutputC;
class SurveyModelC;
} // namespace WBL

namespace WBL {
// Settings and text of the serial records; follows changed settings
class QZFOutputC {
public:
    QZFOutputC();

    // Counts the model's block number; false: no model
    bool GetQZFLine(SurveyModelC*, std::string& line);

    bool IsInterfaceOn() const;
    bool HasProtocol() const;
    unsigned char GetPort() const;

private:
    void Load();

    NCF::QZFOutputConfigItemC m_oSettings;

    // The next line begins with block 1 again
    bool m_bRestart = false;

    OBS::ObserverC m_oConfigObserver;
};

bool WriteToPort(unsigned char port, std::string_view data);
} // namespace WBL
