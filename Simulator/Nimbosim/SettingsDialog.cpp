#include "Simulator/Nimbosim/SettingsDialog.h"

#include "NimboCore/Settings/SensorTypeProperties.h"
#include "Simulator/Nimbosim/HostSettings.h"
#include "Simulator/Nimbosim/Surroundings.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QFormLayout>
#include <QLabel>
#include <QSpinBox>
#include <climits>
#include <cstring>

namespace {
unsigned long Stored(const HostSettingT& oSetting)
{
    return GetHostNumber(oSetting.szSection, oSetting.szName);
}

void Write(const HostSettingT& oSetting, unsigned long ulValue)
{
    if (ulValue != Stored(oSetting))
        ChangeByUser(std::string("setting ") + oSetting.szName + ' ' + std::to_string(ulValue));
}

QString Describe(const NCF::SensorTypePropertiesC& oProperties, unsigned short unCode)
{
    constexpr int FIRST_GNSS = 9, LAST_GNSS = 14, NO_DISTANCE_METER = 16;
    const int iClass = oProperties.getSensorClass(unCode);
    const double dSeconds = NCF::SensorTypePropertiesC::getAngleDeviation(oProperties.getSensorAccuracy(unCode));
    QStringList oWords;
    if (dSeconds > 0)
        oWords += QString("%1\u2033").arg(dSeconds);
    if (iClass >= FIRST_GNSS && iClass <= LAST_GNSS)
        oWords += "GNSS controller";
    else if (iClass == NO_DISTANCE_METER)
        oWords += "no distance meter";
    else
        oWords += oProperties.isMadeWithTargetRecognition(unCode) ? "motors, target recognition" : "turned by hand";
    return QString("%1: %2").arg(unCode).arg(oWords.join(", "));
}

// All codes that belong to an instrument, with what they stand for.
QComboBox* MakeInstrumentList(unsigned long ulCurrent)
{
    auto* poList = new QComboBox;
    const NCF::SensorTypePropertiesC oProperties;
    for (unsigned short unCode = 1; unCode < 4095; ++unCode) {
        if (oProperties.getSensorClass(unCode) != 0)
            poList->addItem(Describe(oProperties, unCode), unCode);
    }
    if (poList->findData(static_cast<unsigned>(ulCurrent)) < 0)
        poList->addItem(QString::number(ulCurrent), static_cast<unsigned>(ulCurrent));
    poList->setCurrentIndex(poList->findData(static_cast<unsigned>(ulCurrent)));
    return poList;
}
} // namespace

SettingsDialogC::SettingsDialogC(QWidget* poParent, bool bFirmwareRuns) : QDialog(poParent)
{
    setWindowTitle("Settings");
    auto* poLayout = new QFormLayout(this);
    for (const HostSettingT& oSetting : GetHostSettings()) {
        if (oSetting.szLabel != nullptr)
            poLayout->addRow(oSetting.szLabel, MakeInput(oSetting));
    }
    // What finds a prism has to turn to it.
    const auto* const poMotors = findChild<QCheckBox*>("HWOptionMotor");
    for (auto* const poSearch : {findChild<QCheckBox*>("HWOptionQTK"), findChild<QCheckBox*>("HWOptionZenscan")}) {
        poSearch->setEnabled(poMotors->isChecked());
        connect(poMotors, &QCheckBox::toggled, poSearch, &QWidget::setEnabled);
    }
    if (bFirmwareRuns)
        poLayout->addRow(new QLabel("The instrument is on. A side cover brings its ports at once;\n"
                                    "other changes take effect when it is switched on again."));
    auto* poButtons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    connect(poButtons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(poButtons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    poLayout->addRow(poButtons);
}

QWidget* SettingsDialogC::MakeInput(const HostSettingT& oSetting)
{
    if (std::strcmp(oSetting.szName, "SensorType") == 0) {
        auto* poList = MakeInstrumentList(Stored(oSetting));
        m_oStores.push_back([=, &oSetting] { Write(oSetting, poList->currentData().toUInt()); });
        connect(poList, &QComboBox::currentIndexChanged, this, [this, poList] {
            const auto unCode = static_cast<unsigned short>(poList->currentData().toUInt());
            for (QCheckBox* poBox : {findChild<QCheckBox*>("HWOptionMotor"), findChild<QCheckBox*>("HWOptionQTK")})
                poBox->setChecked(NCF::SensorTypePropertiesC().isMadeWithTargetRecognition(unCode));
        });
        return poList;
    }
    if (oSetting.eKind == HostSettingT::YesNo) {
        auto* poBox = new QCheckBox;
        poBox->setObjectName(oSetting.szName);
        poBox->setChecked(Stored(oSetting) != 0);
        m_oStores.push_back([=, &oSetting] { Write(oSetting, poBox->isChecked()); });
        return poBox;
    }
    auto* poNumber = new QSpinBox;
    poNumber->setRange(0, std::strcmp(oSetting.szName, "HWOptionReflectorless") == 0 ? 4 : INT_MAX);
    poNumber->setValue(static_cast<int>(Stored(oSetting)));
    m_oStores.push_back([=, &oSetting] { Write(oSetting, static_cast<unsigned long>(poNumber->value())); });
    return poNumber;
}

void SettingsDialogC::accept()
{
    for (const auto& Store : m_oStores)
        Store();
    QDialog::accept();
}
