/*
 * Divides a height field into right triangles that are just small enough in each place and hands
 * out the triangles of its top, sides and bottom. The constructor does the dividing: it finds the
 * kinds of the nails, refines the patches in parallel into marks of their own, then merges these
 * into one grid and closes it. Marks are bits at nails: corners of the top's and the bottom's
 * triangles, edges with a border, and cells that need more than plain triangles. The later calls
 * read these marks; cells with borders go to a FieldLines object that the caller passes along. The
 * steps depend on their order, as kinds decide how patches are refined, and closing needs the
 * marks of the patches around.
 */
#include "qdVerifierCore/src/triangulation/fields/qdvROAMTerrain.h"

#include "foundation/ParallelFor.h"
#include "foundation/float_mask_scope.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdverifiermath/Range.h"

#include <algorithm>
#include <cmath>

namespace Verifier::Roam
{
namespace
{
constexpr std::int32_t kWay = qdvROAMPatchGrid::kPatchSize; // the division of a patch also depends on those around it
// GetDivision looks up to kSight nails beyond a patch, so the patches and kinds around the part
// must reach at least as far.
static_assert(kWay >= qdvROAMTerrain::kSight);

/// How far from the part nails matter: patches there may change its division, and nails around them their kinds.
constexpr std::int32_t kAround = kWay + qdvROAMPatchGrid::kPatchSize + 1 + kReachOfFaces;

// Whoever adds these to a nail must make sure that the neighbour exists; FindSlopes leaves out the
// outermost nails for that.
constexpr std::array<GridPoint, 4> kWays{{{1, 0}, {-1, 0}, {0, 1}, {0, -1}}};

/// Whether a grid triangle has a point that is wanted. All its sides lie along the axes or the diagonals, so it is what
/// is left of its bounds in these four directions. If it reaches beyond the last point, all within its bounds count.
template <class IsWanted>
bool HasAny(const GridTriangle& triangle, GridPoint last, const IsWanted& isWanted)
{
    // Gives the least and the greatest value of a measure over the three corners. As the measures
    // are linear, no point of the triangle lies outside them.
    const auto getBounds = [&triangle](const auto& measure) {
        return std::minmax({measure(triangle.start), measure(triangle.end), measure(triangle.apex)});
    };
    const auto [left, right] = getBounds([](GridPoint p) { return p.x; });
    const auto [low, high] = getBounds([](GridPoint p) { return p.y; });
    const auto [leastSum, mostSum] = getBounds([](GridPoint p) { return p.x + p.y; });
    const auto [leastGap, mostGap] = getBounds([](GridPoint p) { return p.x - p.y; });
    const bool isInside = right <= last.x && high <= last.y;
    // For the corners {4, 0}, {0, 4} and {0, 0}, sums run from 0 to 4 and gaps from -4 to 4. Row 1
    // then ends at min(4, 4 - 1, 4 + 1) = 3 and row 3 at 1, which are the points up to the long
    // side.
    for (std::int32_t y = low; y <= std::min(high, last.y); ++y)
    {
        const std::int32_t end = isInside ? std::min({right, mostSum - y, mostGap + y}) : std::min(right, last.x);
        for (std::int32_t x = isInside ? std::max({left, leastSum - y, leastGap + y}) : left; x <= end; ++x)
            if (isWanted(GridPoint{x, y}))
                return true;
    }
    return false;
}

/// The plane through the heights at the corners of a triangle.
class Plane
{
public:
    template <class GetHeightAt>
    Plane(const GridTriangle& triangle, const GetHeightAt& getHeight)
        : m_apex(triangle.apex), m_height(getHeight(triangle.apex))
    {
        // As both short sides are equally long and square to each other, the slope is the sum of
        // their own slopes, without solving equations. With the apex {0, 0} at height 1, the start
        // {4, 0} at 3 and the end {0, 4} at 1, the square is 16, riseA is 2 / 16 and m_slopeX is
        // 0.125 * 4 = 0.5; {2, 0} then lies at 2.
        const GridPoint a = triangle.start - triangle.apex;
        const GridPoint b = triangle.end - triangle.apex; // as long as the other side and square to it
        const auto square = static_cast<float>(a.x * a.x + a.y * a.y);
        const float riseA = (getHeight(triangle.start) - m_height) / square;
        const float riseB = (getHeight(triangle.end) - m_height) / square;
        m_slopeX = riseA * a.x + riseB * b.x;
        m_slopeY = riseA * a.y + riseB * b.y;
    }

    float GetHeight(GridPoint p) const { return m_height + m_slopeY * (p.y - m_apex.y) + m_slopeX * (p.x - m_apex.x); }

