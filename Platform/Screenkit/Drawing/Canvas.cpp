#include "Screenkit/Drawing/Canvas.h"

#include <QFont>
#include <QFontDatabase>
#include <QFontMetricsF>
#include <QGuiApplication>
#include <algorithm>
#include <array>
#include <cwctype>

namespace GUI {
namespace {

constexpr wchar_t ELLIPSIS = L'…';

struct FontFaceT {
    const char* szFile;
    const char* szFamily;
    int iPixels;
    bool bBold;
};

// By FontT. Sizes at which the hinted letters are sharp
constexpr std::array<FontFaceT, 6> FACES{{
    {"DejaVuSans.ttf", "DejaVu Sans", 13, false},
    {"DejaVuSans-Bold.ttf", "DejaVu Sans", 13, true},
    {"DejaVuSans-Bold.ttf", "DejaVu Sans", 18, true},
    {"DejaVuSans.ttf", "DejaVu Sans", 12, false},
    {"DejaVuSansMono.ttf", "DejaVu Sans Mono", 10, false},
    {"DejaVuSans-Bold.ttf", "DejaVu Sans", 11, true},
}};

// The texts have the instrument's error sign, and its mark of a value over the limit, as private characters.
QString ToGlyphs(const StringC& strText)
{
    constexpr QChar ERROR_SIGN(0xE005), WARNING_TRIANGLE(0x26A0), OVER_LIMIT(0xE004);
    return QString::fromStdWString(strText).replace(ERROR_SIGN, WARNING_TRIANGLE).replace(OVER_LIMIT, u'!');
}

struct LoadedFontT {
    QFont oFont;
    qreal dAscent = 0;
    qreal dHeight = 0;
    std::array<short, 256> asWidths{};

