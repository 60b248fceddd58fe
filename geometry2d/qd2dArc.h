#pragma once

#include "geometry2d/qd2dGeometry.h"

#include <utility>

namespace cadcam
{
/// A circular arc. All angles are in degrees; a positive sweep runs counter-clockwise, and one of ±360 is a full
/// circle.
template <class T>
class QD_API qd2dArc : public qd2dGeometry<T>
{
public:
    using Point = qdTPoint2d<T>;

    /// Radius from 0, start angle from 0 to 360, sweep from -360 to 360; anything else throws a
    /// `misc::qdRangeException`.
    qd2dArc(const Point& center, T radius, T startAngle, T sweepAngle);

    /// Takes over the ends that the neighbours have, so that they meet exactly; throws when the arc doesn't end there.
    qd2dArc(const Point& center, T radius, T startAngle, T sweepAngle, const Point& start, const Point& end);

    /// The arc about the centre from start to end, which it keeps exactly; throws when they aren't equally far from the
    /// centre. Equal ends give a full circle when it runs clockwise, else an arc without length.
    qd2dArc(const Point& center, const Point& start, const Point& end, bool isClockwise);

    const Point& GetCenter() const { return m_center; }
    T GetRadius() const { return m_radius; }
    T GetStartAngle() const;
    T GetSweepAngle() const { return m_isReversed ? -m_sweepAngle : m_sweepAngle; }
    bool IsClockwise() const { return GetSweepAngle() < 0; }
    bool IsFullCircle() const { return m_sweepAngle == 360 || m_sweepAngle == -360; }

    /// A refused value leaves the arc as it was.
    void SetRadius(T radius);
    void SetStartAngle(T angle);
    void SetSweepAngle(T angle);

    /// The point at an angle, which need not lie on the arc.
    Point GetPointAtAngle(T angle) const;
    Point GetMiddlePoint() const { return GetPointAtAngle(m_startAngle + m_sweepAngle / 2); }

    /// The signed angle of travel from the start to the direction in which the point lies, less than a full turn.
    T GetSweepTo(const Point& point) const;

    /// The parts before and after a joint that lies so far along the arc. They keep the arc's ends and the joint
    /// exactly.
    std::pair<qd2dArc, qd2dArc> SplitAt(T sweep, const Point& joint) const;

    void AcceptVisitor(qd2dGeometryVisitor<T>& visitor) override { visitor.Visit(*this); }
    void AcceptVisitor(qd2dGeometryConstVisitor<T>& visitor) const override { visitor.Visit(*this); }
    misc::qdAutoPointer<qd2dGeometry<T>> Clone() const override { return misc::MakeAutoPointer<qd2dArc>(*this); }
    qd2dBoundingBox<T> GetBoundingBox() const override;
    Point GetStartPoint() const override { return m_start; }
    Point GetEndPoint() const override { return m_end; }
    bool IsValid(T) const override { return true; }
    T GetLength() const override;
    void Reverse() override;

private:
    void UpdateEnds();

    Point m_center;
    T m_radius;
    T m_startAngle;
    T m_sweepAngle;
    bool m_isReversed =
        false; ///< the same angles, run through the other way: exact, and exact again when reversed back
    Point m_start;
    Point m_end;
};

extern template class qd2dArc<float>;
extern template class qd2dArc<double>;
} // namespace cadcam
