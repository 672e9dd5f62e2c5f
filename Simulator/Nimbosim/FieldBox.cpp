#include "Simulator/Nimbosim/FieldBox.h"

#include "Sensorik/Nimbo/Field/FieldText.h"
#include "Sensorik/Nimbo/Field/Scene.h"
#include "Simulator/Nimbosim/Surroundings.h"
#include "Toolbox/Angles.h"

#include <QDialogButtonBox>
#include <QDoubleSpinBox>
#include <QFormLayout>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTabWidget>
#include <QTreeWidget>

namespace {
using UTL::GON;
constexpr int KIND = Qt::UserRole, VALUES = Qt::UserRole + 1;

// Who enters it replaces the number by typing. A comma counts as a point, as on the instrument.
class NumberInputC : public QDoubleSpinBox {
protected:
    void focusInEvent(QFocusEvent* poEvent) override
    {
        QDoubleSpinBox::focusInEvent(poEvent);
        QMetaObject::invokeMethod(this, &QAbstractSpinBox::selectAll, Qt::QueuedConnection); // after the click
    }

    QValidator::State validate(QString& strText, int& iPosition) const override
    {
        strText.replace(',', '.');
        return QDoubleSpinBox::validate(strText, iPosition);
    }
};

QDoubleSpinBox* MakeAngle(double dGon)
{
    auto* poInput = MakeInput(0, 399.9999, "gon");
    poInput->setValue(dGon);
    return poInput;
}

QDoubleSpinBox* MakeLength(double dMetres, double dMin = 0.001)
{
    auto* poInput = MakeInput(dMin, SEN::MAX_DISTANCE, "m");
    poInput->setValue(dMetres);
    return poInput;
}

QDoubleSpinBox* MakeOffset(double dMetres)
{
    return MakeLength(dMetres, -SEN::MAX_DISTANCE);
}
} // namespace

QDoubleSpinBox* MakeInput(double dMin, double dMax, const QString& strUnit, int iDecimals)
{
    auto* poInput = new NumberInputC;
    poInput->setLocale(QLocale::c());
    poInput->setDecimals(iDecimals);
    poInput->setRange(dMin, dMax);
    poInput->setSuffix(' ' + strUnit);
    poInput->setAlignment(Qt::AlignRight);
    return poInput;
}

FieldBoxC::FieldBoxC(std::function<void()> fnChanged)
    : QGroupBox("Field"),
      m_fnChanged(std::move(fnChanged)),
      m_poList(new QTreeWidget),
      m_poPages(new QTabWidget),
      m_poName(new QLineEdit("P1")),
      m_poRefusal(new QLabel)
{
    m_poList->setHeaderLabels({"Placed", "Hz (gon)", "V (gon)", "Distance (m)"});
    m_poList->setRootIsDecorated(false);
    m_poList->setMinimumWidth(410);
    m_poList->header()->setSectionResizeMode(QHeaderView::Stretch);
    m_poName->setObjectName("prism name");
    m_poRefusal->setWordWrap(true);
    AddPage("Prism",
            {{"Name", m_poName}, {"Hz", MakeAngle(0)}, {"V", MakeAngle(100)}, {"Slope distance", MakeLength(10)}});
    AddPage("Wall", {{"Hz of nearest point", MakeAngle(0)}, {"V", MakeAngle(100)}, {"Distance", MakeLength(10)}});
    AddPage("Tube", {{"Hz of axis", MakeAngle(0)},
                     {"V of axis", MakeAngle(100)},
                     {"Axis to the right", MakeOffset(0)},
                     {"Axis up", MakeOffset(0)},
                     {"Radius", MakeLength(5)},
                     {"Distance of face", MakeOffset(50)}});

    auto* poButtons = new QDialogButtonBox;
    auto* poPlace = poButtons->addButton("Place", QDialogButtonBox::ActionRole);
    auto* poRemove = poButtons->addButton("Remove", QDialogButtonBox::ActionRole);
    poPlace->setToolTip("What is placed already is moved.");
    auto* poLayout = new QVBoxLayout(this);
    poLayout->addWidget(m_poList, 1);
    poLayout->addWidget(m_poPages);
    poLayout->addWidget(m_poRefusal);
    poLayout->addWidget(poButtons);
    connect(poPlace, &QPushButton::clicked, this, [this] { Place(); });
    connect(poRemove, &QPushButton::clicked, this, [this] { Change("off"); });
    connect(m_poList, &QTreeWidget::itemSelectionChanged, this, [this] { EditChosenRow(); });
}

