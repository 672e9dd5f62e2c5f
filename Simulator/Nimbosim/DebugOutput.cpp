#include "Simulator/Nimbosim/DebugOutput.h"

#include <QComboBox>
#include <QFile>
#include <QFileDialog>
#include <QFontDatabase>
#include <QHBoxLayout>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QTime>
#include <cstring>

namespace {
constexpr std::size_t MAX_LINES = 5000;
}

DebugOutputC::DebugOutputC(QWidget* poParent)
    : QDockWidget("Debug output", poParent), m_poFilter(new QComboBox), m_poText(new QPlainTextEdit)
{
    setObjectName("DebugOutput");
    m_poFilter->addItem("All levels", qulonglong(~0ul));
    m_poFilter->addItem("Failed expectations", qulonglong(UTL::LL_ASSERT));
    m_poFilter->addItem("Applications and errors", qulonglong(UTL::LL_DEBUG));
    m_poFilter->addItem("Progress", qulonglong(UTL::LL_TRACE));
    m_poText->setReadOnly(true);
    m_poText->setMaximumBlockCount(MAX_LINES);
    m_poText->setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));

    auto* poClear = new QPushButton("Clear");
    auto* poSave = new QPushButton("Save…");
    auto* poBody = new QWidget;
    auto* poLayout = new QVBoxLayout(poBody);
    auto* poBar = new QHBoxLayout;
    poBar->addWidget(m_poFilter);
    poBar->addStretch();
    poBar->addWidget(poClear);
    poBar->addWidget(poSave);
    poLayout->addLayout(poBar);
    poLayout->addWidget(m_poText);
    setWidget(poBody);

    connect(m_poFilter, &QComboBox::currentIndexChanged, this, &DebugOutputC::ShowAllLines);
    connect(poClear, &QPushButton::clicked, this, &DebugOutputC::Clear);
    connect(poSave, &QPushButton::clicked, this, &DebugOutputC::Save);
    UTL::LogManagementC::AddSink(this);
}

DebugOutputC::~DebugOutputC()
{
    UTL::LogManagementC::RemoveSink(this);
}

void DebugOutputC::Write(const char* szFile, long lLine, unsigned long ulLevel, const char* szMessage)
{
    const char* szName = std::strrchr(szFile, '/');
    Append(ulLevel, QString("%1:%2  %3")
                        .arg(szName != nullptr ? szName + 1 : szFile)
                        .arg(lLine)
                        .arg(QString::fromUtf8(szMessage).trimmed()));
}

void DebugOutputC::Append(unsigned long ulLevel, const QString& strText)
{
    const std::lock_guard oLock(m_oMutex);
    m_oNewLines.push_back({ulLevel, QTime::currentTime().toString("hh:mm:ss.zzz  ") + strText});
    if (m_oNewLines.size() > MAX_LINES)
        m_oNewLines.pop_front();
    if (m_oNewLines.size() == 1)
        QMetaObject::invokeMethod(this, &DebugOutputC::ShowNewLines, Qt::QueuedConnection);
}

bool DebugOutputC::IsShown(const LineT& oLine) const
{
    const auto ulFilter = static_cast<unsigned long>(m_poFilter->currentData().toULongLong());
    return ulFilter == ~0ul || oLine.ulLevel == ulFilter;
}

void DebugOutputC::ShowNewLines()
{
    std::deque<LineT> oNew;
    {
        const std::lock_guard oLock(m_oMutex);
        oNew.swap(m_oNewLines);
    }
    for (LineT& oLine : oNew) {
        if (IsShown(oLine))
            m_poText->appendPlainText(oLine.strText);
        m_oLines.push_back(std::move(oLine));
    }
    while (m_oLines.size() > MAX_LINES)
        m_oLines.pop_front();
}

void DebugOutputC::ShowAllLines()
{
    QStringList oShown;
    for (const LineT& oLine : m_oLines) {
        if (IsShown(oLine))
            oShown << oLine.strText;
    }
    m_poText->setPlainText(oShown.join('\n'));
}

void DebugOutputC::Clear()
{
    m_oLines.clear();
    m_poText->clear();
}

void DebugOutputC::Save()
{
    const QString strFile = QFileDialog::getSaveFileName(this, "Save debug output", "debug.txt");
    if (strFile.isEmpty())
        return;
    QFile oFile(strFile);
    const QByteArray oText = m_poText->toPlainText().toUtf8() + '\n';
    if (!oFile.open(QIODevice::WriteOnly) || oFile.write(oText) != oText.size() || !oFile.flush())
        QMessageBox::warning(this, "Debug output", "The file could not be written: " + oFile.errorString());
}
