#pragma once

#include "qdverifiermath/qdTPoint3d.h"

namespace VerifierUtil
{
/// Cylinder coordinates about an axis; heights and angles count from a given point, counterclockwise about the normal.
class qdvTurnPath
{
public:
    using Point = cadcam::qdTPoint3d<float>;

    /// Throws for a zero normal, in the name of the caller.
    qdvTurnPath(const Point& center, const Point& normal, const Point& start, const char* caller);

    float GetStartRadius() const { return m_radius; }

    /// The point at an angle whose sine and cosine are given.
    Point GetPoint(float sine, float cosine, float radius, float height) const;

    struct Coordinates
    {
        float angle; ///< radians within (-π, π]
        float radius;
        float height;
    };
    Coordinates GetCoordinates(const Point& point) const;

private:
    Point m_center;
    Point m_axis;
    Point m_toStart; ///< of length 1; zero for a start on the axis
    Point m_ahead;   ///< a quarter turn further
    float m_radius;
};
} // namespace VerifierUtil
