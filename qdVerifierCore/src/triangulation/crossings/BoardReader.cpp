/*
 * Reads the nails of one board into intervals of material and bit sets of grid points, and later
 * turns the interval ends into hits on grid edges. Construction does all the reading, so the
 * getters are valid at once. `AddHits` comes later, with the agreed set of points, and shifts an
 * end by one point where that set demands it. Stretches and hits keep pointers into the points
 * they were read from, which must outlive them.
 */
#include "qdVerifierCore/src/triangulation/crossings/BoardReader.h"

#include <algorithm>
#include <cmath>

namespace Verifier::Dual
{
namespace
{
constexpr std::int32_t kSide = PlaceSet::kSide;
} // namespace

// The axes follow in a cycle: nails along z (2) give `m_next` 0 and `m_last` 1. Both are computed
// from `m_axis`, which must stay declared before them.
BoardReader::BoardReader(const qdvListSurface& board, const qdvWorkpiece::Scaling& nailAxis, const Place& firstPoint,
    const Place& size, UprightNails* uprightNails, SharpNails* sharpNails)
    : m_board(board),
      m_nailAxis(nailAxis),
      m_axis(static_cast<int>(board.GetDirection())),
      m_next((m_axis + 1) % 3),
      m_last((m_axis + 2) % 3),
      m_start(nailAxis.GetCoordinate(0) - board.GetBase()),
      m_first(firstPoint),
      m_size(size),
      m_uprightNails(uprightNails),
      m_sharpNails(sharpNails),
      m_tolerance(uprightNails ? 0 : m_board.GetNailTolerance())
{
    const std::int32_t endI = std::min(m_size[m_next], m_board.GetFirstAxis().count - m_first[m_next]);
    const std::int32_t endJ = std::min(m_size[m_last], m_board.GetSecondAxis().count - m_first[m_last]);
    Place place{};
    // `firstPoint` may be negative, so places without a nail are skipped. Keeping `m_last` outside
    // yields the order of stretches on which `FindGrooves` relies.
    for (place[m_last] = std::max(0, -m_first[m_last]); place[m_last] < endJ; ++place[m_last])
        for (place[m_next] = std::max(0, -m_first[m_next]); place[m_next] < endI; ++place[m_next])
        {
            const std::int32_t i = m_first[m_next] + place[m_next];
            const std::int32_t j = m_first[m_last] + place[m_last];
            const qdvNail& nail = m_board.GetNail(i, j);
            __builtin_prefetch(m_board.FindNail(i, j + 1).begin()); // their points lie anywhere
            const Points points = uprightNails ? uprightNails->Get(i, j) : GetShown(nail, {i, j});
            ReadNail(points, place);
            if (sharpNails && points.data() != nail.begin())
                AddMoved(nail, points, place);
        }
    FillStretches();
}

void BoardReader::AddHits(const PlaceSet& inside, std::vector<EdgeHit>& hits) const
{
    for (std::size_t i = 0; i < m_stretches.size(); ++i)
    {
        // A copy, so both neighbours of a slit judge it by the same unshifted stretches. With
        // `low.end` 5 and `high.first` 6, a slit below point 5 puts both hits on edge 4, and one
        // above it puts both on edge 5.
        auto [place, first, end, entry, exit] = m_stretches[i];
        if (i > 0 && FindSlit(m_stretches[i - 1], m_stretches[i], inside) == Slit::IsBelowPoint)
            --first;
        if (i + 1 < m_stretches.size() && FindSlit(m_stretches[i], m_stretches[i + 1], inside) == Slit::IsAbovePoint)
            ++end;
        const bool isFilm = end - first == 1 && !m_sharpNails; // which pictures leave out
        // A point between the ends of a film is within half the thickness of one of them, so in
        // air it is given up. For point 7, `first` becomes 8 or `end` becomes 7, and both hits
        // share edge 7 or edge 6.
        const float room = std::max(m_tolerance, isFilm ? (exit->height - entry->height) / 2 : 0);
        const auto isBeyond = [&](const qdvSurfaceElement& nailEnd, std::int32_t point)
        {
            place[m_axis] = point;
            return point >= 0 && point < m_size[m_axis] && !inside.Contains(place) && IsNear(nailEnd, point, room);
        };
        if (first < end && isBeyond(*entry, first))
            ++first;
        if (first < end && isBeyond(*exit, end - 1))
            --end;
        AddHit(place, first - 1, *entry, false, hits);
        AddHit(place, end - 1, *exit, true, hits);
    }
}

/// Where the slit between two stretches must go on, so that nothing bridges it: on the side of the point where more
/// of it is.
inline BoardReader::Slit BoardReader::FindSlit(const Stretch& low, const Stretch& high, const PlaceSet& inside) const
{
    Place point = low.nail;
    point[m_axis] = low.end;
    if (low.nail != high.nail || high.first != low.end + 1 || low.end < 0 || low.end >= m_size[m_axis] ||
        !inside.Contains(point))
        return Slit::IsElsewhere;
    const float height = GetHeight(low.end);
    // For a point at 10, an exit at 9.5 and an entry at 10.2, 0.2 < 0.5 puts the slit below. A tie
    // puts it above.
    return high.entry->height - height < height - low.exit->height ? Slit::IsBelowPoint : Slit::IsAbovePoint;
}

/// The ends of a nail, corrected by `SharpNails` for pictures.
BoardReader::Points BoardReader::GetShown(const qdvNail& nail, GridPoint point) const
{
    if (!m_sharpNails || nail.empty())
        return {nail.begin(), nail.end()};
    return m_sharpNails->Get(m_board, point, GetHeight(0), GetHeight(kSide));
}

/// Finds the intervals of a nail. Gaps between two grid points don't count.
void BoardReader::ReadNail(const Points& nail, const Place& place)
{
    for (const qdvSurfaceElement* entry = nail.data(); entry != nail.data() + nail.size();)
    {
        const qdvSurfaceElement* exit = entry + 1;
        if (entry->height == exit->height)
        {
            entry = exit + 1;
            continue;
        }
        std::int32_t end = FindEnd(*exit);
        // In grid steps, an exit at 5 has end 6 and an entry at 5 has first 5, so they merge; an
        // entry at 5.2 has first 6 and stays separate. This keeps the ranges of a nail disjoint,
        // as the toggling in `Fill` needs.
        while (exit + 1 != nail.data() + nail.size() && FindFirst(exit[1]) < end)
        {
            exit += 2;
            end = FindEnd(*exit);
        }
        const std::int32_t first = FindFirst(*entry);
        if (first > kSide + kBeyond)
            return;
        // A stretch that reaches far past the block on both sides has no end to keep, but its
        // points are still filled.
        if (first >= -kBeyond || (end >= -kBeyond && end <= kSide + kBeyond))
            m_stretches.push_back({place, first, end, entry, exit});
        Fill(place, std::max(first, 0), std::min(end, kSide));
        AddEnd(place, *entry, first);
        AddEnd(place, *exit, end - 1);
        entry = exit + 1;
    }
}

void BoardReader::AddEnd(Place place, const qdvSurfaceElement& end, std::int32_t point)
{
    place[m_axis] = point;
    if (point >= 0 && point < kSide && IsNear(end, point, m_tolerance))
        m_ends.Add(place);
}

/// Notes the grid point that an end has passed when it was corrected. Ends that have moved farther than one point
/// don't count: they may have left what they belong to.
void BoardReader::AddMoved(const qdvNail& nail, const Points& sharp, Place place)
{
    constexpr float kNear = 0.1f; // in nail distances
    for (std::size_t i = 0; i < nail.size(); ++i)
    {
        const float way = std::abs(sharp[i].height - nail[i].height) / m_nailAxis.spacing;
        if (!(way > kNear && way <= 1))
            continue;
        const auto find = [&](const auto& end) { return i % 2 == 0 ? FindFirst(end) : FindEnd(end); };
        // The braces make `std::minmax` return values instead of references to temporaries. An
        // entry moved from 4.8 to 5.3 changes its first point from 5 to 6, so 5 is noted.
        const auto [first, end] = std::minmax({find(nail[i]), find(sharp[i])});
        place[m_axis] = first;
        if (first < end && first >= 0 && first < kSide)
            m_moved.Add(place);
    }
}

bool BoardReader::IsNear(const qdvSurfaceElement& end, std::int32_t point, float room) const
{
    return std::abs(end.height - GetHeight(point)) <= room;
}

std::int32_t BoardReader::FindFirst(const qdvSurfaceElement& entry) const
{
    // Rounds up, as the cast truncates and `ToLine` returns nothing below 0 here. With spacing 1
    // and tolerance 0.01, an entry at 5.005 becomes 4.995 and still includes point 5.
    const float line = ToLine(entry.height - m_start - m_tolerance, 0);
    const auto point = static_cast<std::int32_t>(line);
    return point + (point < line) - m_first[m_axis];
}

std::int32_t BoardReader::FindEnd(const qdvSurfaceElement& exit) const
{
    // Rounds down and adds one. The limit of -1 gives end 0 to exits below the grid.
    const float line = ToLine(exit.height - m_start + m_tolerance, -1);
    const auto point = static_cast<std::int32_t>(line);
    return point + (point <= line) - m_first[m_axis];
}

/// Damaged stocks have heights that are no numbers, which `std::clamp` would let through.
float BoardReader::ToLine(float height, float lowest) const
{
    // `std::max` returns its first argument when a comparison fails, so the order matters: NaN
    // becomes `lowest`.
    const float line = std::max(lowest, height / m_nailAxis.spacing);
    return std::min(line, lowest + static_cast<float>(m_nailAxis.count));
}

inline void BoardReader::AddHit(
    Place place, std::int32_t edge, const qdvSurfaceElement& end, bool isExit, std::vector<EdgeHit>& hits) const
{
    if (edge < 0 || edge >= m_size[m_axis] - 1)
        return;
    place[m_axis] = edge;
    // The edge may have been shifted: an exit at 5.005 beyond a point 5 in air goes to edge 4, at
    // height 5.
    const float height = std::clamp(end.height, GetHeight(edge), GetHeight(edge + 1));
    const Vector normal = util::FromNewZ(m_board.GetDirection(), end.data.normal);
    hits.push_back({m_axis, place, {GetPosition(place, height), normal, Crossing::kNone, isExit, &end.data}});
}

/// Marks grid points as inside. Along y and z only both ends of a stretch are marked until `FillStretches`.
inline void BoardReader::Fill(Place place, std::int32_t first, std::int32_t end)
{
    if (first >= end)
        return;
    if (m_axis == 0)
    {
        m_inside.GetRow(place[1], place[2]) |= GetStretch(first, end);
        return;
    }
    const PlaceSet::Row column = PlaceSet::Row(1) << place[0];
    place[m_axis] = first;
    // Toggled, not set, so that the marks of touching stretches cancel out.
    m_inside.GetRow(place[1], place[2]) ^= column;
    place[m_axis] = end;
    if (end < kSide)
        m_inside.GetRow(place[1], place[2]) ^= column;
}

void BoardReader::FillStretches()
{
    if (m_axis == 0)
        return;
    const Place step = GetNext({}, m_axis);
    // Each row takes over the finished one before it, so the order must ascend. Marks at 3 and 6
    // fill 3, 4 and 5.
    for (std::int32_t z = step[2]; z < kSide; ++z)
        for (std::int32_t y = step[1]; y < kSide; ++y)
            m_inside.GetRow(y, z) ^= m_inside.GetRow(y - step[1], z - step[2]);
}
} // namespace Verifier::Dual
