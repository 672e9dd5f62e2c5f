#pragma once

#include "Applications/Common/Trellan/Shell/Model.h"

namespace ODM {
class DbDatabaseC;
}

// A job knows whose road it holds: its centreline has the alignment's name, and keeps that of the road file.
namespace VKE {
// As far as a job's name holds it
StringC CutJobName(const StringC&);

// On the card is a road job of that name, with something in it. An empty one is what a card leaves that was pulled
// while the job was made: the next one takes its place.
bool IsJobNameTaken(const StringC& name, const SettingsT&);

// The job that holds the open road becomes that of the settings, unless the user has chosen an empty one. Else one with
// the name of the road file, which may still have to be made; none when that belongs to another road
void ChooseJob(const VKEditorModelC&);

// The job of the settings holds no other road, or the user gives that up.
bool MayReplaceRoad(const VKEditorModelC&);

// In the transaction that has written the road
void NoteRoadFile(const VKEditorModelC&, ODM::DbDatabaseC& job);
} // namespace VKE
