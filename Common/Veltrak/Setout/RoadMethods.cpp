#include "Common/Veltrak/Setout/RoadMethods.h"

#include "Common/Veltrak/Setout/RoadRecords.h"
#include "Common/Veltrak/Setout/SlopeMethod.h"
#include "Common/Veltrak/Setout/SurfaceMethods.h"
#include "Common/Veltrak/Shell/Texts.h"
#include "Registry/Commands.h"

namespace VK {
namespace {
using namespace VAL;

struct MethodT {
    long type = ST_None;
    unsigned short nameTok = 0;
    std::vector<unsigned long> extras;
};

// What is staked and checked with one calculation
struct ObjectT {
    MethodT stake, check;

    // Beside those that all methods have
    std::vector<SetoutDataTypeT> groups;

    // Of the information page
    std::vector<long> lines, defaultLines;
};

std::vector<ObjectT> GetObjects()
{
    return {{.stake = {ST_StakeStringline,
                       T::StakeStringline,
                       {CMD::DtmHeights, CMD::EqualiseChainage, CMD::DecrementChainage, CMD::CurrentAngleToAlign,
                        CMD::StakeJobPoint, CMD::ChangeStringline, CMD::LayerInformation, CMD::BoxSetout,
                        CMD::ReinitialiseSearch}},
             .check = {ST_CheckStringline,
                       T::CheckStringline,
                       {CMD::DtmHeights, CMD::ChangeStringline, CMD::LayerInformation, CMD::ReinitialiseSearch}},
             .groups = {SD_Centreline, SD_Layer, SD_Box, SD_SecondLine},
             .lines = {StringlineTask,        DeltaOffset,          DeltaHeight,
                       DeltaChainage,         CurrentChainage,      DefinedChainageShown,
                       StringlineOffset,      StringlineHeightDiff, StringlineName,
                       CentrelineHeightDiff,  CentrelineHeight,     CentrelineRadius,
                       CentrelineElement,     CentrelineOffset,     CentrelineTangent,
                       CurrentOffsetAngle,    ToTangentPoint,       ToVerticalTangentPoint,
                       ProfileSquareOffset,   ProfileLength,        CentrelineGrade,
                       DirectionToPoint,      DistanceToPoint,      DesignEasting,
                       DesignNorthing,        DesignHeight,         MeasuredEasting,
                       MeasuredNorthing,      MeasuredHeight,       CurrentDesignEasting,
                       CurrentDesignNorthing, CurrentDesignHeight,  Quality3D},
             .defaultLines = {StringlineTask, CurrentChainage, CentrelineOffset, StringlineOffset, StringlineHeightDiff,
                              CentrelineHeightDiff, CentrelineHeight}},
            {.stake = {ST_StakeIndivStringline,
                       T::StakeIndivLine,
                       {CMD::DtmHeights, CMD::EqualiseChainage, CMD::DecrementChainage, CMD::CurrentAngleToAlign,
                        CMD::StakeJobPoint, CMD::ChangeStringline, CMD::LayerInformation, CMD::BoxSetout,
                        CMD::ReinitialiseSearch}},
             .check = {ST_CheckIndivStringline,
                       T::CheckIndivLine,
                       {CMD::DtmHeights, CMD::ChangeStringline, CMD::LayerInformation, CMD::ReinitialiseSearch}},
             .groups = {SD_Centreline, SD_Layer, SD_Box, SD_SecondLine},
             .lines = {StringlineTask,
                       DeltaOffset,
                       DeltaHeight,
                       DeltaChainage,
                       CurrentChainage,
                       DefinedChainageShown,
                       StringlineOffset,
                       StringlineHeightDiff,
                       StringlineName,
                       CentrelineHeightDiff,
                       CentrelineHeight,
                       CentrelineRadius,
                       CentrelineElement,
                       CentrelineOffset,
                       CentrelineTangent,
                       CurrentOffsetAngle,
                       ToTangentPoint,
                       ToVerticalTangentPoint,
                       ProfileSquareOffset,
                       ProfileLength,
                       CentrelineGrade,
                       DirectionToPoint,
                       DistanceToPoint,
                       DesignEasting,
                       DesignNorthing,
                       DesignHeight,
                       MeasuredEasting,
                       MeasuredNorthing,
                       MeasuredHeight,
                       CurrentDesignEasting,
                       CurrentDesignNorthing,
                       CurrentDesignHeight,
                       ProfileEndHeight,
                       ProfileEndHeightDiff,
                       Quality3D},
             .defaultLines = {StringlineTask, CurrentChainage, CentrelineOffset, StringlineOffset, StringlineHeightDiff,
                              CentrelineHeightDiff, CentrelineHeight}},
            {.stake = {ST_StakeXSlope,
                       T::StakeXSlope,
                       {CMD::DtmHeights, CMD::EqualiseChainage, CMD::DecrementChainage, CMD::ShiftReference,
                        CMD::LayerInformation, CMD::ReinitialiseSearch}},
             .check = {ST_CheckXSlope,
                       T::CheckXSlope,
                       {CMD::DtmHeights, CMD::ShiftReference, CMD::LayerInformation, CMD::ReinitialiseSearch}},
             .groups = {SD_Centreline, SD_XSlope, SD_Layer, SD_SecondLine},
             .lines = {XSlopeTask,
                       DeltaOffset,
                       DeltaHeight,
                       DeltaChainage,
                       CurrentChainage,
                       DefinedChainageShown,
                       XSlopeOffset,
                       XSlopeHeightDiff,
                       LeftLineName,
                       LeftLineOffset,
                       LeftLineHeightDiff,
                       RightLineName,
                       RightLineOffset,
                       RightLineHeightDiff,
                       ReferenceSide,
                       ReferenceLineOffset,
                       ReferenceLineHeightDiff,
                       XSlope,
                       SquareOffset,
                       CentrelineHeightDiff,
                       CentrelineHeight,
                       CentrelineRadius,
                       CentrelineElement,
                       CentrelineOffset,
                       CentrelineTangent,
                       XSlopeWidth,
                       ToTangentPoint,
                       ToVerticalTangentPoint,
                       ProfileSquareOffset,
                       ProfileLength,
                       CentrelineGrade,
                       DirectionToPoint,
                       DistanceToPoint,
                       DesignEasting,
                       DesignNorthing,
                       DesignHeight,
                       MeasuredEasting,
                       MeasuredNorthing,
                       MeasuredHeight,
                       CurrentDesignEasting,
                       CurrentDesignNorthing,
                       CurrentDesignHeight,
                       Quality3D},
             .defaultLines = {XSlopeTask, CurrentChainage, CentrelineOffset, XSlopeHeightDiff, XSlope, ReferenceSide,
                              ReferenceLineOffset, ReferenceLineHeightDiff}},
            {.stake = {ST_StakeSlope,
                       T::StakeSlope,
                       {CMD::EqualiseChainage, CMD::DecrementChainage, CMD::EnterManualSlope, CMD::UseCurrentSlope,
                        CMD::ResetSlopeToDesign, CMD::EditRailSettings, CMD::EditReferencePeg, CMD::PlaceReferencePeg,
                        CMD::PlaceSurfacePeg, CMD::ShiftReference, CMD::LayerInformation, CMD::ReinitialiseSearch,
                        CMD::CurrentAngleToAlign}},
             .check = {ST_CheckSlope,
                       T::CheckSlope,
                       {CMD::EnterManualSlope, CMD::UseCurrentSlope, CMD::ResetSlopeToDesign, CMD::ShiftReference,
                        CMD::LayerInformation, CMD::ReinitialiseSearch}},
             .groups = {SD_Centreline, SD_XSlope, SD_Slope, SD_Layer},
             .lines = {SlopeTask,
                       DeltaOffset,
                       DeltaHeight,
                       DeltaChainage,
                       CurrentChainage,
                       DefinedChainageShown,
                       SlopeOffset,
                       SlopeHeightDiff,
                       RailHeightDiff,
                       HingeName,
                       HingeOffset,
                       HingeHeightDiff,
                       SlopeEndName,
                       SlopeEndOffset,
                       SlopeEndHeightDiff,
                       DesignSlope,
                       SlopeDistanceToHinge,
                       SlopeInGon,
                       SlopeInDegrees,
                       SlopeInPercent,
                       CurrentSlope,
                       SquareOffset,
                       CentrelineHeightDiff,
                       CentrelineHeight,
                       CentrelineRadius,
                       CentrelineElement,
                       CentrelineOffset,
                       CentrelineTangent,
                       RailHeight,
                       ToTangentPoint,
                       ToVerticalTangentPoint,
                       ProfileSquareOffset,
                       ProfileLength,
                       CentrelineGrade,
                       DirectionToPoint,
                       DistanceToPoint,
                       DesignEasting,
                       DesignNorthing,
                       DesignHeight,
                       MeasuredEasting,
                       MeasuredNorthing,
                       MeasuredHeight,
                       CurrentDesignEasting,
                       CurrentDesignNorthing,
                       CurrentDesignHeight,
                       Quality3D},
             .defaultLines = {SlopeTask, CurrentChainage, CentrelineOffset, SquareOffset, DesignSlope,
                              SlopeDistanceToHinge, HingeOffset, HingeHeightDiff}},
            {.stake = {ST_StakeManualSlope,
                       T::StakeManualSlope,
                       {CMD::EqualiseChainage, CMD::DecrementChainage, CMD::EnterManualSlope, CMD::UseCurrentSlope,
                        CMD::ResetSlopeToDesign, CMD::EditRailSettings, CMD::EditReferencePeg, CMD::PlaceReferencePeg,
                        CMD::PlaceSurfacePeg, CMD::ShiftReference, CMD::LayerInformation, CMD::ReinitialiseSearch,
                        CMD::CurrentAngleToAlign}},
             .check = {ST_CheckManualSlope,
                       T::CheckManualSlope,
                       {CMD::EnterManualSlope, CMD::UseCurrentSlope, CMD::ResetSlopeToDesign, CMD::ShiftReference,
                        CMD::LayerInformation, CMD::ReinitialiseSearch}},
             .groups = {SD_Centreline, SD_XSlope, SD_Slope, SD_Layer},
             .lines = {SlopeTask,
                       DeltaOffset,
                       DeltaHeight,
                       DeltaChainage,
                       CurrentChainage,
                       DefinedChainageShown,
                       SlopeOffset,
                       SlopeHeightDiff,
                       RailHeightDiff,
                       HingeName,
                       HingeOffset,
                       HingeHeightDiff,
                       SlopeEndName,
                       SlopeEndOffset,
                       SlopeEndHeightDiff,
                       DesignSlope,
                       SlopeDistanceToHinge,
                       SlopeInGon,
                       SlopeInDegrees,
                       SlopeInPercent,
                       CurrentSlope,
                       SquareOffset,
                       CentrelineHeightDiff,
                       CentrelineHeight,
                       CentrelineRadius,
                       CentrelineElement,
                       CentrelineOffset,
                       CentrelineTangent,
                       CurrentOffsetAngle,
                       RailHeight,
                       ToTangentPoint,
                       ToVerticalTangentPoint,
                       ProfileSquareOffset,
                       ProfileLength,
                       CentrelineGrade,
                       DirectionToPoint,
                       DistanceToPoint,
                       DesignEasting,
                       DesignNorthing,
                       DesignHeight,
                       MeasuredEasting,
                       MeasuredNorthing,
                       MeasuredHeight,
                       CurrentDesignEasting,
                       CurrentDesignNorthing,
                       CurrentDesignHeight,
                       Quality3D},
             .defaultLines = {SlopeTask, CurrentChainage, CentrelineOffset, SquareOffset, DesignSlope,
                              SlopeDistanceToHinge, HingeOffset, HingeHeightDiff}},
            {.stake = {ST_StakeLayer,
                       T::StakeLayer,
                       {CMD::DtmHeights, CMD::EqualiseChainage, CMD::DecrementChainage, CMD::LayerInformation,
                        CMD::ReinitialiseSearch}},
             .check = {ST_CheckLayer, T::CheckLayer, {CMD::DtmHeights, CMD::LayerInformation, CMD::ReinitialiseSearch}},
             .groups = {SD_Centreline, SD_Layer, SD_XSlope, SD_Slope},
             .lines = {LayerTask,
                       LayerName,
                       CurrentChainage,
                       DeltaChainage,
                       DefinedChainageShown,
                       LayerOffset,
                       LayerHeightDiff,
                       DeltaHeight,
                       LeftLineName,
                       LeftLineOffset,
                       LeftLineHeightDiff,
                       RightLineName,
                       RightLineOffset,
                       RightLineHeightDiff,
                       DesignSlope,
                       XSlope,
                       SquareOffset,
                       CentrelineHeightDiff,
                       CentrelineHeight,
                       CentrelineRadius,
                       CentrelineElement,
                       CentrelineOffset,
                       CentrelineTangent,
                       ToTangentPoint,
                       ToVerticalTangentPoint,
                       ProfileSquareOffset,
                       ProfileLength,
                       CentrelineGrade,
                       MeasuredEasting,
                       MeasuredNorthing,
                       MeasuredHeight,
                       CurrentDesignEasting,
                       CurrentDesignNorthing,
                       CurrentDesignHeight,
                       Quality3D},
             .defaultLines = {LayerTask, CurrentChainage, CentrelineOffset, LayerHeightDiff}},
            {.stake = {ST_StakeCrown,
                       T::StakeCrown,
                       {CMD::DtmHeights, CMD::EqualiseChainage, CMD::DecrementChainage, CMD::LayerInformation,
                        CMD::ReinitialiseSearch}},
             .check = {ST_CheckCrown, T::CheckCrown, {CMD::DtmHeights, CMD::LayerInformation, CMD::ReinitialiseSearch}},
             .groups = {SD_Centreline, SD_XSlope, SD_Crown, SD_Layer, SD_SecondLine},
             .lines = {CrownTask,
                       DeltaOffset,
                       DeltaHeightLeft,
                       DeltaHeightRight,
                       DeltaChainage,
                       CurrentChainage,
                       DefinedChainageShown,
                       LeftXSlopeHeightDiff,
                       RightXSlopeHeightDiff,
                       CrownHeightDiff,
                       CrownSide,
                       CurrentXSlope,
                       LeftLineName,
                       LeftLineOffset,
                       LeftLineHeightDiff,
                       RightLineName,
                       RightLineOffset,
                       RightLineHeightDiff,
                       CrownLineName,
                       CrownLineOffset,
                       CrownLineHeightDiff,
                       LeftXSlope,
                       RightXSlope,
                       LeftWidth,
                       RightWidth,
                       CentrelineHeightDiff,
                       CentrelineHeight,
                       CentrelineRadius,
                       CentrelineElement,
                       CentrelineOffset,
                       CentrelineTangent,
                       ToTangentPoint,
                       ToVerticalTangentPoint,
                       ProfileSquareOffset,
                       ProfileLength,
                       CentrelineGrade,
                       DirectionToPoint,
                       DistanceToPoint,
                       DesignEasting,
                       DesignNorthing,
                       DesignHeight,
                       MeasuredEasting,
                       MeasuredNorthing,
                       MeasuredHeight,
                       CurrentDesignEasting,
                       CurrentDesignNorthing,
                       CurrentDesignHeight,
                       Quality3D},
             .defaultLines = {CrownTask, CurrentChainage, CentrelineOffset, CrownHeightDiff, CrownSide,
                              LeftXSlopeHeightDiff, RightXSlopeHeightDiff}},
            {.stake = {},
             .check = {ST_CheckDtm, T::CheckDtm, {CMD::DtmHeights}},
             .groups = {SD_Dtm},
             .lines = {DtmTask, DtmHeightDiff, DeltaHeight, DtmHeight, FlowDirection, FlowRatio, DtmName,
                       MeasuredEasting, MeasuredNorthing, MeasuredHeight, CurrentDesignEasting, CurrentDesignNorthing,
                       CurrentDesignHeight, Quality3D},
             .defaultLines = {DtmTask, DtmHeightDiff, DtmHeight}}};
}

// Checking has no point to go to.
bool IsForStakingOnly(long line)
{
    return line == DeltaChainage || line == DefinedChainageShown || (line >= DesignEasting && line <= DesignHeight);
}

template <class... Args>
std::unique_ptr<SetoutMethodI> CreateMethod(ObjectKindT kind, Args&&... args)
{
    switch (kind) {
    case ObjectKindT::XSlope:
        return std::make_unique<XSlopeSetoutMethodC>(std::forward<Args>(args)...);
    case ObjectKindT::Crown:
        return std::make_unique<CrownSetoutMethodC>(std::forward<Args>(args)...);
    case ObjectKindT::Layer:
        return std::make_unique<LayerSetoutMethodC>(std::forward<Args>(args)...);
    case ObjectKindT::Slope:
    case ObjectKindT::ManualSlope:
        return std::make_unique<SlopeSetoutMethodC>(std::forward<Args>(args)...);
    case ObjectKindT::Dtm:
        return std::make_unique<CheckDTMSetoutMethodC>(std::forward<Args>(args)...);
    default:
        return std::make_unique<StringlineSetoutMethodC>(std::forward<Args>(args)...);
    }
}

std::unique_ptr<SetoutMethodI> MakeMethod(const ObjectT& object, const MethodT& method)
{
    auto groups = object.groups;
    groups.insert(groups.end(), {SD_Coordinate, SD_Stringline, SD_Bullseye, SD_Error, SD_SecondDtm, SD_DesignDtm});
    MenuConfigC lines, extras;
    for (const long line : object.lines) {
        if (!IsCheckType(method.type) || !IsForStakingOnly(line))
            lines.push_back(InfoPageConfigC::GetRoadLine(line));
    }
    for (const unsigned long command : method.extras)
        extras.push_back({.id = static_cast<long>(command), .applId = APPL_Road});
    const ObjectKindT kind = GetObjectKind(method.type);
    return CreateMethod(kind, MakeRoadSetoutModel(kind, groups),
                        std::make_unique<InfoPageConfigC>(method.type, method.nameTok, lines, object.defaultLines),
                        extras);
}
} // namespace

RoadSetoutMethodContainerC::RoadSetoutMethodContainerC()
{
    const auto objects = GetObjects();
    for (const auto method : {&ObjectT::stake, &ObjectT::check}) {
        for (const ObjectT& object : objects) {
            if ((object.*method).type != ST_None)
                AddSetoutMethod(MakeMethod(object, object.*method));
        }
    }
}
} // namespace VK
