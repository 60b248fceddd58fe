#include "qdVerifierCore/src/triangulation/blocks/BlockCrossings.h"

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/triangulation/blocks/GridShares.h"
#include "qdVerifierCore/src/triangulation/blocks/UprightSides.h"

#include <algorithm>
#include <cmath>

namespace Verifier::Dual
{
namespace
{
constexpr std::int32_t kSide = PlaceSet::kSide;
constexpr float kMargin = 0.001f; ///< of boxes for vertices, in sizes of the box

/// The places from `first` to before `end`.
PlaceSet::Row GetStretch(std::int32_t first, std::int32_t end)
{
    const auto getBefore = [](std::int32_t x) { return static_cast<PlaceSet::Row>((std::uint64_t(1) << x) - 1); };
    return getBefore(end) & ~getBefore(first);
}
} // namespace

/// Reads the nails of one board in the block.
///
/// Cuts often end exactly in a grid plane, and then chance decides on which side of it their nails end. So a nail that
/// ends at a grid point, or almost, has no vote on whether that point is in material.
class BlockCrossings::BoardReader
{
public:
    /// `uprightNails` replace those of the board if it is the only one.
    BoardReader(const qdvListSurface& board, const qdvWorkpiece::Scaling& nailAxis, const Place& firstPoint,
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

    /// The grid points that this board has inside the stock, and those at which its nails end, which are among them.
    const PlaceSet& GetInside() const { return m_inside; }
    const PlaceSet& GetEnds() const { return m_ends; }

    /// The grid points that ends have passed when `SharpNails` moved them. Nails across may know nothing of that.
    const PlaceSet& GetMoved() const { return m_moved; }

    /// Appends the ends of the nails, once the boards have agreed about the grid points. An end a bit beyond a point
    /// that is in air now moves to the edge before that point.
    void AddHits(const PlaceSet& inside, std::vector<Hit>& hits) const
    {
        for (std::size_t i = 0; i < m_stretches.size(); ++i)
        {
            auto [place, first, end, entry, exit] = m_stretches[i];
            if (i > 0 && FindSlit(m_stretches[i - 1], m_stretches[i], inside) == Slit::IsBelowPoint)
                --first;
            if (i + 1 < m_stretches.size() &&
                FindSlit(m_stretches[i], m_stretches[i + 1], inside) == Slit::IsAbovePoint)
                ++end;
            const bool isFilm = end - first == 1 && !m_sharpNails; // which pictures leave out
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
            AddHit(place, first - 1, *entry, entry->height, false, hits);
            AddHit(place, end - 1, *exit, exit->height, true, hits);
        }
    }

    /// Calls `use(axis, edge, exit, entry)` for edges between neighbouring nails that a groove crosses, with both of
    /// its sides. Its depth is where these sides would meet, so nails along the edges may miss the groove. Where two
    /// boards see it, the one counts whose nails lead more straight into it.
    template <class Use>
    void ForGrooves(const Use& use) const
    {
        constexpr float kLeastSlope = 0.2f; // of a side, else the floor may be far above where both meet
        const auto getNumber = [this](const Stretch& stretch)
        { return kSide * stretch.nail[m_last] + stretch.nail[m_next]; };
        for (const int axis : {m_next, m_last})
            for (const bool isExit : {false, true})
                for (auto next = m_stretches.begin(); const Stretch& low : m_stretches)
                {
                    const Vector& side = low.GetEnd(isExit).data.normal;
                    const float lean = GetLean(low.GetEnd(isExit), axis);
                    if (!(lean > 0) || low.nail[axis] + 1 == kSide || std::abs(side.z) < kLeastSlope * lean ||
                        (low.GetEnd(isExit).data.flags & SharpNails::kOnOutline) != 0)
                        continue;
                    const std::int32_t number = getNumber(low) + (axis == m_next ? 1 : kSide);
                    while (next != m_stretches.end() && getNumber(*next) < number)
                        ++next;
                    for (auto high = next; high != m_stretches.end() && getNumber(*high) == number; ++high)
                        if (const auto [x, y, z] = side + high->GetEnd(isExit).data.normal;
                            GetLean(high->GetEnd(isExit), axis) < 0 && std::abs(z) >= std::abs(axis == m_next ? y : x))
                            FollowGroove(low, *high, axis, isExit, use);
                }
    }

private:
    using Points = std::span<const qdvSurfaceElement>;

    static constexpr float kNear = 0.1f;        ///< in nail distances
    static constexpr std::int32_t kDeepest = 2; ///< that grooves reach, in grid points from the ends of nails

    /// An interval of material on a nail, and the grid points in it.
    struct Stretch
    {
        Place nail;
        std::int32_t first;
        std::int32_t end;
        const qdvSurfaceElement* entry;
        const qdvSurfaceElement* exit;

        const qdvSurfaceElement& GetEnd(bool isExit) const { return isExit ? *exit : *entry; }
    };

    float GetLean(const qdvSurfaceElement& end, int axis) const
    {
        return axis == m_next ? end.data.normal.x : end.data.normal.y;
    }

    /// A slit around a single grid point that the other nails have put into material.
    enum class Slit
    {
        IsElsewhere,
        IsBelowPoint,
        IsAbovePoint
    };

    /// Where the slit between two stretches must go on, so that nothing bridges it: on the side of the point where more
    /// of it is.
    Slit FindSlit(const Stretch& low, const Stretch& high, const PlaceSet& inside) const
    {
        Place point = low.nail;
        point[m_axis] = low.end;
        if (low.nail != high.nail || high.first != low.end + 1 || low.end < 0 || low.end >= m_size[m_axis] ||
            !inside.Contains(point))
            return Slit::IsElsewhere;
        const float height = GetHeight(low.end);
        return high.entry->height - height < height - low.exit->height ? Slit::IsBelowPoint : Slit::IsAbovePoint;
    }

    template <class Use>
    void FollowGroove(const Stretch& low, const Stretch& high, int axis, bool isExit, const Use& use) const
    {
        const auto [first, lastFirst] = std::minmax(low.first, high.first);
        const auto [firstEnd, end] = std::minmax(low.end, high.end);
        if ((isExit ? end - firstEnd : lastFirst - first) > kDeepest)
            return;
        for (std::int32_t depth = 0; depth <= kDeepest; ++depth)
        {
            Place edge = low.nail;
            edge[m_axis] = isExit ? end - 1 - depth : first + depth;
            if (isExit ? edge[m_axis] < lastFirst : edge[m_axis] >= firstEnd)
                return;
            if (edge[m_axis] < 0 || edge[m_axis] >= kSide)
                continue;
            const Crossing exit = GetSide(low, axis, isExit, edge[m_axis]);
            const Crossing entry = GetSide(high, axis, isExit, edge[m_axis]);
            if (!(exit.position[axis] < entry.position[axis]))
                return;
            use(axis, edge, exit, entry);
        }
    }

    /// Where the surface at the end of a nail passes the height of a grid point, on the way to the next nail.
    Crossing GetSide(const Stretch& stretch, int axis, bool isExit, std::int32_t point) const
    {
        const auto& [height, data] = stretch.GetEnd(isExit);
        const float lean = GetLean(stretch.GetEnd(isExit), axis);
        Vector position = m_board.ToStock(
            m_first[m_next] + stretch.nail[m_next], m_first[m_last] + stretch.nail[m_last], GetHeight(point));
        position[axis] += std::max((height - GetHeight(point)) * data.normal.z, 0.0f) / lean;
        return {position, util::FromNewZ(m_board.GetDirection(), data.normal), Crossing::kNone, lean > 0, &data};
    }

    /// The ends of a nail, corrected by `SharpNails` for pictures.
    Points GetShown(const qdvNail& nail, GridPoint point) const
    {
        if (!m_sharpNails || nail.empty())
            return {nail.begin(), nail.end()};
        return m_sharpNails->Get(m_board, point, GetHeight(0), GetHeight(kSide));
    }

    /// Finds the intervals of a nail. Gaps between two grid points don't count.
    void ReadNail(const Points& nail, const Place& place)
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
            while (exit + 1 != nail.data() + nail.size() && FindFirst(exit[1]) < end)
            {
                exit += 2;
                end = FindEnd(*exit);
            }
            const std::int32_t first = FindFirst(*entry);
            if (first > kSide)
                return;
            if (first >= -kDeepest || (end >= 0 && end <= kSide + kDeepest))
                m_stretches.push_back({place, first, end, entry, exit});
            Fill(place, std::max(first, 0), std::min(end, kSide));
            AddEnd(place, *entry, first);
            AddEnd(place, *exit, end - 1);
            entry = exit + 1;
        }
    }

