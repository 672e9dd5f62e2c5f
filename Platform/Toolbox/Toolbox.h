#pragma once

#include "Toolbox/Command.h"
#include "Toolbox/Compare.h"
#include "Toolbox/Log.h"
#include "Toolbox/Observer.h"
#include "Toolbox/RefCounter.h"
#include "Toolbox/RequestQueue.h"
#include "Toolbox/Text.h"
#include "Toolbox/VersionInfo.h"
