#pragma once

#include "tools/turning/inserts/qdGrooveTurningTool.h"

/// What the corners of turning inserts allow.
namespace cadcam::qdTurningToolHelper
{
/// Whether the sides leave room for corners of that radius. Sizes that no insert can have throw.
QD_API bool IsCornerRadiusValid(double cornerRadius, double inscribedCircleDiameter);
QD_API bool IsCornerRadiusValid(double cornerRadius, double formAngle, double width, double length);
QD_API bool IsCornerRadiusValid(
    double cornerRadius, qdGrooveTurningTool::Type type, const qdGrooveTurningTool::Parameters& parameters);

/// The radius of the smallest arc in the insert's outline; throws when there is none.
QD_API double GetMinCornerRadius(const qdTool& insert);
} // namespace cadcam::qdTurningToolHelper
