#pragma once

#include "qdVerifierUtil/src/moves/qdMove.h"

namespace VerifierUtil
{
/// Through an angle about the normal, any number of turns; the tool keeps its orientation.
class QD_API qdCircularSweepMove : public qdMove
{
public:
    /// The angle is in degrees. The height is the way along the normal, and the radius change that of the distance from
    /// the axis, both over the whole sweep.
    qdCircularSweepMove(
        const Frame& start, float angle, const Point& center, const Point& normal, float height, float radiusChange)
        : m_start(start),
          m_angle(angle),
          m_center(center),
          m_normal(normal),
          m_height(height),
          m_radiusChange(radiusChange)
    {
    }

    const Frame& GetStartFrame() const { return m_start; }
    float GetAngle() const { return m_angle; }
    const Point& GetCenter() const { return m_center; }
    const Point& GetNormal() const { return m_normal; }
    float GetHeight() const { return m_height; }
    float GetRadiusChange() const { return m_radiusChange; }

    void Accept(const qdMoveVisitor& visitor) const override { visitor.Visit(*this); }

private:
    Frame m_start;
    float m_angle;
    Point m_center;
    Point m_normal;
    float m_height;
    float m_radiusChange;
};
} // namespace VerifierUtil
