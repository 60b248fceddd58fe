#include "qdVerifierCore/src/chunks/FindOnlyChunk.h"

#include "foundation/qdvDsu.h"
#include "qdVerifierCore/src/chunks/BlockConnections.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/workpiece/WireCuts.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdverifiermath/Range.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <vector>

namespace Verifier
{
namespace
{
using Dual::Place;
using Dual::operator-;

using Lines = Range<std::int32_t>;

constexpr float kMargin = 2; ///< around a change, in nail distances: nothing has reached it

Lines FindLinesAround(const qdvWorkpiece::Scaling& axis, float low, float high)
{
    return {SI::FindNearestLine(axis, low - kMargin * axis.spacing),
        SI::FindNearestLine(axis, high + kMargin * axis.spacing)};
}

/// Whether the nails around a change hold one piece of material: the *posts*, which are those of the direction with the
/// fewest, hang together by others that run from one to the next, and all others pass through these. Nails that only
/// run through the core of the change are left out.
class Surroundings
{
public:
    Surroundings(const qdvExtFieldWorkpiece& stock, const ChangedSpace& changed)
        : m_stock(stock),
          m_axes(stock.GetScaling()),
          m_tolerance(stock.GetNailTolerance()),
          m_coreAxis(changed.coreAxis),
          m_coreRadius(changed.coreRadius - kMargin * stock.GetPrecision())
    {
        const auto getCount = [this](int axis) // posts must be whole
        { return axis == m_coreAxis && m_coreRadius > 0 ? 0 : m_lines[axis].last - m_lines[axis].first; };
        for (int axis = 0; axis < 3; ++axis)
        {
            m_lines[axis] = FindLinesAround(m_axes[axis], changed.box.min[axis], changed.box.max[axis]);
            m_space[axis] = {
                m_axes[axis].GetCoordinate(m_lines[axis].first), m_axes[axis].GetCoordinate(m_lines[axis].last)};
            if (getCount(axis) >= getCount(m_along))
                m_along = axis;
        }
        m_next = (m_along + 1) % 3;
        m_last = (m_along + 2) % 3;
    }

    std::int32_t FindChunk()
    {
        return ReadPosts() && HangTogether() && PassThroughPosts(m_next) && PassThroughPosts(m_last) &&
                       AreTipsPartOfThem()
                   ? m_chunkId
                   : qdvVertexData::kNone;
    }

private:
    using Stretch = Range<float>;

    /// Material on a nail across the posts.
    struct Bridge
    {
        float height = 0;
        Stretch stretch{1, 0};
    };
    struct Tip
    {
        int axis;
        Place nail;
        Stretch stretch;
    };

    /// Calls `use(nail, points)` for the nails along an axis, until that returns false.
    template <class Use>
    bool ForNails(int axis, const Use& use) const
    {
        constexpr std::int32_t kAhead = 12; // whose points, which lie anywhere in memory, are fetched meanwhile
        const int next = (axis + 1) % 3;
        const int last = (axis + 2) % 3;
        const qdvListSurface& board = m_stock.GetSurfaces()[axis];
        Place nail{m_lines[0].first, m_lines[1].first, m_lines[2].first};
        for (nail[last] = m_lines[last].first; nail[last] <= m_lines[last].last; ++nail[last])
        {
            const Lines core = FindCore(axis, nail[last]);
            for (nail[next] = m_lines[next].first; nail[next] <= m_lines[next].last; ++nail[next])
            {
                if (core.first <= nail[next] && nail[next] <= core.last)
                {
                    nail[next] = core.last;
                    continue;
                }
                const qdvNail& later = board.GetNail(std::min(nail[next] + kAhead, m_lines[next].last), nail[last]);
                if (const qdvSurfaceElement* const points = later.begin())
                    for (const int i : {0, 1})
                        __builtin_prefetch(points + i);
                if (!use(nail, board.GetNail(nail[next], nail[last])))
                    return false;
            }
        }
        return true;
    }

    /// The nails of a row that run through the core.
    Lines FindCore(int axis, std::int32_t row) const
    {
        const float beside = m_axes[(axis + 2) % 3].GetCoordinate(row);
        if (axis != m_coreAxis || m_coreRadius <= std::abs(beside))
            return {1, 0};
        const float reach = std::sqrt((m_coreRadius - beside) * (m_coreRadius + beside));
        return SI::FindLines(m_axes[(axis + 1) % 3], {-reach, reach});
    }

