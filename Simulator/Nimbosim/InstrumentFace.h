#pragma once

#include <QBasicTimer>
#include <QImage>
#include <QRectF>
#include <QWidget>
#include <map>
#include <optional>
#include <span>

// One key of the instrument.
struct InstrumentKeyT {
    // Key code of the screen toolkit
    int iKey;

    // Place on the face, in pixels of the instrument's screen
    QRectF oPlace;

    const char* szLabel;

    // Its keys on the PC's keyboard; 0: none. Characters are typed
    int aPcKeys[3] = {};
};

std::span<const InstrumentKeyT> GetInstrumentKeys();

// What a PC key means: a key of the instrument or a character; nothing when it has no meaning there.
std::optional<int> ToInstrumentKey(int iPcKey, const QString& strText);

// The drawn instrument: its keys and its screen, as large as fits.
class InstrumentFaceC : public QWidget {
    Q_OBJECT
public:
    explicit InstrumentFaceC(QWidget* poParent = nullptr);

    // The picture on the screen; a null picture: dark
    void SetPicture(const QImage&);

    // What a key sequence does lights for a moment: a key of the screen toolkit, or with 0 the touched place.
    void ShowInput(int iKey, const QPointF& oPlace);

    // Touch input is handed on only while the instrument has a touch screen
    void SetTouch(bool bOn) { m_bTouch = bOn; }

    // From pixels of the instrument's screen to this widget
    QRectF ToWidget(const QRectF&) const;

    QSize sizeHint() const override;

    // Its size in that room. From two times on, each pixel of its screen is a whole number of the display's.
    double GetFactor(const QSizeF& oRoom) const;

signals:
    // Key codes of the screen toolkit. Clicked: with the mouse
    void Key(int iKey, bool bPressed, bool bClicked);

    // In pixels of the instrument's screen
    void Touch(int iX, int iY, bool bDown);

protected:
    bool event(QEvent*) override;
    void paintEvent(QPaintEvent*) override;
    void keyPressEvent(QKeyEvent*) override;
    void keyReleaseEvent(QKeyEvent*) override;
    void mousePressEvent(QMouseEvent*) override;
    void mouseMoveEvent(QMouseEvent*) override;
    void mouseReleaseEvent(QMouseEvent*) override;
    void focusOutEvent(QFocusEvent*) override;
    void timerEvent(QTimerEvent*) override;

private:
    struct ScaleT {
        double dFactor, dLeft, dTop;
    };
    ScaleT GetScale() const;
    QPointF ToFace(const QPointF&) const;
    void SendTouch(const QPointF& oFacePoint, bool bDown);
    void Press(int iKey);
    void Release(int iKey);
    void Repeat(int iKey);
    void Send(int iKey, bool bPressed);
    void UseShift();
    void ReleaseMouseKey();
    void ReleasePcKey();

    QImage m_oPicture;
    int m_iShownKey = 0;
    QPointF m_oShownTouch;
    QBasicTimer m_oShown;
    bool m_bTouch = true;
    bool m_bTouching = false;

    // The key under the mouse button that is held
    int m_iMouseKey = 0;
    QBasicTimer m_oMouseHeld;

    // The last one, until the character that it belongs to
    int m_iDeadKey = 0;

    // The last one; it counts when no press of the same moment follows
    struct ReleaseT {
        int iPcKey = 0;
        quint64 ullTime = 0;
        bool operator==(const ReleaseT&) const = default;
    };
    ReleaseT m_oReleased;
    QBasicTimer m_oReleaseWaits;

    // PC key → the instrument's key that it pressed
    std::map<int, int> m_oPcKeysDown;

    // How often each instrument key is held, by mouse and keyboard
    std::map<int, int> m_oKeysDown;
};
