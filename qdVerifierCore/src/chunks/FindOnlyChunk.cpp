#include "qdVerifierCore/src/chunks/FindOnlyChunk.h"

#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace Verifier
{
namespace
{
using Place = std::array<std::int32_t, 3>;

/// Looks for a layer of grid points, below or above all that has changed, that is one piece and carries the material
/// around: each nail across the layer has a single stretch there, which begins in it, and the others have nothing else.
/// Nails that run in a surface may be material or not.
class Surroundings
{
public:
    Surroundings(const qdvExtFieldWorkpiece& stock, const geom::TAlignedBox3<float>& box)
        : m_stock(stock), m_tolerance(stock.GetNailTolerance())
    {
        constexpr float kMargin = 2; // holds what no change has reached
        for (int axis = 0; axis < 3; ++axis)
        {
            const qdvWorkpiece::Scaling& scaling = stock.GetScaling()[axis];
            m_first[axis] = SI::FindNearestLine(scaling, box.min[axis] - kMargin * scaling.spacing);
            m_last[axis] = SI::FindNearestLine(scaling, box.max[axis] + kMargin * scaling.spacing);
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
        return qdvVertexData::kNone;
    }

private:
    struct Stretch
    {
        float low = 1;
        float high = -1;

        bool IsEmpty() const { return low > high; }
        bool Contains(float from, float to) const { return low <= from && to <= high; }
    };
    using Lines = SI::Range<std::int32_t>;

    static bool IsEmpty(const Lines& lines) { return lines.first > lines.last; }
    static bool IsBeside(const Lines& lines, const Lines& others)
    {
        return others.first - 1 <= lines.first && lines.last <= others.last + 1;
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
            const Stretch stretch{points[entry].height + board.GetBase() - m_tolerance,
                points[entry + 1].height + board.GetBase() + m_tolerance};
            if (stretch.high < low)
                continue;
            if (stretch.low > high)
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
            hasEnded |= IsEmpty(row) && !IsEmpty(before);
            if (IsEmpty(row))
                continue;
            const int along = (across + 1) % 3;
            Stretch own;
            if (hasEnded || !FindOnlyStretch(along, nail, {m_first[along], m_last[along]}, own))
                return false;
            if (own.IsEmpty())
            {
                hasEnded = !IsEmpty(before);
                if (!IsEmpty(rim) || (hasEnded && !IsBeside(row, before)))
                    return false;
                rim = row;
                continue;
            }
            if (row.last - row.first > 1 &&
                !own.Contains(GetCoordinate(along, row.first + 1), GetCoordinate(along, row.last - 1)))
                return false;
            if (IsEmpty(before) ? !IsEmpty(rim) && !IsBeside(rim, row) : !HangsOn(rows, along, nail, before, row))
                return false;
            rim = {1, 0};
            before = row;
        }
        return !IsEmpty(before);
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
            if (!standing->Contains(height, height) || !(IsEmpty(row) || row.last + 1 == nail[along]))
                return false;
            row = {IsEmpty(row) ? nail[along] : row.first, nail[along]};
        }
        return true;
    }

    /// Whether a row of the layer hangs together with the one before it.
    bool HangsOn(int rows, int along, Place nail, const Lines& before, Lines row)
    {
        SI::Keep(row, before);
        nail[along] = (row.first + row.last) / 2;
        Stretch between;
        return !IsEmpty(row) && FindOnlyStretch(rows, nail, {nail[rows] - 1, nail[rows]}, between) &&
               between.Contains(GetCoordinate(rows, nail[rows] - 1), GetCoordinate(rows, nail[rows]));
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
                    const Lines lines{
                        std::max(static_cast<std::int32_t>(std::ceil(toLine(stretch.low))), m_first[axis]),
                        std::min(static_cast<std::int32_t>(std::floor(toLine(stretch.high))), m_last[axis])};
                    for (const std::int32_t line : {(lines.first + lines.last) / 2, lines.first, lines.last})
                    {
                        Place place = nail;
                        place[axis] = line;
                        if (!IsEmpty(lines) && m_standing[GetIndex(across, place)].Contains(height, height))
                            return true;
                    }
                    return stretch.high - stretch.low <= 4 * m_tolerance; // it only touches the surface
                };
                if (!ForStretches(axis, nail, {m_first[axis], m_last[axis]}, stands))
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
} // namespace

std::int32_t FindOnlyChunk(const qdvExtFieldWorkpiece& stock, const geom::TAlignedBox3<float>& box)
{
    return stock.Is3Ortho() ? Surroundings(stock, box).FindChunk() : qdvVertexData::kNone;
}
} // namespace Verifier
