#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/qdvTiltedSolid.h"

#include <array>
#include <cstdint>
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

        /// What a piece over a rounding adds to its height. It is nothing at three places on it: at -1, 0 and 1.
        struct Bend
        {
            double linear = 0; ///< of the place
            double root = 0;
            double constant = 0;
            double slope = 0;

            double GetPlace(double u, double rootOfU) const { return linear * u + root * rootOfU; }
            double At(double u, double rootOfU) const
            {
                const double place = GetPlace(u, rootOfU);
                return place * (1 - place * place) * (constant + slope * place);
            }
        };

        double GetHeight(double u, double rootOfU) const { return height.At(u, rootOfU) + bend.At(u, rootOfU); }

        double first; ///< beside the way
        double last;
        double center;
        double scale;
        Measure lead; ///< along the way, ahead of the solid's middle
        Measure height;
        Bend bend;

        /// Where the lead would be largest or smallest, and that lead; 2 when it nowhere turns.
        double turn;
        double turnLead;

        /// How steep the surface is across the way: `linear - root·u/√(1 - u²)`.
        struct Tilt
        {
            double linear;
            double root;
        };
        Tilt tilt{};
        Range<double> tilts{-1e6, 1e6}; ///< that count; more is upright

        /// The smallest and the largest lead within a stretch beside the way.
        Range<double> GetLeads(const Range<double>& beside) const;
    };

    /// A stretch beside the way in which neither curve changes its piece.
    struct Span
    {
        double first;
        double last;
        Piece lower;
        Piece upper;
        Range<double> leads; ///< of both

        Range<double> GetLeads(const Range<double>& beside) const;
    };

    /// The way, along the horizontal direction and up.
    struct Way
    {
        double length;
        double rise;
    };

    /// The axis is given along the way, beside it to the left, and up. Without the upper curve, its pieces are those of
    /// the lower one. The way must not be upright. If the contacts are off anyway, the curves may be so, too.
    void Compute(const qdvConvexSolid& solid, const Vector& axis, const Way& way, bool needsUpperCurve, double off = 0);

    std::span<const Span> GetSpans() const { return m_spans; }

    /// Those that reach into a stretch beside the way.
    std::span<const Span> FindSpans(const Range<double>& beside) const;

    /// The nearest one to a place beside the way.
    const Span& FindSpan(double beside) const;

    /// Where the solid touches a line of nails, and how steep the surface is there across the way.
    struct Contact
    {
        double lead;
        double height;
        double tilt;
    };
    Contact Find(double beside, bool isUpper) const;

    /// The same for neighbouring nails.
    struct Contacts
    {
        using Lane = std::array<double, GridColumns::kPadding>;

        Lane leads;
        Lane heights;
        Lane tilts;

        Contact Get(std::int32_t i) const { return {leads[i], heights[i], tilts[i]}; }
        void Set(std::int32_t i, const Contact& contact)
        {
            leads[i] = contact.lead;
            heights[i] = contact.height;
            tilts[i] = contact.tilt;
        }
    };
    void Find(const Contacts::Lane& besides, std::int32_t count, bool isUpper, Contacts& contacts) const;

private:
    class Builder;

    static void Find(const Span& span, const Piece& piece, const Contacts::Lane& besides,
        const SI::Range<std::int32_t>& lanes, Contacts& contacts);

    std::vector<Piece> m_lower; ///< kept for their memory
    std::vector<Piece> m_upper;
    std::vector<Span> m_spans;
};
} // namespace Verifier::SI
