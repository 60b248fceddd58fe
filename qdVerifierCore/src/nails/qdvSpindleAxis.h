#pragma once

#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"
#include "qdverifiermath/qdTPoint3d.h"

namespace Verifier
{
/// A turning axis, with coordinates of its own: x runs along the axis, y and z across it.
class qdvSpindleAxis
{
public:
    using Vector = cadcam::qdTPoint3d<double>;

    /// The spindle that turns the stock.
    explicit qdvSpindleAxis(VerifierUtil::TurningRotaryAxis axis);

    /// `direction` may have any length but 0, which throws.
    qdvSpindleAxis(const Vector& position, const Vector& direction);

    Vector ToSpindle(const Vector& point) const { return TurnToSpindle(point - m_origin); }
    Vector TurnToSpindle(const Vector& direction) const
    {
        return {Dot(direction, m_along), Dot(direction, m_across), Dot(direction, m_beside)};
    }

    Vector FromSpindle(const Vector& point) const { return m_origin + TurnFromSpindle(point); }
    Vector TurnFromSpindle(const Vector& direction) const
    {
        return m_along * direction.x + m_across * direction.y + m_beside * direction.z;
    }

    /// The box, in stock coordinates, around a cylinder about the axis that extends from x = `first` to x = `last`.
    geom::TAlignedBox3<float> GetBoxAroundCylinder(double first, double last, double radius) const;

private:
    Vector m_origin;
    Vector m_along;
    Vector m_across;
    Vector m_beside;
};
} // namespace Verifier
