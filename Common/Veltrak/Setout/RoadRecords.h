#pragma once

#include "Common/Veltrak/Setout/SetoutModel.h"
#include "Common/Veltrak/Shell/Ids.h"

namespace VK {
// The model that stores the records of this kind of object
UTL::RefPtrC<SetoutModelC> MakeRoadSetoutModel(ObjectKindT, const std::vector<SetoutDataTypeT>& groups);
} // namespace VK
