#include "Baselink/Resources.h"

#include "Baselink/Files/File.h"
#include "Baselink/Hardware.h"
#include "Baselink/Loader.h"

namespace RSC {
namespace {
constexpr unsigned short NORMAL_LOUD = 4;

std::mutex s_oBeepMutex;
std::function<void()>& GetBeep(unsigned short unKind)
{
    static auto& s_afnBeeps = *new std::array<std::function<void()>, NORMAL_LOUD + 1>;
    return s_afnBeeps[unKind];
}

void BeepLoudspeaker(unsigned short unKind)
{
    using namespace CIO::BEE;
    constexpr unsigned short KINDS[] = {BT_NORMAL, BT_LONG, BT_INFO, BT_ALARM};
    if (unKind == NORMAL_LOUD)
        CommonBeepControllerC().beepNormalLoud();
    else
        CommonBeepControllerC().beep(KINDS[unKind]);
}
} // namespace

bool LoadTxt(std::wstring& strText, unsigned long ulApplication, unsigned long ulToken)
{
    if (!LOD::LNG::LangManagerC::hasToken(ulApplication, ulToken))
        return false;
    strText = LOD::LNG::LangManagerC::getToken(ulApplication, ulToken);
    return true;
}

std::wstring LoadTxt(unsigned long ulApplication, unsigned long ulToken)
{
    return LOD::LNG::LangManagerC::getToken(ulApplication, ulToken);
}

void Beep(unsigned short unKind)
{
    if (unKind > NORMAL_LOUD)
        return;
    std::function<void()> fnBeep;
    {
        const std::lock_guard oGuard(s_oBeepMutex);
        fnBeep = GetBeep(unKind);
    }
    if (fnBeep)
        fnBeep();
    else
        BeepLoudspeaker(unKind);
}

void SetBeep(unsigned short unKind, std::function<void()> fnBeep)
{
    const std::lock_guard oGuard(s_oBeepMutex);
    if (unKind <= NORMAL_LOUD)
        GetBeep(unKind) = std::move(fnBeep);
}

BitmapManagerC* BitmapManagerC::Instance()
{
    static BitmapManagerC& oInstance = *new BitmapManagerC;
    return &oInstance;
}

const BitmapManagerC::BitmapT& BitmapManagerC::Get(unsigned short unBitmap) const
{
    const std::lock_guard oGuard(m_oMutex);
    const auto it = m_mapBitmaps.find(unBitmap);
    return it != m_mapBitmaps.end() ? it->second : m_mapBitmaps.emplace(unBitmap, Load(unBitmap)).first->second;
}

BitmapManagerC::BitmapT BitmapManagerC::Load(unsigned short unBitmap)
{
    const std::filesystem::path oFile = LOD::LibraryC::GetFolder() / "bitmaps" / (std::to_string(unBitmap) + ".png");
    BitmapT oBitmap;
    constexpr std::size_t WIDTH = 16, HEIGHT = 20, HEADER = 24; // big-endian, behind signature and first chunk's head
    if (!BSS::BIO::LoadFile(oFile, oBitmap.strData) || !oBitmap.strData.starts_with("\x89PNG") ||
        oBitmap.strData.size() < HEADER)
        return {};
    const auto GetSize = [&](std::size_t un) {
        const auto High = static_cast<unsigned char>(oBitmap.strData[un + 2]);
        return static_cast<unsigned short>(High << 8 | static_cast<unsigned char>(oBitmap.strData[un + 3]));
    };
    oBitmap.unWidth = GetSize(WIDTH);
    oBitmap.unHeight = GetSize(HEIGHT);
    return oBitmap;
}
} // namespace RSC
