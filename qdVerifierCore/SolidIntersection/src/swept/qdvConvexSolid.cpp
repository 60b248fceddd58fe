#include "qdVerifierCore/SolidIntersection/src/swept/qdvConvexSolid.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Verifier::SI
{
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
        if (wall.IsArc() && wall.lowerSine < 0 && wall.upperSine > 0)
            m_largestRadius = std::max(m_largestRadius, wall.centerDistance + wall.arcRadius);
    }
    m_boundingRadius = std::hypot(m_largestRadius, GetHalfHeight());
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
