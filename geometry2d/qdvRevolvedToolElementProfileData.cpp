/*
 * Analyses a tool profile once, on construction, so that later questions about radius, tip and
 * growth are answered from stored numbers. In the profile x is the distance from the axis and y
 * the height. The box gives the overall size, the ends of the split pieces give the turning
 * points, and the height of the largest radius and the flanks of the tip are derived from these
 * last.
 */
#include "geometry2d/qdvRevolvedToolElementProfileData.h"

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/split/qd2dContourHoleFinder.h"
#include "geometry2d/split/qd2dGeometryMonotoneSplitter.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
float qdvToolElementJoints::GetLowestGrowth(float distance) const
{
    // The drop is the upright side of a right triangle with the distance as its longest side:
    // distance 5 and ledge 3 give 4. A distance shorter than the ledge would put a negative number
    // under the root, so it counts as no drop.
    return m_lowerHeight - std::sqrt(std::max(distance * distance - m_ledge * m_ledge, 0.0f));
}

qdvRevolvedToolElementProfileData::qdvRevolvedToolElementProfileData(
    const cadcam::qd2dContour<double>& profile, const qdvToolElementJoints& joints)
    : qd2dContour(profile), m_joints(joints), m_hasHole(cadcam::qd2dContourHoleFinder::HasHole(profile))
{
    if (const auto box = GetBoundingBox(); box.IsInitialized())
    {
        // The side further from the axis decides: x from -3 to 5 gives a diameter of 10.
        m_diameter = static_cast<float>(2 * std::max(std::abs(box.GetMinX()), std::abs(box.GetMaxX())));
        m_heightSpan = static_cast<float>(box.GetHeight());
        m_lowestHeight = static_cast<float>(box.GetMinY());
    }

    const auto pieces = cadcam::qd2dGeometryXMonotoneSplitter<double>::Split(profile);
    for (const Element& piece : pieces.GetElements())
    {
        m_hasArcs |= dynamic_cast<const cadcam::qd2dArc<double>*>(&*piece) != nullptr;
        // On a piece monotone in x the largest distance from the axis lies at an end, so the ends
        // suffice.
        m_turningPoints.push_back(piece->GetEndPoint());
    }
    // Has to follow the box and the loop, as the search reads the diameter, the lowest height and
    // the turning points.
    m_heightOfLargestRadius = FindHeightOfLargestRadius();
    m_flanks = FindFlanksOfTip();
}

float qdvRevolvedToolElementProfileData::FindHeightOfLargestRadius() const
{
    constexpr double kSameRadius = 1e-6;
    double radius = 0;
    double height = m_lowestHeight;
    for (const Point& point : m_turningPoints)
    {
        if (std::abs(point.x) > radius)
        {
            radius = std::abs(point.x);
            height = point.y;
        }
        // Stops at the first point that reaches the full radius, so that a later one, larger only
        // by rounding, doesn't move the height: (5, 1) followed by (5.0000001, 8) gives 1.
        if (std::abs(radius - m_diameter / 2) <= kSameRadius)
            break;
    }
    return static_cast<float>(height);
}

/// Only as far as the profile is convex: what comes above doesn't bound the tip. None if a flatter ledge follows, as
/// that of a step drill: it would be too low when the tip is where it was.
std::vector<qdvRevolvedToolElementProfileData::Flank> qdvRevolvedToolElementProfileData::FindFlanksOfTip() const
{
    std::vector<Flank> flanks;
    bool isTip = true;
    double slope = 0;
    for (const Element& piece : GetElements())
    {
        const Point way = piece->GetEndPoint() - piece->GetStartPoint();
        // Once false it stays false: a piece that goes straight up, inwards or flatter than the
        // one before ends the tip for good.
        isTip &= way.x > 0 && way.y >= slope * way.x;
        // Steepness grows with the slope, so this finds an outward piece flatter than the first
        // flank: after slope 1 (1.41) and an upright side, slope 0.5 (1.12) discards all flanks.
        if (!isTip && way.x > 0 && !flanks.empty() && std::hypot(1, way.y / way.x) < flanks.front().steepness)
            return {};
        if (!isTip)
            continue;
        // For an arc this is the slope of its chord, which later pieces must match, though only
        // lines become flanks.
        slope = way.y / way.x;
        // Stores where the extended line meets the axis, above the lowest height, and how much it
        // rises per unit of offset. From (0, 0) to (4, 3) with lowest height 0 that is 0 and 1.25.
        if (dynamic_cast<const cadcam::qd2dLine<double>*>(&*piece))
            flanks.push_back(
                {piece->GetStartPoint().y - slope * piece->GetStartPoint().x - m_lowestHeight, std::hypot(1, slope)});
    }
    return flanks;
}

float qdvRevolvedToolElementProfileData::GetRiseOfTip(float distance) const
{
    // The distance itself is the least rise, and the only one without flanks. A flank of height 0
    // and steepness 1.25 lifts it from 2 to 2.5 at distance 2.
    double rise = distance;
    for (const Flank& flank : m_flanks)
        rise = std::max(rise, flank.height + flank.steepness * distance);
    return static_cast<float>(rise);
}

float qdvRevolvedToolElementProfileData::GetLowestGrowth(float distance) const
{
    // Without a ledge the profile grows straight down by the full distance.
    return m_joints.m_ledge > 0 ? m_joints.GetLowestGrowth(distance) : m_lowestHeight - distance;
}

// Looks at turning points only and gives 0 when none qualifies; a radius reached between two of
// them isn't worked out.
float qdvRevolvedToolElementProfileData::GetMaxRadiusBelowHeight(float height) const
{
    double radius = 0;
    for (const Point& point : m_turningPoints)
        if (std::abs(point.y) < height)
            radius = std::max(radius, std::abs(point.x));
    return static_cast<float>(radius);
}
} // namespace Verifier
