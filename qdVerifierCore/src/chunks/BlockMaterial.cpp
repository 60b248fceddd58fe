/*
 * Cuts the material on a stock's nails into stretches, block by block, and finds out which of them
 * hang together inside a block. ForEachStretch is the common source: it walks a board's nails over
 * the block, clips their material to it and hands each stretch to a callback. Where no nails are
 * level, UprightMaterial gathers the stretches, compares neighbouring nails and asks the surface
 * in doubtful cases; otherwise BlockConnections tells the pieces. Both ways number the pieces from
 * 0 within the block and list those at its borders, so that they can be matched with the blocks
 * beside it.
 */
#include "qdVerifierCore/src/chunks/BlockMaterial.h"

#include "foundation/qdvDsu.h"
#include "qdVerifierCore/src/chunks/BlockConnections.h"
#include "qdVerifierCore/src/chunks/JoinOverTabs.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/triangulation/blocks/BlockGrid.h"
#include "qdVerifierCore/src/workpiece/WireCuts.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>

namespace Verifier
{
namespace
{
using Dual::Place;
using Dual::PlaceSet;
using Point = cadcam::qdTPoint3d<float>;
using Scaling = VerifierUtil::qdFieldCoordinateScaling;

constexpr std::uint32_t kNoPiece = ~0u;

/// Counted in the grid. The first point lies below the block.
Place GetFirstPoint(const Place& block)
{
    // The shift by one puts the block's own points at the places 1 to kSize and leaves 0 and kSize
    // + 1 for the neighbours' layers. Place kSize of block b and place 0 of the next are thus the
    // same grid point, as kSize * b - 1 + kSize equals kSize * (b + 1) - 1. The borders rely on
    // that.
    return {MaterialBlocks::kSize * block[0] - 1, MaterialBlocks::kSize * block[1] - 1,
        MaterialBlocks::kSize * block[2] - 1};
}

/// Calls `use(i, j, place)` for the nails along an axis, with their indices on the board and their places in the block.
/// Those next to the block may belong to it.
template <class Use>
void ForEachNail(const Scaling& firstAxis, const Scaling& secondAxis, int axis, const Place& firstPoint,
    bool withNeighbours, const Use& use)
{
    // The axes follow each other in a cycle, so nails along Z (2) have X (0) as their first axis
    // and Y (1) as their second. The place along the nails' own axis stays 0.
    const int next = (axis + 1) % 3;
    const int last = (axis + 2) % 3;
    const std::int32_t begin = withNeighbours ? 0 : 1;
    const std::int32_t end = PlaceSet::kSide - begin;
    Place place{};
    // Both bounds are clipped to the grid: in block 0 the first point is -1, so place 0 would mean
    // nail -1 and the loop starts at 1. The order of the loops is the same in each block, which
    // keeps the border lists of two neighbours alike.
    for (place[last] = std::max(begin, -firstPoint[last]);
         place[last] < std::min(end, secondAxis.count - firstPoint[last]); ++place[last])
        for (place[next] = std::max(begin, -firstPoint[next]);
             place[next] < std::min(end, firstAxis.count - firstPoint[next]); ++place[next])
            use(firstPoint[next] + place[next], firstPoint[last] + place[last], place);
}

/// Gives the sets of a block that hold material numbers from 0 on.
class PieceNumbers
{
public:
    std::uint32_t Get(std::uint32_t set)
    {
        // Sets may come in any order and with gaps, so the table grows up to the highest one asked
        // for. Asking for the sets 7, 3 and 7 again gives 0, 1 and 0.
        if (set >= m_numbers.size())
            m_numbers.resize(set + 1, kNoPiece);
        if (m_numbers[set] == kNoPiece)
            m_numbers[set] = m_count++;
        return m_numbers[set];
    }
    // For material without a set. Get never returns the same number, as both draw on one counter.
    std::uint32_t GetAnother() { return m_count++; }
    std::uint32_t GetCount() const { return m_count; }

private:
    std::vector<std::uint32_t> m_numbers;
    std::uint32_t m_count = 0;
};

/// The material of nails that all run along Z. It surely hangs together where neighbours overlap by more than a cell's
/// height. What overlaps less or only comes near each other does so where the surface runs around it: walls and slopes
/// may be thinner than the nails' distance. Height fields have no such doubts.
class UprightMaterial
{
public:
    UprightMaterial(const qdvWorkpiece& stock, const Place& firstPoint) : m_stock(stock), m_firstPoint(firstPoint) {}

