#include "Sensorik/Common/RetCode.h"

namespace COV {

namespace {
struct BaseT {
    std::uint16_t unModule, unBase;
};
// By rising base, so that the inverse finds the largest base not above a code.
constexpr BaseT BASES[] = {{MOD_GENERAL, 0}, {MOD_ANG, 256},  {MOD_ATA, 512},  {MOD_EDM, 768},   {MOD_TMC, 1280},
                           {MOD_MOT, 1792},  {MOD_CSV, 4096}, {MOD_AUT, 8704}, {MOD_ICD, 12288}, {MOD_KDM, 12544}};
constexpr std::uint16_t RC_OF_OTHER_MODULE = 3;
} // namespace

std::uint16_t ToProtocolRc(RetCodeT lRc)
{
    if (lRc == RC_OK)
        return 0;
    for (const BaseT& oBase : BASES)
        if (oBase.unModule == RcModule(lRc))
            return static_cast<std::uint16_t>(oBase.unBase + RcNumber(lRc));
    return RC_OF_OTHER_MODULE;
}

RetCodeT FromProtocolRc(std::uint16_t rc)
{
    if (rc == 0)
        return RC_OK;
    const BaseT* poBase = std::end(BASES) - 1;
    while (poBase->unBase > rc)
        --poBase;
    return MakeRc(poBase->unModule, rc - poBase->unBase);
}

} // namespace COV
