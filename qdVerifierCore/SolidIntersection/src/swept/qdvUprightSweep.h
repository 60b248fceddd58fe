#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/Band.h"
#include "qdVerifierCore/SolidIntersection/src/swept/RowStretches.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvContactCurves.h"

#include <cmath>
#include <limits>

namespace Verifier::SI
{
/// What a convex solid sweeps on a straight path or an arc while its axis is parallel to the nails, as in three-axis
/// milling. For each nail, it finds when the solid gets lowest on it (or highest with its upper side), and how far that
/// is.
///
///         .-----------------------.          From above: the solid moves from S to E. On a level path, it is lowest
///       .'   |                 |   '.        on a nail when its axis is nearest: at the start for nails to the left
///      |     S ------------->  E     |       of S, at the end for those to the right of E, and otherwise in between.
///       '.   |                 |   .'
///         '-----------------------'
///
/// - On a rising or falling straight path, the lines through S and E are replaced by the solid's contact curve there,
///   see `qdvContactCurves`: the contact that passes a nail tells the time and the height.
/// - At the start, at the end, and on a level arc at any time, only the distance between nail and axis counts. The
///   height at this distance is that of the solid's profile, which is also the contact curve of a level path.
/// - On a rising or falling arc, a part of a helix, contacts are found by their distance from the axis (`Oval`).
class qdvUprightSweep
{
public:
    using Vector = qdvContactCurves::Vector;
    using Lane = qdvContactCurves::Contacts::Lane;

    /// The middle of the solid moves from one point to the other. For an arc, of up to half a turn, `bend` is 1 /
    /// radius if it turns to the left, and negative if it turns to the right.
    void SetWay(const qdvConvexSolid& solid, const Vector& axis, const Vector& from, const Vector& to,
        bool hasUpperSide, double bend = 0);

    /// What the nails of a row have in common.
    struct Row
    {
        double place;                                      ///< Y from the start of the path
        std::array<qdvContactCurves::Contact, 2> contacts; ///< lower and upper, if all nails have the same
    };
    Row GetRow(double y) const;

    /// The slopes of a surface along X and Y.
    struct Rise
    {
        float x = std::numeric_limits<float>::quiet_NaN();
        float y = 0;

        bool IsKnown() const { return x == x; }

        /// The normal of the surface. It looks down at the upper end of what a nail loses.
        cadcam::qdTPoint3d<float> GetNormal(bool looksDown) const
        {
            const float up = (looksDown ? -1 : 1) / std::sqrt(1 + x * x + y * y);
            return {-x * up, -y * up, up};
        }
    };

    /// The lower or the upper ends of what neighbouring nails lose.
    struct Ends
    {
        Lane times; ///< from 0 to 1; below or above for nails that are reached at the start or the end of the path
        Lane heights;
        Lane risesX;
        Lane risesY;

        Rise GetRise(std::int32_t i) const { return {static_cast<float>(risesX[i]), static_cast<float>(risesY[i])}; }
    };

    /// Computes the ends for some nails of a row, which are given by their X. `columns` needs `GridColumns::kPadding`
    /// more elements. Nails that the solid misses, or reaches at other times than the wanted ones, get an end so far
    /// away that they lose nothing.
    void FindEnds(const Row& row, const double* columns, std::int32_t count, const Range<double>& wanted, bool isUpper,
        Ends& ends) const;

    /// The area of the material above the solid at the end of its path, in the vertical plane of a row. `tops` are the
    /// upper ends of the nails. Each nail represents the material from its border to the next one, both in X.
    double MeasureEnd(
        double y, const double* columns, const float* tops, const float* borders, std::int32_t count) const;

    /// Narrows the stretches to nails whose lower end is reached at these times. A few more may stay.
    void KeepTimes(RowStretches& stretches, const Range<double>& times) const;

    /// Sets a height below which no nail in a stretch loses anything, for each of the stretches.
    void FindLowest(RowStretches& stretches) const;

    /// On a falling path, contacts are behind the axis. So nails near the axis at the start or the end of the path are
    /// reached later. Returns whether this is so, and checking it first saves time.
    bool HasLag() const { return m_smallestLag > 0; }

    /// The range of X in which the nails of a row are nearer to the axis than any contact, at a time from 0 to 1.
    Range<double> FindWithinLag(double y, double time) const;

