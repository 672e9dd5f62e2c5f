// What this library offers to callers outside this tree, as far as the program itself does not call it. Whoever takes
// one of these functions away or changes it breaks them. Nothing here runs: that it compiles and links is the check.
#include "Numerix/Angle.h"
#include "Numerix/Matrix.h"

namespace Offers {
void UseAngles(const SDI::PositionC& a, const SDI::PositionC& b, const SDI::PositionC& c, double& angle)
{
    MAT::CalcAngleFromThreePoints(a, b, c, angle);
}

void Use(const MAT::MatrixC& matrix)
{
    matrix.GetRows();
    matrix.GetCols();
    matrix.Transpose();
}
} // namespace Offers
