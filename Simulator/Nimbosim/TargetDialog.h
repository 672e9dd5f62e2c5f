#pragma once

#include <QDialog>

class FieldBoxC;
class GnssBoxC;
class QCheckBox;
class QDoubleSpinBox;

// The simulated target: where the telescope points, how far away the prism is or what stands in the field, and what
// disturbs the measurement.
class TargetDialogC : public QDialog {
public:
    explicit TargetDialogC(QWidget* poParent);

    // In front, ready for the next aim
    void Open();

    // Shows what is stored.
    void Load();

protected:
    // Shows the stored values whenever the dialog gets the focus: the instrument's motors change them too. What was
    // typed counts when the dialog loses the focus or closes.
    bool event(QEvent*) override;

private:
    void FollowInput();
    void LoadDistance();
    void Store(bool bWithDirection);

    QDoubleSpinBox* m_poHz;
    QDoubleSpinBox* m_poV;
    QDoubleSpinBox* m_poDistance;
    QCheckBox* m_poValid;
    QDoubleSpinBox* m_poSignal;
    QDoubleSpinBox* m_poTiltAlong;
    QDoubleSpinBox* m_poTiltAcross;
    QCheckBox* m_poConnected;
    FieldBoxC* m_poField;
    GnssBoxC* m_poGnss;

    bool m_bChanged = false;
    bool m_bTurned = false;
};
