#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/qdvConvexSolid.h"
#include "qdverifiermath/qdTPoint3d.h"

namespace Verifier::SI
{
/// A stretch of a nail; by default nothing.
struct qdvNailInterval
{
    static constexpr double kFar = 1e30;

    double low = kFar;
    double high = -kFar;

    bool IsEmpty() const { return !(low <= high); }

    void Unite(const qdvNailInterval& other)
    {
        low = other.low < low ? other.low : low;
        high = other.high > high ? other.high : high;
    }
};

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

    /// Keeps at least the nails of a row that meet the solid between two heights while it goes some way.
    void KeepReached(Range<double>& columns, double y, const Vector& way, const Range<double>& heights) const;

    /// What the nail over a point has in common with the solid.
    qdvNailInterval GetInterval(double x, double y) const;

    /// Points out of the solid at a point of its surface.
    Vector GetNormal(const Vector& point) const;

private:
    using Wall = qdvConvexSolid::Wall;
    using Disc = qdvConvexSolid::Disc;

    /// The nail in the upright plane of the axis: how far along the axis' horizontal direction, and how far beside it.
    struct Nail
    {
        double along;
        double side;
    };

    /// Between the planes of two discs.
    qdvNailInterval GetSlab(const Nail& nail, double lowerHeight, double upperHeight) const;
    qdvNailInterval PierceCone(const Nail& nail, const Disc& lower, const Disc& upper) const;
    qdvNailInterval PierceBall(const Nail& nail, double centerHeight, double radius) const;
    qdvNailInterval PierceRing(const Nail& nail, const Wall& wall, const qdvNailInterval& slab) const;

    const qdvConvexSolid* m_solid;
    Vector m_axis;
    double m_lean; ///< the horizontal part of the axis, and its direction
    double m_directionX = 1;
    double m_directionY = 0;
    double m_inverseLean = 0;
};
} // namespace Verifier::SI
