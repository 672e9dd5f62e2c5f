#pragma once

#include "Appframe/Settings/CommonPortCheck.h"
#include "Appframe/Settings/InterfaceModels.h"
#include "Appframe/Settings/SettingsPage.h"

namespace GUI {
class ListMultiColCtrlC;
}

namespace ABL {
// The list of the interfaces with their ports and devices
class InterfacesControllerC : public ConfigControllerC {
public:
    InterfacesControllerC();

    // Row texts and keys
    void RefreshAll();

protected:
    struct RowTextsT {
        StringC name, port = L"-", device = L"-";
    };
    virtual RowTextsT GetInterfaceInfo(short id) const = 0;

    // Called when the highlighted row, or what it shows, has changed
    virtual void UpdateFunctionKeys() = 0;

    // Once
    void AddInterface(short id);

    // −1: the list is empty
    short GetSelectedId() const;

    GUI::BaseDialogC& GetListDialog() const { return *GetDialog(0); }
    CCF::ConfigSetPtrT GetConfigSet() const { return GetModelAs<ConfigModelC>()->GetConfigSetProxy(); }

private:
    GUI::ListMultiColCtrlC* m_poList;
    std::vector<short> m_vecRows;
    OBS::ObserverC m_oRowObserver;
};

// Two lines, the model's port and the device for it, and the key DEVCE, which lists the devices that can serve the
// interface. The device chosen is put on the port by Store only.
class EditPortDeviceCtrlC {
public:
    // Id: of the interface's record
    EditPortDeviceCtrlC(SettingsPageC&, InterfaceModelC&, unsigned short interfaceId);

    // Back to what the set has
    void Reset() { m_oChoice.reset(); }

    // The one chosen, else the port's where it can serve, else a cable. Empty: none
    CCF::ITF::DevicePtrT GetDevice() const;

    // Runs the port check, which may switch other interfaces off. False: refused, and the user knows why
    bool CheckInput();

    bool Store() const;

private:
    struct ChoiceT {
        unsigned char port;
        CCF::ITF::DevicePtrT device;
    };
    SettingsPageC::EntriesT GetPorts() const;
    bool IsNetPort() const;
    bool CanServe(const CCF::ITF::DevicePtrT&) const;
    bool IsNeededElsewhere(const CCF::ITF::DevicePtrT&) const;
    void ChooseDevice();

    SettingsPageC& m_oPage;
    InterfaceModelC& m_oModel;
    const unsigned short m_unInterfaceId;
    GUI::ComboLineCtrlC* m_poPort;
    std::optional<ChoiceT> m_oChoice;
};

// On or off, port and device of one interface. A derived screen adds its own lines to the page.
class InterfaceControllerC : public ConfigControllerC {
public:
    // The close code after CONT
    static constexpr long EC_Stored = -1;

    struct DeclarationT {
        // Of the interface's record
        unsigned short interfaceId;

        unsigned short title, help = GUI::TextT::NoToken;

        // False: it is always on
        bool hasSwitch = true;
    };

    // Takes the model
    InterfaceControllerC(InterfaceModelC*, const DeclarationT&);

    bool LoadConfigData() override;
    bool StoreConfigData() override;

    // Stays open when the port is refused, or the interface may not be switched off
    void OnF1Pressed() override;

protected:
    virtual bool MaySwitchOff() { return true; }

    InterfaceModelC& GetInterfaceModel() const { return *GetModelAs<InterfaceModelC>(); }
    SettingsPageC& GetPage() const { return *m_poPage; }
    const EditPortDeviceCtrlC& GetPortLines() const { return *m_oPortLines; }
    SettingsPageC::RuleT WhileOn() const;

private:
    SettingsPageC* m_poPage;
    std::optional<EditPortDeviceCtrlC> m_oPortLines;
    bool m_bWasOn = false;
};
} // namespace ABL
