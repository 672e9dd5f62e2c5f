#include "Common/StationBase/SetupAppl/SetupPosition.h"

#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Shell/ChildrenCommand.h"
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

void Tell(unsigned long message, bool tell)
{
    if (tell)
        ABL::ShowMessage(ABL::MsgDefC(message, 0));
}

unsigned long GetMessage(const ErrorC& error)
{
    switch (error.GetKind()) {
    case ErrorC::EK_NO_SET:
    case ErrorC::EK_INCOMPLETE_SET:
    case ErrorC::EK_NOT_CONVERTIBLE:
    case ErrorC::EK_PROJECTION:
    case ErrorC::EK_DATUM:
    case ErrorC::EK_PROJECTED:
    case ErrorC::EK_DETERMINATION:
    case ErrorC::EK_GEOID_FILE:
    case ErrorC::EK_CSCS_FILE:
        return MSG::ConversionFailed;
    case ErrorC::EK_OUTSIDE_PROJECTION:
        return MSG::OutsideProjection;
    case ErrorC::EK_NO_GEOID:
        return MSG::NoGeoidSeparation;
    case ErrorC::EK_NO_CSCS:
        return MSG::OutsideCscsModel;
    default:
        return MSG::NotInLocalGrid;
    }
}

std::unique_ptr<UTL::CommandI> CreateChildrenCommand()
{
    return ABL::CommandFactoryContainerC::CreateCommandObject(CMD::ChildrenCommandC);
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
        Tell(MSG::ConversionFailed, tell);
    } catch (const ErrorC& error) {
        Tell(GetMessage(error), tell);
    }
    return false;
}
} // namespace

bool ConvertToLocalGrid(SDI::PositionC& position, bool tell)
{
    try {
        CVT::ActiveCoordSysC().Convert2LocalGridPosition(position, position);
    } catch (const ErrorC& error) {
        Tell(GetMessage(error), tell);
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
