#include "qdVerifierCore/src/turning/qdvToolSection.h"

#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "geometry2d/split/qd2dConvexDecomposition.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElement.h"
#include "qdVerifierCore/src/turning/SweepSection.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <tuple>

namespace Verifier
{
namespace
{
cadcam::qd2dPolygon Polygonize(const cadcam::qd2dContour<double>& contour, double tolerance)
{
    return cadcam::qd2dGeometryPolygonizer<double>::Polygonize(contour, tolerance).GetPoints();
}

/// The profile and its mirror image on the other side of the axis. A profile that is open is closed at both ends.
std::vector<cadcam::qd2dPolygon> MirrorProfile(const cadcam::qd2dPolygon& profile)
{
    cadcam::qd2dPolygon mirrored(profile.rbegin(), profile.rend());
    for (auto& point : mirrored)
        point.x = -point.x;
    if (!profile.empty() && profile.front() == profile.back())
        return {profile, mirrored};
    mirrored.insert(mirrored.begin(), profile.begin(), profile.end());
    return {mirrored};
}

void SetRegion(
    qdvToolSection& section, const std::vector<cadcam::qd2dPolygon>& outlines, double offset, double tolerance)
{
    section.region = cadcam::MakeRegion(outlines);
    if (offset != 0)
        section.region = cadcam::Grow(section.region, offset, tolerance);
    section.isConvex = std::ranges::all_of(section.region, [](const cadcam::qd2dPolygon& polygon)
        { return !cadcam::IsHole(polygon) && cadcam::IsConvex(cadcam::qd2dPolyLine<double>(polygon)); });
}

/// The right half, its height along x, in pieces from the bottom up. None for a hollow part.
std::vector<cadcam::qd2dTrapezoid> SplitHalf(const cadcam::qd2dRegion& region)
{
    constexpr double kOnAxis = 1e-6;
    cadcam::qd2dRegion half;
    for (const cadcam::qd2dPolygon& polygon : region)
    {
        cadcam::qd2dPolygon lying;
        for (auto point = polygon.rbegin(); point != polygon.rend(); ++point)
            lying.push_back({point->y, point->x});
        half.push_back(ClipAboveZero(lying));
    }
    std::vector<cadcam::qd2dTrapezoid> pieces = cadcam::SplitIntoTrapezoids(half);
    const bool isHollow = std::ranges::any_of(
        pieces, [](const auto& piece) { return std::max(piece.lowFirst, piece.lowLast) > kOnAxis; });
    return isHollow ? std::vector<cadcam::qd2dTrapezoid>() : pieces;
}

/// Stacks rings of corners, one for each height, as long as the side doesn't bend inwards.
class SolidStacker
{
public:
    explicit SolidStacker(int sideCount) : m_sideCount(sideCount) {}

    void Add(const cadcam::qd2dTrapezoid& piece)
    {
        const double slope = (piece.highLast - piece.highFirst) / (piece.last - piece.first);
        if (solids.empty() || piece.first != m_top || piece.highFirst != m_radius || slope > m_slope)
        {
            solids.emplace_back();
            AddRing(piece.first, piece.highFirst);
        }
        AddRing(piece.last, piece.highLast);
        m_slope = slope;
    }

    std::vector<qdvToolSection::Solid> solids;

private:
    void AddRing(double height, double radius)
    {
        auto& [corners, edges] = solids.back();
        const auto first = static_cast<std::uint32_t>(corners.size());
        const std::uint32_t count = radius > 0 ? m_sideCount : 1;
        for (std::uint32_t i = 0; i < count; ++i)
        {
            const double angle = 2 * std::numbers::pi * i / m_sideCount;
            corners.push_back({radius * std::cos(angle), radius * std::sin(angle), height});
            edges.emplace_back(first + i, first + (i + 1) % count);
        }
        if (first > 0)
            for (std::uint32_t i = 0; i < std::max(count, m_lastCount); ++i)
                edges.emplace_back(first - m_lastCount + i % m_lastCount, first + i % count);
        m_lastCount = count;
        m_top = height;
        m_radius = radius;
    }

    std::uint32_t m_sideCount;
    std::uint32_t m_lastCount = 0;
    double m_top = 0;
    double m_radius = 0;
    double m_slope = 0;
};

/// They have corners on all four sides of the tool, so that it leaves no film where it only just comes to the end of a
/// bar.
std::vector<qdvToolSection::Solid> MakeSolids(const cadcam::qd2dRegion& region, double tolerance)
{
    constexpr int kFewestSides = 8;
    const std::vector<cadcam::qd2dTrapezoid> pieces = SplitHalf(region);
    double largestRadius = tolerance;
    for (const auto& piece : pieces)
        largestRadius = std::max({largestRadius, piece.highFirst, piece.highLast});
    const double sides = 4 * std::ceil(std::numbers::pi / 2 / cadcam::GetArcStepAngle(tolerance, largestRadius));
    SolidStacker stacker(std::max(static_cast<int>(sides), kFewestSides));
    for (const auto& piece : pieces)
        stacker.Add(piece);
    return std::move(stacker.solids);
}

qdvToolSection CreateFlatSection(
    const cadcam::qdExtrudedSolidDefinition<double>& solid, double offset, double tolerance)
{
    const auto& extrusion = solid.GetExtrusionVector();
    if (extrusion.x != 0 || extrusion.y != 0)
        return {};
    qdvToolSection section;
    section.shape = qdvToolSection::Shape::Flat;
    section.right = solid.ToTool({1, 0, 0});
    section.up = solid.ToTool({0, 1, 0});
    section.normal = solid.ToTool({0, 0, 1});
    const double plane = solid.GetContour().offset;
    std::tie(section.lowest, section.highest) = std::minmax({plane, plane + extrusion.z});
    section.offset = offset;

    std::vector<cadcam::qd2dPolygon> outlines;
    for (const auto& contour : solid.GetContour().outlines)
        outlines.push_back(Polygonize(contour, tolerance));
    SetRegion(section, outlines, offset, tolerance);
    return section;
}

qdvToolSection CreateRoundSection(const qdvRevolvedToolElementProfileData& profile, double offset, double tolerance)
{
    qdvToolSection section;
    section.shape = qdvToolSection::Shape::Round;
    section.right = {1, 0, 0};
    section.up = {0, 0, 1};
    SetRegion(section, MirrorProfile(Polygonize(profile, tolerance)), offset, tolerance);
    section.solids = MakeSolids(section.region, tolerance);
    return section;
}
} // namespace

qdvToolSection CreateToolSection(
    const qdvToolElement& element, const qdvAdditionalToolData& toolData, double offset, double tolerance)
{
    const qdvToolElementId id = element.GetId();
    if (toolData.HasToolElementProfileData(id))
        return CreateRoundSection(toolData.GetToolElementProfileData(id), offset, tolerance);
    if (!toolData.HasExtrudedToolElementData(id))
        return {};
    qdvToolSection section = CreateFlatSection(toolData.GetExtrudedToolElementData(id), offset, tolerance);
    section.origin = element.GetSolidTransform().position;
    return section;
}
} // namespace Verifier
