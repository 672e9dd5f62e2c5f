#pragma once

#include <QCloseEvent>
#include <QMainWindow>
#include <QWidget>
struct HostOptionsT;
class InstrumentFaceC;
class MainWindowC;

// The drawn instrument
class InstrumentFaceC : public QWidget {
    Q_OBJECT
public:
    // 320 × 240 area, scaled by whole numbers
    QWidget* GetScreen();

signals:
    // Key codes of the screen toolkit
    void Key(int iKey, bool bPressed);
};

// Face, menus, status line
class MainWindowC : public QMainWindow {
public:
    explicit MainWindowC(const HostOptionsT&);

protected:
    void closeEvent(QCloseEvent*) override;
};
