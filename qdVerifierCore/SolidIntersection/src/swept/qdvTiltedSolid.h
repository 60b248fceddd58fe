#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/Band.h"
#include "qdVerifierCore/SolidIntersection/src/swept/PierceSolid.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <cstdint>

namespace Verifier::SI
{
/// A convex solid that stands somewhere with its axis in any direction, seen from nails along Z. All places count from
/// the solid's middle.
class qdvTiltedSolid
{
public:
    using Vector = cadcam::qdTPoint3d<double>;

    /// The axis need not be of length 1. The solid must outlive this.
    qdvTiltedSolid(const qdvConvexSolid& solid, const Vector& axis);

    const qdvConvexSolid& GetSolid() const { return *m_solid; }
    const Vector& GetAxis() const { return m_axis; }

    /// No part of the solid is farther than that from its middle, in a direction along which the axis leans so much.
    double GetReach(double lean) const;

    /// Bounds the nails that meet the solid between two heights while it goes some way: along the direction over the
    /// grid in which the axis leans, and beside it. They may have some room around the solid.
    struct Shadow
    {
        Band along;
        Band beside;
        Range<double> alongs;
        Range<double> besides;
    };
    Shadow GetShadow(const Vector& way, const Range<double>& heights, double room) const;

    /// What the nail over a point has in common with the solid.
    qdvNailInterval GetInterval(double x, double y) const;

    /// The same for several nails of a row. The columns are measured from another place than the solid, and there must
    /// be room for a few more behind them.
    void GetIntervals(
        const double* columns, double middle, double y, std::int32_t count, NailIntervals& intervals) const;

    /// Points out of the solid at a point of its surface, where that ends what a nail has in common with it.
    Vector GetNormal(const Vector& point, bool isUpper) const;

    /// Of the surface that a solid leaves while a point of it, seen from its pivot, goes some way. Next to a rim it's
    /// the rim that leaves it; at the ends of the way only on the rim itself. The axis must be of length 1.
    static Vector GetNormalOfWay(const qdvConvexSolid& solid, const Vector& axis, const Vector& fromPivot,
        const Vector& way, bool isUpper, bool isOnWay, double near);

private:
    const qdvConvexSolid* m_solid;
    Vector m_axis;
    double m_lean; ///< the horizontal part of the axis, and its direction
    double m_directionX = 1;
    double m_directionY = 0;
};
} // namespace Verifier::SI
