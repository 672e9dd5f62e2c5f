#pragma once

#include "Appframe/Settings/InterfaceModels.h"
#include "NimboCore/Settings/InterfaceConfigs.h"
#include "Toolbox/Text.h"

namespace WBL {
using ConfigRS232OutputModelC = ABL::InterfaceModelC;

// Serial records; off, port 1, with protocol, format 0 until set
class ConfigQZFOutputModelC : public ConfigRS232OutputModelC {
public:
    bool GetProtokol() const;
    void SetProtokol(bool);
    NCF::QZFOutputConfigItemC::QzfFormatT GetQZFFormat() const;
    void SetQZFFormat(NCF::QZFOutputConfigItemC::QzfFormatT);
    bool LoadConfigData() override;
    bool StoreConfigData() override;

private:
    bool m_bProtokol = true;
    NCF::QZFOutputConfigItemC::QzfFormatT m_eFormat{};
};

// Remote commands; off and port 1 until set
class ConfigQuorixOutputModelC : public ConfigRS232OutputModelC {
public:
    bool LoadConfigData() override;
    bool StoreConfigData() override;
};

// Remote-control unit; off and port 1 until set. Switching it on also sets the instrument to lock
class ConfigTLKOutputModelC : public ConfigRS232OutputModelC {
public:
    // Name of the radio; empty: none
    StringC GetDeviceLastUsed() const override;

    bool LoadConfigData() override;
    bool StoreConfigData() override;
};

// The link to a remote instrument; the kind of instrument stays
class ConfigRemoteInstrumentModelC : public ABL::InterfaceModelC {
public:
    bool LoadConfigData() override;
    bool StoreConfigData() override;
};
} // namespace WBL
