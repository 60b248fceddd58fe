/*
 * Cuts the surface of a workpiece into pieces that are made, and checked for changes, one at a
 * time. Create picks the way by the type of the workpiece: a height field gives one piece per
 * patch of its terrain, an extended field gives ranges of blocks. DropChanged answers whether a
 * piece still holds after changes; if not, Make builds it anew. What links the two is the division
 * kept in the surface for height fields, and the known blocks for extended ones.
 */
#include "qdVerifierCore/src/triangulation/qdvSurfacePieces.h"

#include "meshes/PointWelding.h"
#include "qdVerifierCore/src/triangulation/crossings/UprightNails.h"
#include "qdVerifierCore/src/triangulation/fields/SimplifyPlanes.h"
#include "qdVerifierCore/src/triangulation/fields/qdvROAMTerrain.h"
#include "qdVerifierCore/src/triangulation/reduction/ReduceSurface.h"
#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"
#include "qdVerifierCore/src/workpiece/VisitWorkpiece.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <array>

namespace Verifier
{
namespace
{
class PiecesOfField : public qdvSurfacePieces
{
public:
    // The terrain covers the changes and kReachOfDivision nails around them, since nails that far
    // away have a say in a division. It gets half the tolerance because its nails may lie up to
    // twice its own from the planes.
    PiecesOfField(const qdvHeightField2d& field, float tolerance, const Dual::KindFinder& findKind,
        const ToolWays* toolWays, Roam::qdvROAMPatchGrid::KnownPatches* patches, const AlignedBox& changed)
        : m_field(field),
          m_findKind(findKind),
          m_reached(Expand(changed, field, Roam::qdvROAMTerrain::kReachOfDivision)),
          m_terrain(
              field, tolerance / 2, qdvTriangulator::GetThreadCount(), m_reached, findKind, toolWays, patches, changed)
    {
    }

