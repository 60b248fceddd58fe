#include "qdVerifierCore/SolidIntersection/src/swept/qdvBallSweep.h"

#include "qdVerifierCore/SolidIntersection/src/swept/Overlap.h"

namespace Verifier::SI
{
namespace
{
constexpr double kFar = 1e100;

constexpr double kNoHeight = 1e30; ///< the end of nails that are missed; a float can hold it

// Distances from the axis, as factors of the radius. If the strip is vertical, its side touches a whole nail at once,
// and rounding would decide where. So contacts are computed a little outside of the mill, and only nails still farther
// away are missed.
constexpr double kTouched = 1 + 1e-6;
constexpr double kMissed = 1 + 2e-6;

double Cross2d(double ax, double ay, double bx, double by)
{
    return ax * by - ay * bx;
}
} // namespace

void qdvBallSweep::SetPath(
    double radius, double shaft, const Vector& axis, const Vector& from, const Vector& to, const Vector& turn)
{
    m_shaft = shaft;
    m_turn = turn;
    m_radius = radius;
    m_inverseRadius = 1 / radius;
    m_start = from;
    m_path = to - from;
    m_length = Length(m_path);

    // A vertical axis or path gets a tiny horizontal part, at right angles to that of the other one.
    const double lean = std::hypot(axis.x, axis.y);
    const double horizontal = std::hypot(m_path.x, m_path.y);
    const bool isAxisUpright = lean <= kUpright;
    const bool isPathVertical = horizontal <= kUpright * std::max(m_length, 1.0);
    double directionX = isPathVertical ? 1 : m_path.x / horizontal;
    double directionY = isPathVertical ? 0 : m_path.y / horizontal;
    m_leanX = isAxisUpright ? -directionY : axis.x / lean;
    m_leanY = isAxisUpright ? directionX : axis.y / lean;
    if (isPathVertical)
    {
        directionX = m_leanY;
        directionY = -m_leanX;
    }
    m_lean = std::max(lean, kUpright);
    m_axis = {m_lean * m_leanX, m_lean * m_leanY, axis.z};
    const double distance = std::max(horizontal, kUpright * std::max(m_length, 1.0));
    m_path = {distance * directionX, distance * directionY, m_path.z};
    m_along = {0, directionX / distance, directionY / distance};
    m_beside = {0, -directionY, directionX};
    m_lead = m_length == 0 ? 0 : m_path.z / (m_length * distance);

    const Vector up{-m_axis.z * m_leanX, -m_axis.z * m_leanY, m_lean};
    m_drift = {Cross2d(m_path.x, m_path.y, m_leanX, m_leanY), Dot(m_path, up)};
    m_upAxis = {0, m_leanX / m_lean, m_leanY / m_lean};
    m_driftOfTurn = {Cross2d(turn.x, turn.y, m_leanX, m_leanY), Dot(turn, up)};
    const Vector strip = Cross(m_path, m_axis);
    const double size = Length(strip);
    constexpr double kAlongAxis = 1e-12;
    if (m_length > 0 && size > kAlongAxis * m_length)
        SetFace(strip * (1 / size), size);
    else // along its axis, the mill covers everything at one end of the path
    {
        constexpr double kBefore = -2; // clearly before the start, even if the path is shorter than the rounding margin
        constexpr double kAfter = 2;
        m_faceTime = {Dot(to - from, m_axis) < 0 ? kAfter : kBefore, 0, 0};
        m_facePlace = {1, 0, 0};
        m_contactTime = m_contactPlace = 0;
    }
    SetPossibleTimes();
    m_acrossLean = Band({0, -m_leanY, m_leanX});
    m_alongLean = Band({0, m_leanX, m_leanY});
}

/// Sets where nails meet the strip's face. The mill touches a surface one radius away from the face, in the direction
/// of its normal.
void qdvBallSweep::SetFace(const Vector& normal, double size)
{
    const double side = normal.z < 0 ? -1 : 1;
    constexpr double kSmallest = 1e-20; // a larger one could move very distant results onto the path
    const double area = side * size * std::max(std::abs(normal.z), kSmallest);
    const double contact = side * m_radius * kTouched / area;
    m_faceTime = {0, m_axis.y / area, -m_axis.x / area};
    m_facePlace = {0, -m_path.y / area, m_path.x / area};
    m_contactTime = -contact * Cross2d(normal.x, normal.y, m_axis.x, m_axis.y);
    m_contactPlace = -contact * Cross2d(m_path.x, m_path.y, normal.x, normal.y);
}

inline qdvBallSweep::Times qdvBallSweep::GetTimesOfBall(double x, double y) const
{
    const double beside = m_beside.At(x, y);
    const double square = m_radius * m_radius - beside * beside;
    const double lead = m_lead * std::sqrt(square > 0 ? square : 0);
    const double along = m_along.At(x, y);
    return {along - lead, along + lead};
}

inline qdvBallSweep::Times qdvBallSweep::GetTimes(double x, double y) const
{
    const Times ofBall = GetTimesOfBall(x, y);
    const double time = m_faceTime.At(x, y);
    const double place = m_facePlace.At(x, y);
    return {place > m_contactPlace ? time - m_contactTime : ofBall.low,
        place > -m_contactPlace ? time + m_contactTime : ofBall.high};
}

/// If the mill turns, each point of its axis moves in another direction, and the face of the strip is twisted. So the
/// time is computed twice: first for a mill that doesn't turn. At this time, the nail is passed by a certain point of
/// the axis, and the direction in which this one moves gives a better time.
inline qdvBallSweep::Times qdvBallSweep::GetTurningTimes(double x, double y) const
{
    const double fromStart = x * m_leanY - y * m_leanX;
    const double fromHalfWay = fromStart - m_drift.x / 2;
    const double upFromStart = m_upAxis.At(x, y);
    const double upPerPath = m_upAxis.At(m_path.x, m_path.y);
    const double straight = m_faceTime.At(x, y);
    const auto getTime = [&](double upwards, double ofBall) __attribute__((always_inline))
    {
        double time = straight + upwards * m_contactTime;
        double place = 0;
        for (int round = 0; round < 2; ++round)
        {
            const double passed = ClampToPath(time);
            const double beside = fromStart - passed * m_drift.x;
            const double square = m_radius * m_radius - beside * beside;
            const double contact = m_axis.z / m_lean * std::sqrt(square > 0 ? square : 0);
            const double upAxis = upFromStart - passed * upPerPath + upwards * contact;
            place = upAxis < m_shaft ? upAxis : m_shaft;
            const double drift = m_drift.x + place * m_driftOfTurn.x;
            const double aside = std::abs(drift) > kUpright ? drift : kUpright;
            const double up = m_drift.y + place * m_driftOfTurn.y;
            const double size = std::sqrt(aside * aside + up * up);
            const double touched = upwards * std::copysign(m_radius, aside) * up;
            time = 0.5 + (fromHalfWay * size + touched) / (aside * size);
        }
        return place > 0 ? time : ofBall;
    };
    const Times ofBall = GetTimesOfBall(x, y);
    return {getTime(-1, ofBall.low), getTime(1, ofBall.high)};
}

bool qdvBallSweep::IsLowestAtStart(double x, double y) const
{
    return GetTimes(x - m_start.x, y - m_start.y).low <= 0;
}

template <bool kTurns>
inline __attribute__((always_inline)) qdvBallSweep::Position qdvBallSweep::GetPosition(
    double column, double row, double time) const
{
    const double passed = ClampToPath(time);
    return {column - m_start.x - passed * m_path.x, row - m_start.y - passed * m_path.y, m_start.z + passed * m_path.z,
        m_axis + (kTurns ? m_turn * (passed - 0.5) : Vector{})};
}

/// Intersects each nail with the mill at its time, and takes the upper or the lower end. It lies on the ball or on the
/// shaft. There are no branches, so that the compiler can vectorize the loop.
template <int kUpwards, bool kTurns>
inline void qdvBallSweep::Intersect(
    const double* columns, double y, std::int32_t count, const Lane& times, Lane& heights) const
{
    const qdvBallSweep mill = *this; // a copy lets the compiler vectorize the loop
    const double square = mill.m_radius * mill.m_radius;
    constexpr double kTouch = 1 - kMissed * kMissed;
    count = RoundUp(count);
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        const auto [x, y1, ofCenter, axis] = mill.GetPosition<kTurns>(columns[i], y, times[i]);
        // `along` and `beside` the direction in which the axis leans, both multiplied by the length of its horizontal
        // part.
        const double lean = axis.x * axis.x + axis.y * axis.y;
        const double perLean = 1 / lean;
        const double along = x * axis.x + y1 * axis.y;
        const double beside = y1 * axis.x - x * axis.y;
        const double across = square * lean - beside * beside;
        const double ofShaft = across > 0 ? across : 0;
        // The end lies on the shaft if along > -kUpwards * axis.z * sqrt(ofShaft), which is compared squared.
        const bool isShaft = along * std::abs(along) > -kUpwards * axis.z * std::abs(axis.z) * ofShaft;
        const double rise = isShaft ? axis.z * along : 0;
        const double stretch = isShaft ? perLean : 1;
        const double inside = isShaft ? across : square - x * x - y1 * y1;
        const double touch = kTouch * square * (isShaft ? lean : 1);
        const double height = (rise + kUpwards * std::sqrt(inside > 0 ? inside : 0)) * stretch;
        heights[i] = inside < touch ? -kUpwards * kNoHeight : ofCenter + height;
    }
}

