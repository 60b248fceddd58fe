/*
 * Keeps slits and fillings in one numbered sequence and answers questions by replaying the entries
 * whose boxes touch the place asked for. Later entries override earlier ones, so HavePassed,
 * HaveTaken and IsKnown need the boxes visited in the order in which they were added. The slits,
 * numbers and boxes share their index, and only the first m_count entries count. GoTo moves just
 * that limit; Add and Fill drop what lies beyond it before they append.
 */
#include "qdVerifierCore/src/workpiece/WireCuts.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
namespace
{
using Vector = WireCuts::Vector;
using Box = OrderedBoxes::Box;

/// Whether a point lies in front of a triangle's plane.
bool IsInFront(const Vector& a, const Vector& b, const Vector& c, const Vector& point)
{
    return Dot(Cross(b - a, c - a), point - a) > 0;
}

// The ends must lie on different sides of the plane, and the line must pass all three edges in the
// same sense. A point in the plane counts as behind, so a line with a bend there, at heights 1, 0
// and -1, goes through once and not twice.
bool GoesThroughTriangle(const Vector& from, const Vector& to, const Vector& a, const Vector& b, const Vector& c)
{
    const bool side = IsInFront(from, to, a, b);
    return IsInFront(a, b, c, from) != IsInFront(a, b, c, to) && side == IsInFront(from, to, b, c) &&
           side == IsInFront(from, to, c, a);
}

/// Between both triangles of which the way consists.
bool GoesThrough(const Vector& from, const Vector& to, const WireWay& way)
{
    const auto& [start, end] = way;
    // Passing both triangles means in and out again, which is no passage.
    return GoesThroughTriangle(from, to, start.first, start.second, end.second) !=
           GoesThroughTriangle(from, to, start.first, end.second, end.first);
}

/// Where a line goes through the way, if it does.
Vector FindPassage(const Vector& from, const Vector& to, const WireWay& way)
{
    const Vector across =
        Cross(way.start.GetWire(), way.end.first + way.end.second - way.start.first - way.start.second);
    // The distances to the plane divide the line: with 3 before and 1 behind, the passage lies at
    // 3/4 of it. If both are 0 the line lies in the plane, and its start is taken.
    const double before = std::abs(Dot(across, from - way.start.first));
    const double behind = std::abs(Dot(across, to - way.start.first));
    return before + behind > 0 ? from + (to - from) * (before / (before + behind)) : from;
}

// The wire counts as endless here, since the share isn't limited to 0 to 1. Its two points must
// differ, or the division is by 0.
Vector FindNearest(const WirePosition& wire, const Vector& place)
{
    const Vector along = wire.GetWire();
    return wire.GetPoint(Dot(place - wire.first, along) / Dot(along, along));
}

double GetDistance(const Vector& place, const WireWay& way)
{
    const Vector start = FindNearest(way.start, place);
    const Vector along = FindNearest(way.end, place) - start;
    const double square = Dot(along, along);
    // The limits give the slit round ends. A wire that stands still has only its start.
    const double share = square > 0 ? std::clamp(Dot(place - start, along) / square, 0.0, 1.0) : 0;
    return Length(place - start - along * share);
}
} // namespace

// The radius must be above 0, as 0 marks a filling.
void WireCuts::Add(const WireWay& way, double radius)
{
    constexpr double kMostSteps = 1000;
    DropTakenBack();
    const double twist = Length(way.end.GetWire() - way.start.GetWire());
    // A twist of 2.5 at radius 1 gives 3 steps, so that the wire turns by no more than a radius in
    // each, until the upper limit is reached.
    const double steps = std::clamp(std::ceil(twist / radius), 1.0, kMostSteps);
    for (double i = 0; i < steps; ++i)
    {
        const WireWay step{way.At(i / steps), way.At((i + 1) / steps)};
        Box box;
        for (const Vector& corner : {step.start.first, step.start.second, step.end.first, step.end.second})
            box.Extend(cadcam::qdTPoint3d<float>(corner));
        Append({step, radius}, box.Grown(static_cast<float>(radius)));
    }
}

// A filling is an entry of its own rather than a deletion, so that GoTo can take it back.
void WireCuts::Fill(const Box& space)
{
    if (IsEmpty() || !space.IsValid())
        return;
    DropTakenBack();
    Append({}, space);
}

void WireCuts::GoTo(std::uint64_t state)
{
    // With entries 1 to 5, GoTo(3) keeps 4 and 5 for the way forward. A new slit then replaces
    // them and gets number 6, so GoTo(5) finds no such number and nothing counts.
    const auto last = std::ranges::lower_bound(m_numbers, state);
    m_count = last != m_numbers.end() && *last == state ? last - m_numbers.begin() + 1 : 0;
}

