#pragma once

#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/JobHelper.h"
#include "Appframe/Jobs/OpenJob.h"
#include "Jobstore/DbCoordSystem.h"
#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbTransaction.h"
#include "Unitswap/Converter.h"

#include <filesystem>
#include <gtest/gtest.h>

// In the screen thread: an empty measurement job, the only one, and no coordinate system.
void MakeTestJob(const StringC& name, ABL::AppSystemInfoC::eDevicesT device = ABL::AppSystemInfoC::DEV_Internal);

// Before the instrument is switched on
void RemoveTestJobs();