    /// Nail by nail, along X first.
    void Add(const NailStretch& stretch, const Place& place)
    {
        const auto number = static_cast<std::uint32_t>(m_stretches.size());
        // An end of 0 tells an untouched nail, since the first stretch already sets it to 1 or
        // more. Afterwards only the end moves on, so the stretches of a nail must come right after
        // each other; otherwise its range would take in those of other nails.
        Range& nail = m_nails[place[1]][place[0]];
        nail = {nail.end == 0 ? number : nail.first, number + 1};
        m_stretches.push_back(stretch);
        m_places.push_back(place);
    }

    BlockMaterial FindPieces() const
    {
        // The sets are indexed like m_stretches, with the margins included: two stretches of the
        // block may hang together only by way of a neighbour's nail.
        qdvDsu sets(m_stretches.size());
        Join(sets);

        BlockMaterial result;
        PieceNumbers numbers;
        const auto isOwn = [](std::int32_t place) { return place >= 1 && place <= MaterialBlocks::kSize; };
        for (std::uint32_t i = 0; i < m_stretches.size(); ++i)
        {
            const std::uint32_t piece = numbers.Get(sets.Find(i));
            // This comes before the check for own nails because the lower border lies on place 0,
            // in the margin, while the upper one lies on kSize. A nail in a corner goes into the
            // lists of both axes.
            for (int axis = 0; axis < 2; ++axis)
                for (const int side : {0, 1})
                    if (m_places[i][axis] == MaterialBlocks::kSize * side)
                        result.borders[axis][side].push_back(piece);
            if (!isOwn(m_places[i][0]) || !isOwn(m_places[i][1]))
                continue;
            result.stretches.push_back(m_stretches[i]);
            result.stretches.back().piece = piece;
        }
        // Pieces that only the margin holds count, too, since the borders may name them.
        result.pieceCount = numbers.GetCount();
        return result;
    }

private:
    struct Range
    {
        std::uint32_t first = 0;
        std::uint32_t end = 0;
    };

    void Join(qdvDsu& sets) const
    {
        constexpr float kWidestGap = 9; // that the surface bridges, in nail distances
        // Half of the eight directions suffices, because a pair is met from its other nail in the
        // opposite one.
        constexpr std::pair<int, int> kWays[] = {{1, 0}, {0, 1}, {1, 1}, {-1, 1}};
        const float certain = m_stock.IsExtendedModel() ? m_stock.GetPrecision() : m_stock.GetNailTolerance();
        std::vector<std::pair<std::uint32_t, std::uint32_t>> doubts;
        for (std::uint32_t a = 0; a < m_stretches.size(); ++a)
            for (const auto& [alongX, alongY] : kWays)
            {
                const std::int32_t u = m_places[a][0] + alongX;
                const std::int32_t v = m_places[a][1] + alongY;
                // The row can't become negative, as no way leads down along Y.
                if (u < 0 || std::max(u, v) >= PlaceSet::kSide)
                    continue;
                for (std::uint32_t b = m_nails[v][u].first; b < m_nails[v][u].end; ++b)
                {
                    // Comes before the comparison of heights, since nails on both sides of a
                    // narrow cut may overlap in full and would be united at once.
                    if (HasWirePassed(m_stretches[a].box, m_stretches[b].box))
                        continue;
                    // Positive where both share heights, else the size of the gap with a minus: 0
                    // to 10 beside 12 to 20 gives 10 - 12 = -2. With a precision of 0.5 the limit
                    // is -4.5, so that pair becomes a doubt, while a gap of 5 is dropped. Diagonal
                    // neighbours are never certain, however much they overlap.
                    const float overlap = std::min(m_stretches[a].box.max.z, m_stretches[b].box.max.z) -
                                          std::max(m_stretches[a].box.min.z, m_stretches[b].box.min.z);
                    if (overlap > certain && alongX * alongY == 0)
                        sets.Unite(a, b);
                    else if (overlap > -kWidestGap * m_stock.GetPrecision())
                        doubts.emplace_back(a, b);
                }
            }
        const auto* const stock = m_stock.FindExtended();
        // Height fields end here with their certain joins, and the doubts are dropped.
        if (!stock)
            return;
        geom::TAlignedBox3<float> space;
        for (const NailStretch& stretch : m_stretches)
            space.Extend(stretch.box.Grown(m_stock.GetPrecision())); // as far as the next nails
        // Runs before the doubts are settled, because pairs that it joins spare JoinBySurface a
        // look at the surface.
        JoinOverTabs(
            *stock, space, [this](int, const Place& nail, float height) { return FindStretch(nail, height); }, sets);
        JoinBySurface(*stock, doubts, sets);
    }

