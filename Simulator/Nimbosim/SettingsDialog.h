#pragma once

#include <QDialog>
#include <functional>
#include <vector>

// The simulated instrument's type, options and equipment.
class SettingsDialogC : public QDialog {
    Q_OBJECT
public:
    SettingsDialogC(QWidget* poParent, bool bFirmwareRuns);

    void accept() override;

private:
    QWidget* MakeInput(const struct HostSettingT&);

    // Each writes one changed value
    std::vector<std::function<void()>> m_oStores;
};
