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
/// What a ball mill sweeps on a straight path, seen from nails along Z. The mill has no upper end.
///
///        /          /        Its axis, from the ball's centre up, sweeps a flat strip from A to B. The mill covers all
///       /   strip  /         points that are at most one radius away from this strip.
///      /          /
///     A----------B
///
/// So there are three cases for where the mill gets lowest on a nail:
///
/// - It touches the nail with its shaft, where the nail runs through the strip's face.
/// - It touches the nail with the ball, below the strip's lower edge from A to B.
/// - It is lowest at the start or the end of the path.
///
/// The same holds for the upper end of what a nail loses. First, a linear function gives the time at which the mill
/// gets there, then the mill at this time is intersected with the nail.
///
/// The axis may turn a little. Then the strip is slightly twisted, and the times are found in two rounds.
class qdvBallSweep
{
public:
    using Vector = cadcam::qdTPoint3d<double>;

    /// The centre of the ball moves from one point to the other. `shaft` is the height of the mill above it. The axis
    /// has the length 1 and points up the mill; `turn` is how it changes on the path, with this direction half way. It
    /// must lean clearly more than it turns.
    void SetPath(
        double radius, double shaft, const Vector& axis, const Vector& from, const Vector& to, const Vector& turn);

    /// When the mill reaches both ends of what a nail loses, from 0 to 1. Below or above for the start or the end of
    /// the path.
    struct Times
    {
        double low;
        double high;
    };

    /// What some neighbouring nails of a row lose. If the mill misses a nail, its lower end is above the upper one.
    struct Passages
    {
        qdvUprightSweep::Ends low;
        qdvUprightSweep::Ends high;
    };

    // `ComputeLow` must be called first, as it also sets the times of the upper ends. `columns` are the X of the nails,
    // and need `GridColumns::kPadding` more elements.
    void ComputeLow(const double* columns, double y, std::int32_t count, Passages& passages) const;
    void ComputeHigh(const double* columns, double y, std::int32_t count, Passages& passages) const;

    /// Sets the slopes of the surface that the mill leaves there.
    void FindRises(
        const double* columns, double y, std::int32_t count, bool isUpper, qdvUprightSweep::Ends& ends) const;

    /// Whether the mill gets lowest on the nail at (x, y) when it is at the start of the path.
    bool IsLowestAtStart(double x, double y) const;

    double GetLength() const { return m_length; }

    /// Which ends of what a nail loses count in `KeepTimes`.
    enum class Side
    {
        Low,
        Both
    };

    // These functions narrow stretches. A few nails more than necessary may stay.

    /// Keeps the nails that the mill reaches below a height.
    void KeepReached(RowStretches& stretches, double highest) const;

    /// Keeps the nails of which the mill reaches one end, or anything between both ends, at the given times.
    void KeepTimes(RowStretches& stretches, Range<double> times, Side side) const;

    /// Drops nails on which the mill is lowest at the start or the end of the path and also covers everything above, up
    /// to the height `highest`. They lose nothing more in between.
    void DropHeldByEnds(RowStretches& stretches, double highest) const;

private:
    using Lane = qdvUprightSweep::Lane;

    /// A time at which the mill reaches one end of a nail's interval, as a linear function of X and Y. It applies where
    /// `place` is at least 0. While the mill turns, the time is only known to be between `earliest` and `latest`.
    struct PossibleTime
    {
        Band earliest;
        Band latest;
        double lead; ///< how much later the ball touches nails in the middle of the path; beside it, this gets less
        Band place;

        Range<double> GetDelays(const Range<double>& sharesOfLead) const
        {
            return MakeRange(lead * sharesOfLead.first, lead * sharesOfLead.last);
        }
    };

    Range<double> GetSharesOfLead(const Range<double>& columns, double y) const;

    // For a single row. All coordinates are relative to the start of the path.
    template <Side kSide>
    Range<double> FindTimesInRow(Range<double> columns, double row, Range<double> times) const;
    double FindEndBelow(Range<double> columns, double row, double highest, double passed) const;
    void SetFace(const Vector& normal, double size);
    void SetPossibleTimes();
    Times GetTimesOfBall(double x, double y) const;
    Times GetTimes(double x, double y) const;
    Times GetTurningTimes(double x, double y) const;
    double ClampToPath(double time) const
    {
        const double late = time > m_timesOfPath.first ? time : m_timesOfPath.first;
        return late < m_timesOfPath.last ? late : m_timesOfPath.last;
    }

    /// The mill at some time, and the nail relative to the ball's centre.
    struct Position
    {
        double x; ///< of the nail
        double y;
        double height; ///< of the ball's centre
        Vector axis;
    };
    template <bool kTurns>
    Position GetPosition(double column, double row, double time) const;

    template <bool kTurns>
    void SetTimes(const double* columns, double y, std::int32_t count, Passages& passages) const;

    // Both compute the upper ends for 1, and the lower ones for -1.
    template <int kUpwards>
    void IntersectTurning(const double* columns, double y, std::int32_t count, Passages& passages) const;
    template <int kUpwards, bool kTurns>
    void Intersect(const double* columns, double y, std::int32_t count, const Lane& times, Lane& heights) const;

    double m_radius = 0;
    double m_inverseRadius = 0;
    Vector m_axis;
    Vector m_turn;  ///< how the axis changes on the path
    Vector m_start; ///< of the ball's centre
    Vector m_path;  ///< from the start to the end
    double m_length = 0;

    // The horizontal part of the axis: its length, and its direction.
    double m_lean = 0;
    double m_leanX = 1;
    double m_leanY = 0;

    // The movement at right angles to the axis: its horizontal part, and the part in the vertical plane of the axis.
    // First for the ball's centre, then how much a turn adds to it for each unit up the shaft.
    cadcam::qdTPoint2d<double> m_drift;
    cadcam::qdTPoint2d<double> m_driftOfTurn;
    double m_shaft = 0; ///< the height of the mill above the ball's centre
    Plane m_upAxis;     ///< how far up the axis a nail runs past it, while the mill is at the start

    Range<double> m_timesOfPath{0, 1}; ///< not constants, as the compiler would split the loops into slower cases

    // How far a nail is along the horizontal path, from 0 to 1, and how far beside it. Where the ball touches the
    // surface, it does so ahead of its centre by the lead, or behind it, depending on the slope of the path.
    Plane m_along;
    Plane m_beside;
    double m_lead = 0;

    // Where a nail runs through the face of the strip: at which time the axis was there, and how far up the axis. The
    // mill touches the upper end of what the nail loses from an axis that is later by `m_contactTime` and at a point
    // that is higher by `m_contactPlace`, and the lower end from an earlier and lower one.
    Plane m_faceTime;
    Plane m_facePlace;
    double m_contactTime = 0;
    double m_contactPlace = 0;

    // Across and along the direction in which the axis leans.
    Band m_acrossLean;
    Band m_alongLean;

    std::array<PossibleTime, 4> m_possibleTimes; ///< of the lower end by ball and by shaft, then of the upper end
};
} // namespace Verifier::SI
