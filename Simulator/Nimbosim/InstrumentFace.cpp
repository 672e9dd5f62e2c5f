#include "Simulator/Nimbosim/InstrumentFace.h"

#include "Screenkit/Host.h"
#include "Screenkit/Keys.h"

#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>
#include <algorithm>
#include <cmath>

namespace {
constexpr double FACE_WIDTH = 560;
constexpr double FACE_HEIGHT = 372;

// A drawn key that the mouse holds, as on the PC's keyboard
constexpr int REPEAT_DELAY_MS = 500;
constexpr int REPEAT_MS = 40;

// What a key sequence has pressed stays lit so long.
constexpr int SHOWN_MS = 350;

// X11 repeats a held key by releasing and pressing it at the same time, and Qt does not always see that.
constexpr int RELEASE_MS = 20;

const QRectF SCREEN(28, 30, GUI::HostC::WIDTH, GUI::HostC::HEIGHT);

// The keypad at the right of the screen: columns and rows of equal keys.
constexpr QRectF Pad(int iColumn, int iRow)
{
    return QRectF(374 + iColumn * 56, 30 + iRow * 40, 50, 34);
}
// The keys below the six fields of the key bar.
constexpr QRectF Function(int iField)
{
    return QRectF(28 + iField * 53.4, 282, 48, 32);
}

constexpr InstrumentKeyT s_aKeys[] = {
    {GUI::KEY_F1, Function(0), "F1", {Qt::Key_F1}},
    {GUI::KEY_F2, Function(1), "F2", {Qt::Key_F2}},
    {GUI::KEY_F3, Function(2), "F3", {Qt::Key_F3}},
    {GUI::KEY_F4, Function(3), "F4", {Qt::Key_F4}},
    {GUI::KEY_F5, Function(4), "F5", {Qt::Key_F5}},
    {GUI::KEY_F6, Function(5), "F6", {Qt::Key_F6}},
    {GUI::KEY_USER, Pad(0, 0), "USER", {Qt::Key_F8}},
    {GUI::KEY_PROG, Pad(1, 0), "PROG", {Qt::Key_F7}},
    {GUI::KEY_ONOFF, Pad(2, 0), "ON/OFF", {Qt::Key_F12}},
    {'7', Pad(0, 1), "7"},
    {'8', Pad(1, 1), "8"},
    {'9', Pad(2, 1), "9"},
    {'4', Pad(0, 2), "4"},
    {'5', Pad(1, 2), "5"},
    {'6', Pad(2, 2), "6"},
    {'1', Pad(0, 3), "1"},
    {'2', Pad(1, 3), "2"},
    {'3', Pad(2, 3), "3"},
    {'0', Pad(0, 4), "0"},
    {'.', Pad(1, 4), "."},
    {GUI::KEY_SIGN, Pad(2, 4), "±"},
    {GUI::KEY_CE, Pad(0, 5), "CE", {Qt::Key_Backspace, Qt::Key_Delete}},
    {GUI::KEY_UP, Pad(1, 5), "▲", {Qt::Key_Up}},
    {GUI::KEY_ESC, Pad(2, 5), "ESC", {Qt::Key_Escape}},
    {GUI::KEY_LEFT, Pad(0, 6), "◀", {Qt::Key_Left}},
    {GUI::KEY_ENTER, Pad(1, 6), "ENTER", {Qt::Key_Return, Qt::Key_Enter}},
    {GUI::KEY_RIGHT, Pad(2, 6), "▶", {Qt::Key_Right}},
    {GUI::KEY_SHIFT, Pad(0, 7), "SHIFT", {Qt::Key_Shift}},
    {GUI::KEY_DOWN, Pad(1, 7), "▼", {Qt::Key_Down}},
};

const QColor BODY("#d9dcd6");
const QColor BEZEL("#2f3437");
const QColor KEY_FACE("#f5f6f3");
const QColor KEY_HELD("#f2b632");
const QColor KEY_ON("#c8453b");
const QColor INK("#23282b");

// Between one and two times a pixel has no whole number of the display's. Four times first, the picture stays sharp.
QImage Enlarge(const QImage& oPicture, double dFactor)
{
    if (dFactor == std::floor(dFactor))
        return oPicture;
    const QSize oSize = (QSizeF(oPicture.size()) * dFactor).toSize();
    return oPicture.scaled(oPicture.size() * 4).scaled(oSize, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

int KeyAt(const QPointF& oPoint)
{
    const auto poKey = std::find_if(std::begin(s_aKeys), std::end(s_aKeys),
                                    [&](const InstrumentKeyT& oKey) { return oKey.oPlace.contains(oPoint); });
    return poKey == std::end(s_aKeys) ? 0 : poKey->iKey;
}

// The accents of Qt::Key_Dead_Grave and those that follow it, as marks that join a letter
constexpr std::u16string_view ACCENTS = u"\u0300\u0301\u0302\u0303\u0304\u0306\u0307\u0308\u030A\u030B\u030C\u0327"
                                        u"\u0328\u0345\u3099\u309A\u0323\u0309\u031B\u0338\u0313\u0314\u030F\u0325"
                                        u"\u0331\u032D\u0330\u032E\u0324\u0311\u0326";

bool IsDeadKey(int iPcKey)
{
    return iPcKey >= Qt::Key_Dead_Grave && iPcKey < Qt::Key_Dead_Grave + static_cast<int>(ACCENTS.size());
}

// What a dead key makes of the character after it. With a blank its own sign, with what takes no accent nothing.
QString AddAccent(int iDeadKey, const QString& strText)
{
    if (strText == " ") {
        constexpr std::u16string_view SIGNS = u"`'^~¯˘˙\"°˝ˇ¸˛";
        const auto unSign = static_cast<std::size_t>(iDeadKey - Qt::Key_Dead_Grave);
        return unSign < SIGNS.size() ? QString(QChar(SIGNS[unSign])) : strText;
    }
    const QString strJoined =
        (strText + QChar(ACCENTS[iDeadKey - Qt::Key_Dead_Grave])).normalized(QString::NormalizationForm_C);
    return strJoined.size() == 1 ? strJoined : strText;
}

bool IsCommand(const QKeyEvent& oEvent)
{
    return oEvent.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
}

// The same when it goes down and up, whatever happens to Shift in between.
int Identify(const QKeyEvent& oEvent)
{
    return oEvent.nativeScanCode() != 0 ? static_cast<int>(oEvent.nativeScanCode()) : oEvent.key();
}

void DrawKey(QPainter& oPainter, const InstrumentKeyT& oKey, bool bHeld)
{
    const bool bOn = oKey.iKey == GUI::KEY_ONOFF;
    const QRectF oPlace = bHeld ? oKey.oPlace.translated(0, 1) : oKey.oPlace;
    oPainter.setPen(QPen(INK, 1));
    oPainter.setBrush(bHeld ? KEY_HELD : bOn ? KEY_ON : KEY_FACE);
    oPainter.drawRoundedRect(oPlace, 5, 5);
    oPainter.setPen(bOn && !bHeld ? Qt::white : INK);
    const QString strLabel = QString::fromUtf8(oKey.szLabel);
    QFont oFont = oPainter.font();
    oFont.setPixelSize(strLabel.size() > 5 ? 11 : strLabel.size() > 2 ? 12 : 16);
    oFont.setBold(true);
    oPainter.setFont(oFont);
    oPainter.drawText(oPlace, Qt::AlignCenter, strLabel);
}

void DrawTouch(QPainter& oPainter, const QPointF& oPlace)
{
    constexpr double RADIUS = 9;
    QColor oFinger = KEY_HELD;
    oFinger.setAlpha(110);
    oPainter.setRenderHint(QPainter::Antialiasing);
    oPainter.setPen(QPen(KEY_HELD.darker(130), 2));
    oPainter.setBrush(oFinger);
    oPainter.drawEllipse(oPlace, RADIUS, RADIUS);
}
} // namespace

std::span<const InstrumentKeyT> GetInstrumentKeys()
{
    return s_aKeys;
}

std::optional<int> ToInstrumentKey(int iPcKey, const QString& strText)
{
    if (strText.size() == 1 && strText[0].isPrint())
        return GUI::IsCharacter(strText[0].unicode()) ? std::optional(strText[0].unicode()) : std::nullopt;
    for (const InstrumentKeyT& oKey : s_aKeys) {
        if (iPcKey != 0 && std::ranges::find(oKey.aPcKeys, iPcKey) != std::end(oKey.aPcKeys)) // 0: unknown to Qt
            return oKey.iKey;
    }
    return std::nullopt;
}

InstrumentFaceC::InstrumentFaceC(QWidget* poParent) : QWidget(poParent)
{
    setFocusPolicy(Qt::StrongFocus);
    setMinimumSize(static_cast<int>(FACE_WIDTH), static_cast<int>(FACE_HEIGHT));
}

QSize InstrumentFaceC::sizeHint() const
{
    return minimumSize();
}

double InstrumentFaceC::GetFactor(const QSizeF& oRoom) const
{
    const double dRatio = devicePixelRatioF();
    const double dFit = std::min(oRoom.width() / FACE_WIDTH, oRoom.height() / FACE_HEIGHT) * dRatio;
    return (dFit < 2 ? std::max(1.0, dFit) : std::floor(dFit)) / dRatio;
}

void InstrumentFaceC::SetPicture(const QImage& oPicture)
{
    m_oPicture = oPicture;
    update(ToWidget(SCREEN).toAlignedRect());
}

InstrumentFaceC::ScaleT InstrumentFaceC::GetScale() const
{
    const double dRatio = devicePixelRatioF();
    const double dFactor = GetFactor(size());
    const auto Centre = [&](double dRoom, double dSize) {
        return std::floor(std::max(0.0, dRoom - dSize * dFactor) / 2 * dRatio) / dRatio;
    };
    return {dFactor, Centre(width(), FACE_WIDTH), Centre(height(), FACE_HEIGHT)};
}

QRectF InstrumentFaceC::ToWidget(const QRectF& oRect) const
{
    const ScaleT oScale = GetScale();
    return {oScale.dLeft + oRect.x() * oScale.dFactor, oScale.dTop + oRect.y() * oScale.dFactor,
            oRect.width() * oScale.dFactor, oRect.height() * oScale.dFactor};
}

QPointF InstrumentFaceC::ToFace(const QPointF& oPoint) const
{
    const ScaleT oScale = GetScale();
    return {(oPoint.x() - oScale.dLeft) / oScale.dFactor, (oPoint.y() - oScale.dTop) / oScale.dFactor};
}

void InstrumentFaceC::paintEvent(QPaintEvent*)
{
    QPainter oPainter(this);
    oPainter.fillRect(rect(), BEZEL.darker(130));
    const ScaleT oScale = GetScale();
    oPainter.translate(oScale.dLeft, oScale.dTop);
    oPainter.scale(oScale.dFactor, oScale.dFactor);
    oPainter.setRenderHint(QPainter::Antialiasing);
    oPainter.setPen(Qt::NoPen);
    oPainter.setBrush(BODY);
    oPainter.drawRoundedRect(QRectF(4, 4, FACE_WIDTH - 8, FACE_HEIGHT - 8), 14, 14);
    oPainter.setBrush(BEZEL);
    oPainter.drawRoundedRect(SCREEN.adjusted(-10, -10, 10, 10), 6, 6);

    for (const InstrumentKeyT& oKey : s_aKeys) {
        const auto itHeld = m_oKeysDown.find(oKey.iKey);
        const bool bShown = m_oShown.isActive() && oKey.iKey == m_iShownKey;
        DrawKey(oPainter, oKey, bShown || (itHeld != m_oKeysDown.end() && itHeld->second > 0));
    }
    QFont oFont = oPainter.font();
    oFont.setPixelSize(13);
    oPainter.setFont(oFont);
    oPainter.setPen(INK);
    oPainter.drawText(QRectF(28, 326, 320, 24), Qt::AlignLeft | Qt::AlignVCenter, "WMX6271 Simulator");

    oPainter.setRenderHint(QPainter::Antialiasing, false);
    if (m_oPicture.isNull())
        oPainter.fillRect(SCREEN, QColor("#0c0f10"));
    else
        oPainter.drawImage(SCREEN, Enlarge(m_oPicture, oScale.dFactor * devicePixelRatioF()));
    if (m_oShown.isActive() && m_iShownKey == 0)
        DrawTouch(oPainter, SCREEN.topLeft() + m_oShownTouch);
}

void InstrumentFaceC::ShowInput(int iKey, const QPointF& oPlace)
{
    m_iShownKey = iKey;
    m_oShownTouch = oPlace;
    m_oShown.start(SHOWN_MS, this);
    update();
}

void InstrumentFaceC::Press(int iKey)
{
    if (++m_oKeysDown[iKey] == 1)
        update();
    Send(iKey, true);
}

void InstrumentFaceC::Release(int iKey)
{
    int& iHeld = m_oKeysDown[iKey];
    iHeld = std::max(0, iHeld - 1);
    update();
    Send(iKey, false);
}

// The instrument knows which of its keys act again. ON/OFF also starts it, here.
void InstrumentFaceC::Repeat(int iKey)
{
    if (iKey != GUI::KEY_ONOFF)
        Send(iKey, true);
}

void InstrumentFaceC::Send(int iKey, bool bPressed)
{
    emit Key(iKey, bPressed, iKey == m_iMouseKey);
}

// Shift was held for something else than SHIFT.
void InstrumentFaceC::UseShift()
{
    if (m_oKeysDown[GUI::KEY_SHIFT] == 0)
        return;
    Send(GUI::KEY_FOREIGN, true);
    Send(GUI::KEY_FOREIGN, false);
}

// Plain keys belong to the instrument, not to the window's shortcuts.
bool InstrumentFaceC::event(QEvent* poEvent)
{
    if (poEvent->type() != QEvent::ShortcutOverride || IsCommand(*static_cast<QKeyEvent*>(poEvent)))
        return QWidget::event(poEvent);
    poEvent->accept();
    return true;
}

void InstrumentFaceC::keyPressEvent(QKeyEvent* poEvent)
{
    const ReleaseT oSame{Identify(*poEvent), poEvent->timestamp()};
    if (poEvent->isAutoRepeat() || (oSame.ullTime != 0 && oSame == m_oReleased)) {
        m_oReleaseWaits.stop();
        if (const auto it = m_oPcKeysDown.find(oSame.iPcKey); it != m_oPcKeysDown.end())
            Repeat(it->second);
        return;
    }
    ReleasePcKey();
    const bool bCommand = IsCommand(*poEvent);
    QString strText = poEvent->text();
    if (m_iDeadKey != 0 && !strText.isEmpty())
        strText = AddAccent(std::exchange(m_iDeadKey, 0), strText);
    if (!bCommand && IsDeadKey(poEvent->key()))
        m_iDeadKey = poEvent->key();
    if (const auto oKey = bCommand ? std::nullopt : ToInstrumentKey(poEvent->key(), strText)) {
        m_oPcKeysDown[Identify(*poEvent)] = *oKey;
        Press(*oKey);
    } else {
        UseShift();
        QWidget::keyPressEvent(poEvent);
    }
}

void InstrumentFaceC::keyReleaseEvent(QKeyEvent* poEvent)
{
    if (poEvent->isAutoRepeat())
        return;
    ReleasePcKey();
    m_oReleased = {Identify(*poEvent), poEvent->timestamp()};
    m_oReleaseWaits.start(RELEASE_MS, this);
    if (m_oReleased.ullTime == 0)
        ReleasePcKey();
    QWidget::keyReleaseEvent(poEvent);
}

void InstrumentFaceC::ReleasePcKey()
{
    if (!m_oReleaseWaits.isActive())
        return;
    m_oReleaseWaits.stop();
    if (const auto oDown = m_oPcKeysDown.extract(m_oReleased.iPcKey))
        Release(oDown.mapped());
}

void InstrumentFaceC::focusOutEvent(QFocusEvent* poEvent)
{
    UseShift();
    for (const auto& [iPcKey, iKey] : std::exchange(m_oPcKeysDown, {}))
        Release(iKey);
    ReleaseMouseKey();
    QWidget::focusOutEvent(poEvent);
}

void InstrumentFaceC::SendTouch(const QPointF& oFacePoint, bool bDown)
{
    const auto Limit = [](double dValue, int iSize) {
        return std::clamp(static_cast<int>(std::floor(dValue)), 0, iSize - 1);
    };
    m_bTouching = bDown;
    emit Touch(Limit(oFacePoint.x() - SCREEN.x(), GUI::HostC::WIDTH),
               Limit(oFacePoint.y() - SCREEN.y(), GUI::HostC::HEIGHT), bDown);
}

void InstrumentFaceC::mousePressEvent(QMouseEvent* poEvent)
{
    if (poEvent->button() != Qt::LeftButton)
        return;
    const QPointF oPoint = ToFace(poEvent->position());
    if (SCREEN.contains(oPoint)) {
        if (m_bTouch)
            SendTouch(oPoint, true);
        return;
    }
    m_iMouseKey = KeyAt(oPoint);
    if (m_iMouseKey == 0)
        return;
    m_oMouseHeld.start(REPEAT_DELAY_MS, this);
    Press(m_iMouseKey);
}

void InstrumentFaceC::timerEvent(QTimerEvent* poEvent)
{
    if (poEvent->timerId() == m_oReleaseWaits.timerId())
        return ReleasePcKey();
    if (poEvent->timerId() == m_oShown.timerId()) {
        m_oShown.stop();
        return update();
    }
    m_oMouseHeld.start(REPEAT_MS, this);
    Repeat(m_iMouseKey);
}

void InstrumentFaceC::ReleaseMouseKey()
{
    m_oMouseHeld.stop();
    if (m_iMouseKey != 0)
        Release(m_iMouseKey);
    m_iMouseKey = 0;
}

void InstrumentFaceC::mouseMoveEvent(QMouseEvent* poEvent)
{
    if (m_bTouching)
        SendTouch(ToFace(poEvent->position()), true);
}

void InstrumentFaceC::mouseReleaseEvent(QMouseEvent* poEvent)
{
    if (poEvent->button() != Qt::LeftButton)
        return;
    if (m_bTouching)
        SendTouch(ToFace(poEvent->position()), false);
    ReleaseMouseKey();
}
