#include "Simulator/Nimbosim/TargetDialog.h"

#include "Baselink/Registry.h"
#include "Simulator/Nimbosim/HostSettings.h"

#include <QCheckBox>
#include <QDialogButtonBox>
#include <QDoubleSpinBox>
#include <QEvent>
#include <QFormLayout>
#include <QPushButton>
#include <cmath>
#include <numbers>

namespace {
constexpr double GON_TO_RAD = std::numbers::pi / 200;
constexpr double MAX_DISTANCE = 20000;
constexpr const char* SETTINGS = "Settings";

QDoubleSpinBox* MakeInput(double dMax, const QString& strUnit)
{
    auto* poInput = new QDoubleSpinBox;
    poInput->setRange(0, dMax);
    poInput->setDecimals(4);
    poInput->setSuffix(' ' + strUnit);
    poInput->setAlignment(Qt::AlignRight);
    return poInput;
}

// Full precision: "%f" would round an angle to 0.06 mgon.
bool StoreNumber(const char* szName, double dValue)
{
    const std::string strValue = QString::number(dValue, 'f', 12).toStdString();
    return BSS::UTI::RegistryC::Instance().SetString(SETTINGS, szName, strValue);
}
} // namespace

bool SetTarget(double dHz, double dV, double dSlopeDistance)
{
    if (!std::isfinite(dHz) || !(dV >= 0 && dV <= 400) || !(dSlopeDistance >= 0 && dSlopeDistance <= MAX_DISTANCE))
        return false;
    const double dTurn = std::fmod(std::fmod(dHz, 400) + 400, 400);
    return StoreNumber("fHzAngle", dTurn * GON_TO_RAD) && StoreNumber("fVAngle", dV * GON_TO_RAD) &&
           StoreNumber("fSlopeDist", dSlopeDistance);
}

TargetDialogC::TargetDialogC(QWidget* poParent)
    : QDialog(poParent),
      m_poHz(MakeInput(399.9999, "gon")),
      m_poV(MakeInput(399.9999, "gon")),
      m_poDistance(MakeInput(MAX_DISTANCE, "m")),
      m_poValid(new QCheckBox("Distance valid"))
{
    setWindowTitle("Target");
    auto* poButtons = new QDialogButtonBox(QDialogButtonBox::Apply | QDialogButtonBox::Close);
    auto* poLayout = new QFormLayout(this);
    poLayout->addRow("Hz", m_poHz);
    poLayout->addRow("V", m_poV);
    poLayout->addRow("Slope distance", m_poDistance);
    poLayout->addRow(m_poValid);
    poLayout->addRow(poButtons);
    connect(poButtons->button(QDialogButtonBox::Apply), &QPushButton::clicked, this, [this] { Store(); });
    connect(poButtons, &QDialogButtonBox::rejected, this, &QDialog::close);
    poButtons->button(QDialogButtonBox::Apply)->setDefault(true);
    Load();
}

bool TargetDialogC::event(QEvent* poEvent)
{
    if (poEvent->type() == QEvent::WindowActivate)
        Load();
    return QDialog::event(poEvent);
}

void TargetDialogC::Load()
{
    auto& oStore = BSS::UTI::RegistryC::Instance();
    m_poHz->setValue(oStore.GetDouble(SETTINGS, "fHzAngle", 0) / GON_TO_RAD);
    m_poV->setValue(oStore.GetDouble(SETTINGS, "fVAngle", std::numbers::pi / 2) / GON_TO_RAD);
    m_poDistance->setValue(oStore.GetDouble(SETTINGS, "fSlopeDist", 10));
    m_poValid->setChecked(GetHostNumber(SETTINGS, "bDistValid") != 0);
}

void TargetDialogC::Store()
{
    SetTarget(m_poHz->value(), m_poV->value(), m_poDistance->value());
    BSS::UTI::RegistryC::Instance().SetDword(SETTINGS, "bDistValid", m_poValid->isChecked());
}
