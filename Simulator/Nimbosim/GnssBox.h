#pragma once

#include <QGroupBox>
#include <string>

class QDoubleSpinBox;
class QLineEdit;

// The position that the GNSS antenna finds; unchecked: none.
class GnssBoxC : public QGroupBox {
public:
    GnssBoxC();
    void Load();

    // As a key sequence would say it
    std::string GetLine() const;

private:
    QDoubleSpinBox* m_poLatitude;
    QDoubleSpinBox* m_poLongitude;
    QDoubleSpinBox* m_poHeight;
    QDoubleSpinBox* m_poQuality;
    QLineEdit* m_poReference;
};
