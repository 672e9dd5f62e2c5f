#include "Common/StationBase/SetupAppl/SetupPosition.h"

#include "Appframe/Jobs/ConversionError.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Measuring/ChildrenCommand.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/Message.h"
#include "Jobstore/DbPoint.h"
#include "Registry/Commands.h"
#include "Registry/Messages.h"
#include "Unitswap/Converter.h"
#include "Unitswap/Error.h"

namespace WBL {
namespace {
using CVT::ErrorC;

void Tell(const ErrorC& error, bool tell)
{
    if (tell)
        ABL::ShowConversionError(error);
}

std::unique_ptr<UTL::CommandI> CreateChildrenCommand()
{
    return ABL::CommandFactoryContainerC::CreateCommandObject(CMD::ChildrenCommand);
}

// Without a geoid model ellipsoidal heights serve as they are.
bool ConvertHeight(SDI::PositionC& position, bool tell)
{
    const CVT::ActiveCoordSysC system;
    try {
        if (system.Transform2OrthoHgt(position))
            return true;
        if (system.Transform2EllipsHgt(position)) {
            position.GetCRS().SetHeightKind(SDI::CrsC::HK_Orthometric);
            return true;
        }
        if (tell)
            ABL::ShowMessage(MSG::ConversionFailed);
    } catch (const ErrorC& error) {
        Tell(error, tell);
    }
    return false;
}
} // namespace

bool ConvertToLocalGrid(SDI::PositionC& position, bool tell)
{
    try {
        CVT::ActiveCoordSysC().Convert2LocalGridPosition(position, position);
    } catch (const ErrorC& error) {
        Tell(error, tell);
        return false;
    }
    if (position.GetNumOfDimensions() == 3 && !ConvertHeight(position, tell)) {
        position.GetCoords().SetOrd3(0);
        position.GetCRS().SetHeightKind(SDI::CrsC::HK_None);
    }
    return true;
}

bool ReadPosition(const ODM::DbTechnicalPointRefC& point, SDI::PositionC& position)
{
    return !point.IsNull() && ABL::TransactionManagerC::RunRead(
                                  [&] {
                                      position = point->GetPosition();
                                      return true;
                                  },
                                  true);
}

bool ComputeGeometricPpm()
{
    const auto command = CreateChildrenCommand();
    auto* const station = dynamic_cast<ABL::ChildrenCommandC*>(command.get());
    return !station || station->ComputeWMXAutoGeometricPPM();
}

bool ComputeGeometricPpm(const SDI::PositionC& position)
{
    const auto command = CreateChildrenCommand();
    auto* const station = dynamic_cast<ABL::ChildrenCommandC*>(command.get());
    return !station || station->ComputeWMXAutoGeometricPPM(position);
}

StringC ReadPointId(const ODM::DbTechnicalPointRefC& point)
{
    StringC id;
    if (!point.IsNull())
        ABL::TransactionManagerC::RunRead([&] {
            if (const auto owner = point->GetAbstractPoint(); !owner.IsNull())
                id = owner->GetPointId();
            return true;
        });
    return id;
}
} // namespace WBL
