#pragma once

#include <QObject>
class FirmwareThreadC;

class FirmwareThreadC : public QObject {
    Q_OBJECT
public:
    bool IsRunning() const;
public slots:
    // HM_START; ignored while running
    void Start();

    // HM_STOP: injects the OFF key into the screen toolkit
    void RequestStop();

signals:
    // HM_FIRMWARE_ENDED, delivered in the main thread
    void Ended(int iResult);
};
