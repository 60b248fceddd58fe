#pragma once

#include <cstdint>

/// What the parameters A to I of a turning holder must fulfil. Which rules hold depends on insert and holder type. Each
/// check throws a `qdcadcamException`.
namespace cadcam::qdTurningHolderChecks
{
/// For checks that serve several parameters: the error that says which.
enum Error : std::uint32_t
{
    kInvalidAngle90I = 2054,
    kInvalidAngle360D = 2055,
    kInvalidAngle360G = 2056, ///< its text names F
    kInvalidAngle90E = 2269,
    kInvalidAngle360F = 2270,
    kInvalidAngle90D = 2275,

    kCNotGreaterThanF = 2044,
    kDNotGreaterThanC = 2046,
    kANotGreaterThanB = 2271,
    kCNotGreaterThanD = 2272,
    kANotGreaterThanD = 2273,
    kBNotGreaterThanE = 2274,

    kENotLessThanDifference = 2047,
    kGNotLessThanDifference = 2048
};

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
