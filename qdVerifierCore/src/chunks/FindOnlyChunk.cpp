#include "qdVerifierCore/src/chunks/FindOnlyChunk.h"

#include "qdVerifierCore/src/chunks/BlockConnections.h"
#include "qdVerifierCore/src/nails/GridRows.h"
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
using Place = std::array<std::int32_t, 3>;

using Lines = Range<std::int32_t>;

/// With a margin that no change has reached.
Lines FindLinesAround(const qdvWorkpiece::Scaling& axis, float low, float high)
{
    constexpr float kMargin = 2;
    return {SI::FindNearestLine(axis, low - kMargin * axis.spacing),
        SI::FindNearestLine(axis, high + kMargin * axis.spacing)};
}

/// Looks for a layer of grid points, below or above all that has changed, that is one piece and carries the material
/// around: each nail across the layer has a single stretch there, which begins in it, and the others have nothing else.
/// Nails that run in a surface may be material or not.
class Surroundings
{
public:
    Surroundings(const qdvExtFieldWorkpiece& stock, const geom::TAlignedBox3<float>& box)
        : m_stock(stock), m_tolerance(stock.GetNailTolerance())
    {
        for (int axis = 0; axis < 3; ++axis)
        {
            const Lines lines = FindLinesAround(stock.GetScaling()[axis], box.min[axis], box.max[axis]);
            m_first[axis] = lines.first;
            m_last[axis] = lines.last;
        }
    }

    std::int32_t FindChunk()
    {
        for (int across = 2; across >= 0; --across)
        {
            const int along = (across + 1) % 3;
            const int rows = (across + 2) % 3;
            const std::int32_t last = m_stock.GetScaling()[across].count - 1;
            const std::int32_t slope = std::max(m_last[along] - m_first[along], m_last[rows] - m_first[rows]);
            for (const std::int32_t layer : {std::max(m_first[across] - slope, std::min(1, m_first[across])),
                     std::min(m_last[across] + slope, std::max(last - 1, m_last[across]))})
            {
                m_chunkId = qdvVertexData::kNone;
                if (StandsOnLayer(across, layer) && HasNothingElse(along, across) && HasNothingElse(rows, across))
                    return m_chunkId;
            }
        }
        return IsOneInBlock() ? m_chunkId : qdvVertexData::kNone;
    }

private:
    struct Stretch
    {
        float low = 1;
        float high = -1;

        bool IsEmpty() const { return low > high; }
    };
    static bool IsBeside(const Lines& lines, const Lines& others)
    {
        return others.first - 1 <= lines.first && lines.last <= others.last + 1;
    }

    bool Contains(const Stretch& stretch, float from, float to) const
    {
        return stretch.low <= from + m_tolerance && to - m_tolerance <= stretch.high;
    }
    float GetCoordinate(int axis, std::int32_t line) const { return m_stock.GetScaling()[axis].GetCoordinate(line); }

    /// Calls `use(stretch)` with the material of a nail between two lines, until that returns false. All must be of one
    /// chunk.
    template <class Use>
    bool ForStretches(int axis, const Place& nail, const Lines& lines, const Use& use)
    {
        const qdvListSurface& board = m_stock.GetSurfaces()[axis];
        const qdvNail& points = board.GetNail(nail[(axis + 1) % 3], nail[(axis + 2) % 3]);
        const float low = GetCoordinate(axis, lines.first);
        const float high = GetCoordinate(axis, lines.last);
        for (std::size_t entry = 0; entry + 1 < points.size(); entry += 2)
        {
            const Stretch stretch{board.GetBase() + points[entry].height, board.GetBase() + points[entry + 1].height};
            if (stretch.high < low - m_tolerance)
                continue;
            if (stretch.low > high + m_tolerance)
                break;
            if (m_chunkId == qdvVertexData::kNone)
                m_chunkId = points[entry].data.chunkId;
            if (points[entry].data.chunkId != m_chunkId || !use(stretch))
                return false;
        }
        return true;
    }

    /// Returns false when there are several.
    bool FindOnlyStretch(int axis, const Place& nail, const Lines& lines, Stretch& only)
    {
        only = {};
        return ForStretches(axis, nail, lines,
            [&only](const Stretch& stretch)
            {
                const bool isFirst = only.IsEmpty();
                only = stretch;
                return isFirst;
            });
    }

    std::size_t GetIndex(int across, const Place& place) const
    {
        const int along = (across + 1) % 3;
        const int rows = (across + 2) % 3;
        return static_cast<std::size_t>(m_last[along] - m_first[along] + 1) * (place[rows] - m_first[rows]) +
               (place[along] - m_first[along]);
    }

    bool StandsOnLayer(int across, std::int32_t layer)
    {
        const int rows = (across + 2) % 3;
        m_standing.assign(GetIndex(across, m_last) + 1, {});
        Lines before{1, 0};
        Lines rim{1, 0}; // runs in the surface
        bool hasEnded = false;
        Place nail{};
        nail[across] = layer;
        for (nail[rows] = m_first[rows]; nail[rows] <= m_last[rows]; ++nail[rows])
        {
            Lines row{1, 0};
            if (!FindRow(across, nail, row))
                return false;
            hasEnded |= row.IsEmpty() && !before.IsEmpty();
            if (row.IsEmpty())
                continue;
            const int along = (across + 1) % 3;
            Stretch own;
            if (hasEnded || !FindOnlyStretch(along, nail, {m_first[along], m_last[along]}, own))
                return false;
            if (own.IsEmpty())
            {
                hasEnded = !before.IsEmpty();
                if (!rim.IsEmpty() || (hasEnded && !IsBeside(row, before)))
                    return false;
                rim = row;
                continue;
            }
            if (row.last - row.first > 1 &&
                !Contains(own, GetCoordinate(along, row.first + 1), GetCoordinate(along, row.last - 1)))
                return false;
            if (before.IsEmpty() ? !rim.IsEmpty() && !IsBeside(rim, row) : !HangsOn(rows, along, nail, before, row))
                return false;
            rim = {1, 0};
            before = row;
        }
        return !before.IsEmpty();
    }

