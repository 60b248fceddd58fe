/*
 * Holds the profile of a convex solid of revolution: discs from bottom to top, joined by straight
 * or arc walls. The constructor shifts all heights so that 0 lies midway between the end discs,
 * then derives overall sizes from them. The queries only read this state, so the heights passed to
 * them must be measured from that middle too.
 */
#include "qdVerifierCore/SolidIntersection/src/swept/qdvConvexSolid.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Verifier::SI
{
// Needs at least one wall and one disc more than walls, as wall i joins discs i and i + 1.
qdvConvexSolid::qdvConvexSolid(std::vector<Disc> discs, std::vector<Wall> walls)
    : m_discs(std::move(discs)),
      m_walls(std::move(walls)),
      m_middle((m_discs.front().height + m_discs.back().height) / 2)
{
    for (Disc& disc : m_discs)
    {
        disc.height -= m_middle;
        m_largestRadius = std::max(m_largestRadius, disc.radius);
    }
    for (Wall& wall : m_walls)
    {
        wall.centerHeight -= m_middle;
        // Such an arc is widest between its discs: center distance 4 and arc radius 1 give 5.
        if (wall.IsArc() && wall.lowerSine < 0 && wall.upperSine > 0)
            m_largestRadius = std::max(m_largestRadius, wall.centerDistance + wall.arcRadius);
    }
    m_discs.front().height = -GetHalfHeight(); // exactly, or the radius just above a pointed tip could be below 0
    const Wall& tip = m_walls.front();
    m_pivot = tip.IsArc() ? std::clamp(tip.centerHeight, -GetHalfHeight(), GetHalfHeight()) : -GetHalfHeight();
    m_boundingRadius = std::hypot(m_largestRadius, GetHalfHeight());
    m_cone = {m_largestRadius, 0};
    double longest = 0;
    for (std::size_t i = 0; i < m_walls.size(); ++i)
    {
        if (m_walls[i].IsArc())
            continue;
        const Disc& lower = m_discs[i];
        const Disc& upper = m_discs[i + 1];
        const double height = upper.height - lower.height;
        if (lower.radius == m_largestRadius && upper.radius == m_largestRadius)
            m_shaft = {lower.height, upper.height};
        // Starting from 0 skips flat walls, which would divide by zero here.
        if (height > longest)
        {
            longest = height;
            const double widening = (upper.radius - lower.radius) / height;
            // Radius at height 0, then growth per height: radius 2 at -4 and 6 at 4 give {4, 0.5}.
            m_cone = {lower.radius - widening * lower.height, widening};
        }
    }
}

// A height exactly on an inner disc belongs to the wall below it; heights beyond the ends get the
// end walls.
std::size_t qdvConvexSolid::FindWall(double height) const
{
    std::size_t i = 0;
    while (i + 1 < m_walls.size() && height > m_discs[i + 1].height)
        ++i;
    return i;
}

std::optional<cadcam::qdTPoint2d<double>> qdvConvexSolid::FindRim(double height, double radius, double near) const
{
    constexpr double kSame = 1e-3;
    std::optional<cadcam::qdTPoint2d<double>> rim;
    for (std::size_t i = 0; i < m_discs.size(); ++i)
    {
        const double below = i == 0 ? -1 : m_walls[i - 1].upperSine;
        const double above = i == m_walls.size() ? 1 : m_walls[i].lowerSine;
        const double away = std::max(std::abs(height - m_discs[i].height), std::abs(radius - m_discs[i].radius));
        if (above - below <= kSame || away >= near || m_discs[i].radius == 0) // no edge, or just a point
            continue;
        if (m_isEndless && (i == 0 || i == m_walls.size()))
            continue;
        // Shrinks the limit, so that only a strictly nearer edge can replace this one.
        near = away;
        // The sum of both unit normals, not normalized: sines -1 and 0 give (1, -1).
        rim = {std::sqrt(1 - below * below) + std::sqrt(1 - above * above), below + above};
    }
    return rim;
}

bool qdvConvexSolid::IsBallMill() const
{
    if (m_walls.size() != 2 || m_discs.front().radius != 0)
        return false;
    const Wall& ball = m_walls.front();
    const Wall& shaft = m_walls.back();
    const double accuracy = 1e-9 * m_boundingRadius;
    const auto isRadius = [&](double radius) { return std::abs(radius - ball.arcRadius) <= accuracy; };
    return ball.IsArc() && ball.centerDistance == 0 && isRadius(ball.centerHeight - m_discs[0].height) &&
           !shaft.IsArc() && isRadius(m_discs[1].radius) && isRadius(m_discs[2].radius);
}
} // namespace Verifier::SI
