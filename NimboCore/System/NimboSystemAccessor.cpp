#include "NimboCore/System/NimboSystemAccessor.h"

#include "Baselink/System.h"
#include "NimboCore/Settings/NimboConfigurator.h"
#include "NimboCore/System/NimboSystemController.h"

namespace NMN {

NCF::NimboConfiguratorC* NimboSystemAccessorC::getNimboConfigurator()
{
    return dynamic_cast<NCF::NimboConfiguratorC*>(CMN::CommonSystemAccessorC::getCommonConfigurator());
}

NSC::NimboSystemControllerC* NimboSystemAccessorC::getNimboSystemController()
{
    return dynamic_cast<NSC::NimboSystemControllerC*>(CMN::CommonSystemAccessorC::getCommonSystemController());
}

NSC::NimboStatusControllerC* NimboSystemAccessorC::getNimboStatusController()
{
    auto* poSystem = getNimboSystemController();
    return poSystem ? poSystem->getNimboStatusController() : nullptr;
}

} // namespace NMN