    /// Whether a wire has gone through between two nails, which may stand too far apart to be touched. A short wire may
    /// leave material above or below itself.
    bool HasWirePassed(const geom::TAlignedBox3<float>& a, const geom::TAlignedBox3<float>& b) const
    {
        constexpr float kInside = 0.01f; // precisions
        const auto* const stock = m_stock.FindExtended();
        if (!stock || stock->GetWireCuts().IsEmpty())
            return false;
        const WireCuts& wires = stock->GetWireCuts();
        const float low = std::max(a.min.z, b.min.z) + kInside * m_stock.GetPrecision();
        const float high = std::min(a.max.z, b.max.z) - kInside * m_stock.GetPrecision();
        // If the nails share no height, low exceeds high and the middle falls into the gap. With 0
        // to 10 and 12 to 20 it is 11, and clamping takes the ends at 10 and 12.
        const float middle = (low + high) / 2;
        const auto getNearest = [](const auto& nail, float height) -> Point {
            return {nail.min.x, nail.min.y, std::clamp(height, nail.min.z, nail.max.z)};
        };
        const auto hasPassedAt = [&](float height) {
            return wires.HavePassed(std::array{getNearest(a, height), getNearest(b, height)});
        };
        // One height that no wire has cut is enough to leave a bridge, so all three must be cut.
        // Without a common range only the middle counts.
        return hasPassedAt(middle) && (high <= low || (hasPassedAt(low) && hasPassedAt(high)));
    }

    /// The one at a height on a nail.
    std::uint32_t FindStretch(const Place& nail, float height) const
    {
        const std::int32_t u = nail[0] - m_firstPoint[0];
        const std::int32_t v = nail[1] - m_firstPoint[1];
        // What a nail beyond the margin holds can't be told here. That is another answer than the
        // one for a known nail without material at this height.
        if (std::min(u, v) < 0 || std::max(u, v) >= PlaceSet::kSide)
            return kUnknownMaterial;
        for (std::uint32_t k = m_nails[v][u].first; k < m_nails[v][u].end; ++k)
            if (m_stretches[k].box.min.z <= height && height <= m_stretches[k].box.max.z)
                return k;
        return kNoMaterial;
    }