    void AddEnd(Place place, const qdvSurfaceElement& end, std::int32_t point)
    {
        place[m_axis] = point;
        if (point >= 0 && point < kSide && IsNear(end, point, m_tolerance))
            m_ends.Add(place);
    }

    /// Notes the grid point that an end has passed when it was corrected. Ends that have moved farther than one point
    /// don't count: they may have left what they belong to.
    void AddMoved(const qdvNail& nail, const Points& sharp, Place place)
    {
        for (std::size_t i = 0; i < nail.size(); ++i)
        {
            const float way = std::abs(sharp[i].height - nail[i].height) / m_nailAxis.spacing;
            if (!(way > kNear && way <= 1))
                continue;
            const auto find = [&](const auto& end) { return i % 2 == 0 ? FindFirst(end) : FindEnd(end); };
            const auto [first, end] = std::minmax({find(nail[i]), find(sharp[i])});
            place[m_axis] = first;
            if (first < end && first >= 0 && first < kSide)
                m_moved.Add(place);
        }
    }

    float GetHeight(std::int32_t point) const
    {
        return static_cast<float>(m_first[m_axis] + point) * m_nailAxis.spacing + m_start;
    }
    bool IsNear(const qdvSurfaceElement& end, std::int32_t point, float room) const
    {
        return std::abs(end.height - GetHeight(point)) <= room;
    }
    std::int32_t FindFirst(const qdvSurfaceElement& entry) const
    {
        const float line = ToLine(entry.height - m_start - m_tolerance, 0);
        const auto point = static_cast<std::int32_t>(line);
        return point + (point < line) - m_first[m_axis];
    }
    std::int32_t FindEnd(const qdvSurfaceElement& exit) const
    {
        const float line = ToLine(exit.height - m_start + m_tolerance, -1);
        const auto point = static_cast<std::int32_t>(line);
        return point + (point <= line) - m_first[m_axis];
    }
    /// Damaged stocks have heights that are no numbers, which `std::clamp` would let through.
    float ToLine(float height, float lowest) const
    {
        const float line = std::max(lowest, height / m_nailAxis.spacing);
        return std::min(line, lowest + static_cast<float>(m_nailAxis.count));
    }