/// The same for a mill that turns. If its axis is nearly vertical, a small error of the time can be enough to miss a
/// nail at the side of the shaft. Then the time of the other end is taken, when the mill meets the nail, too.
template <int kUpwards>
inline __attribute__((always_inline)) void qdvBallSweep::IntersectTurning(
    const double* columns, double y, std::int32_t count, Passages& passages) const
{
    constexpr double kNone = -kUpwards * kNoHeight;
    auto& [times, heights, risesX, risesY] = kUpwards > 0 ? passages.high : passages.low;
    const Lane& otherTimes = kUpwards > 0 ? passages.low.times : passages.high.times;
    count = RoundUp(count);
    Intersect<kUpwards, true>(columns, y, count, times, heights);
    if (kUpwards * m_axis.z < 0)
        return;
    std::int64_t missed = 0;
#pragma omp simd reduction(| : missed)
    for (std::int32_t i = 0; i < count; ++i)
        missed |= (heights[i] == kNone) & (kUpwards < 0 || passages.low.heights[i] != kNoHeight);
    if (!missed)
        return;
    Lane others;
    Intersect<kUpwards, true>(columns, y, count, otherTimes, others);
    for (std::int32_t i = 0; i < count; ++i)
        if (heights[i] == kNone)
            times[i] = otherTimes[i], heights[i] = others[i];
}

