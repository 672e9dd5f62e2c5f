#pragma once

#include <functional>
#include <string>

namespace API {
class BaseC;
class ImplObjectC;
} // namespace API
namespace RSC {
class BitmapManagerC;
struct TxtC;
} // namespace RSC

namespace RSC {
// False, text unchanged, when unknown
bool LoadTxt(std::wstring& strText, unsigned long ulApplication, unsigned long ulToken);

std::wstring LoadTxt(unsigned long ulApplication, unsigned long ulToken);

// No text
struct TxtC {
    static constexpr unsigned short NIL_TOKEN = 0xFFFF;
};

// The screens' beeps: 0 normal, 1 long, 2 info, 3 alarm, 4 normal loud
void Beep(unsigned short unKind);

// Screenkit installs the station base layer's commands 959 to 963
void SetBeep(unsigned short unKind, std::function<void()>);

class BitmapManagerC {
public:
    static BitmapManagerC* Instance();

    // 0 when unknown
    unsigned short GetWidth(unsigned short unBitmap) const;
    unsigned short GetHeight(unsigned short unBitmap) const;

    // PNG, file bitmaps/<number>.png in the libraries' folder
    const std::string& GetData(unsigned short unBitmap) const;
};
} // namespace RSC
namespace API {
class BaseC {
public:
    virtual ~BaseC() = default;
};
class ImplObjectC {
public:
    virtual ~ImplObjectC() = default;
};
} // namespace API