    /// Calls `use(stretch)` with the material of a nail around the change, until that returns false. All must be of one
    /// chunk.
    template <class Use>
    bool ForStretches(int axis, const qdvNail& points, const Use& use)
    {
        const float base = m_stock.GetSurfaces()[axis].GetBase();
        for (std::size_t entry = 0; entry + 1 < points.size(); entry += 2)
        {
            const Stretch stretch{base + points[entry].height, base + points[entry + 1].height};
            if (stretch.last < m_space[axis].first - m_tolerance)
                continue;
            if (stretch.first > m_space[axis].last + m_tolerance)
                break;
            if (m_chunkId == qdvVertexData::kNone)
                m_chunkId = points[entry].data.chunkId;
            if (points[entry].data.chunkId != m_chunkId || !use(stretch))
                return false;
        }
        return true;
    }

    /// Nails that end at a grid point may hold it or not.
    bool Contains(const Stretch& stretch, float from, float to) const
    {
        return stretch.first <= from + m_tolerance && to - m_tolerance <= stretch.last;
    }

    /// Moves a place on a nail to the grid point in the middle of some material. Returns false when that holds none.
    bool FindMiddle(int axis, const Stretch& stretch, Place& place) const
    {
        place[axis] = SI::FindNearestLine(m_axes[axis], (stretch.first + stretch.last) / 2);
        const float point = m_axes[axis].GetCoordinate(place[axis]);
        return Contains(stretch, point, point);
    }

    /// What a nail along the posts holds, by numbers.
    Range<std::uint32_t> FindPosts(const Place& nail) const
    {
        const Lines& next = m_lines[m_next];
        const std::size_t row = nail[m_last] - m_lines[m_last].first;
        const std::size_t index = row * (next.last - next.first + 1) + nail[m_next] - next.first;
        return {m_firstPosts[index], m_firstPosts[index + 1]};
    }

    bool ReadPosts()
    {
        m_firstPosts = {0};
        return ForNails(m_along,
            [&](Place nail, const qdvNail& points)
            {
                const auto read = [&](const Stretch& stretch)
                {
                    if (stretch.last - stretch.first > m_axes[m_along].spacing || FindMiddle(m_along, stretch, nail))
                        m_posts.push_back(stretch);
                    else
                        m_tips.push_back({m_along, nail, stretch});
                    return true;
                };
                const bool isOfChunk = ForStretches(m_along, points, read);
                m_firstPosts.push_back(static_cast<std::uint32_t>(m_posts.size()));
                return isOfChunk;
            });
    }

    bool HangTogether()
    {
        qdvDsu pieces(m_posts.size());
        for (const auto& [axis, across] : {std::pair(m_next, m_last), std::pair(m_last, m_next)})
            for (std::int32_t row = m_lines[across].first; row <= m_lines[across].last && pieces.GetSetCount() > 1;
                 ++row)
            {
                Place nail{row, row, row};
                nail[axis] = m_lines[axis].first;
                Bridge bridge;
                for (auto own = FindPosts(nail); nail[axis] < m_lines[axis].last; ++nail[axis])
                {
                    const auto beside = FindPosts(Dual::GetNext(nail, axis));
                    for (std::uint32_t i = own.first; i < own.last; ++i)
                        for (std::uint32_t j = beside.first; j < beside.last; ++j)
                            if (HangTogether(axis, nail, i, j, bridge))
                                pieces.Unite(i, j);
                    own = beside;
                }
            }
        return pieces.GetSetCount() == 1;
    }

    /// Whether a nail goes on from one post to the next, in the middle of what both hold. Mostly the one does that the
    /// row had before.
    bool HangTogether(int axis, Place nail, std::uint32_t i, std::uint32_t beside, Bridge& bridge)
    {
        const float from = m_axes[axis].GetCoordinate(nail[axis]);
        const float to = m_axes[axis].GetCoordinate(nail[axis] + 1);
        Stretch common = m_posts[i];
        Keep(common, m_posts[beside]);
        const auto holds = [&]
        { return Contains(common, bridge.height, bridge.height) && Contains(bridge.stretch, from, to); };
        if (holds())
            return true;
        if (common.IsEmpty() || !FindMiddle(m_along, common, nail))
            return false;
        bridge = {m_axes[m_along].GetCoordinate(nail[m_along])};
        ForStretches(axis, m_stock.GetSurfaces()[axis].GetNail(nail[(axis + 1) % 3], nail[(axis + 2) % 3]),
            [&](const Stretch& stretch)
            {
                bridge.stretch = stretch;
                return !holds();
            });
        return holds();
    }

