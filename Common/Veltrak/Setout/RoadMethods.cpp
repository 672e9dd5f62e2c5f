#include "Common/Veltrak/Setout/RoadMethods.h"

#include "Common/Veltrak/Setout/RoadRecords.h"
#include "Common/Veltrak/Setout/SlopeMethod.h"
#include "Common/Veltrak/Setout/SurfaceMethods.h"
#include "Common/Veltrak/Shell/Texts.h"
#include "Registry/Commands.h"

namespace VK {
namespace {
using namespace VAL;

using IdsT = std::vector<long>;

struct MethodT {
    long type = ST_None;
    unsigned short nameTok = 0;
    IdsT extras{};
};

// What is staked and checked with one calculation
struct ObjectT {
    MethodT stake, check;

    // Beside those that all methods have
    std::vector<SetoutDataTypeT> groups;

    // Of the information page
    IdsT lines, defaultLines;
};

IdsT Join(std::initializer_list<IdsT> parts)
{
    IdsT all;
    for (const IdsT& part : parts)
        all.insert(all.end(), part.begin(), part.end());
    return all;
}

// The information page offers a method's own lines first, then these.
IdsT GetCommonLines(const IdsT& afterCentreline, bool hasDesignPoint = true, const IdsT& last = {})
{
    return Join(
        {{CentrelineHeightDiff, CentrelineHeight, CentrelineRadius, CentrelineElement, CentrelineOffset,
          CentrelineTangent},
         afterCentreline,
         {ToTangentPoint, ToVerticalTangentPoint, ProfileSquareOffset, ProfileLength, CentrelineGrade},
         hasDesignPoint ? IdsT{DirectionToPoint, DistanceToPoint, DesignEasting, DesignNorthing, DesignHeight} : IdsT{},
         {MeasuredEasting, MeasuredNorthing, MeasuredHeight, CurrentDesignEasting, CurrentDesignNorthing,
          CurrentDesignHeight},
         last,
         {Quality3D}});
}

IdsT GetDeltaLines()
{
    return {DeltaOffset, DeltaHeight, DeltaChainage, CurrentChainage, DefinedChainageShown};
}

IdsT GetSideLines()
{
    return {LeftLineName, LeftLineOffset, LeftLineHeightDiff, RightLineName, RightLineOffset, RightLineHeightDiff};
}

ObjectT GetStringline(MethodT stake, MethodT check, const IdsT& ownLines)
{
    stake.extras = {CMD::DtmHeights,          CMD::EqualiseChainage, CMD::DecrementChainage,
                    CMD::CurrentAngleToAlign, CMD::StakeJobPoint,    CMD::ChangeStringline,
                    CMD::LayerInformation,    CMD::BoxSetout,        CMD::ReinitialiseSearch};
    check.extras = {CMD::DtmHeights, CMD::ChangeStringline, CMD::LayerInformation, CMD::ReinitialiseSearch};
    return {.stake = stake,
            .check = check,
            .groups = {SD_Centreline, SD_Layer, SD_Box, SD_SecondLine},
            .lines = Join({{StringlineTask},
                           GetDeltaLines(),
                           {StringlineOffset, StringlineHeightDiff, StringlineName},
                           GetCommonLines({CurrentOffsetAngle}, true, ownLines)}),
            .defaultLines = {StringlineTask, CurrentChainage, CentrelineOffset, StringlineOffset, StringlineHeightDiff,
                             CentrelineHeightDiff, CentrelineHeight}};
}

ObjectT GetXSlope()
{
    const MethodT stake{ST_StakeXSlope,
                        T::StakeXSlope,
                        {CMD::DtmHeights, CMD::EqualiseChainage, CMD::DecrementChainage, CMD::ShiftReference,
                         CMD::LayerInformation, CMD::ReinitialiseSearch}};
    const MethodT check{ST_CheckXSlope,
                        T::CheckXSlope,
                        {CMD::DtmHeights, CMD::ShiftReference, CMD::LayerInformation, CMD::ReinitialiseSearch}};
    return {.stake = stake,
            .check = check,
            .groups = {SD_Centreline, SD_XSlope, SD_Layer, SD_SecondLine},
            .lines = Join({{XSlopeTask},
                           GetDeltaLines(),
                           {XSlopeOffset, XSlopeHeightDiff},
                           GetSideLines(),
                           {ReferenceSide, ReferenceLineOffset, ReferenceLineHeightDiff, XSlope, SquareOffset},
                           GetCommonLines({XSlopeWidth})}),
            .defaultLines = {XSlopeTask, CurrentChainage, CentrelineOffset, XSlopeHeightDiff, XSlope, ReferenceSide,
                             ReferenceLineOffset, ReferenceLineHeightDiff}};
}

ObjectT GetSlope(MethodT stake, MethodT check, const IdsT& ownLines)
{
    stake.extras = {CMD::EqualiseChainage,   CMD::DecrementChainage, CMD::EnterManualSlope, CMD::UseCurrentSlope,
                    CMD::ResetSlopeToDesign, CMD::EditRailSettings,  CMD::EditReferencePeg, CMD::PlaceReferencePeg,
                    CMD::PlaceSurfacePeg,    CMD::ShiftReference,    CMD::LayerInformation, CMD::ReinitialiseSearch,
                    CMD::CurrentAngleToAlign};
    check.extras = {CMD::EnterManualSlope, CMD::UseCurrentSlope,  CMD::ResetSlopeToDesign,
                    CMD::ShiftReference,   CMD::LayerInformation, CMD::ReinitialiseSearch};
    return {.stake = stake,
            .check = check,
            .groups = {SD_Centreline, SD_XSlope, SD_Slope, SD_Layer},
            .lines = Join({{SlopeTask},
                           GetDeltaLines(),
                           {SlopeOffset, SlopeHeightDiff, RailHeightDiff, HingeName, HingeOffset, HingeHeightDiff,
                            SlopeEndName, SlopeEndOffset, SlopeEndHeightDiff, DesignSlope, SlopeDistanceToHinge,
                            SlopeInGon, SlopeInDegrees, SlopeInPercent, CurrentSlope, SquareOffset},
                           GetCommonLines(ownLines)}),
            .defaultLines = {SlopeTask, CurrentChainage, CentrelineOffset, SquareOffset, DesignSlope,
                             SlopeDistanceToHinge, HingeOffset, HingeHeightDiff}};
}

// Layer and crown have the same extras.
ObjectT GetSurface(ObjectT object)
{
    object.stake.extras = {CMD::DtmHeights, CMD::EqualiseChainage, CMD::DecrementChainage, CMD::LayerInformation,
                           CMD::ReinitialiseSearch};
    object.check.extras = {CMD::DtmHeights, CMD::LayerInformation, CMD::ReinitialiseSearch};
    return object;
}

ObjectT GetLayer()
{
    return GetSurface({.stake = {ST_StakeLayer, T::StakeLayer},
                       .check = {ST_CheckLayer, T::CheckLayer},
                       .groups = {SD_Centreline, SD_Layer, SD_XSlope, SD_Slope},
                       .lines = Join({{LayerTask, LayerName, CurrentChainage, DeltaChainage, DefinedChainageShown,
                                       LayerOffset, LayerHeightDiff, DeltaHeight},
                                      GetSideLines(),
                                      {DesignSlope, XSlope, SquareOffset},
                                      GetCommonLines({}, false)}),
                       .defaultLines = {LayerTask, CurrentChainage, CentrelineOffset, LayerHeightDiff}});
}

ObjectT GetCrown()
{
    return GetSurface({.stake = {ST_StakeCrown, T::StakeCrown},
                       .check = {ST_CheckCrown, T::CheckCrown},
                       .groups = {SD_Centreline, SD_XSlope, SD_Crown, SD_Layer, SD_SecondLine},
                       .lines = Join({{CrownTask, DeltaOffset, DeltaHeightLeft, DeltaHeightRight, DeltaChainage,
                                       CurrentChainage, DefinedChainageShown, LeftXSlopeHeightDiff,
                                       RightXSlopeHeightDiff, CrownHeightDiff, CrownSide, CurrentXSlope},
                                      GetSideLines(),
                                      {CrownLineName, CrownLineOffset, CrownLineHeightDiff, LeftXSlope, RightXSlope,
                                       LeftWidth, RightWidth},
                                      GetCommonLines({})}),
                       .defaultLines = {CrownTask, CurrentChainage, CentrelineOffset, CrownHeightDiff, CrownSide,
                                        LeftXSlopeHeightDiff, RightXSlopeHeightDiff}});
}

ObjectT GetTerrain()
{
    const MethodT stake{};
    const MethodT check{ST_CheckDtm, T::CheckDtm, {CMD::DtmHeights}};
    return {.stake = stake,
            .check = check,
            .groups = {SD_Dtm},
            .lines = {DtmTask, DtmHeightDiff, DeltaHeight, DtmHeight, FlowDirection, FlowRatio, DtmName,
                      MeasuredEasting, MeasuredNorthing, MeasuredHeight, CurrentDesignEasting, CurrentDesignNorthing,
                      CurrentDesignHeight, Quality3D},
            .defaultLines = {DtmTask, DtmHeightDiff, DtmHeight}};
}

std::vector<ObjectT> GetObjects()
{
    return {GetStringline({ST_StakeStringline, T::StakeStringline}, {ST_CheckStringline, T::CheckStringline}, {}),
            GetStringline({ST_StakeIndivStringline, T::StakeIndivLine}, {ST_CheckIndivStringline, T::CheckIndivLine},
                          {ProfileEndHeight, ProfileEndHeightDiff}),
            GetXSlope(),
            GetSlope({ST_StakeSlope, T::StakeSlope}, {ST_CheckSlope, T::CheckSlope}, {RailHeight}),
            GetSlope({ST_StakeManualSlope, T::StakeManualSlope}, {ST_CheckManualSlope, T::CheckManualSlope},
                     {CurrentOffsetAngle, RailHeight}),
            GetLayer(),
            GetCrown(),
            GetTerrain()};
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
    for (const long command : method.extras)
        extras.push_back({.id = command, .applId = APPL_Road});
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
