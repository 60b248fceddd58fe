#include "tools/revolved/qdRevolvedToolChecks.h"

#include "qdverifiermath/MATH.h"

namespace cadcam::qdRevolvedToolChecks
{
void CheckCornerRadius(double cornerRadius)
{
    CheckToolValue(cornerRadius >= -kEnteredTolerance, 2163);
}

void CheckCornerFitsDiameter(double cornerRadius, double toolDiameter)
{
    CheckToolValue(2 * cornerRadius - kEnteredTolerance <= toolDiameter, 2117);
}

void CheckTaperAngle(double degrees, double maximum)
{
    CheckToolValue(degrees >= 0.1 && degrees <= maximum, 2122);
}

void CheckTipAngle(double degrees)
{
    CheckToolValue(degrees >= 1 && degrees <= 180, 2113);
}

void CheckTipHeight(double toolDiameter, double tipAngle, double shoulderLength)
{
    const double height = toolDiameter / 2 / MATH::TanDeg(tipAngle / 2);
    CheckToolValue(height <= shoulderLength + kEnteredTolerance, 2112);
}
} // namespace cadcam::qdRevolvedToolChecks