void FieldBoxC::keyPressEvent(QKeyEvent* poEvent)
{
    if (poEvent->key() == Qt::Key_Return || poEvent->key() == Qt::Key_Enter)
        Place();
    else
        QGroupBox::keyPressEvent(poEvent);
}

// Tab follows the order of the inputs.
void FieldBoxC::AddPage(const QString& strTitle, const std::vector<std::pair<const char*, QWidget*>>& vecInputs)
{
    auto* poPage = new QWidget;
    auto* poLayout = new QFormLayout(poPage);
    m_vecInputs.emplace_back();
    for (const auto& [szLabel, poInput] : vecInputs) {
        poLayout->addRow(szLabel, poInput);
        if (auto* poNumber = qobject_cast<QDoubleSpinBox*>(poInput))
            m_vecInputs.back().push_back(poNumber);
    }
    m_poPages->addTab(poPage, strTitle);
}

void FieldBoxC::Load()
{
    const SEN::FieldT oField = SEN::ReadScene().oField;
    m_poList->clear();
    for (const SEN::PrismT& o : oField.vecPrisms)
        AddRow(PRISM, QString::fromStdString(o.strName), {o.oDirection.dHz / GON, o.oDirection.dV / GON, o.dSlope});
    if (const auto& oo = oField.ooWall)
        AddRow(WALL, "Wall", {oo->oDirection.dHz / GON, oo->oDirection.dV / GON, oo->dDistance});
    if (const auto& oo = oField.ooTube)
        AddRow(TUBE, "Tube", {oo->oAxis.dHz / GON, oo->oAxis.dV / GON, oo->dRight, oo->dUp, oo->dRadius, oo->dFace});
}

void FieldBoxC::AddRow(KindT eKind, const QString& strName, const std::vector<double>& vecValues)
{
    auto* poRow = new QTreeWidgetItem(m_poList, {strName});
    int iColumn = 0;
    for (const double dValue : {vecValues[0], vecValues[1], vecValues.back()}) {
        poRow->setText(++iColumn, QString::number(dValue, 'f', 4));
        poRow->setTextAlignment(iColumn, Qt::AlignRight | Qt::AlignVCenter);
    }
    poRow->setData(0, KIND, eKind);
    poRow->setData(0, VALUES, QVariantList(vecValues.begin(), vecValues.end()));
}

void FieldBoxC::EditChosenRow()
{
    const QTreeWidgetItem* poRow = m_poList->selectedItems().value(0);
    if (!poRow)
        return;
    const int iKind = poRow->data(0, KIND).toInt();
    m_poPages->setCurrentIndex(iKind);
    if (iKind == PRISM)
        m_poName->setText(poRow->text(0));
    QVariantList oValues = poRow->data(0, VALUES).toList();
    for (QDoubleSpinBox* poInput : m_vecInputs[iKind])
        poInput->setValue(oValues.takeFirst().toDouble());
}

void FieldBoxC::Place()
{
    QString strNumbers;
    for (const QDoubleSpinBox* poInput : m_vecInputs[m_poPages->currentIndex()])
        strNumbers += QString::number(poInput->value(), 'f', 4) + ' ';
    Change(strNumbers);
}

// Of what the page shows, as a key sequence would say it.
void FieldBoxC::Change(const QString& strHow)
{
    const QString astrWhat[] = {"prism " + m_poName->text(), "wall", "tube"};
    const QString strLine = astrWhat[m_poPages->currentIndex()] + ' ' + strHow;
    const QString strRefusal = QString::fromStdString(ChangeByUser(strLine.toStdString()));
    m_poRefusal->setText(strRefusal.isEmpty() ? "" : "Not done: " + strRefusal + '.');
    Load();
    m_fnChanged();
}
