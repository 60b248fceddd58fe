#pragma once

#include "qdverifiermath/qdTPoint3d.h"

#include <limits>

namespace Verifier
{
/// The surface in which an upright nail ends, as it goes on to the next nail: as round as it has been since the one
/// behind. So it may get upright before it arrives, and ends there in a wall.
class Flank
{
public:
    using Point = cadcam::qdTPoint3d<float>;

    /// The way leads to the next nail. On the same way the normal turns by so much.
    Flank(float height, const Point& normal, const Point& turn, const Point& way);

    /// Places go from 0 at the nail to 1 at the next one.
    float GetHeight(float place) const;
    Point GetNormal(float place) const;

    /// Whether it gets upright.
    bool EndsBefore(float place) const { return m_end < place; }

    /// As far up or down as the wall at its end may reach.
    float GetReach(float place) const;

private:
    float m_height;
    Point m_normal;
    Point m_turn;
    Point m_way;
    float m_end = std::numeric_limits<float>::infinity(); ///< where it gets upright
};
} // namespace Verifier
