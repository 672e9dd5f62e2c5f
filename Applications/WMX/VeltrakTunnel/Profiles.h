#pragma once

#include "Appframe/Jobs/JobPtr.h"
#include "Applications/WMX/VeltrakTunnel/Profile.h"
#include "Common/RCL/Chainage.h"
#include "Jobstore/Fwd.h"
#include "Toolbox/Text.h"

#include <map>

namespace ODM {
class DbDatabaseC;
}

namespace VKT {
struct ProfilePointC {
    StringC pointId;

    // Of its technical point
    unsigned long uniqueId = 0;

    // From the centreline; the grade is that of the centreline, as zenith angle
    double offset = 0, height = 0, centrelineHeight = 0, grade = 0;
    RCL::DoubleC deviation;

    // In the plane of the design profile, from the centreline. The foot is empty without a design profile.
    GMP::VertexC place, foot;

    double GetHeightDiff() const { return height - centrelineHeight; }
};

// The scanned points of one defined chainage
struct ProfileInfoC {
    // With its scope in the task's centreline, where it has one
    RCL::ChainageC chainage;
    double timeStamp = 0;
    std::vector<ProfilePointC> points;
};

// What scanned points are compared with
struct DesignT {
    ProfileT profile;
    bool isSquareToAxis = false, isOffsetSignReversed = true;

    // Of the task, at that chainage
    double shiftRight = 0, shiftUp = 0, tunnelShift = 0;
};

// Without a design profile the points keep the deviations that were stored. Sorts them from the left over the top.
void CompareWithDesign(ProfileInfoC&, const DesignT&);

// The scanned profiles of a measurement job, by chainage. False: the job has failed, which is told.
class ProfilesContainerC {
public:
    // Adds what has been stored since the last call, and has the points as they are now; for another job it begins
    // anew.
    bool ReadProfiles(ODM::DbDatabaseC& job);

    std::vector<ProfileInfoC>& GetProfiles() { return m_aoProfiles; }

    // Where two are equally near, the one in the same scope, else the later one; there is a profile
    std::size_t FindNearest(const RCL::ChainageC&) const;

    // In the job that was read last. The points are marked as deleted there, all or none.
    bool DeletePoint(std::size_t profile, std::size_t point);
    bool DeleteProfile(std::size_t profile);

    ODM::DbTechnicalPointRefC GetTechnicalPoint(const ProfilePointC&) const;

private:
    // A point as its scan has measured it; its name, height and place are those that the job has now.
    struct ScannedT {
        double chainage, timeStamp;
        GMP::Point3DC place;
        ProfilePointC point;
    };

    void ReadNewResults();
    void Add(ODM::DbPointResultC&);
    void AddToProfile(const ScannedT&);
    bool MarkDeleted(std::span<const ProfilePointC>) const;

    ABL::JobPtrC m_poJob;

    // The job's name and when it was made
    std::pair<std::string, double> m_oJobKey;

    // By the ids of their technical points
    std::map<unsigned long, ScannedT> m_mapScanned;
    std::vector<ProfileInfoC> m_aoProfiles;
    unsigned long m_ulLastApplication = 0, m_ulLastResult = 0;
};
} // namespace VKT
