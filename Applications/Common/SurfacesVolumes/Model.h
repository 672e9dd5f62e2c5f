#pragma once

#include "Appframe/Settings/AppConfig.h"
#include "Applications/Common/SurfacesVolumes/Surface.h"

namespace SUV {
inline constexpr unsigned short MAX_SURFACE_NAME = 19;

// The surfaces of the measurement job, and which one the screens work on
class SurfaceManagerC {
public:
    // Without their points. The one used last becomes current, else the newest.
    void LoadSurfaces();
    const std::vector<SurfaceC>& GetSurfaces() const { return m_vecSurfaces; }
    bool HasTriangulatedSurface() const;

    // -1: there is none of that name, in whatever case
    long FindSurface(const StringC& name) const;

    // It becomes current.
    bool CreateSurface(const StringC& name);
    bool DeleteCurrentSurface();

    // There must be one.
    SurfaceC& GetCurrentSurface() { return m_vecSurfaces.at(m_lCurrent); }
    long GetCurrentSurfaceIndex() const { return m_lCurrent; }
    void SelectSurface(long index);

    StringC m_strLastSurfaceName;

private:
    void SelectLastUsed();

    std::vector<SurfaceC> m_vecSurfaces;
    long m_lCurrent = -1;
};

enum class MethodT : short { Stockpile = 1, ToHeight = 2, ToPoint = 3 };
enum class DxfFolderT : short { Data = 1, Root = 2 };

// A computation and its result. Fill lies above the reference height, cut below it, and is negative; a stockpile has
// only a total.
struct VolumeC {
    MethodT method = MethodT::Stockpile;
    double referenceHeight = 0;
    StringC refPointId{};
    double cut = 0, fill = 0, total = 0;
    double averageThickness = 0;
};

// Only the settings of the log file
class SurVolConfigModelC : public ABL::AppConfigModelC {
public:
    SurVolConfigModelC();
};

// What the screens share. What answers false has told the user why.
class SurVolModelC {
public:
    // The settings of the log file, the last surface, the method and the folder for drawings
    void LoadApplConfig();
    bool StoreApplConfig() const;

    SurfaceC& GetSurface() { return m_oSurfaces.GetCurrentSurface(); }

    // After a change above, or with another card: the surfaces are those of the job as it is now, the current one that
    // of its name. While the job cannot be read all stay as they are.
    enum class FollowedT { Same, Moved, Gone };
    FollowedT ReadAnew();

    // These two work on the current surface as the job has it now, store their result and write the log file.
    bool Triangulate();

    // By the method, height and point of m_oVolume, which gets the values
    bool ComputeVolume();

    SurfaceManagerC m_oSurfaces;

    // Notified after ReadAnew, with FollowedT
    OBS::SubjectC m_oRead;

    // Of the surface that was triangulated last
    std::optional<TRI::TriangulationC> m_oTriangulation;
    VolumeC m_oVolume;
    DxfFolderT m_eDxfFolder = DxfFolderT::Data;
    KindT m_eSurveyKind = KindT::Surface;
    const UTL::RefPtrC<SurVolConfigModelC> m_poConfig = UTL::MakeRef<SurVolConfigModelC>();
};

unsigned short GetMethodText(MethodT);
} // namespace SUV
