#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/qdvTiltedSolid.h"

#include <span>
#include <vector>

namespace Verifier::SI
{
/// Where a convex solid on a straight way touches the surfaces that it leaves below and above.
///
/// Over every line of nails parallel to the way, the solid touches each of these surfaces with one and the same point.
/// Together the points make a curve on the solid: arcs of its rims, straight pieces along its walls, and curves over
/// its roundings. Seen along the way the curve is an outline of the solid, which tells the points by their distance
/// beside the way.
class qdvContactCurves
{
public:
    using Vector = qdvTiltedSolid::Vector;

    /// A piece of a curve. With u from -1 to 1 for the distance beside the way, and the root of 1 - u², both measures
    /// are of the form `constant + linear·u + root·√(1 - u²)`. That is exact for straight pieces, rims and balls.
    struct Piece
    {
        struct Measure
        {
            double constant;
            double linear;
            double root;

            double At(double u, double rootOfU) const { return constant + linear * u + root * rootOfU; }
        };

        double first; ///< beside the way
        double last;
        double center;
        double scale;
        Measure lead; ///< along the way, ahead of the solid's middle
        Measure height;

        /// Where the lead would be largest or smallest, and that lead; 2 when it nowhere turns.
        double turn;
        double turnLead;
    };

    /// A stretch beside the way in which neither curve changes its piece.
    struct Span
    {
        double first;
        double last;
        Piece lower;
        Piece upper;
    };

    /// The way, along the horizontal direction and up.
    struct Way
    {
        double length;
        double rise;
    };

    /// The axis is given along the way, beside it to the left, and up. Without the upper curve, its pieces are those of
    /// the lower one. The way must not be upright.
    void Compute(const qdvConvexSolid& solid, const Vector& axis, const Way& way, bool needsUpperCurve);

    std::span<const Span> GetSpans() const { return m_spans; }

    /// Points out of the solid, along the way, beside it and up; not of length 1.
    Vector GetNormal(const Piece& piece, double beside, bool isUpper) const;

private:
    class Builder;

    std::vector<Piece> m_lower; ///< kept for their memory
    std::vector<Piece> m_upper;
    std::vector<Span> m_spans;
    Vector m_upwards; ///< square to the way
};
} // namespace Verifier::SI
