#pragma once

#include <QObject>
#include <atomic>
#include <thread>

// Runs the instrument's firmware in a thread of its own, any number of times.
class FirmwareThreadC : public QObject {
    Q_OBJECT
public:
    ~FirmwareThreadC() override;
    bool IsRunning() const { return m_oThread.joinable(); }

public slots:
    // Ignored while running
    void Start();

    // Presses the instrument's OFF key; the firmware may refuse. It does not ask a user who has been asked already.
    void RequestStop(bool bAsked);

    // Joins the thread; called by the host message that the firmware has ended
    void Finish();

signals:
    // In the main thread. 0 stopped, 1 asks for a start anew, −1 ended by an exception
    void Ended(int iResult);

private:
    std::thread m_oThread;
    std::atomic<int> m_iResult{0};
};
