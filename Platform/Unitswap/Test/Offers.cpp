// What this library offers to callers outside this tree, as far as the program itself does not call it. Whoever takes
// one of these functions away or changes it breaks them. Nothing here runs: that it compiles and links is the check.
#include "Obsrecords/Position.h"
#include "Unitswap/ControlPointPair.h"
#include "Unitswap/Converter.h"
#include "Unitswap/Geoid.h"
#include "Unitswap/Projection.h"
#include "Unitswap/Unit.h"

namespace Offers {
void Use(CVT::TransformationControlPointC& point)
{
    point.SetPointId(L"1");
    point.SetCoordinateClass(SDI::PositionC::CC_Control);
    point.SetCoordinateReferenceSystem({});
    point.SetCoordinatePoint({});
}

void Use(const CVT::ConverterC& converter)
{
    converter.GetCSCSModel();
}

void Use(CVT::GeoidModelC& model)
{
    model.SetName(model.GetName());
    model.SetSystemKind(SDI::CrsC::SK_Grid);
    model.SetDatumKind(SDI::CrsC::DK_Local);
}

void Use(CVT::CSCSModelC& model)
{
    model.SetName(model.GetName());
    model.SetOriginalFileName(model.GetOriginalFileName());
    model.SetModelKind(SDI::CrsC::SK_Grid);
}

void Use(const CVT::GeoidFileAreaC& area)
{
    area.GetEllips();
    area.GetOrigin();
    area.GetStep();
    area.GetRows();
    area.GetCols();
}

void Use(CVT::GeoidC& geoid)
{
    geoid.GetGeoidFileBody("geoid.txt");
    geoid.GetUndulation(true, {});
}

void Use(const CVT::ProjectionC& projection)
{
    projection.GetName();
    projection.GetKind();
}

void Use(const CVT::MapProjectionC& projection)
{
    projection.GetConvergence(true, 0, 0);
}

void SplitDate(int& year, int& month, int& day, int& hour, int& minute, int& second)
{
    Unit::SetMjd(53093, year, month, day, hour, minute, second);
}
} // namespace Offers
