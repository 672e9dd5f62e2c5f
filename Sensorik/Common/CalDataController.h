#pragma once

#include "Baselink/ReturnCode.h"
#include "Baselink/Task.h"

namespace ICD {
class CalDataC;
class CalDataControllerC;
} // namespace ICD

namespace ICD {
class CalDataControllerC : public BSS::TSK::SysComponentC {
public:
    // Fills version and data
    RetCodeT getCalData(CalDataC* pBlock);

    RetCodeT setCalData(const CalDataC* pBlock);
};
} // namespace ICD
