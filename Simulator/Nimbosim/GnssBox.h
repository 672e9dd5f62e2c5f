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
    bool Store() const;

private:
    QDoubleSpinBox* m_poLatitude;
    QDoubleSpinBox* m_poLongitude;
    QDoubleSpinBox* m_poHeight;
    QDoubleSpinBox* m_poQuality;
    QLineEdit* m_poReference;
};

// A line of a key sequence about the antenna or the field. The answer is empty, or tells why nothing has changed.
std::string ChangeSurroundings(const std::string& strLine);
