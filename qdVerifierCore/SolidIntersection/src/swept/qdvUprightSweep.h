#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/Band.h"
#include "qdVerifierCore/SolidIntersection/src/swept/RowStretches.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvContactCurves.h"

#include <cmath>
#include <limits>

namespace Verifier::SI
{
/// What a convex solid sweeps on a straight way, or an arc, while its axis stands upright, like the nails: the
/// plain path.
///
/// Over every line parallel to the way it passes lowest with one and the same contact, which the curves tell. Nails
/// that pass it before the way begins or behind its end are lowest there, where the solid stands. All that counts then
/// is how far they are from the axis, and that is what the curves of a level way tell. On an arc it is so everywhere.
class qdvUprightSweep
{
public:
    using Vector = qdvContactCurves::Vector;
    using Lane = qdvContactCurves::Contacts::Lane;

    /// The middle of the solid goes from one point to the other. An arc, of up to half a turn, bends to the left by so
    /// much: 1 by its radius.
    void SetWay(const qdvConvexSolid& solid, const Vector& axis, const Vector& from, const Vector& to,
        bool hasUpperSide, double bend = 0);

    /// What the nails of a row have in common. That may be the contacts with the lower and the upper side, too.
    struct Row
    {
        double place;
        std::array<qdvContactCurves::Contact, 2> contacts;
    };
    Row GetRow(double y) const;

    /// How a surface rises along the rows and the columns.
    struct Rise
    {
        float x = std::numeric_limits<float>::quiet_NaN();
        float y = 0;

        bool IsKnown() const { return x == x; }

        /// Where it looks down, it is the upper end of what a nail loses.
        cadcam::qdTPoint3d<float> GetNormal(bool looksDown) const
        {
            const float up = (looksDown ? -1 : 1) / std::sqrt(1 + x * x + y * y);
            return {-x * up, -y * up, up};
        }
    };

    /// The lower or the upper ends of what neighbouring nails lose.
    struct Ends
    {
        Lane times; ///< as shares of the way: before 0 and behind 1 where the solid stands at an end of it
        Lane heights;
        Lane risesX;
        Lane risesY;

        Rise GetRise(std::int32_t i) const { return {static_cast<float>(risesX[i]), static_cast<float>(risesY[i])}; }
    };

    /// For columns of a row; there must be room for a few more behind them. Ends at other times than the wanted ones,
    /// as those of nails that the solid misses, are farther away than any nail reaches.
    void FindEnds(const Row& row, const double* columns, std::int32_t count, const Range<double>& wanted, bool isUpper,
        Ends& ends) const;

    /// The area, in the plane of a row, between the solid at the end of the way and the tops of neighbouring nails
    /// above it. Each nail stands for what lies between its two borders.
    double MeasureEnd(
        double y, const double* columns, const float* tops, const float* borders, std::int32_t count) const;

    /// Keeps at least the nails with such times.
    void KeepTimes(RowStretches& stretches, const Range<double>& times) const;

    /// Finds out how low the way can pass in some stretches.
    void FindLowest(RowStretches& stretches) const;

    /// Whether contacts stay behind the axis, on a way down, and take long to find.
    bool HasLag() const { return m_smallestLag > 0; }

    /// Columns of a row that are nearer to the axis then than any contact, so they are lowest later.
    Range<double> FindWithinLag(double y, double share) const;

    /// Whether a nail is lowest at the start of the way.
    bool IsLowestAtStart(double x, double y) const;

    /// Whether no nail is lowest where this way ends and the next one begins.
    bool LeavesAllTo(const qdvUprightSweep& next) const;

    /// How far an arc is from the straight way between its ends.
    double GetBulge() const { return m_arc.bulge; }

private:
    /// Level ways and helices have the same ones again and again.
    struct KnownCurves
    {
        qdvContactCurves curves;
        double slope = std::numeric_limits<double>::quiet_NaN();
        double up = 0;
        bool hasUpperSide = false;

        void Compute(const qdvConvexSolid& solid, double axisUp, double slopeOfWay, bool needsUpperSide);
    };

    bool HasSameContacts() const;

    /// Neighbouring nails, seen from the start of the way, and of their ends the wanted ones.
    struct Nails
    {
        Lane along;
        Lane beside;
        std::int32_t count; ///< rounded up
        Range<double> wanted;
        bool isUpper;
    };

    /// Where a helix touches the nails that it leaves: a piece of that curve on the solid, seen from above. The square
    /// of a contact's distance from the axis is `constant + linear * place²`, with its place beside the way. So it is
    /// exactly for rims, straight walls and balls.
    struct Oval
    {
        double farthest; ///< of its nails from the centre of the helix, squared: without limit where a curve begins
        double constant;
        double linear;
        double steepest; ///< across the way
    };
    void FindOvals(bool isUpper);

    /// As if the way had no ends. Returns whether the solid stands at one of them for some nails.
    bool Pass(const Nails& nails, const Row& row, Ends& ends) const;
    void FollowArc(Nails& nails, std::span<const Oval> ovals, Ends& ends) const;
    void TurnToContact(Lane& along, Lane& beside, const Nails& nails, std::span<const Oval> ovals, Ends& ends) const;
    void FollowSlope(const Nails& nails, Ends& ends) const;
    void KeepSideOfOval(RowStretches& stretches, double time, bool isAfter) const;
    void KeepTimesOnArc(RowStretches& stretches, const Range<double>& times) const;
    void Stand(const Nails& nails, Ends& ends) const;

    /// How far the contacts with the nails of some rows can be ahead of the axis.
    struct Leads
    {
        Lane first;
        Lane last;
    };
    Leads FindLeads(const RowStretches& stretches) const;

    /// From the line on which the axis goes: the nails in the stretches.
    struct Distances
    {
        Lane nearest{};
        Lane farthest{};
    };
    Distances FindDistances(const RowStretches& stretches) const;

    /// Seen along the straight way between its ends.
    struct Arc
    {
        double bend = 0;
        double center = 0; ///< to the left
        double bulge = 0;
        double sine = 0;           ///< of half its turn
        double timePerTangent = 0; ///< of half the angle from the middle of the arc

        /// When it passes a place, which is seen from the centre: exact at its ends.
        double GetTime(double along, double beside) const;
    };

    std::array<std::vector<Oval>, 2> m_ovals; ///< below and above
    KnownCurves m_standing;                   ///< by the distance from the axis
    KnownCurves m_moving;
    Range<double> m_leads{};
    Vector m_start;
    Arc m_arc;
    double m_radius = 0;
    double m_leadError = 0;
    double m_smallestLag = 0;
    double m_distance = 0; ///< of the way over the grid, in this direction; 0 when it is upright
    double m_alongX = 1;
    double m_alongY = 0;
    double m_rise = 0;
    bool m_hasUpperSide = false;
};
} // namespace Verifier::SI