template <bool kTurns>
inline __attribute__((always_inline)) void qdvBallSweep::SetTimes(
    const double* columns, double y, std::int32_t count, Passages& passages) const
{
    const qdvBallSweep mill = *this;
    const double row = y - mill.m_start.y;
    count = RoundUp(count);
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        const double x = columns[i] - mill.m_start.x;
        const Times times = kTurns ? mill.GetTurningTimes(x, row) : mill.GetTimes(x, row);
        passages.low.times[i] = times.low;
        passages.high.times[i] = times.high;
    }
}

__attribute__((target_clones("avx2", "default"))) void qdvBallSweep::ComputeLow(
    const double* columns, double y, std::int32_t count, Passages& passages) const
{
    if (m_turn != Vector{})
    {
        SetTimes<true>(columns, y, count, passages);
        return IntersectTurning<-1>(columns, y, count, passages);
    }
    if (m_length > 0)
        SetTimes<false>(columns, y, count, passages);
    else // all nails have the same
    {
        passages.low.times.fill(m_faceTime.constant);
        passages.high.times = passages.low.times;
    }
    Intersect<-1, false>(columns, y, count, passages.low.times, passages.low.heights);
}

__attribute__((target_clones("avx2", "default"))) void qdvBallSweep::ComputeHigh(
    const double* columns, double y, std::int32_t count, Passages& passages) const
{
    m_turn == Vector{} ? Intersect<1, false>(columns, y, count, passages.high.times, passages.high.heights)
                       : IntersectTurning<1>(columns, y, count, passages);
}

