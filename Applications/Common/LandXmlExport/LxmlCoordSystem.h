#pragma once

#include "Applications/Common/LandXmlExport/LxmlWriter.h"

namespace EXP {
// The element CoordinateSystem, with the parts of the set as features. Inside a transaction; null: the job has none.
void WriteCoordinateSystem(LxmlWriterC&, const ODM::DbTransformationSetRefC&);
} // namespace EXP
