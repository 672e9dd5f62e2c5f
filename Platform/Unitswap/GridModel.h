#pragma once

#include "Obsrecords/CoordinateReferenceSystem.h"
#include "Unitswap/Projection.h"

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace CVT {

// Values on a regular grid of positions: the undulations of a geoid or the shifts of a country model. The file is text:
// "grid 1", "ellipsoid name;a;f", "values 1…3", "origin …", "step …", "size rows columns", then the values row by row,
// −9999 for none.
class GridModelC {
public:
    using ValuesT = std::array<double, 3>;

    // Reads each file once, and again when it has changed. Throws ErrorC of the kind given when the file is damaged.
    static std::shared_ptr<const GridModelC> Load(const std::string& path, int errorKind);

    const EllipsoidC& GetEllipsoid() const { return m_oEllipsoid; }
    const SDI::CoordinatePointC& GetOrigin() const { return m_oOrigin; }
    const SDI::CoordinatePointC& GetStep() const { return m_oStep; }
    unsigned GetRows() const { return m_unRows; }
    unsigned GetCols() const { return m_unCols; }
    unsigned GetValueCount() const { return m_unValues; }

    // Bilinear between the four values around the position, in the units of the file. None outside.
    std::optional<ValuesT> Interpolate(double ord1, double ord2) const;

private:
    friend class GridReaderC;

    EllipsoidC m_oEllipsoid;
    SDI::CoordinatePointC m_oOrigin;
    SDI::CoordinatePointC m_oStep;
    unsigned m_unRows = 0;
    unsigned m_unCols = 0;
    unsigned m_unValues = 0;
    std::vector<float> m_afValues;
};
} // namespace CVT