/// If the axis doesn't turn, the slope is the same all along the path. Its last digits are rounded off, so that it
/// doesn't depend on the nail.
__attribute__((target_clones("avx2", "default"))) void qdvBallSweep::FindRises(
    const double* columns, double y, std::int32_t count, bool isUpper, qdvUprightSweep::Ends& ends) const
{
    const qdvBallSweep mill = *this;
    const double upwards = isUpper ? 1 : -1;
    const double steepest = kUpright * m_radius;
    count = RoundUp(count);
#pragma omp simd
    for (std::int32_t i = 0; i < count; ++i)
    {
        constexpr double kCoarse = 1024; // adding and subtracting it removes digits below 2e-13
        const auto [x, y1, ofCenter, axis] = mill.GetPosition<true>(columns[i], y, ends.times[i]);
        const double z = ends.heights[i] - ofCenter;
        const double above = x * axis.x + y1 * axis.y + z * axis.z;
        const double upAxis = above > 0 ? above : 0;
        const double steepness = upwards * (z - upAxis * axis.z);
        const double scale = -upwards / (steepness > steepest ? steepness : steepest);
        ends.risesX[i] = (x - upAxis * axis.x) * scale + kCoarse - kCoarse;
        ends.risesY[i] = (y1 - upAxis * axis.y) * scale + kCoarse - kCoarse;
    }
}

void qdvBallSweep::SetPossibleTimes()
{
    // How much a turn changes the times of contacts with the shaft, for each unit up the axis.
    const double size = std::max(Length(m_drift), kUpright);
    const double late =
        (std::abs(m_driftOfTurn.x) / 2 + m_radius * Length(m_turn) / size) / std::max(std::abs(m_drift.x), kUpright);
    const auto make = [](const Plane& time, double late, double lead, const Plane& place)
    {
        const auto shift = [&](double by) {
            return Band({time.constant + by * place.constant, time.x + by * place.x, time.y + by * place.y});
        };
        return PossibleTime{shift(-late), shift(late), lead, Band(place)};
    };
    const auto toBall = [](const Plane& place) { return Plane{-place.constant, -place.x, -place.y}; };
    const auto raise = [](const Plane& plane, double by) { return Plane{plane.constant + by, plane.x, plane.y}; };
    const double lead = m_lead * m_radius;
    const Plane low = raise(m_facePlace, -m_contactPlace);
    const Plane high = raise(m_facePlace, m_contactPlace);
    m_possibleTimes = {make(m_along, 0, -lead, toBall(low)), make(raise(m_faceTime, -m_contactTime), late, 0, low),
        make(m_along, 0, lead, toBall(high)), make(raise(m_faceTime, m_contactTime), late, 0, high)};
}

namespace
{
void Unite(Range<double>& range, const Range<double>& other)
{
    const bool counts = other.first <= other.last + kSearchMargin;
    range.first = counts && other.first < range.first ? other.first : range.first;
    range.last = counts && other.last > range.last ? other.last : range.last;
}
} // namespace

/// The smallest and the largest share of the lead among the nails of a row: 1 in the middle of the path, 0 at its
/// sides.
inline Range<double> qdvBallSweep::GetSharesOfLead(const Range<double>& columns, double y) const
{
    const auto [first, last] = MakeRange(m_beside.At(columns.first, y), m_beside.At(columns.last, y));
    const auto getShare = [this](double beside)
    {
        const double share = beside * m_inverseRadius;
        return std::sqrt(std::max(1 - share * share, 0.0));
    };
    return {getShare(std::max(-first, last)), getShare(std::max(std::max(first, -last), 0.0))};
}

template <qdvBallSweep::Side kSide>
inline __attribute__((always_inline)) Range<double> qdvBallSweep::FindTimesInRow(
    Range<double> columns, double row, Range<double> times) const
{
    const Range<double> sharesOfLead = GetSharesOfLead(columns, row);
    Range<double> notEarlier{kFar, -kFar};
    Range<double> notLater = notEarlier;
#pragma GCC unroll 4
    for (int i = 0; i < (kSide == Side::Low ? 2 : 4); ++i)
    {
        const PossibleTime& possible = m_possibleTimes[i];
        Range<double> here = columns;
        possible.place.Clip(here, possible.place.GetStart(row), {0, kFar});
        Range<double> before = here;
        const Range<double> delays = possible.GetDelays(sharesOfLead);
        possible.latest.Clip(here, possible.latest.GetStart(row), {times.first - delays.last, kFar});
        possible.earliest.Clip(before, possible.earliest.GetStart(row), {-kFar, times.last - delays.first});
        Unite(notEarlier, here);
        Unite(notLater, before);
    }
    Keep(notEarlier, notLater);
    return notEarlier;
}

