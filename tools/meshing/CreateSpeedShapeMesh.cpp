/*
 * Builds the blade from cross-sections along its sweep, joins neighbours by bands and closes both
 * ends with caps. Every section has the same number of points in the same order, which lets the
 * bands pair them by index. The tool is checked without growth, so impossible dimensions throw,
 * while a blade that shrinks to nothing gives an empty mesh. Growth is put into the dimensions
 * first, and the finished points are shifted to match.
 */
#include "tools/meshing/CreateSpeedShapeMesh.h"

#include "foundation/Require.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "meshes/qdTriangleAccumulator.h"
#include "tools/shaped/qdSpeedShapeTool.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace cadcam
{
namespace
{
using Ring = std::vector<qdTPoint3d<double>>;

/// A blade in the y-z plane that is swept towards -x: on the way it narrows along an arc and its bottom rises.
struct Blade
{
    // Half width and radii have one end that moves, height and depth have two: growth of 0.5 turns
    // a width of 4 into a half width of 2.5 and a height of 10 into 11. A corner radius that
    // shrinks below zero becomes a sharp corner.
    Blade(const qdSpeedShapeTool& tool, double growth)
        : halfWidth(tool.GetWidth() / 2 + growth),
          cornerRadius(std::max(0.0, tool.GetCornerRadius() + growth)),
          height(tool.GetConicLength() + 2 * growth),
          flankAngle(tool.GetConicAngleDegree() * std::numbers::pi / 180),
          ramp(std::tan(tool.GetRampAngleDegree() * std::numbers::pi / 180)),
          arcRadius(tool.GetArcRadius() + growth),
          depth(tool.GetDepth() + 2 * growth)
    {
    }

    // To be asked before GetSweepLength, whose root has no real value when the half width is
    // negative.
    bool IsEmpty() const { return halfWidth <= 0 || height <= 0 || arcRadius <= 0 || depth <= 0; }

    /// Where the sweep ends: when the corners meet in the middle, the arc is used up, or the bottom is all but at the
    /// top. A blade whose corners meet from the start narrows to an edge.
    double GetSweepLength() const
    {
        constexpr double kRisenShare = 0.999;
        constexpr double kRound = 1e-6;
        double length = std::min(depth, arcRadius);
        const double flatHalf = halfWidth - cornerRadius;
        const double narrowing = flatHalf > kRound ? flatHalf : halfWidth;
        // Solves arcRadius - sqrt(arcRadius² - length²) = narrowing for the length. An arc radius
        // of 10 and a narrowing of 2 give sqrt(2 * 18) = 6.
        if (narrowing < arcRadius)
            length = std::min(length, std::sqrt(narrowing * (2 * arcRadius - narrowing)));
        // Stops just short of the top so that the last section keeps some height. Negative when
        // shrinking has left the corner higher than the blade, which the caller takes as empty.
        if (ramp > 0)
            length = std::min(length, kRisenShare * (height - GetCornerTop()) / ramp);
        return length;
    }

    // Height at which the corner's arc runs into the flank: the whole radius for an upright flank,
    // half of it at 30 degrees.
    double GetCornerTop() const { return cornerRadius * (1 - std::sin(flankAngle)); }

    double halfWidth; ///< of the foot
    double cornerRadius;
    double height;
    double flankAngle;
    double ramp;
    double arcRadius;
    double depth;
};

void CheckDimensions(const qdSpeedShapeTool& tool)
{
    const Blade blade(tool, 0);
    constexpr double kRightAngle = 90;
    // The corner radius is taken from the tool here, because the blade has already raised a
    // negative one to zero.
    const bool isPossible = blade.halfWidth > 0 && tool.GetCornerRadius() >= 0 &&
                            blade.cornerRadius <= blade.halfWidth && blade.height > blade.GetCornerTop() &&
                            blade.arcRadius > 0 && blade.depth > 0 && tool.GetConicAngleDegree() >= 0 &&
                            tool.GetConicAngleDegree() < kRightAngle &&
                            std::abs(tool.GetRampAngleDegree()) < kRightAngle;
    misc::Require(isPossible, "The dimensions of the speed shape tool don't make a blade!");
}

// Chords for an arc, from 1 to 360. A quarter turn at a step of 20 degrees takes 5.
int GetStepCount(double angle, double radius, double tolerance)
{
    constexpr double kMost = 360;
    return radius > tolerance
               ? static_cast<int>(std::clamp(std::ceil(angle / GetArcStepAngle(tolerance, radius)), 1.0, kMost))
               : 1;
}

/// The section at a place of the sweep, from the middle of its top round by the left side (y < 0).
Ring GetSection(const Blade& blade, double sweep, int cornerSteps)
{
    // Rounding can carry the sweep a little beyond the arc radius at its end; the root must not
    // see a negative number.
    const double narrowing =
        blade.arcRadius - std::sqrt(std::max(0.0, blade.arcRadius * blade.arcRadius - sweep * sweep));
    const double widening = std::tan(blade.flankAngle);
    const double rise = blade.ramp * sweep;
    // A bottom that has risen meets the flank where the blade is wider. Half width 5, narrowing 1,
    // flank 45 degrees and rise 2 give 5 - 1 + 2 = 6.
    const double halfWidth = std::max(0.0, blade.halfWidth - narrowing + widening * rise);
    const double cornerRadius = std::min(blade.cornerRadius, halfWidth);
    const double topY = blade.halfWidth + widening * blade.height - narrowing;

    Ring left{{-sweep, -topY, blade.height}};
    // Down the arc from the flank to the flat bottom. The count stays the same even where the
    // radius is zero and the points coincide, as AddBand needs it.
    for (int i = cornerSteps; i >= 0; --i)
    {
        const double angle = (std::numbers::pi / 2 - blade.flankAngle) * i / cornerSteps;
        left.push_back(
            {-sweep, cornerRadius * (1 - std::sin(angle)) - halfWidth, rise + cornerRadius * (1 - std::cos(angle))});
    }

    const qdTPoint3d<double> middle{-sweep, 0, blade.height};
    Ring section{middle};
    section.insert(section.end(), left.begin(), left.end());
    for (auto point = left.rbegin(); point != left.rend(); ++point)
        section.push_back({point->x, -point->y, point->z});
    section.push_back(middle);
    return section;
}

// A fan from the middle of the top. The last point repeats the first, so the loop stops before it.
// Unflipped it faces +x, as the front needs; the far end is flipped.
void AddCap(qdTriangleAccumulator& triangles, const Ring& section, bool isFlipped)
{
    for (std::size_t i = 1; i + 2 < section.size(); ++i)
        triangles.AddTriangle(section[0], section[isFlipped ? i + 1 : i], section[isFlipped ? i : i + 1]);
}

void AddBand(qdTriangleAccumulator& triangles, const Ring& section, const Ring& next)
{
    for (std::size_t i = 0; i + 1 < section.size(); ++i)
    {
        triangles.AddTriangle(section[i], next[i], section[i + 1]);
        triangles.AddTriangle(next[i], next[i + 1], section[i + 1]);
    }
}
} // namespace

misc::qdAutoPointer<qdTMesh<double>> CreateSpeedShapeMesh(const qdSpeedShapeTool& tool, double tolerance, double growth)
{
    CheckDimensions(tool);
    const auto mesh = misc::MakeAutoPointer<qdTMesh<double>>(tool.GetUnits());
    const Blade blade(tool, growth);
    if (blade.IsEmpty() || blade.GetSweepLength() <= 0)
        return mesh;

    // Even steps of the angle, not of the length, give chords of equal length along the arc.
    const double sweepAngle = std::asin(std::min(1.0, blade.GetSweepLength() / blade.arcRadius));
    const int sweepSteps = GetStepCount(sweepAngle, blade.arcRadius, tolerance);
    const int cornerSteps = GetStepCount(std::numbers::pi / 2 - blade.flankAngle, blade.cornerRadius, tolerance);
    std::vector<Ring> sections;
    for (int i = 0; i <= sweepSteps; ++i)
        sections.push_back(GetSection(blade, blade.arcRadius * std::sin(sweepAngle * i / sweepSteps), cornerSteps));

    qdTriangleAccumulator triangles(kMeshPrecision<double>);
    AddCap(triangles, sections.front(), false);
    AddCap(triangles, sections.back(), true);
    for (int i = 0; i < sweepSteps; ++i)
        AddBand(triangles, sections[i], sections[i + 1]);
    mesh->SetFromBuilder(triangles);
    // The sweep starts at x = 0 and the foot stands at z = 0. Shifting by the growth shares the
    // doubled growth of depth and height between both ends: a full depth of 8 with growth 0.5
    // reaches from 0.5 to -8.5.
    for (auto& point : mesh->GetPoints())
        point += {growth, 0, -growth};
    mesh->UpdateAllTriangleNormals();
    return mesh;
}
} // namespace cadcam