void WireCuts::DropTakenBack()
{
    m_slits.resize(m_count);
    m_numbers.resize(m_count);
    m_boxes.Truncate(m_count);
}

/// Finishing passes may repeat the same ways a hundred times.
bool WireCuts::IsKnown(const Slit& slit, const Box& box) const
{
    bool isKnown = false;
    // A filling that touches the box resets the answer, so the same way is stored again after it.
    m_boxes.ForEach(box, [&](std::size_t i) { isKnown = m_slits[i].radius > 0 && (isKnown || m_slits[i] == slit); });
    return isKnown;
}

void WireCuts::Append(const Slit& slit, const Box& box)
{
    if (IsKnown(slit, box))
        return;
    m_slits.push_back(slit);
    m_numbers.push_back(++m_lastNumber);
    m_boxes.Add(box);
    m_count = m_slits.size();
}

bool WireCuts::HavePassed(std::span<const cadcam::qdTPoint3d<float>> line) const
{
    Box space;
    for (const auto& point : line)
        space.Extend(point);
    std::vector<Vector> passages;
    m_boxes.ForEach(space,
        [&](std::size_t i)
        {
            if (i >= m_count)
                return;
            const auto& [way, radius] = m_slits[i];
            if (radius == 0)
            {
                // Removes only the passages found so far; slits that came after the filling can
                // still add theirs.
                const Box& filled = m_boxes.GetLevels().front()[i];
                std::erase_if(passages, [&](const Vector& place) { return filled.Contains(Box::Vector(place)); });
                return;
            }
            bool isBehind = false;
            Vector place;
            for (std::size_t end = 1; end < line.size(); ++end)
                if (const Vector from(line[end - 1]), to(line[end]); GoesThrough(from, to, way))
                {
                    // A line that goes through and comes back ends on the side where it began.
                    isBehind = !isBehind;
                    place = FindPassage(from, to, way);
                }
            if (isBehind)
                passages.push_back(place);
        });
    return !passages.empty();
}

bool WireCuts::HaveTaken(const cadcam::qdTPoint3d<float>& place) const
{
    const Vector point(place);
    bool isTaken = false;
    m_boxes.ForEach({place, place},
        [&](std::size_t i)
        {
            if (i >= m_count)
                return;
            const auto& [way, radius] = m_slits[i];
            // A filling around the place cancels all earlier slits, but not later ones.
            isTaken = radius > 0 && (isTaken || GetDistance(point, way) <= radius);
        });
    return isTaken;
}

std::vector<cadcam::qdTPoint3d<float>> WireCuts::FindPlacesBehind(const Box& space) const
{
    constexpr double kBehind = 1.1; // radii: ways between upright nails already include most of their round ends
    constexpr double kBack = -0.95; // cosine: the wire may also return through its own slit
    const Vector middle(space.GetCenter());
    std::vector<cadcam::qdTPoint3d<float>> places;
    // Step 1 follows the wire onwards from the slit's end, step -1 backwards from its start, with
    // both ends exchanged.
    const auto add = [&](std::size_t slit, int step)
    {
        const auto getEnds = [&](std::size_t i)
        {
            const std::pair ends(FindNearest(m_slits[i].way.start, middle), FindNearest(m_slits[i].way.end, middle));
            return step > 0 ? ends : std::pair(ends.second, ends.first);
        };
        const double radius = m_slits[slit].radius;
        const auto [start, end] = getEnds(slit);
        const Vector along = cadcam::Normalized(end - start);
        // Backwards from slit 0 the index wraps round to a huge value, which ends the loop as
        // well.
        for (std::size_t i = slit + step; i < m_count && m_slits[i].radius > 0; i += step)
        {
            const auto [from, to] = getEnds(i);
            const double distance = Length(to - end);
            const double ahead = Dot(to - end, along);
            // The next slit begins more than a diameter away, or the wire turned back: either way
            // it stopped here.
            if (Length(from - end) > 2 * radius || (distance > 2 * radius && ahead <= kBack * distance))
                break;
            // Movements too short to decide leave the question to the next slit.
            if (distance > 2 * radius || ahead > radius / 2)
                return; // the wire went on
        }
        const cadcam::qdTPoint3d<float> place(end + along * (kBehind * radius));
        if (space.Contains(place))
            places.push_back(place);
    };
    m_boxes.ForEach(space,
        [&](std::size_t i)
        {
            if (i >= m_count || m_slits[i].radius == 0)
                return;
            add(i, 1);
            add(i, -1);
        });
    return places;
}
} // namespace Verifier
