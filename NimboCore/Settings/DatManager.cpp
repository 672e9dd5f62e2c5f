#include "NimboCore/Settings/DatManager.h"

#include "Baselink/Debug.h"
#include "Baselink/Files/PathMap.h"

namespace NCF::DAT {

RetCodeT DatManagerC::init(BSS::TSK::StartModeT eMode)
{
    if (const RetCodeT lCode = SysComponentContainerC::init(eMode); lCode != RC_OK)
        return lCode;
    std::string strFolder;
    const bool bSuccess = CDT::FIL::PathMapC::getPath(2, CPI::ftDeviceList, strFolder);
    if (!PANIC_UNLESS(bSuccess))
        return CPI::RC_MISSING;
    m_poDeviceList = std::make_unique<CDT::FIL::DeviceListC>();
    return m_poDeviceList->open(strFolder + "list.dev");
}

} // namespace NCF::DAT
