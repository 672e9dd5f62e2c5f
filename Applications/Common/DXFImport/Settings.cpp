#include "Applications/Common/DXFImport/Settings.h"

#include "Unitswap/Unit.h"

namespace DXF {
double SettingsT::GetUnit() const
{
    static const double metres[] = {1, Unit::IntFoot2M(1), Unit::USFoot2M(1), 0.001};
    return m_dOwnUnit.value_or(metres[static_cast<int>(m_eUnit)]);
}
} // namespace DXF