    std::int32_t GetCount() const override { return m_terrain.GetPatchCount(); }
    AlignedBox GetSpace(std::int32_t piece) const override { return m_terrain.GetSpace(piece); }
    AlignedBox GetBox(std::int32_t piece) const override
    {
        // Takes the kSight nails on each side off the space again, which leaves the patch itself;
        // heights stay as they are.
        return Expand(GetSpace(piece), m_field, -Roam::qdvROAMTerrain::kSight);
    }
    /// If no border was followed past the nails around, only changes near the piece matter.
    bool DropChanged(
        std::int32_t piece, KnownBlocks&, std::uint64_t division, std::span<const AlignedBox> changes) const override
    {
        const bool isFollowed = division % 2 != 0;
        const AlignedBox near = Expand(GetBox(piece), m_field, Roam::qdvROAMTerrain::kNear);
        const AlignedBox sight = isFollowed ? GetSpace(piece) : near;
        // Beyond m_reached no change has a say in the division, so it isn't asked for there.
        // Within, a change out of sight may still divide the piece differently. The same
        // isFollowed goes in again, as otherwise the numbers would differ in being odd even for
        // equal triangles.
        return std::ranges::none_of(changes, [&](const AlignedBox& change) { return change.Overlaps(sight); }) &&
               (!m_reached.Overlaps(GetBox(piece)) || m_terrain.GetDivision(piece, isFollowed) == division);
    }
    Dual::Surface Make(std::int32_t piece, KnownBlocks&, qdKinetraVerifierProgressHandler*) const override
    {
        Dual::Surface surface;
        // Vertex 0 stands for none in `ends` and `others`, and ends the chains in `before`. All
        // lists by vertex start with such a filler, so that one index fits them all.
        surface.vertices.emplace_back(); // belongs to no triangle
        surface.known.emplace_back();
        const auto [firstNail, lastNail] = m_terrain.GetNails(piece);
        constexpr int kHashBits = 12;
        GridPart<std::uint32_t> ends(firstNail, lastNail);              // vertices, which most triangles share
        std::vector<std::uint32_t> others(std::size_t(1) << kHashBits); // the last other vertex of each hash
        std::vector<std::pair<GridPoint, std::uint32_t>> before{{}};    // for each vertex, its nail, and another vertex
        std::vector<Dual::SurfaceKind> kinds;                           // of the first triangle at each vertex
        // Gives the index of a corner's vertex, adding it if there is none alike. A nail's end on
        // the top is found by its nail alone. Other corners must agree in position, nail and what
        // is known of them, so those at one place stay apart if their normals differ.
        const auto addVertex = [&](const FieldCorner& corner)
        {
            const bool isEnd = corner.place == FieldCorner::Place::Top && corner.isOnTop;
            if (isEnd && ends[corner.nail] > 0)
                return ends[corner.nail];
            // A zero normal means that the corner brings none of its own, and that of the nail
            // counts.
            const Dual::KnownVertex known{
                corner.normal == AlignedBox::Vector() ? m_terrain.GetBorders().GetNormal(corner.nail) : corner.normal,
                corner.place == FieldCorner::Place::Between || m_terrain.IsOnSide(corner.nail),
                corner.place != FieldCorner::Place::Between || corner.goesOn};
            std::uint32_t& last =
                isEnd ? ends[corner.nail] : others[cadcam::GetHash(corner.position) >> (64 - kHashBits)];
            for (std::uint32_t vertex = last; vertex > 0; vertex = before[vertex].second)
                if (surface.vertices[vertex] == corner.position && before[vertex].first == corner.nail &&
                    surface.known[vertex] == known)
                    return vertex;
            // The new vertex becomes the head of its chain and points to the former one. Its index
            // is the size before it is added.
            before.emplace_back(corner.nail, last);
            last = static_cast<std::uint32_t>(surface.vertices.size());
            surface.vertices.push_back(corner.position);
            surface.known.push_back(known);
            return last;
        };
        FieldLines lines = m_terrain.GetLines();
        m_terrain.ForEachTriangle(piece, lines,
            [&](const FieldTriangle& triangle)
            {
                const auto& [a, b, c] = triangle;
                const auto face = Normalized(Cross(b.position - a.position, c.position - a.position));
                const Dual::SurfaceKind kind = FindKind(triangle);
                // Returns before any vertex is added, so hidden triangles leave no unused ones
                // behind.
                if (kind == Dual::kHidden)
                    return;
                const std::array corners{addVertex(a), addVertex(b), addVertex(c)};
                // Only vertices just added get this kind; older ones keep that of their first
                // triangle. If a vertex came with kind 2 and a triangle of kind 3 now uses it, it
                // is on an edge.
                kinds.resize(surface.vertices.size(), kind);
                for (const std::uint32_t vertex : corners)
                    surface.known[vertex].isOnEdge |= kinds[vertex] != kind;
                const bool hasArea = face != AlignedBox::Vector(); // else only its neighbours need it
                surface.triangles.push_back({corners, hasArea ? face : surface.known[corners[0]].normal, kind});
            });
        SimplifyPlanes(surface, m_field.GetAxisX().spacing);
        // Must come after the triangles, since only then do the lines tell whether they were
        // followed. DropChanged reads that from the number being odd.
        surface.division = m_terrain.GetDivision(piece, lines.AreFollowed());
        return surface;
    }

private:
    /// Finds the kind of a triangle. Walls belong to the cut that has left them. The sides of the stock are uncut.
    Dual::SurfaceKind FindKind(const FieldTriangle& triangle) const
    {
        const FieldCorner& corner = triangle.front();
        const FieldBorders& borders = m_terrain.GetBorders();
        if (corner.isOnTop)
            return corner.moveWord && m_findKind
                       ? m_findKind(borders.GetData(corner.nail, *corner.moveWord), corner.position)
                       : borders.GetKind(corner.nail);
        if (!m_findKind)
            return Dual::kAnyKind;
        qdvVertexData data;
        // A wall without a foot keeps the default data. Where there is a foot, a move must come
        // with it, as it is read without a check.
        if (corner.foot)
            data = borders.GetData(*corner.foot, *corner.moveWord);
        data.gougeExcess = qdvVertexData::kNone; // that of another surface
        data.normal = corner.normal;
        data.chunkId = borders.GetData(corner.nail).chunkId;
        const auto& [a, b, c] = triangle;
        const auto [low, high] = std::minmax({a.position.z, b.position.z, c.position.z});
        AlignedBox::Vector place = (a.position + b.position + c.position) / 3;
        // A wall from 0 to 10 has triangles with the heights 0, 0, 10 and 0, 10, 10. Their means
        // would be 3.3 and 6.7, but the middle between the lowest and the highest is 5 for both.
        place.z = (low + high) / 2; // so that both triangles of a wall's part look alike
        return m_findKind(data, place);
    }

    static AlignedBox Expand(AlignedBox box, const qdvHeightField2d& field, std::int32_t nails)
    {
        if (!box.IsValid())
            return box;
        return box.Grown({nails * field.GetAxisX().spacing, nails * field.GetAxisY().spacing, 0});
    }

