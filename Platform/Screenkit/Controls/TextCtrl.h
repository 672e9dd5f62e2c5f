#pragma once

#include "Screenkit/Controls/BaseCtrl.h"
#include "Toolbox/Text.h"

namespace GUI {
// A text token or a literal. Tokens from 4000 up are system texts, lower ones belong to the text application of the
// dialog that shows them, so labels can be set before the control is added.
struct TextT {
    static constexpr unsigned long OfDialog = 0xFFFFFFFF;
    static constexpr int NoToken = 0xFFFF;

    TextT() = default;
    TextT(int tok, unsigned long appl = OfDialog) : tok(tok), appl(appl) {}
    TextT(const StringC& literal) : text(literal) {}
    TextT(const wchar_t* literal) : text(literal) {}

    int tok = NoToken;
    unsigned long appl = OfDialog;
    StringC text; // counts without a token

    bool IsEmpty() const { return tok == NoToken && text.empty(); }

    // As shown in a dialog of the text application
    StringC Resolve(unsigned long dialogAppl = 0) const;

    // As shown where the widget stands
    StringC Resolve(const WidgetC&) const;

    // Shows the same: GetFunctionKey(F5).label == 6612
    bool operator==(const TextT&) const;
};

// One line of text.
class TextCtrlC : public BaseCtrlC {
public:
    enum AlignT { Left = 0, Center = 1, Right = 2 };

    TextCtrlC();
    explicit TextCtrlC(const TextT&);

    // (0, 0, 0, -1, -1): the same as none
    TextCtrlC(short x, short y, unsigned long appl, short width, short height);

    bool SetTextTok(unsigned short tok, unsigned long appl = TextT::OfDialog);
    bool SetTextStr(const StringC&);
    StringC GetTextStr() const;
    void SetAlign(AlignT);

    // 0 standard, 2 large, 4 small
    static short GetMaxCharacterHeight(short font = 0);

protected:
    void Paint(CanvasC&) override;

private:
    TextT m_oText;
    AlignT m_eAlign = Left;
};

// Several lines, broken at blanks and line feeds.
class TextBoxCtrlC : public TextCtrlC {
public:
    // -1: as high as the text
    TextBoxCtrlC(short width = 300, short height = -1);
    short GetPreferredHeight() const override;

protected:
    void Paint(CanvasC&) override;

private:
    short m_nWidth;
    short m_nHeight;
};
} // namespace GUI