    void AddHit(Place place, std::int32_t edge, const qdvSurfaceElement& point, float at, bool isExit,
        std::vector<Hit>& hits) const
    {
        if (edge < 0 || edge >= m_size[m_axis] - 1)
            return;
        place[m_axis] = edge;
        const float height = std::clamp(at, GetHeight(edge), GetHeight(edge + 1));
        const std::int32_t i = m_first[m_next] + place[m_next];
        const std::int32_t j = m_first[m_last] + place[m_last];
        const Vector position{
            m_uprightNails ? m_uprightNails->GetCoordinate(0, i) : m_board.GetFirstAxis().GetCoordinate(i),
            m_uprightNails ? m_uprightNails->GetCoordinate(1, j) : m_board.GetSecondAxis().GetCoordinate(j),
            m_board.GetBase() + height};
        const std::uint32_t axis = m_board.GetDirection();
        hits.push_back({m_axis, place,
            {util::FromNewZ(axis, position), util::FromNewZ(axis, point.data.normal), Crossing::kNone, isExit,
                &point.data}});
    }

    /// Marks grid points as inside. Along y and z only both ends of a stretch are marked until `FillStretches`.
    void Fill(Place place, std::int32_t first, std::int32_t end)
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
        m_inside.GetRow(place[1], place[2]) ^= column;
        place[m_axis] = end;
        if (end < kSide)
            m_inside.GetRow(place[1], place[2]) ^= column;
    }

    void FillStretches()
    {
        if (m_axis == 0)
            return;
        const Place step = GetNext({}, m_axis);
        for (std::int32_t z = step[2]; z < kSide; ++z)
            for (std::int32_t y = step[1]; y < kSide; ++y)
                m_inside.GetRow(y, z) ^= m_inside.GetRow(y - step[1], z - step[2]);
    }

    const qdvListSurface& m_board;
    qdvWorkpiece::Scaling m_nailAxis;
    int m_axis;
    int m_next; ///< the first axis of the board
    int m_last;
    float m_start; ///< height of the first grid point on the nails
    Place m_first;
    Place m_size;
    UprightNails* m_uprightNails;
    SharpNails* m_sharpNails;
    float m_tolerance;
    PlaceSet m_inside;
    PlaceSet m_ends;
    PlaceSet m_moved;
    std::vector<Stretch> m_stretches;
};