__attribute__((target_clones("avx2", "default"))) void qdvBallSweep::KeepTimes(
    RowStretches& stretches, Range<double> times, Side side) const
{
    if (m_length == 0)
        return;
    const qdvBallSweep mill = *this;
    if (side == Side::Low)
        stretches.Replace(m_start.x, m_start.y,
            [&](Range<double> columns, double row) { return mill.FindTimesInRow<Side::Low>(columns, row, times); });
    else
        stretches.Replace(m_start.x, m_start.y,
            [&](Range<double> columns, double row) { return mill.FindTimesInRow<Side::Both>(columns, row, times); });
}

/// Keeps nails within one radius of the strip, as seen from above.
__attribute__((target_clones("avx2", "default"))) void qdvBallSweep::KeepReached(
    RowStretches& stretches, double highest) const
{
    const Band acrossLean = m_acrossLean;
    const Band alongLean = m_alongLean;
    Range<double> across = MakeRange(0.0, Cross2d(m_leanX, m_leanY, m_path.x, m_path.y));
    const double reach = m_radius + Length(m_turn) / 2 * m_shaft;
    across = {across.first - reach, across.last + reach};

    Range<double> along = MakeRange(0.0, m_leanX * m_path.x + m_leanY * m_path.y);
    along.first -= m_radius;
    // The underside of a leaning shaft rises in this direction, and passes the height at some point.
    const double height = std::max(highest - std::min(m_start.z, m_start.z + m_path.z), 0.0);
    along.last += m_axis.z > kUpright ? (m_radius + m_lean * height) / m_axis.z : kFar;
    stretches.Replace(m_start.x, m_start.y,
        [&](Range<double> columns, double row)
        {
            acrossLean.Clip(columns, acrossLean.GetStart(row), across);
            alongLean.Clip(columns, alongLean.GetStart(row), along);
            return columns;
        });
}

/// In the direction in which the shaft leans, its upper side rises. Returns up to where it is below a height, at a time
/// from 0 to 1.
inline double qdvBallSweep::FindEndBelow(Range<double> columns, double row, double highest, double passed) const
{
    const Vector middle = m_path * passed;
    const double first = Cross2d(m_leanX, m_leanY, columns.first - middle.x, row - middle.y);
    const double last = Cross2d(m_leanX, m_leanY, columns.last - middle.x, row - middle.y);
    const double beside = std::max(std::abs(first), std::abs(last));
    const double root = std::sqrt(std::max(m_radius * m_radius - beside * beside, 0.0));
    const double height = highest - m_start.z - middle.z;
    return m_leanX * middle.x + m_leanY * middle.y + std::max((m_lean * height - root) / m_axis.z, -m_axis.z * root);
}

__attribute__((target_clones("avx2", "default"))) void qdvBallSweep::DropHeldByEnds(
    RowStretches& stretches, double highest) const
{
    if (m_axis.z <= kUpright)
        return;
    const qdvBallSweep mill = *this;
    stretches.Replace(
        m_start.x, m_start.y, [&](Range<double> columns, double row) __attribute__((always_inline)) {
            const double end =
                std::max(mill.FindEndBelow(columns, row, highest, 0), mill.FindEndBelow(columns, row, highest, 1));
            Range<double> below = columns;
            mill.m_alongLean.Clip(below, mill.m_alongLean.GetStart(row), {-kFar, end});
            Range<double> kept{kFar, -kFar};
            Unite(kept, mill.FindTimesInRow<Side::Low>(columns, row, {0, 1}));
            Unite(kept, below);
            Keep(columns, kept);
            return columns;
        });
}
} // namespace Verifier::SI
