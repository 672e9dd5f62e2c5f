#pragma once

#include "Baselink/Resources.h"
#include "Registry/Commands.h"
#include "Registry/Messages10120.h"
#include "Registry/Texts10120.h"
#include "Toolbox/Text.h"
#include "Toolbox/VersionInfo.h"

namespace VKE {
namespace T = TXT10120;
namespace M = MSG10120;

inline constexpr unsigned long APPLICATION = CMD::AlignmentEditor;

// By this a road file tells that the editor has written it.
inline constexpr const wchar_t* PROGRAM_NAME = L"Trellan";

inline SDI::VersionInfoC GetVersion()
{
    return SDI::VersionInfoC::Build(0, 12, 1, 0, 2);
}

inline StringC LoadText(unsigned short token)
{
    return RSC::LoadTxt(APPLICATION, token);
}
} // namespace VKE