BlockCrossings::BlockCrossings(const qdvExtFieldWorkpiece& stock, const Place& firstPoint, SweptPlaces* ofPicture,
    const GridShare* share, const Place& size)
    : m_stock(stock), m_axes(GetAxes(stock)), m_first(firstPoint), m_size(size)
{
    if (!stock.HasLevelNails())
        m_uprightNails.emplace(stock);
    for (int axis = 0; axis < 3; ++axis)
        for (std::int32_t i = 0; i <= kSide; ++i)
            m_lines[axis][i] = m_uprightNails && axis < 2 ? m_uprightNails->GetCoordinate(axis, firstPoint[axis] + i)
                                                          : m_axes[axis].GetCoordinate(firstPoint[axis] + i);
    if (ofPicture && !m_uprightNails)
        m_sharpNails.emplace(stock, *ofPicture, GetBox({}, size));
    std::vector<BoardReader> boards;
    boards.reserve(stock.GetSurfaces().size());
    for (const qdvListSurface& board : stock.GetSurfaces())
        boards.emplace_back(board, m_axes[board.GetDirection()], firstPoint, size,
            m_uprightNails ? &*m_uprightNails : nullptr, m_sharpNails ? &*m_sharpNails : nullptr);
    for (std::int32_t z = 0; z < size[2]; ++z)
        for (std::int32_t y = 0; y < size[1]; ++y)
            m_inside.GetRow(y, z) = Vote(boards, y, z) & GetStretch(0, size[0]);
    if (share)
        share->all->TakeCommonPoints(share->grid, firstPoint, m_inside);
    std::vector<Hit> hits;
    hits.reserve(boards.size() * kSide * kSide); // one a nail
    for (const BoardReader& board : boards)
        board.AddHits(m_inside, hits);
    MakeAgree(hits);
    if (m_sharpNails)
        AddGrooves(boards, hits);
    AddMissing(boards, ofPicture, hits);
    m_crossings.resize(hits.size());
    SetCrossings(hits);
}

std::array<qdvWorkpiece::Scaling, 3> BlockCrossings::GetAxes(const qdvExtFieldWorkpiece& stock)
{
    std::array<qdvWorkpiece::Scaling, 3> axes = stock.GetScaling();
    if (stock.HasLevelNails())
        return axes;
    constexpr float kShare = 0.37f; // of a cell below the base
    const qdvListSurface& board = stock.GetSurfaces().front();
    const float whole = stock.GetWholePrecision();
    const auto factor = static_cast<std::int32_t>(std::lround(whole / stock.GetPrecision()));
    const std::int32_t cells = factor * static_cast<std::int32_t>(std::ceil(board.GetLength() / whole + kShare));
    const float spacing = whole / static_cast<float>(factor);
    axes[2] = {cells + 1, spacing, static_cast<float>(cells) * spacing, board.GetBase() - kShare * whole};
    return axes;
}

/// If there are only upright nails, the box is a little smaller than the cell. Their planes don't quite fit, which
/// brings vertices to the sides of cells, where those of two cells could coincide.
geom::TAlignedBox3<float> BlockCrossings::GetBox(const Place& low, const Place& high) const
{
    return GetBox(low, high, m_uprightNails ? Vector{kMargin, kMargin, 0} : Vector());
}

geom::TAlignedBox3<float> BlockCrossings::GetInnerBox(const Place& low, const Place& high) const
{
    return GetBox(low, high, {kMargin, kMargin, kMargin});
}

/// The margins are shares of the size. There are none at the sides of the workspace, as the stock may end there.
geom::TAlignedBox3<float> BlockCrossings::GetBox(const Place& low, const Place& high, const Vector& margins) const
{
    const Vector start = GetPosition(low);
    const Vector end = GetPosition(high);
    const Vector margin{(end.x - start.x) * margins.x, (end.y - start.y) * margins.y, (end.z - start.z) * margins.z};
    const auto& space = m_stock.GetWorkspace();
    const auto clamp = [&](const Vector& point)
    { return space.IsValid() ? Maximum(space.min, Minimum(point, space.max)) : point; };
    return {clamp(start + margin), clamp(end - margin)};
}

