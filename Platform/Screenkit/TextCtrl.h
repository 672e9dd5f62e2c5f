#pragma once

#include "Screenkit/BaseCtrl.h"
#include "Toolbox/Text.h"

namespace GUI {
class TextBoxCtrlC;
class TextCtrlC;
struct TextT;
} // namespace GUI

namespace GUI {
// A text token or a literal
struct TextT {
    static constexpr unsigned long OfDialog = 0xFFFFFFFF;

    // No text
    TextT();

    // 0xFFFF: no text
    TextT(int tok, unsigned long appl = OfDialog);

    TextT(const StringC& literal);
    TextT(const wchar_t* literal);

    // The text counts without a token
    int tok = 0xFFFF;
    unsigned long appl = OfDialog;
    StringC text;

    // Shows the same: GetFunctionKey(F5).label == 6612
    bool operator==(const TextT&) const;
};

// One line of text
class TextCtrlC : public BaseCtrlC {
public:
    TextCtrlC();

    // AddCtrl(std::make_unique<GUI::TextCtrlC>(5560))
    explicit TextCtrlC(const TextT&);

    // (0, 0, 0, -1, -1): the same as none
    TextCtrlC(short x, short y, unsigned long appl, short width, short height);

    bool SetTextTok(unsigned short tok, unsigned long appl = TextT::OfDialog);
    bool SetTextStr(const StringC&);
    StringC GetTextStr() const;
    enum AlignT { Left = 0, Center = 1, Right = 2 };
    void SetAlign(AlignT);
    static short GetMaxCharacterHeight(short font = 0);
    static short GetMaxCharacterWidth(short font = 0);
};

// Several lines, broken at blanks and line feeds
class TextBoxCtrlC : public TextCtrlC {
public:
    // -1: as high as the text
    TextBoxCtrlC(short width = 300, short height = -1);
};
} // namespace GUI
