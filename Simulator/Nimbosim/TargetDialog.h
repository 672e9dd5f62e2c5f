#pragma once

#include <QDialog>
#include <string>
#include <vector>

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
    // typed counts when the dialog loses the focus or closes, but not after ESC.
    bool event(QEvent*) override;
    void keyPressEvent(QKeyEvent*) override;

private:
    void LoadDistance();

    // Only what was changed here
    void Store(bool bAim);

    // What the inputs say but the aim, as a key sequence would say it
    std::vector<std::string> Describe() const;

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

    std::vector<std::string> m_vecLoaded;
    bool m_bTurned = false;
};
