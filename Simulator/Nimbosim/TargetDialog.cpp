#include "Simulator/Nimbosim/TargetDialog.h"

#include "Baselink/Registry.h"
#include "Sensorik/Nimbo/Field/FieldText.h"
#include "Sensorik/Nimbo/Field/Scene.h"
#include "Simulator/Nimbosim/FieldBox.h"
#include "Simulator/Nimbosim/GnssBox.h"
#include "Simulator/Nimbosim/HostSettings.h"
#include "Toolbox/Angles.h"

#include <QCheckBox>
#include <QDialogButtonBox>
#include <QDoubleSpinBox>
#include <QEvent>
#include <QFormLayout>
#include <QGroupBox>
#include <QHBoxLayout>
#include <QLineEdit>
#include <QMessageBox>
#include <QPushButton>
#include <QScreen>
#include <QScrollArea>
#include <QScrollBar>
#include <numbers>

namespace {
using UTL::GON;
constexpr const char* SETTINGS = "Settings";

bool StoreNumber(const char* szName, double dValue)
{
    return BSS::UTI::RegistryC::Instance().SetDouble(SETTINGS, szName, dValue);
}

bool StoreFlag(const char* szName, bool bValue)
{
    return BSS::UTI::RegistryC::Instance().SetDword(SETTINGS, szName, bValue);
}
} // namespace

TargetDialogC::TargetDialogC(QWidget* poParent)
    : QDialog(poParent),
      m_poHz(MakeInput(0, 399.9999, "gon")),
      m_poV(MakeInput(0, 399.9999, "gon")),
      m_poDistance(MakeInput(0, SEN::MAX_DISTANCE, "m")),
      m_poValid(new QCheckBox("Distance valid")),
      m_poSignal(MakeInput(0, 200, "%", 0)),
      m_poTiltAlong(MakeInput(-1, 1, "gon")),
      m_poTiltAcross(MakeInput(-1, 1, "gon")),
      m_poConnected(new QCheckBox("Sensor connected")),
      m_poField(new FieldBoxC([this] { LoadDistance(); })),
      m_poGnss(new GnssBoxC)
{
    setWindowTitle("Target");
    m_poDistance->setToolTip("Counts as long as nothing is placed in the field.");
    m_poSignal->setToolTip("The distance meter measures from 5 to 100 %.");
    for (auto* poTilt : {m_poTiltAlong, m_poTiltAcross}) {
        poTilt->setSingleStep(0.01);
        poTilt->setToolTip("The compensator works up to 0.07 gon.");
    }
    auto* poDisturbances = new QGroupBox("Disturbances");
    auto* poInner = new QFormLayout(poDisturbances);
    poInner->addRow("Signal", m_poSignal);
    poInner->addRow("Tilt along", m_poTiltAlong);
    poInner->addRow("Tilt across", m_poTiltAcross);
    poInner->addRow(m_poConnected);

    auto* poButtons = new QDialogButtonBox(QDialogButtonBox::Apply | QDialogButtonBox::Close);
    auto* poLayout = new QFormLayout;
    poLayout->addRow("Hz", m_poHz);
    poLayout->addRow("V", m_poV);
    poLayout->addRow("Slope distance", m_poDistance);
    poLayout->addRow(m_poValid);
    poLayout->addRow(poDisturbances);
    poLayout->addRow(m_poGnss);
    auto* poContent = new QWidget;
    auto* poColumns = new QHBoxLayout(poContent);
    poColumns->addLayout(poLayout);
    poColumns->addWidget(m_poField, 1);
    auto* poScroll = new QScrollArea; // a small display has no room for all
    poScroll->setWidgetResizable(true);
    poScroll->setFrameShape(QFrame::NoFrame);
    poScroll->setFocusPolicy(Qt::NoFocus);
    poScroll->setWidget(poContent);
    auto* poAll = new QVBoxLayout(this);
    poAll->setContentsMargins({});
    poAll->addWidget(poScroll);
    poAll->addWidget(poButtons);
    connect(poButtons->button(QDialogButtonBox::Apply), &QPushButton::clicked, this, [this] { Store(true); });
    connect(poButtons, &QDialogButtonBox::rejected, this, &QDialog::close);
    poButtons->button(QDialogButtonBox::Apply)->setDefault(true);
    FollowInput();
    Load();
    const QSize oBars(poScroll->verticalScrollBar()->sizeHint().width(), poButtons->sizeHint().height() + 20);
    resize((poContent->sizeHint() + oBars).boundedTo(screen()->availableSize() - QSize(0, 40)));
}

