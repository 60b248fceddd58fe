#pragma once

#include "geometry2d/qd2dContour.h"

namespace cadcam
{
/// Draws a profile of lines and arcs that join exactly. Steps too short to matter are left out.
class qdProfilePen
{
public:
    using Contour = qd2dContour<double>;
    using Point = qdTPoint2d<double>;

    explicit qdProfilePen(const Point& start) : m_position(start) {}

    const Point& GetPosition() const { return m_position; }
    const Contour& GetContour() const { return m_contour; }

    void LineTo(const Point& end);

    /// Stops where the line reaches the height.
    void LineTo(const Point& end, double maxHeight);

    /// Less than a full turn; throws when the ends aren't equally far from the centre.
    void ArcTo(const Point& center, const Point& end, bool isClockwise = false);

    /// Bends from a flat face up into a flank that rises at the angle, in degrees.
    void RoundCorner(double radius, double flankAngle);

private:
    Contour m_contour;
    Point m_position;
};
} // namespace cadcam