    /// Mostly a nail does where the one before it did.
    bool PassThroughPosts(int axis)
    {
        return ForNails(axis,
            [&](Place& nail, const qdvNail& points)
            {
                const float height = m_axes[m_along].GetCoordinate(nail[m_along]);
                return ForStretches(axis, points,
                    [&](const Stretch& stretch)
                    {
                        const auto meetsPost = [&]
                        {
                            const float point = m_axes[axis].GetCoordinate(nail[axis]);
                            if (Contains(stretch, point, point))
                                for (auto [i, end] = FindPosts(nail); i < end; ++i)
                                    if (Contains(m_posts[i], height, height))
                                        return true;
                            return false;
                        };
                        Stretch known = stretch;
                        Keep(known, m_space[axis]);
                        if (!meetsPost() && !(FindMiddle(axis, known, nail) && meetsPost()))
                            m_tips.push_back({axis, nail, stretch});
                        return true;
                    });
            });
    }

    /// Tips of the surface may lie between the grid points. Whoever looks for pieces tells what they belong to, among
    /// what is known to hang together.
    bool AreTipsPartOfThem()
    {
        while (!m_tips.empty())
        {
            constexpr std::int32_t kReach = Dual::PlaceSet::kSide / 4;
            Place first{};
            Place size{};
            for (int axis = 0; axis < 3; ++axis)
            {
                const std::int32_t middle = m_tips.back().nail[axis];
                first[axis] = std::max(middle - kReach, m_lines[axis].first);
                size[axis] = std::min(middle + kReach, m_lines[axis].last) - first[axis] + 1;
            }
            BlockConnections connections(m_stock, first, size);
            const auto isPart = [&](const Tip& tip)
            {
                const Place place = tip.nail - first;
                return std::ranges::min(place) >= 0 && std::ranges::min(size - place) > 0 &&
                       connections.HoldsPoint(connections.Find(tip.axis, place, tip.stretch.first, tip.stretch.last));
            };
            if (!isPart(m_tips.back()))
                return false;
            std::erase_if(m_tips, isPart);
        }
        return true;
    }

    const qdvExtFieldWorkpiece& m_stock;
    const std::array<qdvWorkpiece::Scaling, 3> m_axes;
    const float m_tolerance;
    const int m_coreAxis;
    const float m_coreRadius;
    std::array<Lines, 3> m_lines;   ///< around the change
    std::array<Stretch, 3> m_space; ///< from the first to the last of them
    int m_along = 0;                ///< the axis of the posts
    int m_next;                     ///< the one after it, and the last one
    int m_last;
    std::vector<Stretch> m_posts;            ///< nail by nail
    std::vector<std::uint32_t> m_firstPosts; ///< of each nail, and of the next one
    std::vector<Tip> m_tips;
    std::int32_t m_chunkId = qdvVertexData::kNone;
};

/// All nails have a height in common. Those with gaps belong to no single chunk.
std::int32_t FindOnlyUprightChunk(const qdvBoard& board, const geom::TAlignedBox3<float>& box)
{
    const Lines columns = FindLinesAround(board.GetFirstAxis(), box.min.x, box.max.x);
    const Lines rows = FindLinesAround(board.GetSecondAxis(), box.min.y, box.max.y);
    std::int32_t chunkId = qdvVertexData::kNone;
    Range<float> common{std::numeric_limits<float>::lowest(), std::numeric_limits<float>::max()};
    Lines before{1, 0};
    qdvBoard::Room room;
    for (std::int32_t j = rows.first; j <= rows.last; ++j)
    {
        const bool isFirst = chunkId == qdvVertexData::kNone;
        Lines row{1, 0};
        for (std::int32_t i = columns.first; i <= columns.last; ++i)
        {
            const qdvBoard::Points nail = board.ReadNail(board.GetIndex(i, j), room);
            if (nail.empty())
                continue;
            if (chunkId == qdvVertexData::kNone)
                chunkId = nail.front().data.chunkId;
            Keep(common, {nail.front().height, nail.back().height});
            const bool isNext = row.IsEmpty() || row.last + 1 == i;
            if (!isNext || common.last - common.first <= board.GetNailTolerance() || nail.size() > 2 ||
                nail.front().data.chunkId != chunkId || chunkId == qdvVertexData::kNone)
                return qdvVertexData::kNone;
            row = {row.IsEmpty() ? i : row.first, i};
        }
        Keep(before, row);
        if (!isFirst && !row.IsEmpty() && before.IsEmpty())
            return qdvVertexData::kNone;
        before = row;
    }
    return chunkId;
}
} // namespace

std::int32_t FindOnlyChunk(const qdvWorkpiece& stock, const ChangedSpace& changed)
{
    const qdvExtFieldWorkpiece* const extended = stock.FindExtended();
    if (stock.HasLevelNails())
        return Surroundings(*extended, changed).FindChunk();
    return extended && !extended->GetWireCuts().IsEmpty() // which may run between upright nails
               ? qdvVertexData::kNone
               : FindOnlyUprightChunk(*stock.GetBoards().front(), changed.box);
}
} // namespace Verifier
