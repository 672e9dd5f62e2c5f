#include "Simulator/Nimbosim/TargetDialog.h"

#include "Sensorik/Nimbo/Field/FieldText.h"
#include "Sensorik/Nimbo/Field/Scene.h"
#include "Simulator/Nimbosim/FieldBox.h"
#include "Simulator/Nimbosim/GnssBox.h"
#include "Simulator/Nimbosim/Surroundings.h"
#include "Toolbox/Angles.h"

#include <QCheckBox>
#include <QDialogButtonBox>
#include <QDoubleSpinBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QMessageBox>
#include <QPushButton>
#include <QScreen>
#include <QScrollArea>
#include <QScrollBar>

namespace {
using UTL::GON;

std::string Say(const char* szWord, std::initializer_list<const QDoubleSpinBox*> vpoInputs)
{
    std::string strLine = szWord;
    for (const QDoubleSpinBox* poInput : vpoInputs)
        strLine += ' ' + SEN::ToText(poInput->value());
    return strLine;
}

std::string Say(const char* szWord, const QCheckBox* poInput)
{
    return std::string(szWord) + (poInput->isChecked() ? " on" : " off");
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
    for (auto* poAngle : {m_poHz, m_poV})
        connect(poAngle, &QDoubleSpinBox::valueChanged, this, [this] { m_bTurned = true; });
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

bool TargetDialogC::event(QEvent* poEvent)
{
    if (poEvent->type() == QEvent::WindowActivate)
        Load();
    else if (poEvent->type() == QEvent::WindowDeactivate || poEvent->type() == QEvent::Hide)
        Store(m_bTurned);
    return QDialog::event(poEvent);
}

void TargetDialogC::keyPressEvent(QKeyEvent* poEvent)
{
    if (poEvent->matches(QKeySequence::Cancel))
        Load();
    QDialog::keyPressEvent(poEvent);
}

void TargetDialogC::Load()
{
    const SEN::DirectionT oTelescope = SEN::ReadScene().oTelescope;
    const SEN::ConditionsT oConditions = SEN::ReadConditions();
    m_poHz->setValue(oTelescope.dHz / GON);
    m_poV->setValue(oTelescope.dV / GON);
    m_poValid->setChecked(oConditions.bInSight);
    m_poSignal->setValue(oConditions.dSignal);
    m_poTiltAlong->setValue(oConditions.dInclineLong / GON);
    m_poTiltAcross->setValue(oConditions.dInclineCross / GON);
    m_poConnected->setChecked(oConditions.bConnected);
    LoadDistance();
    m_poField->Load();
    m_poGnss->Load();
    m_vecLoaded = Describe();
    m_bTurned = false;
}

void TargetDialogC::LoadDistance()
{
    m_poDistance->setValue(SEN::ReadConditions().dTyped);
    m_poDistance->setEnabled(SEN::ReadScene().oField.IsEmpty());
    if (!m_vecLoaded.empty())
        m_vecLoaded[0] = Describe()[0];
}

std::vector<std::string> TargetDialogC::Describe() const
{
    return {Say("distance", {m_poDistance}), Say("distance", m_poValid),
            Say("signal", {m_poSignal}),     Say("tilt", {m_poTiltAlong, m_poTiltAcross}),
            Say("sensor", m_poConnected),    m_poGnss->GetLine()};
}

void TargetDialogC::Store(bool bAim)
{
    const auto vecBefore = std::exchange(m_vecLoaded, Describe());
    m_bTurned = false;
    std::vector<std::string> vecLines;
    for (std::size_t un = 0; un < vecBefore.size(); ++un)
        if (m_vecLoaded[un] != vecBefore[un])
            vecLines.push_back(m_vecLoaded[un]);
    if (bAim)
        vecLines.push_back(m_poDistance->isEnabled() ? Say("target", {m_poHz, m_poV, m_poDistance})
                                                     : Say("target", {m_poHz, m_poV}));
    for (const std::string& strLine : vecLines) {
        if (const std::string strRefusal = ChangeByUser(strLine); !strRefusal.empty()) {
            QMessageBox::warning(this, windowTitle(), "Not done: " + QString::fromStdString(strRefusal) + '.');
            return;
        }
    }
}