    const qdvHeightField2d& m_field;
    Dual::KindFinder m_findKind;
    // Must stay above m_terrain, whose construction reads it.
    AlignedBox m_reached; ///< by the changes, at most
    Roam::qdvROAMTerrain m_terrain;
};

/// The surface of an extended field in pieces. Each piece has two or three blocks along X and Y, and all blocks above
/// and below them. Tall stocks are cut into layers instead, since moves around a bar change everything at one height.
class PiecesOfBoards : public qdvSurfacePieces
{
public:
    PiecesOfBoards(const qdvExtFieldWorkpiece& stock, float tolerance, const Dual::KindFinder& findKind,
        const Dual::GridShare& share, const std::optional<Reduction>& reduction, const ToolWays* toolWays)
        : m_stock(stock),
          m_tolerance(tolerance),
          m_findKind(findKind),
          m_share(share),
          m_reduction(reduction),
          m_toolWays(toolWays),
          m_grid(stock)
    {
        const auto [first, last] = m_grid.GetAll();
        // MakeReduced takes all blocks at once, so there is a single piece.
        if (reduction)
        {
            m_pieces.push_back({first, last});
            return;
        }
        const std::int32_t side = stock.HasLevelNails() ? 3 : 2; // changes of upright nails reach more pieces
        const auto getCount = [&](int axis) { return last[axis] - first[axis] + 1; };
        const int thinnest = getCount(0) < getCount(1) ? 0 : 1;
        const bool isTall = stock.HasLevelNails() && getCount(2) > getCount(thinnest);
        // With level nails, 4 x 10 x 20 blocks are tall: pieces have 4 x 3 x 1, whole along the
        // thinner side and one block high. 4 x 10 x 3 blocks aren't, and give pieces of 3 x 3 x 3.
        // Without level nails it is 2 x 2 at full height.
        const std::array<std::int32_t, 3> size{isTall && thinnest == 0 ? getCount(0) : side,
            isTall && thinnest == 1 ? getCount(1) : side, isTall ? 1 : getCount(2)};
        // The last pieces along X and Y may be smaller: 10 blocks in steps of 3 leave one of a
        // single block. Z needs no such limit, as a step is one block or all of them.
        for (std::int32_t z = first[2]; z <= last[2]; z += size[2])
            for (std::int32_t y = first[1]; y <= last[1]; y += size[1])
                for (std::int32_t x = first[0]; x <= last[0]; x += size[0])
                    m_pieces.push_back({{x, y, z},
                        {std::min(x + size[0] - 1, last[0]), std::min(y + size[1] - 1, last[1]), z + size[2] - 1}});
    }

    std::int32_t GetCount() const override { return static_cast<std::int32_t>(m_pieces.size()); }
    AlignedBox GetSpace(std::int32_t piece) const override { return GetSpace(m_pieces[piece]); }
    AlignedBox GetBox(std::int32_t piece) const override { return m_grid.GetBox(m_pieces[piece]); }
    // Drops only the blocks that changes reach and keeps the others for Make. The piece holds if
    // no block is missing then, whether dropped now or not known before.
    bool DropChanged(
        std::int32_t piece, KnownBlocks& known, std::uint64_t, std::span<const AlignedBox> changes) const override
    {
        const auto isReached = [&](std::size_t i)
        {
            const Dual::Place block = m_pieces[piece].GetPlace(static_cast<std::int32_t>(i));
            const Dual::BlockSurface& surface = *known[i];
            // The surface asked about more moves than are shown now, so it goes even if no change
            // is near.
            if (m_toolWays && surface.askedMoves > m_toolWays->GetShownMoves())
                return true;
            const bool wasMade = surface.sight.IsValid() || !surface.vertices.empty(); // else it had no surface
            // A block that was made has its sight added below, so the near reach is enough for it.
            // Without level nails, one that had no surface gets the far reach.
            AlignedBox space =
                GetSpace({block, block}, wasMade || m_stock.HasLevelNails() ? Dual::BlockSurface::kNear : kFar);
            space.Extend(surface.sight);
            // A reached block that had no surface is dropped only if it holds Both now; with
            // shared grids it goes in any case.
            return std::ranges::any_of(changes, [&](const AlignedBox& change) { return change.Overlaps(space); }) &&
                   (wasMade || m_share.all ||
                       Dual::FindContent(m_stock, Dual::BlockGrid::GetFirstPoint(block)) == Dual::BlockContent::Both);
        };
        for (std::size_t i = 0; i < known.size(); ++i)
            if (known[i] && isReached(i))
                known[i].reset();
        return known.empty() ? qdvSurfacePieces::DropChanged(piece, known, 0, changes)
                             : std::ranges::count(known, nullptr) == 0;
    }
    Dual::Surface Make(
        std::int32_t piece, KnownBlocks& known, qdKinetraVerifierProgressHandler* interruption) const override
    {
        if (!m_hasTriangles)
            return {};
        Dual::Surface surface =
            m_reduction ? MakeReduced() : MakeSurface(1, m_findKind, m_pieces[piece], &known, interruption);
        // Comes last, since MakeReduced may find the kinds only after the reduction.
        surface.DropHidden();
        return surface;
    }

private:
    static constexpr std::int32_t kFar = Dual::UprightNails::kSight + Dual::BlockSurface::kNear;