    void JoinBySurface(const qdvExtFieldWorkpiece& stock,
        const std::vector<std::pair<std::uint32_t, std::uint32_t>>& doubts, qdvDsu& sets) const
    {
        constexpr std::int32_t kStep = PlaceSet::kSide / 2;
        const Scaling levels = Dual::BlockCrossings::GetAxes(stock)[2];
        std::map<std::int32_t, BlockConnections> surfaces; // some levels each
        for (const auto& [a, b] : doubts)
        {
            // An earlier doubt may have joined them by now, so perhaps no surface has to be built.
            if (sets.Find(a) == sets.Find(b))
                continue;
            const auto& p = m_stretches[a].box;
            const auto& q = m_stretches[b].box;
            const float top = std::min(p.max.z, q.max.z);
            // Tops in the same band of kStep levels share one surface, which begins half a step
            // below the band. If kSide were 32, level 40 would give step 2 and a first level of
            // 24; kSide levels from there reach to 55 and leave 8 on either side of the band from
            // 32 to 47.
            const auto step = static_cast<std::int32_t>((top - levels.start) / levels.spacing) / kStep;
            const Place first{m_firstPoint[0], m_firstPoint[1], kStep * step - kStep / 2};
            BlockConnections& surface = surfaces.try_emplace(step, stock, first).first->second;
            const std::uint32_t piece = surface.Find(2, m_places[a], p.min.z, p.max.z);
            // Two nails of which the surface knows nothing both get kNothing, and that must not
            // pass for a connection.
            if (piece != BlockConnections::kNothing && piece == surface.Find(2, m_places[b], q.min.z, q.max.z))
                sets.Unite(a, b);
        }
    }

