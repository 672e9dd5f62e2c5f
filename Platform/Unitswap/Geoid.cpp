#include "Unitswap/Geoid.h"

#include "Toolbox/Text.h"
#include "Unitswap/Error.h"
#include "Unitswap/GridModel.h"

#include <fstream>
#include <numbers>

namespace CVT {

void GeoidC::OpenGeoidFile(const std::string& path, const char* /*mode*/)
{
    m_pGrid = nullptr;
    m_strPath = path;
    if (!std::ifstream(path))
        throw ErrorC(ErrorC::EK_GEOID_FILE, UTL::FromUtf8(path));
}

void GeoidC::ReadGeoidFileBody()
{
    m_pGrid = GridModelC::Load(m_strPath, ErrorC::EK_GEOID_FILE);
}

GeoidFileAreaC GeoidC::GetGeoidFileBody(const std::string& path)
{
    OpenGeoidFile(path, "rb");
    ReadGeoidFileBody();
    return GeoidFileAreaC(m_pGrid->GetEllipsoid(), m_pGrid->GetOrigin(), m_pGrid->GetStep(), m_pGrid->GetRows(),
                          m_pGrid->GetCols());
}

float GeoidC::GetUndulation(bool gridCoords, const SDI::CoordinatePointC& point) const
{
    const double unit = gridCoords ? 1 : 180 / std::numbers::pi;
    const auto values = m_pGrid ? m_pGrid->Interpolate(point.GetOrd1() * unit, point.GetOrd2() * unit) : std::nullopt;
    if (!values)
        throw ErrorC(ErrorC::EK_NO_GEOID);
    return static_cast<float>((*values)[0]);
}
} // namespace CVT
