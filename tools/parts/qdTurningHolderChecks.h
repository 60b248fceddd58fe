#pragma once

#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"

#include <cstdint>

/// What the parameters A to I of a turning holder must fulfil. Which rules hold depends on insert and holder type. Each
/// check throws a `qdcadcamException`; the error tells which parameter it was, where a check serves several.
namespace cadcam::qdTurningHolderChecks
{
void CheckLinearParameter(double value); ///< above 0
void CheckZeroParameter(double value);   ///< one that the holder type doesn't use
void CheckAngle90(double degrees, Error error);
void CheckAngle360(double degrees, Error error);

void CheckGreater(double larger, double smaller, Error error);
void CheckLessThanDifference(double value, double a, double b, Error error); ///< less than a − b
void CheckBetween(double f, double d, double c);                             ///< f lies between d and c
void CheckHalfDiameter(double g, double h, double insertDiameter);           ///< g and h are less than half of it

/// An unknown insert type throws.
bool IsHolderTypeAllowed(std::uint32_t insertType, std::uint32_t holderType);
void CheckHolderType(std::uint32_t insertType, std::uint32_t holderType);
} // namespace cadcam::qdTurningHolderChecks