    short Width(wchar_t cChar) const
    {
        if (static_cast<unsigned long>(cChar) < asWidths.size())
            return asWidths[cChar];
        return static_cast<short>(std::lround(QFontMetricsF(oFont).horizontalAdvance(ToGlyphs({cChar}))));
    }
};

LoadedFontT Load(const FontFaceT& oFace)
{
    static constexpr const char* FOLDER = "/usr/share/fonts/truetype/dejavu/";
    QFontDatabase::addApplicationFont(QString::fromLatin1(FOLDER) + QString::fromLatin1(oFace.szFile));

    LoadedFontT oLoaded;
    auto& oFont = oLoaded.oFont;
    oFont = QFont(QString::fromLatin1(oFace.szFamily));
    oFont.setPixelSize(oFace.iPixels);
    oFont.setBold(oFace.bBold);
    oFont.setKerning(false);
    oFont.setHintingPreference(QFont::PreferFullHinting);
    oFont.setStyleStrategy(QFont::StyleStrategy(QFont::PreferAntialias | QFont::NoSubpixelAntialias));

    const QFontMetricsF oMetrics(oFont);
    oLoaded.dAscent = std::round(oMetrics.capHeight());
    oLoaded.dHeight = oMetrics.height();
    for (unsigned un = ' '; un < oLoaded.asWidths.size(); ++un)
        oLoaded.asWidths[un] = static_cast<short>(std::lround(oMetrics.horizontalAdvance(QChar(un))));
    return oLoaded;
}

const LoadedFontT& GetFont(short sFont)
{
    static const auto s_aoFonts = [] {
        std::array<LoadedFontT, FACES.size()> aoFonts;
        std::transform(FACES.begin(), FACES.end(), aoFonts.begin(), Load);
        return aoFonts;
    }();
    return s_aoFonts[sFont < 0 || sFont >= static_cast<short>(FACES.size()) ? 0 : sFont];
}

std::size_t LeadingBlanks(const StringC& strText)
{
    return std::min(strText.find_first_not_of(L' '), strText.size());
}

short WidthOf(const LoadedFontT& oFont, const StringC& strText, std::size_t unFrom, std::size_t unTo)
{
    const auto unBlanks = LeadingBlanks(strText);
    int iWidth = 0;
    for (auto un = unFrom; un < unTo; ++un)
        iWidth += oFont.Width(un < unBlanks ? L'0' : strText[un]);
    return static_cast<short>(std::min(iWidth, 32000));
}
} // namespace

CanvasC::CanvasC(PictureT& oPicture) : m_oPicture(oPicture), m_oPainter(&oPicture.image), m_oClip(oPicture.image.rect())
{}

void CanvasC::Text(const RectT& oRect, const StringC& strWhole, short sFont, short sAlign, Theme::RgbT oColour)
{
    const auto strText = Fit(strWhole, oRect.Width(), sFont);
    const auto unBlanks = LeadingBlanks(strText);
    if (unBlanks == strText.size())
        return;

    const auto& oFont = GetFont(sFont);
    const short sWidth = WidthOf(oFont, strText, 0, strText.size());
    const int iFree = oRect.Width() - sWidth;
    const int iLeft = oRect.left + (sAlign == TA_LEFT ? 0 : sAlign == TA_RIGHT ? iFree : iFree / 2);
    const auto oPlace = QRect(iLeft, oRect.top, sWidth, oRect.Height()).intersected(m_oClip);
    if (oPlace.isEmpty())
        return;

    const int iBaseline = oRect.top + (oRect.Height() + static_cast<int>(oFont.dAscent)) / 2;
    m_oPainter.setFont(oFont.oFont);
    m_oPainter.setPen(QColor::fromRgba(oColour));
    m_oPainter.drawText(QPoint(iLeft + static_cast<int>(unBlanks) * oFont.Width(L'0'), iBaseline),
                        ToGlyphs(strText.substr(unBlanks)));
    m_oPicture.texts.push_back({{static_cast<short>(oPlace.left()), static_cast<short>(oPlace.top()),
                                 static_cast<short>(oPlace.right()), static_cast<short>(oPlace.bottom())},
                                strWhole});
}

void CanvasC::Border(const RectT& oRect, const StringC& strText, short sFont, Theme::RgbT oColour)
{
    const auto& oFont = GetFont(sFont);
    const QPoint oStart(oRect.left, oRect.top + (oRect.Height() + static_cast<int>(oFont.dAscent)) / 2);
    const auto strQt = QString::fromStdWString(strText);
    m_oPainter.setFont(oFont.oFont);
    m_oPainter.setPen(QColor::fromRgba(oColour));
    for (const QPoint& oAside : {QPoint(-1, 0), QPoint(1, 0), QPoint(0, -1), QPoint(0, 1)})
        m_oPainter.drawText(oStart + oAside, strQt);
}

void CanvasC::Fill(const RectT& oRect, Theme::RgbT oColour)
{
    m_oPainter.fillRect(ToQt(oRect), QColor::fromRgba(oColour));
}

// By hand: the painter would start threads for an area of this size.
void CanvasC::Blend(const RectT& oRect, Theme::RgbT oColour)
{
    const int iAlpha = qAlpha(oColour);
    const auto mix = [=](int iBelow, int iAbove) { return (iBelow * (255 - iAlpha) + iAbove * iAlpha) / 255; };
    const QRect oPlace = ToQt(oRect).intersected(m_oClip);
    for (int y = oPlace.top(); y <= oPlace.bottom(); ++y) {
        auto* const poLine = reinterpret_cast<QRgb*>(m_oPicture.image.scanLine(y));
        std::transform(poLine + oPlace.left(), poLine + oPlace.right() + 1, poLine + oPlace.left(), [&](QRgb o) {
            return qRgb(mix(qRed(o), qRed(oColour)), mix(qGreen(o), qGreen(oColour)), mix(qBlue(o), qBlue(oColour)));
        });
    }
}

void CanvasC::Frame(const RectT& oRect, Theme::RgbT oColour)
{
    m_oPainter.setPen(QColor::fromRgba(oColour));
    m_oPainter.setBrush(Qt::NoBrush);
    m_oPainter.drawRect(ToQt(oRect).adjusted(0, 0, -1, -1));
}

void CanvasC::Arrow(const RectT& oRect, short sDirection, Theme::RgbT oColour, short sSize)
{
    const int iX = (oRect.left + oRect.right) / 2;
    const int iY = (oRect.top + oRect.bottom) / 2;
    for (int i = 0; i < sSize; ++i) {
        // Row or column i from the tip; the triangle is as high as sSize and twice as wide
        const int iOut = sDirection == 0 || sDirection == 3 ? i - sSize / 2 : sSize / 2 - i;
        const QRect oBar =
            sDirection % 2 == 0 ? QRect(iX - i, iY + iOut, 2 * i + 1, 1) : QRect(iX + iOut, iY - i, 1, 2 * i + 1);
        m_oPainter.fillRect(oBar, QColor::fromRgba(oColour));
    }
}

void CanvasC::ScrollMark(const RectT& oRect, long lFirst, long lShown, long lAll)
{
    if (lAll <= lShown || lShown <= 0)
        return;
    const long lHeight = oRect.Height();
    const long lMark = std::max(10L, lHeight * lShown / lAll);
    const long lTop = oRect.top + (lHeight - lMark) * std::min(lFirst, lAll - lShown) / (lAll - lShown);
    const auto sLeft = static_cast<short>(oRect.right - Theme::SCROLL_WIDTH + 1);
    Fill({sLeft, oRect.top, oRect.right, oRect.bottom}, Theme::SHADE);
    Fill({static_cast<short>(sLeft + 1), static_cast<short>(lTop), static_cast<short>(oRect.right - 1),
          static_cast<short>(lTop + lMark - 1)},
         Theme::FAINT);
}

void CanvasC::Picture(const PointT& oAt, const PictureT& oPicture)
{
    m_oPainter.drawImage(oAt.x, oAt.y, oPicture.image);
    for (const auto& oItem : oPicture.texts) {
        const auto oPlace = ToQt(oItem.rect).translated(oAt.x, oAt.y).intersected(m_oClip);
        if (!oPlace.isEmpty())
            m_oPicture.texts.push_back({{static_cast<short>(oPlace.left()), static_cast<short>(oPlace.top()),
                                         static_cast<short>(oPlace.right()), static_cast<short>(oPlace.bottom())},
                                        oItem.text});
    }
}

CanvasC::ClipC::ClipC(CanvasC& oCanvas, const RectT& oRect) : m_oCanvas(oCanvas), m_oOuter(oCanvas.m_oClip)
{
    oCanvas.m_oClip &= ToQt(oRect);
    oCanvas.m_oPainter.setClipRect(oCanvas.m_oClip);
}

CanvasC::ClipC::~ClipC()
{
    m_oCanvas.m_oClip = m_oOuter;
    m_oCanvas.m_oPainter.setClipRect(m_oOuter);
}

short CanvasC::TextWidth(const StringC& strText, short sFont)
{
    return WidthOf(GetFont(sFont), strText, 0, strText.size());
}

StringC CanvasC::Fit(const StringC& strText, short sWidth, short sFont)
{
    const auto& oFont = GetFont(sFont);
    if (WidthOf(oFont, strText, 0, strText.size()) <= sWidth)
        return strText;
    auto unLength = strText.size();
    const short sRoom = sWidth - oFont.Width(ELLIPSIS);
    while (unLength > 0 && WidthOf(oFont, strText, 0, unLength) > sRoom)
        --unLength;
    return strText.substr(0, unLength) + ELLIPSIS;
}

// Where a line may end: at a blank, but not between a number and its unit
static bool IsGap(const StringC& strText, std::size_t unBlank)
{
    constexpr std::size_t LONGEST_UNIT = 3;
    if (strText[unBlank] != L' ' || unBlank == 0 || !std::iswdigit(strText[unBlank - 1]))
        return strText[unBlank] == L' ';
    const auto unEnd = std::min(strText.find_first_of(L" .,;:?)\n", unBlank + 1), strText.size());
    return unEnd - unBlank - 1 > LONGEST_UNIT;
}

std::vector<StringC> CanvasC::Break(const StringC& strText, short sWidth, short sFont)
{
    const auto& oFont = GetFont(sFont);
    std::vector<StringC> vstrLines;
    std::size_t unStart = 0;
    std::size_t unBlank = StringC::npos;
    int iWidth = 0;
    const auto Take = [&](std::size_t unEnd, std::size_t unNext) {
        vstrLines.push_back(strText.substr(unStart, unEnd - unStart));
        unStart = unNext;
        unBlank = StringC::npos;
        iWidth = 0;
    };
    for (std::size_t un = 0; un < strText.size(); ++un) {
        if (strText[un] == L'\n') {
            Take(un, un + 1);
            continue;
        }
        if (IsGap(strText, un))
            unBlank = un;
        iWidth += oFont.Width(strText[un]);
        if (iWidth <= sWidth || un == unStart || strText[un] == L' ')
            continue;
        if (unBlank != StringC::npos)
            Take(unBlank, unBlank + 1);
        else
            Take(un, un);
        un = unStart - 1; // measures the rest anew
    }
    if (unStart < strText.size() || vstrLines.empty())
        vstrLines.push_back(strText.substr(unStart));
    return vstrLines;
}
} // namespace GUI
