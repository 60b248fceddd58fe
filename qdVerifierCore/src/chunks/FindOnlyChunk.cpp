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

/// Looks for a layer of grid points, at one end of the space, that is one piece and carries all other material: on each
/// nail across the layer there is a single stretch, which begins in it, and the nails along it have nothing besides.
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
            for (const std::int32_t layer : {m_first[across], m_last[across]})
            {
                m_chunkId = qdvVertexData::kNone;
                if (StandsOnLayer(across, layer) && HasNothingElse((across + 1) % 3, across) &&
                    HasNothingElse((across + 2) % 3, across))
                    return m_chunkId;
            }
        return qdvVertexData::kNone;
    }

private:
    struct Stretch
    {
        float low = 1;
        float high = -1;

        bool Contains(float from, float to) const { return low <= from && to <= high; }
    };

    float GetCoordinate(int axis, std::int32_t line) const { return m_stock.GetScaling()[axis].GetCoordinate(line); }

    /// Calls `use(stretch)` with the material of a nail in the space, until that returns false. All must be of one
    /// chunk.
    template <class Use>
    bool ForStretches(int axis, const Place& nail, const Use& use)
    {
        const qdvListSurface& board = m_stock.GetSurfaces()[axis];
        const qdvNail& points = board.GetNail(nail[(axis + 1) % 3], nail[(axis + 2) % 3]);
        const float low = GetCoordinate(axis, m_first[axis]);
        const float high = GetCoordinate(axis, m_last[axis]);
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

    /// Whether a nail in the layer has material all the way between two grid lines.
    bool IsSolid(int axis, const Place& nail, std::int32_t from, std::int32_t to)
    {
        bool isSolid = false;
        return ForStretches(axis, nail,
                   [&](const Stretch& stretch)
                   {
                       isSolid |= stretch.Contains(GetCoordinate(axis, from), GetCoordinate(axis, to));
                       return true;
                   }) &&
               isSolid;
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
        const int along = (across + 1) % 3;
        const int rows = (across + 2) % 3;
        const float height = GetCoordinate(across, layer);
        m_standing.assign(GetIndex(across, m_last) + 1, {});
        SI::Range<std::int32_t> rowBefore{1, 0};
        bool hasEnded = false;
        Place nail{};
        nail[across] = layer;
        for (nail[rows] = m_first[rows]; nail[rows] <= m_last[rows]; ++nail[rows])
        {
            SI::Range<std::int32_t> row{1, 0};
            nail[along] = m_first[along];
            Stretch* standing = &m_standing[GetIndex(across, nail)];
            for (; nail[along] <= m_last[along]; ++nail[along], ++standing)
            {
                if (!ForStretches(across, nail,
                        [&](const Stretch& stretch)
                        {
                            const bool isFirst = standing->low > standing->high;
                            *standing = stretch;
                            return isFirst && stretch.Contains(height, height);
                        }))
                    return false;
                if (standing->low > standing->high)
                    continue;
                if (row.first > row.last)
                    row = {nail[along], nail[along]};
                else if (row.last + 1 == nail[along])
                    row.last = nail[along];
                else
                    return false;
            }
            const bool isEmpty = row.first > row.last;
            if (!isEmpty && (hasEnded || !IsSolid(along, nail, row.first, row.last) ||
                                (rowBefore.first <= rowBefore.last && !HangsOn(rows, along, nail, rowBefore, row))))
                return false;
            hasEnded |= isEmpty && rowBefore.first <= rowBefore.last;
            rowBefore = row;
        }
        return m_chunkId != qdvVertexData::kNone;
    }

    /// Whether a row of the layer hangs together with the one before it.
    bool HangsOn(int rows, int along, Place nail, const SI::Range<std::int32_t>& before, SI::Range<std::int32_t> row)
    {
        SI::Keep(row, before);
        nail[along] = (row.first + row.last) / 2;
        return row.first <= row.last && IsSolid(rows, nail, nail[rows] - 1, nail[rows]);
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
                const auto stands = [&](std::int32_t line, const Stretch& stretch)
                {
                    Place place = nail;
                    place[axis] = std::clamp(line, m_first[axis], m_last[axis]);
                    const float coordinate = scaling.GetCoordinate(place[axis]);
                    return stretch.Contains(coordinate, coordinate) &&
                           m_standing[GetIndex(across, place)].Contains(height, height);
                };
                if (!ForStretches(axis, nail,
                        [&](const Stretch& stretch)
                        {
                            const float first = std::ceil((stretch.low - scaling.start) / scaling.spacing);
                            const float last = std::floor((stretch.high - scaling.start) / scaling.spacing);
                            return stands(static_cast<std::int32_t>(first), stretch) ||
                                   stands(static_cast<std::int32_t>(last), stretch);
                        }))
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
