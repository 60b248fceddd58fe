#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/Band.h"
#include "qdVerifierCore/SolidIntersection/src/swept/RowStretches.h"
#include "qdverifiermath/qdTPoint2d.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <algorithm>
#include <array>
#include <cmath>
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
        using Lane = std::array<double, GridColumns::kPadding>;

        Lane lowTime;
        Lane low;
        Lane highTime;
        Lane high;
    };

    // The highs need the times that come with the lows. There must be room for a few more columns behind the last.
    void ComputeLow(const double* columns, double y, std::int32_t count, Passages& passages) const;
    void ComputeHigh(const double* columns, double y, std::int32_t count, Passages& passages) const;

    /// Whether a nail is lowest at the start of the way.
    bool IsLowestAtStart(double x, double y) const;

    /// Points out of the mill where a nail is lowest or highest, at that time.
    Vector GetNormal(const Vector& point, double time, bool isUpper) const;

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
    /// the way takes from them, the mill takes at that end. There it may be off from where it would be without a turn.
    void DropHeldByEnds(RowStretches& stretches, double highest, double off) const;

    /// Finds at least the rows that have such nails between the columns.
    Range<double> FindRows(const Range<double>& columns, const Range<double>& times, Side side) const;

private:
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
    static Range<double> FindRowsAbove(const Plane& plane, const Range<double>& columns);
    void SetFace(const Vector& normal, double size);
    void SetPossibleTimes();
    Times GetTimes(double x, double y) const;

    /// With 1 the upper ends, with -1 the lower ones.
    template <int kUpwards>
    double GetTurningTime(double x, double y, double ofBall) const;
    template <int kUpwards>
    void StandTurning(const double* columns, double y, std::int32_t count, Passages& passages) const;
    template <int kUpwards, bool kTurns>
    void Stand(const double* columns, double y, std::int32_t count, const Passages::Lane& times,
        Passages::Lane& heights) const;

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
    double m_inverseLean = 0;

    // The way square to the axis, aside over the grid and up: of the ball's centre, and how much more each place up the
    // shaft goes.
    cadcam::qdTPoint2d<double> m_drift;
    cadcam::qdTPoint2d<double> m_driftOfTurn;
    double m_shaft = 0; ///< how far it goes up

    // The way over the grid, as a share of the whole, and how far along it the ball's contacts lead its centre.
    Plane m_along;
    Plane m_beside;
    double m_lead = 0;
    Vector m_upwards; ///< square to the way

    // Where the strip's face is lowest and highest over a nail: when, and how far up the axis.
    Plane m_faceLowTime;
    Plane m_faceLowPlace;
    Plane m_faceHighTime;
    Plane m_faceHighPlace;
    Vector m_faceNormal;

    // Of the mill's shadow on the grid.
    Band m_acrossLean;
    Band m_alongLean;

    std::array<PossibleTime, 4> m_possibleTimes; ///< low and then high, each by the ball and by the shaft
};

/// Between the ends of a way without a turn the surface is the same all along it. So its normal must not depend on
/// where the nail is along the way, not even by rounding.
inline qdvBallSweep::Vector qdvBallSweep::GetNormal(const Vector& point, double time, bool isUpper) const
{
    const double passed = std::clamp(time, 0.0, 1.0);
    const Vector fromCenter = point - m_start - m_way * passed;
    if (!(time > 0 && time < 1) || m_turn != Vector{})
    {
        const Vector axis = m_axis + m_turn * (passed - 0.5);
        return (fromCenter - axis * std::max(Dot(fromCenter, axis), 0.0)) * m_inverseRadius;
    }
    const double upwards = isUpper ? 1 : -1;
    const double x = point.x - m_start.x;
    const double y = point.y - m_start.y;
    if ((isUpper ? m_faceHighPlace : m_faceLowPlace).At(x, y) > 0) // as for the time
        return m_faceNormal * upwards;
    const double beside = m_beside.At(x, y) * m_inverseRadius;
    const double root = upwards * std::sqrt(std::max(1 - beside * beside, 0.0));
    return m_upwards * root + Vector{m_beside.x * beside, m_beside.y * beside, 0};
}
} // namespace Verifier::SI
