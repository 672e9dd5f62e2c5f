#pragma once

#include "Toolbox/Log.h"

#include <QDockWidget>
#include <deque>
#include <mutex>

class QComboBox;
class QPlainTextEdit;

// The last lines of the log, with a filter by level.
class DebugOutputC : public QDockWidget, private UTL::LogSinkI {
    Q_OBJECT
public:
    explicit DebugOutputC(QWidget* poParent);
    ~DebugOutputC() override;

    // Any thread
    void Append(unsigned long ulLevel, const QString& strText);

private:
    struct LineT {
        unsigned long ulLevel;
        QString strText;
    };

    void Write(const char* szFile, long lLine, unsigned long ulLevel, const char* szMessage) override;
    void ShowNewLines();
    void ShowAllLines();
    void Clear();
    void Save();
    bool IsShown(const LineT&) const;

    QComboBox* m_poFilter;
    QPlainTextEdit* m_poText;
    std::deque<LineT> m_oLines;

    // Written by any thread
    std::mutex m_oMutex;
    std::deque<LineT> m_oNewLines;
};
