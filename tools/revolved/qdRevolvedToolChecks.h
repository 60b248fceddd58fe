#pragma once

#include "tools/qdToolChecks.h"

/// What several kinds demand of their parameters. Each throws a `qdcadcamException` of its own.
namespace cadcam::qdRevolvedToolChecks
{
void CheckCornerRadius(double cornerRadius); ///< at least 0
void CheckCornerFitsDiameter(double cornerRadius, double toolDiameter);
void CheckTaperAngle(double degrees, double maximum = 89); ///< from 0.1 on
void CheckTipAngle(double degrees);                        ///< 1 to 180

/// The point of the tool must end below the shoulder length.
void CheckTipHeight(double toolDiameter, double tipAngle, double shoulderLength);
} // namespace cadcam::qdRevolvedToolChecks
