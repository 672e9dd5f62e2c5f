#include "Simulator/Nimbosim/GnssBox.h"

#include "Baselink/GnssAntenna.h"
#include "Sensorik/Nimbo/Field/FieldText.h"
#include "Sensorik/Nimbo/Field/Scene.h"
#include "Simulator/Nimbosim/FieldBox.h"

#include <QDoubleSpinBox>
#include <QFormLayout>
#include <QLineEdit>
#include <QRegularExpressionValidator>

using BSS::HAL::GnssAntennaC;
using BSS::HAL::GnssFixT;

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

bool GnssBoxC::Store() const
{
    const GnssFixT oFix{m_poLatitude->value(), m_poLongitude->value(), m_poHeight->value(), m_poQuality->value(),
                        m_poReference->text().toStdString()};
    return GnssAntennaC::SetFix(isChecked() ? std::optional(oFix) : std::nullopt);
}

std::string ChangeSurroundings(const std::string& strLine)
{
    const SEN::WordsC oWords(strLine);
    const auto Says = [&](std::string_view strWord) { return oWords.size() == 2 && oWords[1] == strWord; };
    if (oWords[0] == "antenna") {
        if (!Says("on") && !Says("off"))
            return "the antenna is on or off";
        GnssAntennaC::Attach(Says("on"));
        return {};
    }
    if (oWords[0] != "gnss")
        return SEN::ChangeScene(strLine);
    const auto strFields = strLine.substr(strLine.find("gnss") + std::string_view("gnss").size());
    if (Says("off") ? GnssAntennaC::SetFix({}) : GnssAntennaC::SetFixText(strFields))
        return {};
    return "a GNSS position needs latitude and longitude (degrees), height (up to 20000 m) and quality (0.001 to 100 "
           "m); the reference station's id, of one word, may follow";
}
