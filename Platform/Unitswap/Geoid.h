#pragma once

#include "Obsrecords/CoordinateReferenceSystem.h"
#include "Unitswap/Projection.h"

#include <memory>
#include <string>

namespace CVT {

class GridModelC;

// Names a geoid file. The values stand on positions of the datum: WGS 84 (0) always latitude and longitude, local (1)
// by the system kind latitude and longitude (2) or the local grid (3).
class GeoidModelC {
public:
    GeoidModelC(const std::wstring& name, const std::string& fileName, int systemKind, int datumKind)
        : m_strName(name), m_strFileName(fileName), m_iSystemKind(systemKind), m_iDatumKind(datumKind)
    {}
    const std::wstring& GetName() const { return m_strName; }
    void SetName(const std::wstring& value) { m_strName = value; }
    const std::string& GetFileName() const { return m_strFileName; }
    void SetFileName(const std::string& value) { m_strFileName = value; }
    int GetSystemKind() const { return m_iSystemKind; }
    void SetSystemKind(int value) { m_iSystemKind = value; }
    int GetDatumKind() const { return m_iDatumKind; }
    void SetDatumKind(int value) { m_iDatumKind = value; }

private:
    std::wstring m_strName;
    std::string m_strFileName;
    int m_iSystemKind;
    int m_iDatumKind;
};

// Names the file of a country model: shifts of cartesian (1), geodetic (2) or grid coordinates (3). Cartesian shifts
// stand on latitude and longitude.
class CSCSModelC {
public:
    CSCSModelC(const std::wstring& name, const std::string& fileName, const std::string& originalFileName,
               int modelKind)
        : m_strName(name), m_strFileName(fileName), m_strOriginalFileName(originalFileName), m_iModelKind(modelKind)
    {}
    const std::wstring& GetName() const { return m_strName; }
    void SetName(const std::wstring& value) { m_strName = value; }
    const std::string& GetFileName() const { return m_strFileName; }
    void SetFileName(const std::string& value) { m_strFileName = value; }
    const std::string& GetOriginalFileName() const { return m_strOriginalFileName; }
    void SetOriginalFileName(const std::string& value) { m_strOriginalFileName = value; }
    int GetModelKind() const { return m_iModelKind; }
    void SetModelKind(int value) { m_iModelKind = value; }

private:
    std::wstring m_strName;
    std::string m_strFileName;
    std::string m_strOriginalFileName;
    int m_iModelKind;
};

// What the header of a geoid file says: degrees or metres.
class GeoidFileAreaC {
public:
    GeoidFileAreaC(const EllipsoidC& ellipsoid, const SDI::CoordinatePointC& origin, const SDI::CoordinatePointC& step,
                   unsigned rows, unsigned cols)
        : m_oEllips(ellipsoid), m_oOrigin(origin), m_oStep(step), m_unRows(rows), m_unCols(cols)
    {}
    const EllipsoidC& GetEllips() const { return m_oEllips; }
    const SDI::CoordinatePointC& GetOrigin() const { return m_oOrigin; }
    const SDI::CoordinatePointC& GetStep() const { return m_oStep; }
    unsigned GetRows() const { return m_unRows; }
    unsigned GetCols() const { return m_unCols; }

private:
    EllipsoidC m_oEllips;
    SDI::CoordinatePointC m_oOrigin;
    SDI::CoordinatePointC m_oStep;
    unsigned m_unRows;
    unsigned m_unCols;
};

// A geoid file that a caller reads itself.
class GeoidC {
public:
    // Throws ErrorC 60 when there is no such file; the mode is always reading.
    void OpenGeoidFile(const std::string& path, const char* mode);
    // Throws ErrorC 60 when the file is damaged.
    void ReadGeoidFileBody();
    GeoidFileAreaC GetGeoidFileBody(const std::string& path);

    // Ellipsoidal − orthometric height at a grid position, or at latitude and longitude in radians. Throws ErrorC 61
    // outside the model and when none has been read.
    float GetUndulation(bool gridCoords, const SDI::CoordinatePointC& point) const;

private:
    std::string m_strPath;
    std::shared_ptr<const GridModelC> m_pGrid;
};
} // namespace CVT
