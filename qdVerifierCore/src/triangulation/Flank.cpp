#include "qdVerifierCore/src/triangulation/Flank.h"

#include "qdVerifierCore/src/nails/FollowWall.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
Flank::Flank(float height, const Point& normal, const Point& turn, const Point& way)
    : m_height(height), m_normal(normal), m_turn{turn.x, turn.y, 0}, m_way(way)
{
    constexpr float kRound = 1e-3f; // the squares of far smaller turns would be no numbers any more
    if (std::max(std::abs(m_turn.x), std::abs(m_turn.y)) < kRound)
        return;
    const float square = Dot(m_turn, m_turn);
    const float along = Dot(m_normal, m_turn);
    m_end = (std::sqrt(along * along + square * m_normal.z * m_normal.z) - along) / square;
}

Flank::Point Flank::GetNormal(float place) const
{
    const Point level = Point{m_normal.x, m_normal.y, 0} + m_turn * std::min(place, m_end);
    return {level.x, level.y, std::sqrt(std::max(1 - Dot(level, level), 0.0f))};
}

/// Straight lines between two places of a round surface are square to the sum of the normals there.
float Flank::GetHeight(float place) const
{
    const float kept = std::min(place, m_end);
    const Point sum = m_normal + GetNormal(kept);
    return m_height - kept * Dot(m_way, sum) / std::max(sum.z, kUprightWall);
}

float Flank::GetReach(float place) const
{
    constexpr float kFar = std::numeric_limits<float>::infinity();
    return place <= m_end ? GetHeight(place) : std::copysign(kFar, -Dot(m_way, GetNormal(m_end)));
}
} // namespace Verifier