/// Decides which grid points of a row are in material. The majority of the boards counts, without those whose nails end
/// at the point. If as many say yes as no, it is in material. Where `SharpNails` has moved an end past the point, the
/// board of that end decides.
PlaceSet::Row BlockCrossings::Vote(const std::vector<BoardReader>& boards, std::int32_t y, std::int32_t z)
{
    if (boards.size() == 1)
        return boards.front().GetInside().GetRow(y, z);
    const auto isOutside = [&](int axis) { return ~boards[axis].GetInside().GetRow(y, z); };
    const auto isInside = [&](int axis)
    { return boards[axis].GetInside().GetRow(y, z) & ~boards[axis].GetEnds().GetRow(y, z); };
    const PlaceSet::Row a = isOutside(0);
    const PlaceSet::Row b = isOutside(1);
    const PlaceSet::Row c = isOutside(2);
    const PlaceSet::Row inside =
        ~((a & b) | (b & c) | (c & a) | ((a | b | c) & ~(isInside(0) | isInside(1) | isInside(2))));
    const auto getMoved = [&](int axis) { return boards[axis].GetMoved().GetRow(y, z); };
    const PlaceSet::Row moved = getMoved(0) | getMoved(1) | getMoved(2);
    return (inside & ~moved) | (getMoved(0) & ~a) | (getMoved(1) & ~b) | (getMoved(2) & ~c);
}

/// Drops the outermost crossings of an edge if they contradict the grid points at its ends.
void BlockCrossings::MakeAgree(std::vector<Hit>& hits)
{
    auto kept = hits.begin();
    for (auto first = hits.begin(); first != hits.end();)
    {
        const auto [axis, edge, lowest] = *first;
        auto end = std::find_if(first, hits.end(), [first](const Hit& hit) { return !hit.IsOnEdgeOf(*first); });
        const auto next = end;
        if (lowest.isExit != IsInside(edge))
            ++first;
        if (first != end && (end - 1)->crossing.isExit == IsInside(GetNext(edge, axis)))
            --end;
        if (first != end)
            m_crossedEdges[axis].Add(edge);
        if (end - first > 1)
            MarkThinPart(axis, edge);
        kept = std::move(first, end, kept);
        first = next;
    }
    hits.erase(kept, hits.end());
}

/// Adds crossings in narrow grooves, which the nails along an edge may miss.
void BlockCrossings::AddGrooves(const std::vector<BoardReader>& boards, std::vector<Hit>& hits)
{
    const auto add = [&](int axis, const Place& edge, const Crossing& exit, const Crossing& entry)
    {
        const bool isLower = IsInside(edge);
        const bool isUpper = IsInside(GetNext(edge, axis));
        if (!(isLower || isUpper) || m_crossedEdges[axis].Contains(edge))
            return;
        m_crossedEdges[axis].Add(edge);
        if (isLower)
            hits.push_back({axis, edge, exit});
        if (isUpper)
            hits.push_back({axis, edge, entry});
        if (isLower && isUpper)
            MarkThinPart(axis, edge);
    };
    for (const BoardReader& board : boards)
        board.ForGrooves(add);
}

/// Adds a crossing to each edge that has only one end in material, but no crossing yet. That happens where the nail
/// along the edge runs in a wall, and was outvoted.
void BlockCrossings::AddMissing(const std::vector<BoardReader>& boards, SweptPlaces* ofPicture, std::vector<Hit>& hits)
{
    std::optional<UprightSides> sides;
    if (m_uprightNails)
        sides.emplace(*m_uprightNails, m_first, m_size, ofPicture);
    for (int axis = 0; axis < 3; ++axis)
    {
        const Place step = GetNext({}, axis);
        for (std::int32_t z = 0; z < m_size[2] - step[2]; ++z)
            for (std::int32_t y = 0; y < m_size[1] - step[1]; ++y)
            {
                const PlaceSet::Row upper = m_inside.GetRow(y + step[1], z + step[2]) >> step[0];
                PlaceSet::Row& crossed = m_crossedEdges[axis].GetRow(y, z);
                const PlaceSet::Row missing =
                    (m_inside.GetRow(y, z) ^ upper) & ~crossed & GetStretch(0, m_size[0] - step[0]);
                ForEachPlace(missing,
                    [&](std::int32_t x)
                    {
                        const Place edge{x, y, z};
                        const bool isExit = m_inside.Contains(edge);
                        const float height = GetPosition(edge).z;
                        hits.push_back({axis, edge,
                            sides && axis != 2 ? sides->Find(axis, edge, height - m_uprightNails->GetBase(), isExit)
                                               : FindMissing(axis, edge, boards)});
                    });
                crossed |= missing;
            }
    }
    if (sides)
        AddSheets(*sides, hits);
}