    /// Which nails across the layer stand on it, in a row of them. Returns false when there are gaps, or other
    /// material.
    bool FindRow(int across, Place nail, Lines& row)
    {
        const int along = (across + 1) % 3;
        const float height = GetCoordinate(across, nail[across]);
        const Lines lines{std::min(m_first[across], nail[across]), std::max(m_last[across], nail[across])};
        nail[along] = m_first[along];
        for (Stretch* standing = &m_standing[GetIndex(across, nail)]; nail[along] <= m_last[along];
             ++nail[along], ++standing)
        {
            if (!FindOnlyStretch(across, nail, lines, *standing))
                return false;
            if (standing->IsEmpty())
                continue;
            if (!Contains(*standing, height, height) || !(row.IsEmpty() || row.last + 1 == nail[along]))
                return false;
            row = {row.IsEmpty() ? nail[along] : row.first, nail[along]};
        }
        return true;
    }

    /// Whether a row of the layer hangs together with the one before it.
    bool HangsOn(int rows, int along, Place nail, const Lines& before, Lines row)
    {
        Keep(row, before);
        nail[along] = (row.first + row.last) / 2;
        Stretch between;
        return !row.IsEmpty() && FindOnlyStretch(rows, nail, {nail[rows] - 1, nail[rows]}, between) &&
               Contains(between, GetCoordinate(rows, nail[rows] - 1), GetCoordinate(rows, nail[rows]));
    }

    /// Whether all material on the nails along an axis holds a grid point that stands on the layer.
    bool HasNothingElse(int axis, int across)
    {
        const qdvWorkpiece::Scaling& scaling = m_stock.GetScaling()[axis];
        const int other = 3 - axis - across;
        Place nail{};
        for (nail[across] = m_first[across]; nail[across] <= m_last[across]; ++nail[across])
            for (nail[other] = m_first[other]; nail[other] <= m_last[other]; ++nail[other])
            {
                const float height = GetCoordinate(across, nail[across]);
                const auto stands = [&](const Stretch& stretch)
                {
                    const auto toLine = [&](float place) { return (place - scaling.start) / scaling.spacing; };
                    const float low = std::ceil(toLine(stretch.low - m_tolerance));
                    const float high = std::floor(toLine(stretch.high + m_tolerance));
                    const Lines lines{std::max(static_cast<std::int32_t>(low), m_first[axis]),
                        std::min(static_cast<std::int32_t>(high), m_last[axis])};
                    for (const std::int32_t line : {(lines.first + lines.last) / 2, lines.first, lines.last})
                    {
                        Place place = nail;
                        place[axis] = line;
                        if (!lines.IsEmpty() && Contains(m_standing[GetIndex(across, place)], height, height))
                            return true;
                    }
                    return false;
                };
                if (!ForStretches(axis, nail, {m_first[axis], m_last[axis]}, stands))
                    return false;
            }
        return true;
    }

    /// Tips of the surface may lie between the grid points. Whoever looks for pieces tells what they belong to.
    bool IsOneInBlock()
    {
        Place first{};
        for (int axis = 0; axis < 3; ++axis)
        {
            first[axis] = m_first[axis] - 1;
            if (m_last[axis] - first[axis] > Dual::PlaceSet::kSide - 2)
                return false;
        }
        BlockConnections connections(m_stock, first);
        std::uint32_t piece = BlockConnections::kNothing;
        m_chunkId = qdvVertexData::kNone;
        for (int axis = 0; axis < 3; ++axis)
        {
            const int along = (axis + 1) % 3;
            const int rows = (axis + 2) % 3;
            Place nail{};
            const auto isSame = [&](const Stretch& stretch)
            {
                Place place{};
                place[along] = nail[along] - first[along];
                place[rows] = nail[rows] - first[rows];
                const std::uint32_t own = connections.Find(axis, place, stretch.low, stretch.high);
                if (piece == BlockConnections::kNothing)
                    piece = own;
                return own != BlockConnections::kNothing && own == piece;
            };
            for (nail[rows] = m_first[rows]; nail[rows] <= m_last[rows]; ++nail[rows])
                for (nail[along] = m_first[along]; nail[along] <= m_last[along]; ++nail[along])
                    if (!ForStretches(axis, nail, {m_first[axis], m_last[axis]}, isSame))
                        return false;
        }
        return true;
    }

    const qdvExtFieldWorkpiece& m_stock;
    const float m_tolerance;
    Place m_first{}; ///< grid point of the space
    Place m_last{};
    std::vector<Stretch> m_standing; ///< on the nails across the layer, row by row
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
    bool hasEnded = false;
    qdvBoard::Room room;
    for (std::int32_t j = rows.first; j <= rows.last; ++j)
    {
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
        hasEnded |= row.IsEmpty() && !before.IsEmpty();
        if (row.IsEmpty())
            continue;
        if (hasEnded || (!before.IsEmpty() && (row.first > before.last || before.first > row.last)))
            return qdvVertexData::kNone;
        before = row;
    }
    return chunkId;
}
} // namespace

std::int32_t FindOnlyChunk(const qdvWorkpiece& stock, const geom::TAlignedBox3<float>& box)
{
    return stock.HasLevelNails() ? Surroundings(*stock.FindExtended(), box).FindChunk()
                                 : FindOnlyUprightChunk(*stock.GetBoards().front(), box);
}
} // namespace Verifier