void TargetDialogC::Open()
{
    m_poHz->setFocus();
    show();
    raise();
    activateWindow();
}

void TargetDialogC::FollowInput()
{
    const auto OnChange = [this] { m_bChanged = true; };
    for (auto* poInput : findChildren<QDoubleSpinBox*>())
        connect(poInput, &QDoubleSpinBox::valueChanged, this, OnChange);
    for (auto* poInput : findChildren<QCheckBox*>())
        connect(poInput, &QCheckBox::toggled, this, OnChange);
    for (auto* poInput : m_poGnss->findChildren<QLineEdit*>())
        connect(poInput, &QLineEdit::textChanged, this, OnChange);
    connect(m_poGnss, &QGroupBox::toggled, this, OnChange);
    for (auto* poAngle : {m_poHz, m_poV})
        connect(poAngle, &QDoubleSpinBox::valueChanged, this, [this] { m_bTurned = true; });
}

bool TargetDialogC::event(QEvent* poEvent)
{
    if (poEvent->type() == QEvent::WindowActivate)
        Load();
    else if ((poEvent->type() == QEvent::WindowDeactivate || poEvent->type() == QEvent::Hide) && m_bChanged)
        Store(m_bTurned);
    return QDialog::event(poEvent);
}

void TargetDialogC::Load()
{
    auto& oStore = BSS::UTI::RegistryC::Instance();
    m_poHz->setValue(oStore.GetDouble(SETTINGS, "fHzAngle", 0) / GON);
    m_poV->setValue(oStore.GetDouble(SETTINGS, "fVAngle", std::numbers::pi / 2) / GON);
    m_poValid->setChecked(GetHostNumber(SETTINGS, "bDistValid") != 0);
    m_poSignal->setValue(oStore.GetDouble(SETTINGS, "fSignal", 65));
    m_poTiltAlong->setValue(oStore.GetDouble(SETTINGS, "fInclineLength", 1e-5) / GON);
    m_poTiltAcross->setValue(oStore.GetDouble(SETTINGS, "fInclineCross", -1e-5) / GON);
    m_poConnected->setChecked(GetHostNumber(SETTINGS, "bConnected") != 0);
    LoadDistance();
    m_poField->Load();
    m_poGnss->Load();
    m_bChanged = m_bTurned = false;
}

void TargetDialogC::LoadDistance()
{
    m_poDistance->setValue(BSS::UTI::RegistryC::Instance().GetDouble(SETTINGS, "fSlopeDist", 10));
    m_poDistance->setEnabled(SEN::ReadScene().oField.IsEmpty());
}

void TargetDialogC::Store(bool bWithDirection)
{
    m_bChanged = m_bTurned = false;
    const SEN::DirectionT oDirection = *SEN::DirectionFromGon(m_poHz->value(), m_poV->value());
    const bool bStored =
        (!bWithDirection || SEN::WriteDirection(oDirection)) && StoreNumber("fSlopeDist", m_poDistance->value()) &&
        StoreFlag("bDistValid", m_poValid->isChecked()) && StoreNumber("fSignal", m_poSignal->value()) &&
        StoreNumber("fInclineLength", m_poTiltAlong->value() * GON) &&
        StoreNumber("fInclineCross", m_poTiltAcross->value() * GON) &&
        StoreFlag("bConnected", m_poConnected->isChecked()) && m_poGnss->Store();
    if (!bStored)
        QMessageBox::warning(this, windowTitle(),
                             "The target cannot be written to " +
                                 QString::fromStdString(BSS::UTI::RegistryC::Instance().GetFile()));
}