/// Adds thin leaning sheets and slits between upright nails, on edges that have no crossing yet.
void BlockCrossings::AddSheets(UprightSides& sides, std::vector<Hit>& hits)
{
    for (const UprightSides::Sheet& sheet : sides.FindSheets())
        for (Place edge = sheet.nail; edge[2] < m_size[2]; ++edge[2])
        {
            if (m_crossedEdges[sheet.axis].Contains(edge) || m_inside.Contains(edge) != sheet.isSlit)
                continue;
            const auto crossings = sides.FindSides(sheet, GetPosition(edge).z - m_uprightNails->GetBase());
            if (!crossings)
                continue;
            for (const Crossing& crossing : *crossings)
                hits.push_back({sheet.axis, edge, crossing});
            m_crossedEdges[sheet.axis].Add(edge);
            MarkThinPart(sheet.axis, edge);
        }
}

/// Makes a crossing at that end of the edge where its own nail was outvoted.
Crossing BlockCrossings::FindMissing(int axis, const Place& edge, const std::vector<BoardReader>& boards) const
{
    const BoardReader& board = boards[m_uprightNails ? 0 : axis];
    const Place next = GetNext(edge, axis);
    const bool isLower = board.GetInside().Contains(edge) != m_inside.Contains(edge);
    const bool isUpper = board.GetInside().Contains(next) != m_inside.Contains(next);
    const Place& low = isUpper && !isLower ? next : edge;
    const Place& high = isLower && !isUpper ? edge : next;
    return {.position = (GetPosition(low) + GetPosition(high)) / 2, .isExit = m_inside.Contains(edge)};
}

void BlockCrossings::SetCrossings(const std::vector<Hit>& hits)
{
    std::uint32_t count = 0;
    for (PlaceSet& edges : m_crossedEdges)
        count = edges.Number(count);
    for (auto hit = hits.begin(); hit != hits.end();)
    {
        const Hit& lowest = *hit;
        std::uint32_t place = FindCrossing(lowest.axis, lowest.edge);
        m_crossings[place] = lowest.crossing;
        for (++hit; hit != hits.end() && hit->IsOnEdgeOf(lowest); ++hit)
        {
            m_crossings[place].next = count;
            place = count++;
            m_crossings[place] = hit->crossing;
        }
    }
}

void BlockCrossings::MarkThinPart(int axis, const Place& edge)
{
    Place cell = edge;
    for (const int next : {0, 1})
        for (const int last : {0, 1})
        {
            cell[(axis + 1) % 3] = edge[(axis + 1) % 3] - next;
            cell[(axis + 2) % 3] = edge[(axis + 2) % 3] - last;
            if (std::ranges::min(cell) >= 0)
                m_cellsWithThinParts.Add(cell);
        }
}

PlaceSet::Row BlockCrossings::FindCrossedCells(std::int32_t y, std::int32_t z) const
{
    PlaceSet::Row any = 0;
    PlaceSet::Row all = ~any;
    for (const auto& [dy, dz] : {std::pair(0, 0), std::pair(1, 0), std::pair(0, 1), std::pair(1, 1)})
    {
        const PlaceSet::Row row = m_inside.GetRow(y + dy, z + dz);
        any |= row;
        all &= row;
    }
    any |= any >> 1;
    all &= all >> 1;
    return ((any & ~all) | m_cellsWithThinParts.GetRow(y, z)) & GetStretch(0, m_size[0] - 1);
}
} // namespace Verifier::Dual
