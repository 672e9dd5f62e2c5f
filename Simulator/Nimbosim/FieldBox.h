#pragma once

#include <QGroupBox>
#include <functional>
#include <vector>

class QDoubleSpinBox;
class QLabel;
class QLineEdit;
class QTabWidget;
class QTreeWidget;

// The part of the target dialog that shows the prisms and surfaces, and places, moves and removes them.
class FieldBoxC : public QGroupBox {
public:
    explicit FieldBoxC(std::function<void()> fnChanged);

    void Load();

protected:
    // Enter places; it does not reach the dialog's Apply.
    void keyPressEvent(QKeyEvent*) override;

private:
    enum KindT { PRISM, WALL, TUBE }; // in the order of the pages

    void AddPage(const QString& strTitle, const std::vector<std::pair<const char*, QWidget*>>& vecInputs);
    void AddRow(KindT, const QString& strName, const std::vector<double>& vecValues);
    void EditChosenRow();
    void Place();
    void Change(const QString& strHow);

    std::function<void()> m_fnChanged;
    QTreeWidget* m_poList;
    QTabWidget* m_poPages;
    QLineEdit* m_poName;
    QLabel* m_poRefusal;
    std::vector<std::vector<QDoubleSpinBox*>> m_vecInputs; // of each page, in the order of a key sequence's line
};

// A number with its unit.
QDoubleSpinBox* MakeInput(double dMin, double dMax, const QString& strUnit, int iDecimals = 4);
