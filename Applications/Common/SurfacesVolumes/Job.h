#pragma once

#include "Appframe/Shell/Message.h"
#include "Applications/Common/SurfacesVolumes/Kernel/Node.h"
#include "Jobstore/DbApplication.h"
#include "Obsrecords/Position.h"
#include "Registry/Commands.h"
#include "Registry/Messages16002.h"
#include "Registry/Texts16002.h"
#include "Toolbox/VersionInfo.h"

#include <functional>

// What all of the application needs: its numbers and texts, and the measurement job.
namespace SUV {
inline constexpr unsigned long APPLICATION = CMD::Volumes;
namespace T = TXT16002;
namespace M = MSG16002;
using PointRefT = ODM::DbTechnicalPointRefC;

SDI::VersionInfoC GetVersion();
StringC Text(unsigned short token);

// Null without one
ODM::DbDatabaseC* GetJob();

// One transaction each. False: nothing has happened, and the user has been told why.
bool ReadJob(const std::function<void(ODM::DbDatabaseC&)>&);
bool WriteJob(const std::function<void(ODM::DbDatabaseC&)>&);

// The others work inside a transaction.

// Of a surface or a volume, with its settings
ODM::DbApplicationC& CreateRecord(ODM::DbDatabaseC&, unsigned long type);

bool IsInLocalGrid(const SDI::PositionC&);

enum class PlaceStatusT { Usable, NoHeight, NoPosition };

// In the local grid
PlaceStatusT ReadPlace(const PointRefT&, TRI::NodeC&);

// Says why the point is of no use, if so.
void Report(PlaceStatusT);
} // namespace SUV
