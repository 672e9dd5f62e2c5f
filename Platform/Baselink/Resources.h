#pragma once

#include <functional>
#include <map>
#include <mutex>
#include <string>

namespace RSC {
// False, text unchanged, when unknown.
bool LoadTxt(std::wstring& strText, unsigned long ulApplication, unsigned long ulToken);

// "xx" when unknown.
std::wstring LoadTxt(unsigned long ulApplication, unsigned long ulToken);

struct TxtC {
    // No text.
    static constexpr unsigned short NIL_TOKEN = 0xFFFF;
};

// The screens' beeps. The long one confirms a stored point.
enum BeepT : unsigned short { BEEP_Normal = 0, BEEP_Long = 1, BEEP_Info = 2, BEEP_Alarm = 3, BEEP_Loud = 4 };
void Beep(unsigned short unKind);

// What such a beep does, in place of the loudspeaker; the screen toolkit installs the station base layer's commands.
void SetBeep(unsigned short unKind, std::function<void()>);

// Pictures by number: PNG files bitmaps/<number>.png in the libraries' folder.
class BitmapManagerC {
public:
    static BitmapManagerC* Instance();

    // 0 when unknown.
    unsigned short GetWidth(unsigned short unBitmap) const { return Get(unBitmap).unWidth; }
    unsigned short GetHeight(unsigned short unBitmap) const { return Get(unBitmap).unHeight; }

    // The PNG; empty when unknown.
    const std::string& GetData(unsigned short unBitmap) const { return Get(unBitmap).strData; }

private:
    struct BitmapT {
        std::string strData;
        unsigned short unWidth = 0, unHeight = 0;
    };
    const BitmapT& Get(unsigned short unBitmap) const;
    static BitmapT Load(unsigned short unBitmap);

    mutable std::mutex m_oMutex;
    mutable std::map<unsigned short, BitmapT> m_mapBitmaps;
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
