// What this library offers to callers outside this tree, as far as the program itself does not call it. Whoever takes
// one of these functions away or changes it breaks them. Nothing here runs: that it compiles and links is the check.
#include "Markupio/Controller.h"

namespace Offers {
void Use(XML::ControllerC& controller, XML::ControllerC::FactoryT factory)
{
    controller.RegisterDocObjectType(L"Alignment", factory);
    controller.RegisterStdDocObjectType(factory);
}

void Use(XML::AnyXMLDocObjectC& element)
{
    element.StopProcessing();
    element.GetController();
}
} // namespace Offers