    const qdvWorkpiece& m_stock;
    Place m_firstPoint;
    std::vector<NailStretch> m_stretches;
    std::vector<Place> m_places;
    // Indices into m_stretches, by row and then by column.
    std::array<std::array<Range, PlaceSet::kSide>, PlaceSet::kSide> m_nails{};
};

/// Calls `use(stretch, place, low, high)` for the material on nails, with the place of its nail in the block and where
/// it begins and ends, maybe in other blocks.
template <class Use>
void ForEachStretch(const qdvWorkpiece& stock, const qdvBoard& surface, const MaterialBlocks& blocks,
    const Place& block, bool withNeighbours, const Use& use)
{
    const std::uint32_t direction = surface.GetDirection();
    const std::pair<float, float> range = blocks.GetRange(block, static_cast<int>(direction));
    const bool hasUnderside = stock.IsExtendedModel(); // nothing cuts that of a height field
    const NailVolumes& volumes = stock.GetNailVolumes();
    qdvBoard::Room room;
    ForEachNail(surface.GetFirstAxis(), surface.GetSecondAxis(), static_cast<int>(direction), GetFirstPoint(block),
        withNeighbours,
        [&](std::int32_t i, std::int32_t j, const Place& place)
        {
            const std::size_t index = surface.GetIndex(i, j);
            const qdvBoard::Points nail = surface.ReadNail(index, room);
            const NailVolumes::Nail measure = volumes.GetNail(direction, i, j);
            const float x = surface.GetFirstAxis().GetCoordinate(i);
            const float y = surface.GetSecondAxis().GetCoordinate(j);
            const auto getPlace = [&](const qdvSurfaceElement& point, float place, bool isEnd)
            { return measure.GetPlace(place, isEnd ? point.data.normal : NailVolumes::Vector()); };
            // Points come in pairs, where material begins and where it ends. Adding on the left
            // keeps an empty nail from wrapping around, as size() - 1 would.
            for (std::uint32_t entry = 0; entry + 1 < nail.size(); entry += 2)
            {
                const float low = surface.GetBase() + nail[entry].height;
                const float high = surface.GetBase() + nail[entry + 1].height;
                if (high < range.first || low >= range.second)
                    continue;
                const float first = std::max(low, range.first);
                const float last = std::min(high, range.second);
                // An end right on the limit between two blocks counts for the upper one alone, as
                // a range holds its lower limit but not its upper one. So no end shows up in two
                // blocks.
                const std::array hasEnd{hasUnderside && low >= range.first, high < range.second};
                // A normal counts only at a real end. Where a limit cuts the material, both blocks
                // pass the same height and the same default vector, so their volumes add up to
                // that of the uncut material.
                use(NailStretch{direction, index, entry, hasEnd,
                        {nail[entry].data.chunkId, nail[entry + 1].data.chunkId},
                        util::FromNewZ(direction, geom::TAlignedBox3<float>{{x, y, first}, {x, y, last}}),
                        measure.area *
                            (getPlace(nail[entry + 1], last, hasEnd[1]) - getPlace(nail[entry], first, hasEnd[0]))},
                    place, low, high);
            }
        });
}
} // namespace

MaterialBlocks::MaterialBlocks(qdvWorkpiece& workpiece) : EqualBlocks(workpiece.GetNailAxes(), kSize, 0) {}

std::pair<float, float> MaterialBlocks::GetRange(const Place& block, int axis) const
{
    constexpr float kFar = std::numeric_limits<float>::max();
    // A block reaches from its first own point to that of the next block. The outermost ones are
    // open, so material that sticks out of the grid still falls into a block.
    return {block[axis] == 0 ? -kFar : m_axes[axis].GetCoordinate(kSize * block[axis]),
        block[axis] == GetAll().last[axis] ? kFar : m_axes[axis].GetCoordinate(kSize * (block[axis] + 1))};
}

std::vector<NailStretch> FindStretches(const qdvWorkpiece& workpiece, const MaterialBlocks& blocks, const Place& block)
{
    std::vector<NailStretch> stretches;
    // Leaving out the neighbours gives each nail to one block across its axis, so no material is
    // listed twice. The piece numbers stay 0.
    for (const qdvBoard* const board : workpiece.GetBoards())
        ForEachStretch(workpiece, *board, blocks, block, false,
            [&](const NailStretch& stretch, const Place&, float, float) { stretches.push_back(stretch); });
    return stretches;
}

BlockMaterial FindBlockMaterial(const qdvWorkpiece& workpiece, const MaterialBlocks& blocks, const Place& block)
{
    if (!workpiece.HasLevelNails())
    {
        UprightMaterial material(workpiece, GetFirstPoint(block));
        // The neighbours are needed here, as the margins show what joins across a border.
        ForEachStretch(workpiece, *workpiece.GetBoards().front(), blocks, block, true,
            [&](const NailStretch& stretch, const Place& nail, float, float) { material.Add(stretch, nail); });
        return material.FindPieces();
    }

    // A stock with level nails must be an extended one, since the pointer is followed at once.
    const qdvExtFieldWorkpiece& stock = *workpiece.FindExtended();
    BlockMaterial result;
    const Dual::BlockContent content = Dual::FindContent(stock, GetFirstPoint(block));
    if (content == Dual::BlockContent::Air)
        return result;
    if (content == Dual::BlockContent::Material)
    {
        // The piece number 0 that FindStretches leaves fits the single piece counted below.
        result.stretches = FindStretches(stock, blocks, block);
        result.pieceCount = 1;
        result.isFull = true;
        return result;
    }

    BlockConnections connections(stock, GetFirstPoint(block));
    PieceNumbers numbers;
    std::vector<bool> areAlone;
    const auto add = [&](const NailStretch& stretch, const Place& nail, float low, float high)
    {
        // Asks with the whole extent of the material, even where it leaves the block. If no set
        // holds it, it gets a number of its own, so that two such stretches aren't taken for one
        // piece.
        const std::uint32_t set = connections.Find(static_cast<int>(stretch.direction), nail, low, high);
        areAlone.push_back(set == BlockConnections::kNothing);
        result.stretches.push_back(stretch);
        result.stretches.back().piece = areAlone.back() ? numbers.GetAnother() : numbers.Get(set);
    };
    for (const qdvListSurface& surface : stock.GetSurfaces())
        ForEachStretch(stock, surface, blocks, block, false, add);
    // areAlone has one entry for each stretch, in the same order. Material that goes on at both
    // ends goes into both lists.
    for (std::size_t i = 0; i < areAlone.size(); ++i)
        for (const int side : {0, 1})
            if (const NailStretch& stretch = result.stretches[i]; !stretch.hasEnd[side])
                result.passages[stretch.direction][side].push_back({stretch.piece, areAlone[i]});
    for (int axis = 0; axis < 3; ++axis)
        for (const int side : {0, 1})
            for (const std::uint32_t set : connections.FindBorder(axis, side == 1))
                result.borders[axis][side].push_back(numbers.Get(set));
    // Must come last, because the borders may bring sets that no nail has met, and these get their
    // numbers only in the loop above.
    result.pieceCount = numbers.GetCount();
    return result;
}
} // namespace Verifier
