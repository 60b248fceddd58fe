#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/Band.h"
#include "qdVerifierCore/SolidIntersection/src/swept/PierceSolid.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <cstdint>

namespace Verifier::SI
{
/// A convex solid whose axis has any direction, as seen from nails along Z. All coordinates are relative to the middle
/// of the solid.
class qdvTiltedSolid
{
public:
    using Vector = cadcam::qdTPoint3d<double>;

    /// The axis needn't have the length 1. The solid must outlive this object.
    qdvTiltedSolid(const qdvConvexSolid& solid, const Vector& axis);

    const qdvConvexSolid& GetSolid() const { return *m_solid; }
    const Vector& GetAxis() const { return m_axis; }

    /// How far the solid extends from its middle in some direction, at most. `lean` is the cosine between this
    /// direction and the axis.
    double GetReach(double lean) const;

    /// A rectangle in the XY plane that contains all nails which a moving solid meets. Its sides run along and across
    /// the direction in which the axis leans.
    struct Shadow
    {
        Band along;
        Band beside;
        Range<double> alongs;
        Range<double> besides;
    };
    /// Only counts where the solid is between the two heights. `room` is a margin around the solid.
    Shadow GetShadow(const Vector& path, const Range<double>& heights, double room) const;

    /// The interval of the nail at (x, y) inside the solid.
    qdvNailInterval GetInterval(double x, double y) const;

    /// The same for several nails of a row. `columns` are their X coordinates in a frame in which the solid's middle is
    /// at `middle`; `y` is relative to the solid. The array must have `GridColumns::kPadding` more elements.
    void GetIntervals(
        const double* columns, double middle, double y, std::int32_t count, NailIntervals& intervals) const;

    /// The normal, away from the solid, at a point of its surface where a nail enters it (`isUpper` is false) or leaves
    /// it.
    Vector GetNormal(const Vector& point, bool isUpper) const;

    /// How a solid moves in a step.
    struct Motion
    {
        Vector passing;   ///< of its pivot
        Vector turning{}; ///< the change of its axis
    };

    /// The normal of the surface that a moving solid leaves, at a point where a nail enters or leaves the solid. Near
    /// an edge of the solid, it is mostly the edge that leaves this surface.
    ///
    /// `fromPivot` is the point relative to the solid's pivot. At both ends of a path (`isOnPath` is false), only
    /// points within `near` of an edge belong to it. The axis must have the length 1.
    static Vector GetSweptNormal(const qdvConvexSolid& solid, const Vector& axis, const Vector& fromPivot,
        const Motion& motionOfSolid, bool isUpper, bool isOnPath, double near);

private:
    const qdvConvexSolid* m_solid;
    Vector m_axis;
    double m_lean; ///< the length of the axis' horizontal part, which has the direction (m_directionX, m_directionY)
    double m_directionX = 1;
    double m_directionY = 0;
};
} // namespace Verifier::SI
