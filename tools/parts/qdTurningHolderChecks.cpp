/*
 * Holds the single rules for holder dimensions and the table of holder types that go with each
 * insert type. The dimension checks hand `CheckToolValue` the condition that must hold, so a NaN,
 * for which comparisons are false, is refused too. Strict limits are tightened by `kRounding` and
 * inclusive ones loosened by it, so values no further apart than that count as equal.
 */
#include "tools/parts/qdTurningHolderChecks.h"

#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/qdToolChecks.h"

#include <cmath>

namespace cadcam::qdTurningHolderChecks
{
namespace
{
/// One bit for each holder type: 0 to 6 are the generic types A to G, 8 to 10 the bore types A to C.
constexpr std::uint32_t MakeTypes(std::uint32_t genericCount, std::uint32_t boreCount)
{
    // `MakeTypes(4, 1)` gives 0xF | 0x100 = 0x10F, which is types 0 to 3 and 8. Bit 7 belongs to
    // no type and stays clear.
    return ((1u << genericCount) - 1) | (((1u << boreCount) - 1) << 8);
}

// Indexed by the number of the insert type, so the rows must keep the order of `InsertType`.
constexpr std::uint32_t kAllowedTypes[] = {
    MakeTypes(4, 1), // triangle
    MakeTypes(7, 3), // diamond
    MakeTypes(7, 3), // parallelogram
    MakeTypes(7, 3), // square
    MakeTypes(2, 1), // octagon
    MakeTypes(2, 1), // pentagon
    MakeTypes(2, 1), // round
    MakeTypes(2, 1), // hexagon
    MakeTypes(3, 0), // groove
};
} // namespace

void CheckLinearParameter(double value)
{
    CheckToolValue(value > kRounding, Error::HolderLengthNotPositive);
}

void CheckZeroParameter(double value)
{
    CheckToolValue(std::abs(value) <= kRounding, Error::HolderParameterNotZero);
}

void CheckAngle90(double degrees, Error error)
{
    CheckToolValue(degrees > kRounding && degrees <= 90 + kRounding, error);
}

void CheckAngle360(double degrees, Error error)
{
    CheckToolValue(degrees >= -kRounding && degrees <= 360 + kRounding, error);
}

void CheckGreater(double larger, double smaller, Error error)
{
    CheckToolValue(larger > smaller + kRounding, error);
}

void CheckLessThanDifference(double value, double a, double b, Error error)
{
    CheckToolValue(value < a - b - kRounding, error);
}

void CheckBetween(double f, double d, double c)
{
    CheckToolValue(d + kRounding < f && f < c - kRounding, Error::HolderFNotBetweenDAndC);
}

void CheckHalfDiameter(double g, double h, double insertDiameter)
{
    CheckToolValue(g < insertDiameter / 2 - kRounding, Error::HolderGNotBelowInsertRadius);
    CheckToolValue(h < insertDiameter / 2 - kRounding, Error::HolderHNotBelowInsertRadius);
}

bool IsHolderTypeAllowed(std::uint32_t insertType, std::uint32_t holderType)
{
    CheckToolValue(insertType < std::size(kAllowedTypes), Error::UnknownInsertType);
    // The range is tested first because shifting a 32-bit value by 32 or more is undefined.
    return holderType < 32 && (kAllowedTypes[insertType] >> holderType & 1);
}

void CheckHolderType(std::uint32_t insertType, std::uint32_t holderType)
{
    CheckToolValue(IsHolderTypeAllowed(insertType, holderType), Error::UnknownHolderType);
}
} // namespace cadcam::qdTurningHolderChecks
