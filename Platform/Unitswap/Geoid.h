#pragma once

#include <string>

namespace CVT {
class CSCSModelC;
class EllipsoidC;
class GeoidC;
class GeoidFileAreaC;
class GeoidModelC;
} // namespace CVT
namespace SDI {
class CoordinatePointC;
}

namespace CVT {
class GeoidModelC {
public:
    GeoidModelC(const std::wstring& name, const std::string& fileName, int systemKind, int datumKind);
    const std::wstring& GetName() const;
    void SetName(const std::wstring&);
    const std::string& GetFileName() const;
    void SetFileName(const std::string&);
    int GetSystemKind() const;
    void SetSystemKind(int);
    int GetDatumKind() const;
    void SetDatumKind(int);
};
class CSCSModelC {
public:
    CSCSModelC(const std::wstring& name, const std::string& fileName, const std::string& originalFileName,
               int modelKind);
    const std::wstring& GetName() const;
    void SetName(const std::wstring&);
    const std::string& GetFileName() const;
    void SetFileName(const std::string&);
    const std::string& GetOriginalFileName() const;
    void SetOriginalFileName(const std::string&);
    int GetModelKind() const;
    void SetModelKind(int);
};
class GeoidFileAreaC {
public:
    const EllipsoidC& GetEllips() const;
    const SDI::CoordinatePointC &GetOrigin() const, &GetStep() const;
    unsigned GetRows() const, GetCols() const;
};
class GeoidC {
public:
    void OpenGeoidFile(const std::string& path, const char* mode);
    void ReadGeoidFileBody();

    // Open, read, answer the area
    GeoidFileAreaC GetGeoidFileBody(const std::string& path);

    float GetUndulation(bool gridCoords, const SDI::CoordinatePointC& point) const;
};
} // namespace CVT
