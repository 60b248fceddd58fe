#pragma once

#include "foundation/qdAutoPointer.h"
#include "geometry2d/qd2dGeometryVisitor.h"
#include "qdVerifierGeom/qd2dBoundingBox.h"

namespace cadcam
{
/// A curve in the plane. Its const operations may run on several threads at once.
template <class T>
class QD_API qd2dGeometry
{
public:
    using Point = qdTPoint2d<T>;

    virtual ~qd2dGeometry() = default;

    /// Calls the visitor's operation for this kind of curve.
    virtual void AcceptVisitor(qd2dGeometryVisitor<T>& visitor) = 0;
    virtual void AcceptVisitor(qd2dGeometryConstVisitor<T>& visitor) const = 0;

    /// A copy of the same kind that shares nothing with this curve.
    virtual misc::qdAutoPointer<qd2dGeometry> Clone() const = 0;

    virtual qd2dBoundingBox<T> GetBoundingBox() const = 0;
    virtual Point GetStartPoint() const = 0;
    virtual Point GetEndPoint() const = 0;

    /// Whether the curve holds together, with gaps up to the tolerance.
    virtual bool IsValid(T tolerance) const = 0;
    virtual T GetLength() const = 0;

    /// Turns the direction round.
    virtual void Reverse() { ThrowNotImplemented(); }

protected:
    qd2dGeometry() = default;
    qd2dGeometry(const qd2dGeometry&) = default;
    qd2dGeometry& operator=(const qd2dGeometry&) = default;
};

/// Up to this squared distance two points count as one.
template <class T>
inline constexpr T kSamePointSquared = std::is_same_v<T, float> ? T(1e-12) : T(1e-24);

template <class T>
constexpr bool IsSamePoint(const qdTPoint2d<T>& a, const qdTPoint2d<T>& b)
{
    return Dot(a - b, a - b) <= kSamePointSquared<T>;
}
} // namespace cadcam
