#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/qdvTiltedSolid.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace Verifier::SI
{
/// The curves on which a convex solid of revolution touches the surfaces that it leaves, below and above, while it
/// moves along a straight path. Also known as grazing curves, or characteristic curves of the envelope.
///
///         from above                        along the path
///          .-"""-.                            |       |
///        .'  *    '.                          |       |
///       /     *     \                         |       |
///      |      *      |  ---->  path           *       *
///       \     *     /                          *     *
///        '.  *    .'                            '***'
///          '-...-'
///
/// Seen along the path, the two curves (here `*` for the lower one) are the outline of the solid: the silhouette. All
/// nails at the same distance beside the path are passed by the same point of a curve. So a curve is stored as two
/// functions of this distance `beside`, measured to the left: the `lead`, which is how far the point is ahead of the
/// solid's middle along the horizontal path, and its `height` above the middle.
///
/// So the contact reaches a nail while the solid's middle is still `lead` away from it, and what the nail loses ends at
/// the height that the contact has then.
class qdvContactCurves
{
public:
    using Vector = qdvTiltedSolid::Vector;

    /// A piece of a curve. `u = (beside - center) * scale`, between -1 and 1, tells a point on it. Lead and height are
    /// both `constant + linear·u + root·√(1 - u²)`: parts of ellipses or straight lines, which is exact on rims, balls,
    /// cones and cylinders.
    struct Piece
    {
        struct Measure
        {
            double constant;
            double linear;
            double root;

            double At(double u, double rootOfU) const { return constant + linear * u + root * rootOfU; }
        };

        /// A correction of the height for pieces on the round edge of a bull-nose mill, which aren't exactly ellipses.
        /// It is a polynomial of a coordinate that runs from -1 to 1 along the piece, and is 0 at both ends and in the
        /// middle.
        struct Bend
        {
            double linear = 0; ///< for the coordinate, as for the lead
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

        double first; ///< the range of `beside`
        double last;
        double center;
        double scale;
        Measure lead;
        Measure height;
        Bend bend;

        /// The u at which the lead has its largest or smallest value, and this value. 2 if there is none.
        double turn;
        double turnLead;

        /// The slope of the surface at right angles to the path: `linear - root·u/√(1 - u²)`.
        struct Tilt
        {
            double linear;
            double root;
        };
        Tilt tilt{};
        Range<double> tilts{-1e6, 1e6}; ///< slopes are limited to this range

        /// The smallest and the largest lead within a range of `beside`.
        Range<double> GetLeads(const Range<double>& beside) const;
    };

    /// A range of `beside` in which each of the two curves has a single piece.
    struct Span
    {
        double first;
        double last;
        Piece lower;
        Piece upper;
        Range<double> leads; ///< the smallest and the largest one of both pieces

        Range<double> GetLeads(const Range<double>& beside) const;
    };

    /// The path: its horizontal length, and how far it rises.
    struct Path
    {
        double length;
        double rise;
    };

    /// The axis is given in the directions of the path: forwards, to the left, and up. The path mustn't be vertical.
    /// Without an upper curve, the spans have the lower one twice. `tolerance` allows for less exact curves, with fewer
    /// pieces.
    void Compute(
        const qdvConvexSolid& solid, const Vector& axis, const Path& path, bool needsUpperCurve, double tolerance = 0);

    std::span<const Span> GetSpans() const { return m_spans; }

    /// The spans that reach into a range of `beside`.
    std::span<const Span> FindSpans(const Range<double>& beside) const;

    /// The span that contains this distance, or else the nearest one.
    const Span& FindSpan(double beside) const;

    /// A point of a curve, with the slope of the surface at right angles to the path.
    struct Contact
    {
        double lead;
        double height;
        double tilt;
    };
    Contact Find(double beside, bool isUpper) const;

    /// The contacts for each of some neighbouring nails.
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

    std::vector<Piece> m_lower; ///< members, so that their memory is allocated once
    std::vector<Piece> m_upper;
    std::vector<Span> m_spans;
};
} // namespace Verifier::SI
