#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/Band.h"
#include "qdVerifierCore/SolidIntersection/src/swept/RowStretches.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvUprightSweep.h"
#include "qdverifiermath/qdTPoint2d.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <array>
#include <cstdint>

namespace Verifier::SI
{
/// What a ball mill without an upper end sweeps on a straight way while its axis keeps its direction, seen from nails
/// along Z.
///
/// That is all that comes nearer than the radius to a flat strip: the strip that the axis sweeps from the ball's centre
/// up. So the mill passes a nail lowest where the strip does: in its face, at its lower edge, or at an end of the way.
/// Each of these is a short formula, and the same for all nails.
class qdvBallSweep
{
public:
    using Vector = cadcam::qdTPoint3d<double>;

    /// The centre of the ball goes from one point to the other. The axis has the length 1 and points up the mill. When
    /// it turns, that is how it stands half way, and it leans clearly more than it turns.
    void SetWay(
        double radius, double shaft, const Vector& axis, const Vector& from, const Vector& to, const Vector& turn);

    /// When a nail is lowest or highest: as a share of the way that lies before 0 or behind 1 when that is at an end.
    struct Times
    {
        double low;
        double high;
    };

    /// Of neighbouring nails in a row, for the loops that take several at once. The low of a nail that the mill misses
    /// is above its high.
    struct Passages
    {
        qdvUprightSweep::Ends low;
        qdvUprightSweep::Ends high;
    };

    // The highs need the times that come with the lows. There must be room for a few more columns behind the last.
    void ComputeLow(const double* columns, double y, std::int32_t count, Passages& passages) const;
    void ComputeHigh(const double* columns, double y, std::int32_t count, Passages& passages) const;

    /// How the surfaces rise that the mill leaves there.
    void FindRises(
        const double* columns, double y, std::int32_t count, bool isUpper, qdvUprightSweep::Ends& ends) const;

    /// Whether a nail is lowest at the start of the way.
    bool IsLowestAtStart(double x, double y) const;

    double GetLength() const { return m_length; }

    /// Which of a nail's times count.
    enum class Side
    {
        Low,
        Both
    };

    /// Keeps at least the nails that the mill reaches below a height.
    void KeepReached(RowStretches& stretches, double highest) const;

    /// Keeps at least those whose times, or what lies between them, are among the given ones.
    void KeepTimes(RowStretches& stretches, Range<double> times, Side side) const;

    /// Drops nails that are lowest at an end of the way, where the mill also reaches above the highest one: whatever
    /// the way takes from them, the mill takes at that end.
    void DropHeldByEnds(RowStretches& stretches, double highest) const;

private:
    using Lane = qdvUprightSweep::Lane;

    /// A time that nails have where the place is not below 0: a turn makes it earlier or later. Contacts of the ball
    /// come later by the lead, where they are straight above or below the way, and less beside it.
    struct PossibleTime
    {
        Band earliest;
        Band latest;
        double lead;
        Band place;

        Range<double> GetDelays(const Range<double>& sharesOfLead) const
        {
            return MakeRange(lead * sharesOfLead.first, lead * sharesOfLead.last);
        }
    };

    Range<double> GetSharesOfLead(const Range<double>& columns, double y) const;

    // In a row, with all places measured from the start.
    template <Side kSide>
    Range<double> FindTimesInRow(Range<double> columns, double row, Range<double> times) const;
    double FindEndBelow(Range<double> columns, double row, double highest, double passed) const;
    void SetFace(const Vector& normal, double size);
    void SetPossibleTimes();
    Times GetTimesOfBall(double x, double y) const;
    Times GetTimes(double x, double y) const;
    Times GetTurningTimes(double x, double y) const;
    double KeepOnWay(double time) const
    {
        const double late = time > m_timesOfWay.first ? time : m_timesOfWay.first;
        return late < m_timesOfWay.last ? late : m_timesOfWay.last;
    }

    /// How the mill stands at some time.
    struct Standing
    {
        double x; ///< of the nail, from the ball's centre
        double y;
        double height; ///< of that
        Vector axis;
    };
    template <bool kTurns>
    Standing GetStanding(double column, double row, double time) const;

    template <bool kTurns>
    void SetTimes(const double* columns, double y, std::int32_t count, Passages& passages) const;

    // With 1 the upper ends, with -1 the lower ones.
    template <int kUpwards>
    void StandTurning(const double* columns, double y, std::int32_t count, Passages& passages) const;
    template <int kUpwards, bool kTurns>
    void Stand(const double* columns, double y, std::int32_t count, const Lane& times, Lane& heights) const;

    double m_radius = 0;
    double m_inverseRadius = 0;
    Vector m_axis;
    Vector m_turn; ///< how it changes on the way
    Vector m_start;
    Vector m_way;
    double m_length = 0;

    // The axis over the grid: how far it leans, and in which direction.
    double m_lean = 0;
    double m_leanX = 1;
    double m_leanY = 0;

    // The way square to the axis, aside over the grid and up: of the ball's centre, and how much more each place up the
    // shaft goes.
    cadcam::qdTPoint2d<double> m_drift;
    cadcam::qdTPoint2d<double> m_driftOfTurn;
    double m_shaft = 0; ///< how far it goes up
    Plane m_upAxis;     ///< over which place of the axis a nail stands at the start

    Range<double> m_timesOfWay{0, 1}; ///< constants would make the compiler compute what follows for each case apart

    // The way over the grid, as a share of the whole, and how far along it the ball's contacts lead its centre.
    Plane m_along;
    Plane m_beside;
    double m_lead = 0;

    // Where a nail meets the strip's face: when, and how far up the axis. The mill touches it above from a later and
    // higher place by that much, and below from an earlier and lower one.
    Plane m_faceTime;
    Plane m_facePlace;
    double m_contactTime = 0;
    double m_contactPlace = 0;

    // Of the mill's shadow on the grid.
    Band m_acrossLean;
    Band m_alongLean;

    std::array<PossibleTime, 4> m_possibleTimes; ///< low and then high, each by the ball and by the shaft
};
} // namespace Verifier::SI
