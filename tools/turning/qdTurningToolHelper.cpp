/*
 * Decides whether a corner radius fits an insert and finds the smallest radius in a finished
 * outline. Each IsCornerRadiusValid first throws for implausible sizes and then compares the
 * radius with the largest one that fits, so false means only that the corner is too big.
 * Comparisons allow for kRounding, which lets a radius exactly at the limit pass.
 */
#include "tools/turning/qdTurningToolHelper.h"

#include "foundation/qdException.h"
#include "geometry2d/ForEachElement.h"
#include "qdverifiermath/Rounding.h"
#include "tools/turning/outlines/GetCuttingPartContour.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

namespace cadcam::qdTurningToolHelper
{
namespace
{
using GrooveType = qdGrooveTurningTool::Type;
using GrooveParameters = qdGrooveTurningTool::Parameters;

constexpr double kRadians = std::numbers::pi / 180;

void Check(bool isPlausible, const char* message)
{
    if (!isPlausible)
        misc::ThrowException(("`anonymous-namespace'::Validate: " + std::string(message)).c_str());
}

// Zero passes, as does a negative value within the tolerance. NaN fails and so makes Check throw.
bool IsSize(double value)
{
    return value >= -kRounding;
}

void CheckGroove(GrooveType type, const GrooveParameters& parameters)
{
    const auto& [a, b, c, d, e] = parameters;
    Check(IsSize(a) && IsSize(b) && IsSize(c) && IsSize(d), "Groove linear value must be greater than zero.");
    // The angle must stay below 90 because GetLargestGrooveRadius divides by its cosine.
    Check(IsSize(e) && e < 90 - kRounding, "Groove angle value must be within (0..90] range");
    Check(a > c + kRounding, "A size must be greater than C size");
    // This has to precede the choice below, which would treat an unknown type like A or C.
    Check(type <= GrooveType::E, "Invalid groove type.");
    if (type == GrooveType::D || type == GrooveType::E)
        Check(d < b - kRounding, "D size must be less than B size");
    else
        Check(type == GrooveType::B ? d > b + kRounding : d >= b - kRounding, "D size must be greater than B size");
}

double GetInscribedRadius(double side1, double side2, double side3)
{
    const double half = (side1 + side2 + side3) / 2;
    // Heron's formula divided by half the perimeter: sides 3, 4 and 5 give sqrt(3 * 2 * 1 / 6) =
    // 1. The maximum catches a flat triangle that rounding pushes below zero. Its argument order
    // matters too, since three zero sides make 0 / 0 and the 0.0 in front wins over NaN.
    return std::sqrt(std::max(0.0, (half - side1) * (half - side2) * (half - side3) / half));
}

/// A slanted end may be rounded up to the circle that fits the triangle at it.
double GetLargestGrooveRadius(GrooveType type, const GrooveParameters& parameters)
{
    const auto& [a, b, c, d, e] = parameters;
    // The length of the slanted end, which drops by b * tan(e) across the width b.
    const double slant = b / std::cos(e * kRadians);
    const double rest = c - std::sin(e * kRadians) * slant;
    switch (type)
    {
    case GrooveType::A:
        // In type A the tip is c high, whereas in B and D it is a - c high. Half the smaller
        // extent is the limit, since two corners share the width.
        return std::min({a, b, c}) / 2;
    case GrooveType::B:
    case GrooveType::D:
        return std::min(a - c, b) / 2;
    case GrooveType::C:
        // The triangle has the tip's long side, its slanted end and the diagonal between them. For
        // b = 3, c = 4 and e = 0 the sides are 5, 3 and 4, and the limit is 1.
        return GetInscribedRadius(std::hypot(rest, b), slant, c);
    case GrooveType::E:
        break;
    }
    const double overhang = (b - d) / 2;
    return GetInscribedRadius(std::hypot(overhang, a - c), slant, std::hypot(rest, b - overhang));
}
} // namespace

bool IsCornerRadiusValid(double cornerRadius, double inscribedCircleDiameter)
{
    Check(IsSize(cornerRadius), "Corner radius must be greater than zero.");
    Check(IsSize(inscribedCircleDiameter), "Inscribed circle diameter must be greater than zero.");
    return inscribedCircleDiameter / 2 + kRounding >= cornerRadius;
}

bool IsCornerRadiusValid(double cornerRadius, double formAngle, double width, double length)
{
    Check(IsSize(cornerRadius), "Corner radius must be greater than zero.");
    Check(IsSize(formAngle) && formAngle <= 90 + kRounding, "Form angle must be within (0..90] range");
    Check(IsSize(width), "Width must be greater than zero.");
    Check(IsSize(length), "Length must be greater than zero.");
    // The sine turns the slanted length into a height. At 30 degrees, length 10 and width 8 the
    // height of 5 is the smaller one, so the limit is 2.5.
    return std::min(std::sin(formAngle * kRadians) * length, width) / 2 + kRounding >= cornerRadius;
}

bool IsCornerRadiusValid(double cornerRadius, GrooveType type, const GrooveParameters& parameters)
{
    Check(IsSize(cornerRadius), "Corner radius must be greater than zero.");
    CheckGroove(type, parameters);
    return GetLargestGrooveRadius(type, parameters) + kRounding >= cornerRadius;
}

double GetMinCornerRadius(const qdTool& insert)
{
    // The largest double doubles as the mark for no arc found; lines leave it untouched.
    double smallest = std::numeric_limits<double>::max();
    ForEachElement(
        GetCuttingPartContour(insert), [](const qd2dLine<double>&) {},
        [](const qd2dPoint<double>&) { misc::ThrowException("Not implemented"); },
        [&smallest](const qd2dArc<double>& arc) { smallest = std::min(smallest, arc.GetRadius()); });
    if (smallest == std::numeric_limits<double>::max())
        misc::ThrowException("cadcam::qdTurningToolHelper::GetMinCornerRadius: No arc found!");
    return smallest;
}
} // namespace cadcam::qdTurningToolHelper
