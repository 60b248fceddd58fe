/*
 * Compares single tool parameters with their limits, lengths with the entered tolerance and angles
 * without it.
 */
#include "tools/revolved/qdRevolvedToolChecks.h"

#include "qdverifiermath/MATH.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/EnteredTolerance.h"

namespace cadcam::qdRevolvedToolChecks
{
void CheckCornerRadius(double cornerRadius)
{
    CheckToolValue(cornerRadius >= -GetEnteredTolerance(), Error::InvalidCornerRadius);
}

void CheckCornerFitsDiameter(double cornerRadius, double toolDiameter)
{
    // Two corners share the width: radius 5 just fits diameter 10.
    CheckToolValue(2 * cornerRadius - GetEnteredTolerance() <= toolDiameter, Error::CornersWiderThanTool);
}

void CheckTaperAngle(double degrees, double maximum)
{
    CheckToolValue(degrees >= 0.1 && degrees <= maximum, Error::InvalidTaperAngle);
}

void CheckTipAngle(double degrees)
{
    CheckToolValue(degrees >= 1 && degrees <= 180, Error::InvalidTipAngle);
}

void CheckTipHeight(double toolDiameter, double tipAngle, double shoulderLength)
{
    // The tip is a cone: diameter 10 at 90 degrees is 5 / tan 45 = 5 high. An angle of 0 would
    // divide by zero, so CheckTipAngle belongs before this.
    const double height = toolDiameter / 2 / MATH::TanDeg(tipAngle / 2);
    CheckToolValue(height <= shoulderLength + GetEnteredTolerance(), Error::TipMissesShoulder);
}
} // namespace cadcam::qdRevolvedToolChecks
