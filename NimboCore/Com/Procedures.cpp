#include "NimboCore/Com/Procedures.h"

namespace COM {

namespace {
// An implementation reads its parameters, asks atEnd(), and only then acts.
RetCodeT TestConnection(ParamReaderC& oParams, ParamWriterC&)
{
    return oParams.atEnd() ? RC_OK : CPI::RC_INVALID_VALUE;
}

constexpr ProcedureEntryT PROCEDURES[] = {{1000, TestConnection}}; // sorted by number
} // namespace

ProcedureT FindProcedure(std::uint16_t unNumber)
{
    const auto* poEntry = std::ranges::lower_bound(PROCEDURES, unNumber, {}, &ProcedureEntryT::unNumber);
    return poEntry != std::end(PROCEDURES) && poEntry->unNumber == unNumber ? poEntry->pFunction : nullptr;
}

} // namespace COM