    /// How many times farther the plane is straight above a point than at its nearest.
    float GetSteepness(float spacingX, float spacingY) const
    {
        // The slopes are rises from nail to nail, so they must be divided by the spacing before
        // they tell an angle. A plane that rises by 1 per unit of length along X gives the square
        // root of 2.
        const float x = m_slopeX / spacingX;
        const float y = m_slopeY / spacingY;
        return std::sqrt(1 + x * x + y * y);
    }

private:
    GridPoint m_apex;
    float m_height;
    float m_slopeX;
    float m_slopeY;
};

/// The cell that holds one of the smallest triangles.
GridPoint GetCell(const GridTriangle& half)
{
    // The long side of such a triangle is a diagonal of the cell, so the least coordinates of its
    // ends are the first nail: {5, 2} and {4, 3} give {4, 2}.
    return {std::min(half.start.x, half.end.x), std::min(half.start.y, half.end.y)};
}

// Takes one more value into a running checksum. The result depends on the order of the values, so
// callers must go through them in a fixed order.
std::uint64_t Mix(std::uint64_t sum, std::uint64_t value)
{
    constexpr std::uint64_t kSpread = 0x9E3779B97F4A7C15;
    sum = (sum ^ value) * kSpread;
    // A product carries changes to higher bits only, so the upper half is brought down to let the
    // lower bits depend on it, too.
    return sum ^ sum >> 32;
}
} // namespace

// Without `findKind`, m_kinds gets a last point before its first one and stays empty, which later
// tells that no picture is made. GetFirstNail and GetLastNail read m_first, m_end and m_last, so
// these members must be declared before m_kinds and m_grid.
qdvROAMTerrain::qdvROAMTerrain(const qdvHeightField2d& field, float tolerance, std::int32_t threadCount,
    const AlignedBox& part, const Dual::KindFinder& findKind, const ToolWays* toolWays,
    qdvROAMPatchGrid::KnownPatches* known, const AlignedBox& changed)
    : m_field(field),
      m_last{field.GetAxisX().count - 1, field.GetAxisY().count - 1},
      m_first(FindNail(part.min)),
      m_end(FindNail(part.max)),
      m_kinds(GetFirstNail(kAround), findKind ? GetLastNail(kAround) : GridPoint{-1, -1}),
      m_borders(field, {0, 0}, field.GetAxisX(), field.GetAxisY(), FieldBorders::kLowestWall * field.GetAxisX().spacing,
          WallPassage::kSight, m_kinds, findKind),
      m_toolWays(toolWays),
      m_grid(m_last, GetFirstNail(kWay), GetLastNail(kWay))
{
    // Must come before the patches are refined, as IsTooLarge compares the kinds of nails.
    if (findKind)
        FindKinds(findKind, threadCount);
    qdvROAMPatchGrid::KnownPatches none;
    // Patches are kept in the caller's list if there is one, so that the next terrain can take
    // them over; else in a list that ends with the constructor.
    qdvROAMPatchGrid::KnownPatches& all = known ? *known : none;
    all.resize(GetPatchCount());
    const std::vector<std::int32_t> patches = FindPatches(GetFirstNail(kWay), GetLastNail(kWay));
    const auto refine = [&](std::int32_t i)
    {
        // A patch is refined anew if it isn't known or if the change reaches into its space, which
        // is wider than the patch itself. Each call writes just its own entry, so the threads need
        // no lock.
        if (auto& patch = all[patches[i]]; !patch || GetSpace(patches[i]).Overlaps(changed))
            patch = std::make_shared<const Marks>(RefinePatch(patches[i], tolerance));
    };
    misc::ParallelFor(static_cast<std::int32_t>(patches.size()), refine, threadCount);
    // The marks of patches side by side overlap, as they have a margin, so they are merged one
    // after the other.
    for (const std::int32_t patch : patches)
        m_grid.Add(*all[patch]);
    // Closing the top may add corners along the sides of the stock. So the bottom can take them
    // over only afterwards, and must then be closed itself, as the new corners may call for others
    // inside.
    m_grid.Close(kTop);
    KeepBorderTogether();
    m_grid.Close(kBottom);
}

GridPoint qdvROAMTerrain::FindNail(const AlignedBox::Vector& place) const
{
    return {SI::FindNearestLine(m_field.GetAxisX(), place.x), SI::FindNearestLine(m_field.GetAxisY(), place.y)};
}

void qdvROAMTerrain::FindKinds(const Dual::KindFinder& findKind, std::int32_t threadCount)
{
    const auto [first, last] = m_kinds.GetBounds();
    const auto findRow = [&, first = first, last = last](std::int32_t row)
    {
        GridPoint nail = first + GridPoint{0, row};
        std::size_t index = m_field.GetIndex(nail.x, nail.y);
        for (Dual::SurfaceKind* kind = &m_kinds[nail]; nail.x <= last.x; ++nail.x, ++index, ++kind)
        {
            // Nails with the same data as the one before take over its kind, which spares calls of
            // `findKind`. The test for the first column must stand first: there, kind[-1] would
            // belong to another row or lie before the values.
            const bool isKnown = nail.x > first.x && m_field.HasSameData(index, index - 1) &&
                                 kind[-1] != Dual::kHidden && // perhaps only there
                                 m_borders.GetHeight(nail) > 0;
            *kind = isKnown ? kind[-1] : findKind(m_borders.GetData(nail), m_borders.GetTop(nail));
        }
    };
    misc::ParallelFor(last.y - first.y + 1, findRow, threadCount);
    // Gets the kinds of all rows at once, so it has to wait until the loop has filled them.
    JoinFaces(m_borders, m_kinds, false, m_toolWays);
}

qdvROAMTerrain::Marks qdvROAMTerrain::RefinePatch(std::int32_t patch, float tolerance) const
{
    constexpr GridPoint kAside{2, 2}; // cells at borders beside the patch have marks, too
    const auto [first, last] = GetNails(patch);
    Marks marks(first - kAside, last + kAside);
    m_grid.Visit(patch,
        [&](const GridTriangle& triangle)
        {
            // The order of the tests matters: beyond the field there is nothing to compare, and
            // the smallest triangles have no nail in the middle of their long side. IsTooLarge
            // comes last because it may look at each nail of the triangle.
            const bool isHalved = IsInField(triangle) && !triangle.IsSmallest() && IsTooLarge(triangle, tolerance);
            if (isHalved)
                marks[triangle.GetMiddle()] |= kTop;
            else
                MarkBorders(triangle, marks);
            return isHalved;
        });
    if (m_toolWays)
    {
        // Both read m_toolWays without a test of their own. They add borders that the heights of
        // the nails alone don't show.
        MarkThinCuts(patch, marks);
        MarkNotches(patch, marks);
    }
    return marks;
}

/// Marks the borders in a triangle that needn't be halved. Only the smallest ones have some, unless thin walls stand
/// between the nails of a larger one.
void qdvROAMTerrain::MarkBorders(const GridTriangle& triangle, Marks& marks) const
{
    const auto& [start, end, apex] = Fit(triangle);
    if (!IsInField(triangle))
        return;
    // Going on to the halves marks no corners here. If a border is found farther down, MarkCell
    // marks the nails of its cell, and closing the grid then halves the larger triangles around
    // it.
    if (!triangle.IsSmallest())
    {
        if (m_borders.MayHideWall({start, end, apex}, m_toolWays))
            for (const GridTriangle& half : {triangle.GetFirstHalf(), triangle.GetSecondHalf()})
                MarkBorders(half, marks);
        return;
    }
    // The two short sides are edges of the grid. The long one is a diagonal of the cell, where no
    // border is looked for.
    for (const GridPoint other : {start, end})
    {
        // An edge is named by its lower nail, whichever way the triangle runs: the apex {3, 5} and
        // the other end {3, 4} give the nail {3, 4} and a way along Y.
        const FieldEdge edge{{std::min(apex.x, other.x), std::min(apex.y, other.y)}, apex.y == other.y};
        const std::uint8_t known = edge.isAlongX ? kKnownAlongX : kKnownAlongY; // from beyond it
        if (marks[edge.nail] & known)
            continue;
        // Set before the test, as MarkBorder may come back to this edge through the triangles of
        // the cells beside it.
        marks[edge.nail] |= known;
        if (m_borders.IsBetween(edge.nail, edge.GetEnd()) ||
            m_borders.MayHideWall({edge.nail, edge.GetEnd()}, m_toolWays))
            MarkBorder(edge, marks);
    }
}

/// Marks cells where a tool has passed between the nails without meeting any. Wide tools can do that only with the
/// lowest part of their tips.
void qdvROAMTerrain::MarkThinCuts(std::int32_t patch, Marks& marks) const
{
    // No place in a square cell is farther from its nearest nail than half the diagonal, 0.7071
    // nail distances; this is just above it.
    constexpr float kFarthest = 0.71f; // from the nearest nail, in nail distances
    constexpr float kStep = 0.25f;
    const float spacing = m_field.GetAxisX().spacing;
    const auto [first, last] = GetNails(patch);
    const AlignedBox::Vector start = m_borders.GetFoot(first);
    const AlignedBox::Vector end = m_borders.GetFoot({std::min(last.x, m_last.x), std::min(last.y, m_last.y)});
    const AlignedBox space{{start.x, start.y, -AlignedBox::kFar}, {end.x, end.y, start.z + m_field.GetFullHeight()}};
    for (const ToolWays::Group& group : m_toolWays->GetGroups())
        for (const ToolWays::Cutter& cutter : group.cutters)
        {
            // The height that the cutter has reached above its tip at the farthest place from a
            // nail, with a little more for the steps of its profile. With a spacing of 1, a radius
            // of 5 and 50 heights, the distance is 0.71 + 5 / 50 = 0.81. If the cutter is still as
            // low as the lowest wall there, what it cuts unnoticed is too low to count.
            const float thin = cutter.GetLeastHeight(kFarthest * spacing + cutter.radius / cutter.heights.size());
            if (thin <= m_borders.GetLowestWall())
                continue;
            for (const ToolWays::Piece& piece : group.FindPieces(space))
            {
                const AlignedBox::Vector way = piece.to - piece.from;
                // The stretch of the piece to look at, from 0 at its start to 1 at its end. Bent
                // pieces aren't clipped; their places outside are sorted out one by one below.
                Range<float> inside{0, 1};
                for (const int axis : {0, 1})
                    if (piece.bend == 0)
                        Clip(inside, piece.from[axis], way[axis], {space.min[axis], space.max[axis]});
                const float length = std::hypot(way.x, way.y) * (inside.last - inside.first);
                // At least one step, so that the division below is defined for a piece that goes
                // straight down. A way of 1.5 nail distances gives 1.5 / 0.25 = 6 steps and thus 7
                // places.
                const int count = std::max(static_cast<int>(std::ceil(length / (kStep * spacing))), 1);
                for (int i = 0; i <= count && !inside.IsEmpty(); ++i)
                    if (const AlignedBox::Vector tip =
                            piece.GetPlace(std::lerp(inside.first, inside.last, i * 1.0f / count));
                        space.Contains(tip))
                        MarkThinCut(cutter, thin, tip, marks);
            }
        }
}

qdvROAMTerrain::Slopes qdvROAMTerrain::FindSlopes(std::int32_t patch) const
{
    const auto [low, high] = GetNails(patch);
    // The outermost nails are left out, so the four neighbours asked for below exist.
    const GridPoint first{std::max(low.x, 1), std::max(low.y, 1)};
    const GridPoint last{std::min(high.x, m_last.x - 1), std::min(high.y, m_last.y - 1)};
    Slopes slopes;
    for (GridPoint nail = first; nail.y <= last.y; ++nail.y)
    {
        std::size_t index = m_field.GetIndex(first.x, nail.y);
        for (nail.x = first.x; nail.x <= last.x; ++nail.x, ++index)
            if (const AlignedBox::Vector& normal = m_field.GetNormal(index); normal.x != 0 || normal.y != 0)
            {
                const float height = m_borders.GetHeight(nail);
                float lowest = height;
                for (const GridPoint way : kWays)
                    lowest = std::min(lowest, m_borders.GetHeight(nail + way));
                // With no lower neighbour, there is no fall at this nail that a notch could cut
                // into.
                if (lowest == height)
                    continue;
                const AlignedBox::Vector foot = m_borders.GetFoot(nail);
                slopes.nails.push_back(nail);
                // The box is an upright line from the lowest neighbour's height to the nail's own.
                // It is added together with the nail, so the number of a fall is also the index of
                // its nail.
                slopes.falls.Add({{foot.x, foot.y, foot.z + lowest}, {foot.x, foot.y, foot.z + height}});
            }
    }
    return slopes;
}

/// Marks the edges that the corner of a notch crosses. Roughing with a flat tool may cut notches into a slope that is
/// finished later. Some nails meet the notch and others don't, but where the rim of the tool was tells its corner.
void qdvROAMTerrain::MarkNotches(std::int32_t patch, Marks& marks) const
{
    constexpr float kFlat = 0.9f; // of the radius, at least
    const auto [nails, falls] = FindSlopes(patch);
    // The search below starts with a box taken from the levels of the falls, so there must be at
    // least one.
    if (nails.empty())
        return;
    for (const ToolWays::Group& group : m_toolWays->GetGroups())
        for (const ToolWays::Cutter& cutter : group.cutters)
        {
            // Leaves out cutters that have risen by more than the lowest wall at nine tenths of
            // their radius, such as 4.5 for a radius of 5: they have no flat end whose rim leaves
            // a clear corner.
            if (cutter.GetLeastHeight(kFlat * cutter.radius) > m_borders.GetLowestWall())
                continue;
            // MarkNotch turns down nails that are this far or farther from the way, so a wider
            // search would find nothing more.
            const float aside = cutter.radius + GetWayBeside();
            const float rim = cutter.GetLeastHeight(cutter.radius) + m_borders.GetLowestWall();
            const AlignedBox::Vector reach(aside, aside, rim); // nails that the tool has passed end below its rim
            // First the pieces that come near any of the falls, then for each of them the falls
            // near it; this avoids comparing every piece with every nail.
            for (const ToolWays::Piece& piece : group.FindPieces(falls.GetLevels().back().front().Grown(reach)))
                falls.ForEach(piece.GetBox().Grown(reach),
                    [&, &slopes = nails](std::size_t slope) { MarkNotch(cutter, piece, slopes[slope], marks); });
        }
}

/// Marks the edges from a nail on which a tool has passed the next nail, but not this one.
void qdvROAMTerrain::MarkNotch(
    const ToolWays::Cutter& cutter, const ToolWays::Piece& piece, GridPoint nail, Marks& marks) const
{
    // Both values have a sign: the first is negative for nails under the tool, the second for
    // nails that end below the tip.
    const auto look = [&](GridPoint other) // how far beyond the rim it is, and above the tip
    {
        const AlignedBox::Vector foot = m_borders.GetFoot(other);
        const AlignedBox::Vector way = piece.FindNearest(foot) - foot;
        return std::pair(std::hypot(way.x, way.y) - cutter.radius, m_borders.GetHeight(other) - way.z);
    };
    const auto [beyond, above] = look(nail);
    // Goes on only with a nail that the tool has just missed and that stands above its tip by more
    // than the lowest wall.
    if (beyond <= 0 || beyond >= GetWayBeside() || above <= m_borders.GetLowestWall())
        return;
    // Estimates the height of the slope at the rim, between the two nails. If this nail is 0.3
    // beyond the rim and 2 above the tip, and the next one 0.7 inside and level with the tip, it
    // is lerp(2, 0, 0.3 / 1.0) = 1.4. The divisor can't be zero, as `beyond` is positive and
    // `behind` isn't.
    for (const GridPoint way : kWays)
        if (const auto [behind, below] = look(nail + way);
            behind <= 0 && std::lerp(above, below, beyond / (beyond - behind)) > m_borders.GetLowestWall())
            MarkBorder({std::min(nail, nail + way), way.y == 0}, marks);
}

void qdvROAMTerrain::MarkThinCut(
    const ToolWays::Cutter& cutter, float thin, const AlignedBox::Vector& tip, Marks& marks) const
{
    // The place of the tip in nail distances from the first nail of the field. The caller passes
    // only tips inside the patch, so it isn't negative and the cast rounds down: for 7.6, adding
    // 0.5 gives the nearest nail 8, adding 0 the cell 7.
    const AlignedBox::Vector way = tip - m_borders.GetFoot({0, 0});
    const AlignedBox::Vector place(way.x / m_field.GetAxisX().spacing, way.y / m_field.GetAxisY().spacing, 0);
    const auto getNail = [&place](float aside) -> GridPoint {
        return {static_cast<std::int32_t>(place.x + aside), static_cast<std::int32_t>(place.y + aside)};
    };
    // Heights of nails count from the base, so the tip is brought to that measure. The lowest wall
    // on top keeps tiny differences from counting as cuts.
    const float lowest = tip.z - m_field.GetBase() + m_borders.GetLowestWall();
    if (m_borders.GetHeight(getNail(0.5f)) <= lowest)
        return; // the nearest nail tells it
    // A tip right on the last row or column still belongs to the last cell, as no cell starts
    // there.
    const GridPoint cell{std::min(getNail(0).x, m_last.x - 1), std::min(getNail(0).y, m_last.y - 1)};
    bool isBelowAll = true;
    for (const FieldEdge& edge : FieldLines::GetEdges(cell))
    {
        // The lower end decides, so both nails of the edge must stand above the cut. If they rise
        // higher than `thin`, the edge isn't marked here.
        const float above = std::min(m_borders.GetHeight(edge.nail), m_borders.GetHeight(edge.GetEnd())) - lowest;
        const bool isBelow = above > 0 && above <= thin;
        const float beside = edge.isAlongX ? place.y - edge.nail.y : place.x - edge.nail.x;
        // The tool is higher where the edge passes beside its tip. With the tip 0.25 nail
        // distances beside the edge and a spacing of 2, its height at 0.5 is what the edge must
        // exceed to be cut.
        if (isBelow && above > cutter.GetLeastHeight(std::abs(beside) * m_field.GetAxisX().spacing))
            MarkBorder(edge, marks);
        isBelowAll &= isBelow;
    }
    // The cut may lie inside the cell without crossing an edge. HasHiddenCut reads this bit later,
    // so that such a cell is divided by finer nails.
    if (isBelowAll)
        MarkCell(cell, kCellWithBorders | kCellWithCut, false, marks);
}

void qdvROAMTerrain::MarkBorder(const FieldEdge& edge, Marks& marks) const
{
    const auto& [nail, isAlongX] = edge;
    marks[nail] |= isAlongX ? kBorderAlongX : kBorderAlongY;
    // An edge belongs to the cells on both of its sides: one along X from {4, 7} to {4, 7} and {4,
    // 6}. At the sides of the stock one of them doesn't exist.
    for (const GridPoint cell : {nail, nail - GridPoint{!isAlongX, isAlongX}})
        if (std::min(cell.x, cell.y) >= 0 && cell.x < m_last.x && cell.y < m_last.y)
        {
            // Must be read before MarkCell sets the bit. It keeps the search from going around
            // between neighbouring cells without end.
            const bool isKnown = marks[cell] & kCellWithBorders;
            // The bottom needs corners here only if the border is its outline, between a filled
            // nail and an empty one.
            MarkCell(cell, kCellWithBorders, IsFilled(nail) != IsFilled(edge.GetEnd()), marks);
            // Going on may mark the cells beside this one, whose nails reach from one before it to
            // two after it. GridPart doesn't check its bounds, so the search stops where the
            // margin of the marks can't hold them.
            if (!isKnown && marks.Contains(cell - GridPoint{1, 1}) && marks.Contains(cell + GridPoint{2, 2}))
                for (const GridPoint apex : {cell, cell + GridPoint{1, 1}}) // it may go on in a larger triangle
                    MarkBorders({cell + GridPoint{1, 0}, cell + GridPoint{0, 1}, apex}, marks);
        }
}

/// Marks a cell that isn't just a part of larger triangles. All of its nails become corners.
void qdvROAMTerrain::MarkCell(GridPoint cell, std::uint8_t bits, bool hasBottom, Marks& marks) const
{
    // The bits of a cell are stored at its first nail, while corners are marked at all four, so
    // that the halving goes down to this cell.
    marks[cell] |= bits;
    for (const GridPoint corner : {GridPoint{0, 0}, GridPoint{1, 0}, GridPoint{0, 1}, GridPoint{1, 1}})
        marks[cell + corner] |= hasBottom ? kTop | kBottom : kTop;
}

/// Whether a triangle must be halved: because a nail ends too far from it, or shows another kind. For pictures also
/// where the normals of the nails differ clearly.
bool qdvROAMTerrain::IsTooLarge(const GridTriangle& triangle, float tolerance) const
{
    constexpr float kLeastCosine = 0.975f; // between normals, which differ a little from scallop to scallop
    const Plane plane(triangle, [this](GridPoint p) { return m_borders.GetHeight(Fit(p)); });
    const bool hasKinds = !m_kinds.IsEmpty(); // only pictures do, and only they load the normals of nails
    const auto& [start, end, apex] = Fit(triangle);
    // In pictures, a triangle whose apex and another corner lie on steps is halved whatever the
    // tolerance.
    if (hasKinds && IsFilled(apex) && IsFilled(start) && IsFilled(end) &&
        (m_borders.AreOnSteps(apex, start) || m_borders.AreOnSteps(apex, end)))
        return true;
    // Keeps steps visible that are lower than the tolerance: with a least step of 0.2 and a
    // tolerance of 0.1, the limit is 0.05.
    const float nearest = hasKinds ? std::min(tolerance, m_borders.GetLeastStep(apex) / 4) : tolerance;
    const bool hasWall = IsOnBorder(start, end) || IsOnBorder(end, apex) || IsOnBorder(apex, start); // ends as nails do
    // The tolerance is meant square to the plane, but heights are compared straight up. At 45
    // degrees, 0.01 thus allows about 0.014. At the sides of the stock the smaller limit holds, as
    // the upper edge of the wall shows the difference in full.
    const float allowed = // straight up and down
        hasWall ? nearest : nearest * plane.GetSteepness(m_field.GetAxisX().spacing, m_field.GetAxisY().spacing);
    const bool isFilled = IsFilled(apex);
    const Dual::SurfaceKind kind = m_borders.GetKind(apex);
    const AlignedBox::Vector& normal = m_field.GetNormal(m_borders.GetIndex(apex));
    // As a nail that is empty where the apex is filled, or the reverse, counts as other, a larger
    // triangle that stays whole is either filled or empty throughout. ForEachTriangle relies on
    // that when it tests the apex alone.
    const auto isOther = [&](GridPoint nail)
    {
        const std::size_t index = m_borders.GetIndex(nail);
        const float height = m_borders.GetHeight(index);
        const AlignedBox::Vector& own = m_field.GetNormal(index);
        return std::abs(height - plane.GetHeight(nail)) > allowed || (height > 0) != isFilled ||
               (hasKinds && ((isFilled && m_kinds[nail] != kind) ||
                                (own != normal && Dot(own, normal) < kLeastCosine * Length(normal) * Length(own))));
    };
    return isOther(Fit(triangle.GetMiddle())) || HasAny(triangle, m_last, isOther); // mostly the middle tells it
}

/// Gives top and bottom the same corners along the sides of the stock, so that the walls fit to both. Inside the field
/// they meet at the smallest triangles.
void qdvROAMTerrain::KeepBorderTogether()
{
    // Does nothing if `high` lies before `low`, so the calls below need no test whether the grid
    // reaches a side: if its bounds start at row 24, there are no rows from 24 to 0.
    const auto keep = [this](GridPoint low, GridPoint high)
    {
        for (GridPoint point = low; point.y <= high.y; ++point.y)
            for (point.x = low.x; point.x <= high.x; ++point.x)
                if (HasMark(point, kTop))
                    m_grid[point] |= kBottom;
    };
    const auto [first, last] = m_grid.GetBounds();
    keep(first, {last.x, 0});
    keep(first, {0, last.y});
    // Runs to the end of the grid and not just to the last nail, as patches may reach beyond the
    // field and have corners there.
    keep({m_last.x, first.y}, last);
    keep({first.x, m_last.y}, last);
}

FieldLines qdvROAMTerrain::GetLines() const
{
    // The result refers to m_borders and to this terrain, so it mustn't outlive them. It also
    // remembers lines as it is used, so threads mustn't share one.
    return {m_borders,
        [this](const FieldEdge& edge) { return HasMark(edge.nail, edge.isAlongX ? kBorderAlongX : kBorderAlongY); },
        std::make_shared<SweptPlaces>(m_toolWays, m_field.GetNailTolerance())};
}

void qdvROAMTerrain::ForEachTriangle(std::int32_t patch, FieldLines& lines, const FieldTriangleHandler& handle) const
{
    const misc::float_mask_scope arithmetic; // of moves: sweeps go wrong where they miss
    const auto addFound = [&](const FieldTriangle& triangle)
    {
        const auto& [a, b, c] = triangle;
        // Passes on no triangle with two equal corners, as it has no area.
        if (a.position != b.position && b.position != c.position && c.position != a.position)
            handle(triangle);
    };
    m_grid.ForEachTriangle(patch, kTop,
        [&](const GridTriangle& place)
        {
            if (!IsInField(place))
                return;
            const auto& [start, end, apex] = Fit(place);
            if (place.IsSmallest() && HasMark(GetCell(place), kCellWithBorders))
            {
                // Unless borders beyond are wanted, cells with borders that are neither in the
                // part nor next to it are left out.
                if (!m_hasBordersBeyond && !IsInPart(GetCell(place)))
                    return;
                const auto around = lines.FindAround(GetCell(place));
                // The apexes of the two halves are opposite corners of the cell, so exactly one of
                // them has the cell's own y. Without this test, the surface of the cell would be
                // added twice.
                if (place.apex.y == GetCell(place).y) // one half stands for both
                    lines.AddCell(GetCell(place), around, addFound, HasHiddenCut(GetCell(place), around));
                return;
            }
            if (!IsFilled(apex))
                return;
            handle({MakeTop(m_borders, start), MakeTop(m_borders, end), MakeTop(m_borders, apex)});
            for (const auto& [from, to] : {std::pair(start, end), {end, apex}, {apex, start}})
                if (IsOnBorder(from, to))
                    AddSide(m_borders, from, to, {}, addFound);
        });
    m_grid.ForEachTriangle(patch, kBottom,
        [&](const GridTriangle& place)
        {
            const auto& [start, end, apex] = Fit(place);
            // The smallest triangles also look at the fourth nail of their cell: {5, 2}, {4, 3}
            // and the apex {4, 2} give {5, 3}. If it is empty, the outline of the bottom passes
            // through the cell, and both halves are left out here.
            if (!IsInField(place) || !IsFilled(apex) || !IsFilled(start) || !IsFilled(end) ||
                (place.IsSmallest() && !IsFilled(start + end - apex)))
                return;
            const auto make = [this](GridPoint nail) { return MakeBase(m_borders, nail, {0, 0, -1}); };
            // The start is followed by the apex, not by the end as on top, so the triangle faces
            // down.
            handle({make(start), make(apex), make(end)});
        });
}

void qdvROAMTerrain::ForEachSeamBeside(std::int32_t patch, FieldLines& lines, const FieldTriangleHandler& handle) const
{
    const misc::float_mask_scope arithmetic;
    const auto [low, high] = m_grid.GetBounds();
    // AddCell hands out the whole surface of a cell, but the rest of it belongs to the patch
    // beside this one, so only the seams pass.
    const auto handleSeam = [&](const FieldTriangle& triangle)
    {
        if (triangle[0].isOfSeam)
            handle(triangle);
    };
    const auto addSeams = [&, low = low, high = high](GridPoint cell)
    {
        // Must be tested before HasMark, which would otherwise look beyond the marks. The upper
        // bounds are left out because a cell also needs the nails after its first one.
        const bool isInGrid = cell.x >= low.x && cell.y >= low.y && cell.x < high.x && cell.y < high.y;
        if (!isInGrid || !HasMark(cell, kCellWithBorders) || !(m_hasBordersBeyond || IsInPart(cell)))
            return;
        const auto around = lines.FindAround(cell);
        const bool hasMore = HasHiddenCut(cell, around);
        if (lines.IsDivided(cell, around, hasMore))
            lines.AddCell(cell, around, handleSeam, hasMore);
    };
    const auto [first, end] = GetNails(patch);
    // Goes along the four sides at once, over the cells just outside. Those beyond the corners of
    // the patch share no edge with it and are left out.
    for (std::int32_t i = 0; i < qdvROAMPatchGrid::kPatchSize; ++i)
    {
        addSeams({first.x + i, first.y - 1});
        addSeams({first.x + i, end.y});
        addSeams({first.x - 1, first.y + i});
        addSeams({end.x, first.y + i});
    }
}

std::vector<std::int32_t> qdvROAMTerrain::FindPatches(GridPoint low, GridPoint high) const
{
    std::vector<std::int32_t> patches;
    for (std::int32_t patch = 0; patch < GetPatchCount(); ++patch)
    {
        const GridPoint first = m_grid.GetFirstPoint(patch);
        const GridPoint last = first + GridPoint{qdvROAMPatchGrid::kPatchSize, qdvROAMPatchGrid::kPatchSize};
        // Patches that just touch the bounds count, too: if `low` is at 32, the patch from 0 to 32
        // is taken as well as the one from 32 on.
        if (first.x <= high.x && first.y <= high.y && last.x >= low.x && last.y >= low.y)
            patches.push_back(patch);
    }
    return patches;
}

/// Whether a cell lies in the part or next to it.
bool qdvROAMTerrain::IsInPart(GridPoint cell) const
{
    return cell.x >= m_first.x - 1 && cell.y >= m_first.y - 1 && cell.x <= m_end.x + 1 && cell.y <= m_end.y + 1;
}

/// Whether a tool has cut something in a cell that crosses none of its edges.
bool qdvROAMTerrain::HasHiddenCut(GridPoint cell, const FieldLines::Around& lines) const
{
    const auto hasLine = [](const auto& line) { return line.has_value(); };
    // If a line crosses an edge, the cell's surface follows from its lines and the cut isn't
    // hidden.
    return HasMark(cell, kCellWithCut) && std::ranges::none_of(lines, hasLine);
}

GridPoint qdvROAMTerrain::GetFirstNail(std::int32_t reach) const
{
    return {std::max(m_first.x - reach, 0), std::max(m_first.y - reach, 0)};
}

GridPoint qdvROAMTerrain::GetLastNail(std::int32_t reach) const
{
    return {std::min(m_end.x + reach, m_last.x), std::min(m_end.y + reach, m_last.y)};
}

qdvROAMTerrain::AlignedBox qdvROAMTerrain::GetSpace(std::int32_t patch) const
{
    // Wider than the patch by kSight nails on each side and unlimited in height, so a change
    // nearby also makes the constructor refine the patch anew.
    const GridPoint first = m_grid.GetFirstPoint(patch) - GridPoint{kSight, kSight};
    const GridPoint last = first + GridPoint{1, 1} * (qdvROAMPatchGrid::kPatchSize + 2 * kSight);
    const auto& x = m_field.GetAxisX();
    const auto& y = m_field.GetAxisY();
    return {{x.GetCoordinate(first.x), y.GetCoordinate(first.y), -AlignedBox::kFar},
        {x.GetCoordinate(last.x), y.GetCoordinate(last.y), AlignedBox::kFar}};
}

// Sums up the kinds in and around a patch and the marks in it, so that two divisions can be
// compared by one number. `isFollowed` widens the view from kNear to kSight nails.
std::uint64_t qdvROAMTerrain::GetDivision(std::int32_t patch, bool isFollowed) const
{
    const std::int32_t sight = isFollowed ? kSight : kNear;
    const GridPoint first = m_grid.GetFirstPoint(patch);
    std::uint64_t division = 0;
    const auto [low, high] = m_kinds.GetBounds();
    // Cut to the nails whose kinds are known. If m_kinds is empty, its last point lies before its
    // first one, so the loop over the rows doesn't run.
    const std::int32_t startX = std::max(first.x - sight, low.x);
    const std::int32_t endX = std::min(first.x + qdvROAMPatchGrid::kPatchSize + sight, high.x);
    const std::int32_t endY = std::min(first.y + qdvROAMPatchGrid::kPatchSize + sight, high.y);
    for (std::int32_t y = std::max(first.y - sight, low.y); y <= endY; ++y)
    {
        const Dual::SurfaceKind* const row = &m_kinds[{startX, y}];
        // Takes in a kind only where it changes, together with its place in the row: for the kinds
        // 3, 3, 5 that is at 0 and 2. The first one always counts, as there is none before it.
        for (std::int32_t x = 0; x <= endX - startX; ++x)
            if (x == 0 || row[x] != row[x - 1])
                division = Mix(division + x, row[x]);
    }
    // The marks of tested edges are left out, as they just spare work while refining and don't
    // change the triangles.
    for (std::int32_t y = 0; y <= qdvROAMPatchGrid::kPatchSize; ++y)
        for (std::int32_t x = 0; x <= qdvROAMPatchGrid::kPatchSize; ++x)
            division = Mix(division, m_grid[first + GridPoint{x, y}] & ~(kKnownAlongX | kKnownAlongY));
    // The lowest bit tells the two ways of looking apart, so their numbers never match.
    return 2 * division + isFollowed;
}

bool qdvROAMTerrain::IsInField(const GridTriangle& triangle) const
{
    const auto& [start, end, apex] = triangle;
    // A triangle that starts at or beyond the last nail in X or Y covers no cell of the field. One
    // that merely reaches beyond it counts.
    return std::min({start.x, end.x, apex.x}) < m_last.x && std::min({start.y, end.y, apex.y}) < m_last.y;
}

bool qdvROAMTerrain::IsOnBorder(GridPoint a, GridPoint b) const
{
    // Both points must lie on the same side of the stock. With the last nail {40, 30}, {40, 2} and
    // {40, 6} do, but {38, 30} and {40, 28} don't, as the line between them cuts off a corner.
    return (a.x == b.x && (a.x == 0 || a.x == m_last.x)) || (a.y == b.y && (a.y == 0 || a.y == m_last.y));
}
} // namespace Verifier::Roam