    /// Whether the solid gets lowest on the nail at (x, y) when it is at the start of the path.
    bool IsLowestAtStart(double x, double y) const;

    /// Whether the next path, which continues from the end of this one, gets lower on all nails than this end does.
    bool LeavesAllTo(const qdvUprightSweep& next) const;

    /// How far an arc leads away from the straight line between its ends.
    double GetBulge() const { return m_arc.bulge; }

private:
    /// The contact curves of a slope. Successive paths often have the same slope, and then they aren't computed again.
    struct KnownCurves
    {
        qdvContactCurves curves;
        double slope = std::numeric_limits<double>::quiet_NaN();
        double up = 0;
        bool hasUpperSide = false;

        void Compute(const qdvConvexSolid& solid, double axisUp, double slopeOfPath, bool needsUpperSide);
    };

    bool HasSameContacts() const;

    /// Neighbouring nails in the coordinates of the path, from its start, and which of their ends to compute.
    struct Nails
    {
        Lane along;
        Lane beside;
        std::int32_t count;   ///< rounded up, see `RoundUp`
        Range<double> wanted; ///< times
        bool isUpper;
    };

    /// A piece of the contact curve of a solid on a helix, as seen from above. The square of a contact's distance from
    /// the solid's axis is `constant + linear * beside²`, where `beside` is its distance from the tangent of the helix.
    /// This is exact on rims, straight walls and balls.
    struct Oval
    {
        double farthest; ///< its nails are at most this far from the centre of the helix, squared; no limit for a first
                         ///< piece
        double constant;
        double linear;
        double steepest; ///< the largest slope at right angles to the path
    };
    void FindOvals(bool isUpper);

    /// Finds the ends for a straight path, as if it went on at both sides. Returns whether some nails would be reached
    /// there: before the start or after the end.
    bool FindPassed(const Nails& nails, const Row& row, Ends& ends) const;

    /// Replaces these by what the solid covers at the start or the end. On an arc, computes the ends of all nails.
    void FindCovered(const Nails& nails, Ends& ends) const;

    void FollowArc(Nails& nails, std::span<const Oval> ovals, Ends& ends) const;
    void TurnToContact(Lane& along, Lane& beside, const Nails& nails, std::span<const Oval> ovals, Ends& ends) const;
    void FollowSlope(const Nails& nails, Ends& ends) const;
    void KeepSideOfEllipse(RowStretches& stretches, double time, bool isAfter) const;
    void KeepTimesOnArc(RowStretches& stretches, const Range<double>& times) const;

    /// The range in which the leads of contacts are (see `qdvContactCurves`), for each of some rows.
    struct Leads
    {
        Lane first;
        Lane last;
    };
    Leads FindLeads(const RowStretches& stretches) const;

    /// How far the nails of each stretch are from the line on which the axis moves.
    struct Distances
    {
        Lane nearest;
        Lane farthest;
    };
    Distances FindDistances(const RowStretches& stretches) const;

    /// An arc in coordinates along the straight line between its ends, and to the left of this line.
    struct Arc
    {
        double bend = 0;           ///< 1 / radius, negative if it turns to the right
        double center = 0;         ///< how far the centre is to the left
        double bulge = 0;          ///< how far the arc leads away from the line
        double sine = 0;           ///< of half its angle
        double timePerTangent = 0; ///< 0.5 / the tangent of a quarter of its angle

        /// When the axis is nearest to a nail, which is given relative to the centre. This approximates the angle by a
        /// tangent of its half, which is exact at both ends and in the middle of the arc.
        double GetTime(double along, double beside) const;
    };

    std::array<std::vector<Oval>, 2> m_ovals; ///< for the lower and the upper side
    KnownCurves m_profile;   ///< of a level path: the height of the solid by the distance from its axis
    KnownCurves m_moving;    ///< of this path
    Range<double> m_leads{}; ///< the smallest and the largest one
    Vector m_start;
    Arc m_arc;
    double m_radius = 0;
    double m_leadError = 0;
    double m_smallestLag = 0; ///< see `HasLag`
    double m_distance = 0;    ///< the horizontal length of the path; 0 if it is vertical
    double m_alongX = 1;
    double m_alongY = 0;
    double m_rise = 0;
    bool m_hasUpperSide = false;
};
} // namespace Verifier::SI
