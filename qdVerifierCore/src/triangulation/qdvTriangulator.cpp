/*
 * Turns a stock into triangles, by one of two routes that depend on its model. Where nails hold
 * intervals, grids of different fineness are joined into one surface, the caller may change it,
 * and only then are triangles saved and cuts between them looked for. A height field first becomes
 * a terrain, which is returned as it is or reduced with the rest of the tolerance. Apart from the
 * plain terrain, the result is a finished surface that is handed out in batches or as a mesh.
 */
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"

#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "foundation/qdOpenMPParams.h"
#include "foundation/qdPerformanceTimer.h"
#include "qdVerifierCore/src/triangulation/blocks/StockSurface.h"
#include "qdVerifierCore/src/triangulation/fields/qdvROAMTriangulator.h"
#include "qdVerifierCore/src/triangulation/reduction/ReduceSurface.h"
#include "qdVerifierCore/src/triangulation/reduction/Untangle.h"
#include "qdVerifierCore/src/workpiece/VisitWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>

namespace Verifier
{
namespace Dual
{
namespace
{
/// The surface of a stock, of which each fine part shows what lies in its blocks. Each grid strays by the same share of
/// its nail distance. At least what lies in a part of space is closed.
Surface JoinGrids(qdvExtFieldWorkpiece& whole, const FineParts& parts, const geom::TAlignedBox3<float>& space,
    const StockSurface::Wish& wish)
{
    StockSurface::Wish own = wish;
    const auto known = space.Grown(whole.GetPrecision()); // to the next vertex
    const auto isShown = [&](const FineParts::Part& part) { return parts.Shows(part, known); };
    // Without fine parts nearby one grid does for the whole space, so nothing has to be joined or
    // renumbered.
    if (std::ranges::none_of(parts.Get(), isShown))
    {
        own.part = BlockGrid(whole).FindBlocks(space);
        return std::move(StockSurface(whole, own).Get());
    }
    const GridShares shares(whole, parts);
    Surface all;
    // The key is a cell and a number within it, the value the index in `all` of the vertex that
    // came first. Grids that meet at a border find each other's vertices through it.
    std::map<std::pair<GridShares::Cell, std::uint32_t>, std::uint32_t> shown; // vertices in cells at borders
    for (std::int32_t grid = 0; grid < shares.GetCount(); ++grid)              // nobody needs a finer one
    {
        const qdvExtFieldWorkpiece& stock = shares.GetStock(grid);
        // The part reaches one nail distance of the whole stock farther, to meet its neighbours,
        // but never beyond `known`. If nothing is left, the grid adds nothing.
        auto part = parts.FindShown(grid, known).Grown(whole.GetPrecision());
        part.Intersect(known);
        if (!part.IsValid())
            continue;
        own.share = {&shares, grid};
        own.part = BlockGrid(stock).FindBlocks(part);
        // With a tolerance of 0.05 at a precision of 1, a grid with a precision of 0.25 gets
        // 0.0125.
        own.tolerance = wish.tolerance * stock.GetPrecision() / whole.GetPrecision();
        const StockSurface surface(stock, own);
        const auto first = static_cast<std::uint32_t>(all.vertices.size());
        all.vertices.insert(all.vertices.end(), surface.Get().vertices.begin(), surface.Get().vertices.end());
        std::vector<std::uint32_t> numbers(surface.Get().vertices.size());
        std::iota(numbers.begin(), numbers.end(), first);
        // The first grid to show a border vertex keeps it, and later ones take over its index.
        // With `first` at 100, vertex 7 becomes 107, unless its cell and number are already known
        // as 42; then its triangles use 42, and the two grids share that corner.
        for (const auto& [cell, number, vertex] : surface.GetBorder())
            numbers[vertex] = shown.try_emplace(std::pair(cell, number), first + vertex).first->second;
        for (Triangle triangle : surface.Get().triangles)
        {
            for (std::uint32_t& corner : triangle.corners)
                corner = numbers[corner];
            if (const auto& [a, b, c] = triangle.corners; b == c || c == a)
                triangle.Remove();
            all.triangles.push_back(triangle);
        }
    }
    // Border vertices that gave way to earlier ones are still in the list here, though no triangle
    // uses them.
    all.TidyUp();
    return all;
}
} // namespace
} // namespace Dual

namespace
{
// If the settings forbid triangles, the surface stays empty, and the triangulator that is returned
// has none to hand on.
std::unique_ptr<qdvTriangulator> MakeTriangulator(qdvExtFieldWorkpiece& workpiece, const SurfaceWish& wish)
{
    constexpr float kFlat = 0.1f; // joins what lies in one plane
    if (workpiece.GetProgressHandler())
        workpiece.GetProgressHandler()->SetOperationKind(qdKinetraVerifierProgressHandler::Surface);
    Dual::Surface surface;
    if (qdDebugSettings::GetGenerateTriangles())
    {
        const float least = qdvTriangulator::GetWholeTolerance(workpiece, 0);
        const std::int32_t threadCount = qdvTriangulator::GetThreadCount();
        const misc::qdPerformanceTimer timer;
        geom::TAlignedBox3<float> space = wish.space;
        // Each round makes the surface anew from the stock, so `change` gets a fresh one and not
        // its own earlier result. It must return true at some time, or the loop doesn't end.
        do
            surface = Dual::JoinGrids(workpiece, wish.fineParts, space,
                {.tolerance = least,
                    .threadCount = threadCount,
                    .findKind = wish.findKind,
                    .progressHandler = workpiece.GetProgressHandler(),
                    .findSweep = wish.findSweep});
        while (wish.change && !wish.change(surface, space));
        LogLine() << "Export mesh - Number of triangles: " << surface.triangles.size();
        LogLine() << "Triangulate export mesh done after " << timer.GetElapsed() << " - begin mesh reduction";
        // Even with a wanted tolerance of 0 a little is left for the reduction: if `least` is
        // 0.05, it gets 0.005. The larger value counts, not the sum.
        ReduceSurface(surface, {std::max(kFlat * least, wish.tolerance), workpiece.GetPrecision()}, threadCount,
            workpiece.GetProgressHandler());
        // The rooms grow with the volume of a cube as wide as the nail distance. A precision of
        // 0.5 gives a cell of 0.125 and rooms of 0.00125, 0.0125 and 0.125, the smallest first.
        const float cell = std::pow(workpiece.GetPrecision(), 3.0f);
        const std::array rooms{0.01f * cell, 0.1f * cell, cell}; // the surface changes no more than it must
        Untangle(surface, FindCutsOfStock(surface), rooms, {}, workpiece.GetProgressHandler());
        surface.DropHidden();
        LogLine() << "Mesh reduction done after " << timer.GetElapsed();
    }
    return std::make_unique<qdvExtFieldTriangulator>(std::move(surface));
}

/// The terrain saves time with some of the tolerance. With more it would move walls.
std::unique_ptr<qdvTriangulator> MakeTriangulator(qdvFieldWorkpiece& workpiece, const SurfaceWish& wish)
{
    constexpr float kLargestShareOfPrecision = 0.2f;
    // The terrain gets a quarter of the tolerance, up to a fifth of the precision, and the
    // reduction gets the rest, so that both together stay within the wish. At a precision of 1, a
    // tolerance of 0.4 is split into 0.1 and 0.3, and one of 2 into 0.2 and 1.8.
    const float ofTerrain = std::min(wish.tolerance / 4, kLargestShareOfPrecision * workpiece.GetPrecision());
    const std::int32_t threadCount = qdvTriangulator::GetThreadCount();
    auto terrain = std::make_unique<qdvROAMTriangulator>(workpiece.GetHeightField(),
        qdvTriangulator::GetWholeTolerance(workpiece, ofTerrain), threadCount, wish.space, wish.toolWays);
    if (wish.tolerance <= 0)
        return terrain;
    const auto reduce = [&](bool keepsApart)
    {
        // The reduction works on the surface in place, so every attempt needs a new copy of the
        // terrain's mesh. A second attempt thus starts with all the triangles again.
        Dual::Surface surface = Dual::ToSurface(*terrain->CreateMesh());
        Dual::ReduceSurface(surface,
            {.surface = wish.tolerance - ofTerrain, .kinds = workpiece.GetPrecision(), .keepsApart = keepsApart},
            threadCount, workpiece.GetProgressHandler());
        return surface;
    };
    Dual::Surface surface = reduce(false);
    if (!FindCutsOfStock(surface).empty()) // seldom: with this care from the start, all would take a tenth longer
        surface = reduce(true);
    return std::make_unique<qdvExtFieldTriangulator>(std::move(surface));
}
} // namespace

// The setting can only lower what the host allows. If that is 8, a setting of 4 gives 4, one of 16
// gives 8, and 0 or less means no wish and gives 8 too.
std::int32_t qdvTriangulator::GetThreadCount()
{
    if (!qdDebugSettings::GetParallelTriangulation())
        return 1;
    const std::int32_t most = qdOpenMPParams::GetThreadCount();
    const std::int32_t wanted = qdDebugSettings::GetTriangulateOpenMPThreads();
    return wanted > 0 ? std::min(wanted, most) : most;
}

// At a precision of 0.1 and a tolerance of 0.02 this is 0.005 + 0.02 = 0.025 for the extended
// model, and 0.02 + 0.02 = 0.04 for others.
float qdvTriangulator::GetWholeTolerance(const qdvWorkpiece& workpiece, float tolerance)
{
    const float shareOfPrecision = workpiece.IsExtendedModel() ? 0.05f : 0.2f;
    return shareOfPrecision * workpiece.GetPrecision() + tolerance;
}

// Quality 3 at a precision of 0.1 gives 0.02. A result of 0, as for quality 1 or an unknown one,
// lets a height field skip the reduction if it is used as the wish.
float qdvTriangulator::GetTolerance(const qdvWorkpiece& workpiece, int quality)
{
    constexpr float kSharesOfPrecision[] = {0, 0.1f, 0.2f, 0.4f, 0.8f};
    const bool isKnown = quality >= 1 && quality <= static_cast<int>(std::size(kSharesOfPrecision));
    return isKnown ? kSharesOfPrecision[quality - 1] * workpiece.GetPrecision() : 0;
}

std::unique_ptr<qdvTriangulator> qdvTriangulator::Create(qdvWorkpiece& workpiece, const SurfaceWish& wish)
{
    qdvRuntime::CheckMemoryLoad("qdvTriangulator::Create");
    // One generic function serves for both models, as the type of `stock` picks the overload of
    // `MakeTriangulator`.
    const auto make = [&](auto& stock) { return MakeTriangulator(stock, wish); };
    return VisitWorkpiece(workpiece, make, make);
}

// With 10000 triangles the handler is called with 4096, 4096 and 1808 of them, and with an empty
// surface not at all. The buffer is filled anew for each call, so a handler must copy what it
// wants to keep.
void qdvExtFieldTriangulator::Triangulate(const TriangleHandler& handler) const
{
    constexpr std::size_t kTrianglesAtOnce = 4096;
    const auto& vertices = m_surface.vertices;
    const std::span all(m_surface.triangles);
    std::vector<Triangle> triangles;
    for (std::size_t first = 0; first < all.size(); first += kTrianglesAtOnce)
    {
        triangles.clear();
        for (const auto& [corners, normal, kind] : all.subspan(first, std::min(kTrianglesAtOnce, all.size() - first)))
            triangles.push_back({{vertices[corners[0]], vertices[corners[1]], vertices[corners[2]]}, kind});
        handler(triangles);
    }
}

qdvTriangulator::MeshPointer qdvExtFieldTriangulator::CreateMesh() const
{
    using Mesh = cadcam::qdTMesh<float>;
    Mesh::Triangles triangles;
    triangles.reserve(m_surface.triangles.size());
    for (const auto& [corners, normal, kind] : m_surface.triangles)
        triangles.push_back({.vertexIndices = corners});
    // The vertices are copied, since the surface stays in use for later calls.
    auto mesh = misc::MakeAutoPointer<Mesh>(misc::MakeAutoPointer<Mesh::Points>(m_surface.vertices),
        misc::MakeAutoPointer<Mesh::Triangles>(std::move(triangles)), measures::qdMeasurable::Units::Metric);
    // The triangles were added with their corners alone, so the mesh has to work out the normals
    // itself.
    mesh->UpdateAllTriangleNormals();
    return mesh;
}
} // namespace Verifier
