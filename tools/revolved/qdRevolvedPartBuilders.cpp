/*
 * Turns plain measures or lists of points into the profiles of holders and arbors. Each profile is
 * a polyline of (radius, height) points, wrapped together with its units; it isn't checked here,
 * but by the tool that takes the part.
 */
#include "tools/revolved/qdRevolvedPartBuilders.h"

#include <cmath>

namespace cadcam
{
using Units = measures::qdMeasurable::Units;

qd2dPolyLine<double> MakeCylinderProfile(double diameter, double height)
{
    constexpr double kSmallestLength = 1e-6;
    // Either measure near 0 makes the profile empty, which is how the default qdTypedRevolvedTool
    // gets a holder without a shape.
    if (std::abs(diameter) <= kSmallestLength || std::abs(height) <= kSmallestLength)
        return {};
    // Diameter 10 and height 4 give (5, 0) and (5, 4), without lines to the axis.
    return qd2dPolyLine<double>({{diameter / 2, 0}, {diameter / 2, height}});
}

qdHolderDefinition<double> MakeCylinderHolder(double diameter, double height, Units units)
{
    return qdHolderDefinition<double>(qdRevolvedSolidDefinition<double>(MakeCylinderProfile(diameter, height), units));
}

qdArborDefinition<double> MakeCylinderArbor(double diameter, double height, Units units)
{
    return qdArborDefinition<double>(qdRevolvedSolidDefinition<double>(MakeCylinderProfile(diameter, height), units));
}

qdRevolvedSolidDefinition<double> MakeRevolvedSolidFromPoints(std::span<const qdTPoint2d<double>> points, Units units)
{
    qd2dPolyLine<double> profile;
    for (const auto& point : points)
        profile.AddPoint(point);
    return {profile, units};
}

qdHolderDefinition<double> MakeHolderFromPoints(std::span<const qdTPoint2d<double>> points, Units units)
{
    return qdHolderDefinition<double>(MakeRevolvedSolidFromPoints(points, units));
}

qdArborDefinition<double> MakeArborFromPoints(std::span<const qdTPoint2d<double>> points, Units units)
{
    return qdArborDefinition<double>(MakeRevolvedSolidFromPoints(points, units));
}
} // namespace cadcam
