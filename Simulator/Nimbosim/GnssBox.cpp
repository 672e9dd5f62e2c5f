#include "Simulator/Nimbosim/GnssBox.h"

#include "Baselink/GnssAntenna.h"
#include "Simulator/Nimbosim/FieldBox.h"

#include <QDoubleSpinBox>
#include <QFormLayout>
#include <QLineEdit>
#include <QRegularExpressionValidator>

using BSS::HAL::GnssAntennaC;

GnssBoxC::GnssBoxC()
    : QGroupBox("GNSS position (WGS 84)"),
      m_poLatitude(MakeInput(-90, 90, "°", 10)),
      m_poLongitude(MakeInput(-180, 180, "°", 10)),
      m_poHeight(MakeInput(-GnssAntennaC::MAX_HEIGHT, GnssAntennaC::MAX_HEIGHT, "m")),
      m_poQuality(MakeInput(GnssAntennaC::MIN_QUALITY, GnssAntennaC::MAX_QUALITY, "m")),
      m_poReference(new QLineEdit)
{
    setCheckable(true);
    setToolTip("Of the antenna, which is attached under Events.");
    m_poQuality->setValue(0.012);
    m_poReference->setMaxLength(16);
    m_poReference->setValidator(new QRegularExpressionValidator(QRegularExpression("\\S*"), m_poReference));
    m_poReference->setPlaceholderText("none");
    auto* poLayout = new QFormLayout(this);
    poLayout->addRow("Latitude", m_poLatitude);
    poLayout->addRow("Longitude", m_poLongitude);
    poLayout->addRow("Ellipsoidal height", m_poHeight);
    poLayout->addRow("3D quality", m_poQuality);
    poLayout->addRow("Reference station", m_poReference);
}

void GnssBoxC::Load()
{
    const auto ooFix = GnssAntennaC::GetFix();
    setChecked(ooFix.has_value());
    if (!ooFix)
        return;
    m_poLatitude->setValue(ooFix->dLatitude);
    m_poLongitude->setValue(ooFix->dLongitude);
    m_poHeight->setValue(ooFix->dHeight);
    m_poQuality->setValue(ooFix->dQuality);
    m_poReference->setText(QString::fromStdString(ooFix->strReference));
}

std::string GnssBoxC::GetLine() const
{
    if (!isChecked())
        return "gnss off";
    return "gnss " + GnssAntennaC::ToText({m_poLatitude->value(), m_poLongitude->value(), m_poHeight->value(),
                                           m_poQuality->value(), m_poReference->text().toStdString()});
}
