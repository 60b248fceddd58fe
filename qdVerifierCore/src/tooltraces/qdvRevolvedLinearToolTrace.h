#pragma once

#include "qdVerifierCore/src/tooltraces/qdvLinearToolTrace.h"

namespace Verifier
{
/// Where a tool of revolution stands: its tip and its axis.
struct qdvPosition
{
    using Vector = cadcam::qdTPoint3d<float>;

    /// Cleans the axis.
    qdvPosition(const Vector& point, const Vector& axis) : point(point), axis(axis) { CleanDirection(); }

    /// Takes out the x and y that rounding left in an upright axis; an axis that vanished points up.
    void CleanDirection();

    /// Like the nails of a height field, whichever end is up.
    bool IsUpright() const { return axis.x == 0 && axis.y == 0; }

    Vector point;
    Vector axis;
};

/// A straight move of a tool of revolution, for which the turn about its own axis doesn't count.
class qdvRevolvedLinearToolTrace final : public qdvLinearToolTrace
{
public:
    qdvRevolvedLinearToolTrace() = default;
    qdvRevolvedLinearToolTrace(
        const Vector& startPoint, const Vector& startAxis, const Vector& endPoint, const Vector& endAxis)
        : m_startPoint(startPoint), m_startAxis(startAxis), m_endPoint(endPoint), m_endAxis(endAxis)
    {
    }

    /// Straight between the ends of any trace.
    explicit qdvRevolvedLinearToolTrace(const qdvToolTrace& trace) { AssignFrom(trace); }
    void AssignFrom(const qdvToolTrace& trace);

    const Vector& GetStartPoint() const { return m_startPoint; }
    const Vector& GetStartAxis() const { return m_startAxis; }
    const Vector& GetEndPoint() const { return m_endPoint; }
    const Vector& GetEndAxis() const { return m_endAxis; }

    /// With cleaned axes.
    qdvPosition GetStartAxisPosition() const { return {m_startPoint, m_startAxis}; }
    qdvPosition GetEndAxisPosition() const { return {m_endPoint, m_endAxis}; }

    Vector GetMoveVector() const { return m_endPoint - m_startPoint; }

    Frame GetStartPosition() const override;
    Frame GetEndPosition() const override { return {m_endPoint, MATH::Quaternion<float>::FromDirection(m_endAxis)}; }
    void Accept(qdvToolTraceVisitor& visitor) const override { visitor.Visit(*this); }

private:
    Vector m_startPoint;
    Vector m_startAxis{0, 0, 1};
    Vector m_endPoint;
    Vector m_endAxis{0, 0, 1};
};
} // namespace Verifier