    /// The space in which changes reach some blocks. At a border between grids, these depend on each other, so the
    /// widest reach counts there.
    AlignedBox GetSpace(const Dual::BlockRange& blocks, std::int32_t sight = kFar) const
    {
        constexpr float kNext = 4; // nails at a border
        const bool isMixed = m_share.FindContent(blocks.first, blocks.last) == Dual::GridShares::Content::Mixed;
        const float reach =
            isMixed ? (kNext + Dual::UprightNails::kSight) * m_share.all->GetStock(0).GetPrecision() : 0;
        // Without level nails the space has no limit in height, so a change above or below the
        // blocks counts as well.
        return m_grid.GetSpace(blocks, sight).Grown({reach, reach, m_stock.HasLevelNails() ? reach : AlignedBox::kFar});
    }

    Dual::Surface MakeSurface(std::int32_t threadCount, const Dual::KindFinder& findKind, const Dual::BlockRange& part,
        KnownBlocks* known = nullptr, qdKinetraVerifierProgressHandler* interruption = nullptr) const
    {
        return std::move(Dual::StockSurface(m_stock, {.tolerance = m_tolerance,
                                                         .threadCount = threadCount,
                                                         .findKind = findKind,
                                                         .part = part,
                                                         .progressHandler = interruption,
                                                         .known = known,
                                                         .share = m_share,
                                                         .isPicture = true,
                                                         .toolWays = m_toolWays})
                             .Get());
    }

    Dual::Surface MakeReduced() const
    {
        const std::int32_t threadCount = qdvTriangulator::GetThreadCount();
        const float precision = m_stock.GetPrecision();
        Dual::Surface surface =
            MakeSurface(threadCount, m_reduction->ignoresKinds ? Dual::KindFinder() : m_findKind, m_grid.GetAll());
        // A count above zero takes precedence over the tolerance.
        if (m_reduction->triangleCount > 0)
            Dual::ReduceSurfaceTo(m_reduction->triangleCount, surface, precision, threadCount);
        else
            Dual::ReduceSurface(surface, {m_reduction->tolerance, precision}, threadCount);
        // The surface was made without a finder, so no kinds told its triangles apart during the
        // reduction. Each triangle that is left gets its kind now, from the stock's data at its
        // middle.
        if (m_reduction->ignoresKinds)
            for (Dual::Triangle& triangle : surface.triangles)
            {
                const Dual::Vector middle = surface.GetMiddle(triangle);
                triangle.kind = m_findKind(FindSurfaceData(m_stock, middle, triangle.normal), middle);
            }
        return surface;
    }

    const qdvExtFieldWorkpiece& m_stock;
    float m_tolerance;
    Dual::KindFinder m_findKind;
    Dual::GridShare m_share;
    std::optional<Reduction> m_reduction;
    const ToolWays* m_toolWays;
    Dual::BlockGrid m_grid;
    std::vector<Dual::BlockRange> m_pieces;
    // Read once, when the pieces are created; changing the setting later has no effect on them.
    bool m_hasTriangles = qdDebugSettings::GetGenerateTriangles();
};
} // namespace

// Height fields make no use of the share and the reduction, extended fields none of the changes
// and the known patches. The pieces refer to the workpiece's data and the tool ways without owning
// them, so both must outlive the pieces.
std::unique_ptr<qdvSurfacePieces> qdvSurfacePieces::Create(qdvWorkpiece& workpiece, float tolerance,
    const Dual::KindFinder& findKind, const Dual::GridShare& share, const std::optional<Reduction>& reduction,
    const AlignedBox& changed, const ToolWays* toolWays, Roam::qdvROAMPatchGrid::KnownPatches* patches)
{
    const float all = qdvTriangulator::GetWholeTolerance(workpiece, tolerance);
    using Pieces = std::unique_ptr<qdvSurfacePieces>;
    return VisitWorkpiece(
        workpiece,
        [&](const qdvFieldWorkpiece& stock) -> Pieces
        { return std::make_unique<PiecesOfField>(stock.GetHeightField(), all, findKind, toolWays, patches, changed); },
        [&](const qdvExtFieldWorkpiece& stock) -> Pieces
        { return std::make_unique<PiecesOfBoards>(stock, all, findKind, share, reduction, toolWays); });
}
} // namespace Verifier
