/*
 * Triangulates what each grid's share leaves to it and gathers the results in one surface. Each
 * grid numbers its vertices from 0, so corners are shifted as they are appended. Where grids meet,
 * vertices whose cells stand for the same shown cell then become one, which joins the pieces.
 */
#include "qdVerifierCore/src/triangulation/JoinGrids.h"

#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <numeric>

namespace Verifier::Dual
{
Surface JoinGrids(qdvExtFieldWorkpiece& whole, const FineParts& parts, const geom::TAlignedBox3<float>& space,
    const StockSurface::Wish& wish)
{
    StockSurface::Wish own = wish;
    own.keepsApart = true;
    // Without fine parts there are no borders to join, so one grid serves alone, with the
    // tolerance as wished.
    if (parts.IsEmpty())
    {
        own.part = StockSurface::GetGrid(whole).FindBlocks(space);
        return std::move(StockSurface(whole, own).Get());
    }
    const GridShares shares(whole, parts);
    Surface all;
    std::map<GridShares::Cell, std::uint32_t> shown;              // vertices in cells at borders
    std::vector<std::pair<std::uint32_t, std::uint32_t>> others;  // with the vertices that stand for them
    for (std::int32_t grid = 0; grid < shares.GetCount(); ++grid) // nobody needs a finer one
    {
        const qdvExtFieldWorkpiece& stock = shares.GetStock(grid);
        own.share = {&shares, grid};
        own.part = StockSurface::GetGrid(stock).FindBlocks(space);
        // A grid with a quarter of the whole's precision value gets a quarter of the tolerance.
        own.tolerance = wish.tolerance * stock.GetPrecision() / whole.GetPrecision();
        const StockSurface surface(stock, own);
        // Taken before the insertion: with 100 vertices there already, corner 5 of this grid
        // becomes 105.
        const auto first = static_cast<std::uint32_t>(all.vertices.size());
        all.vertices.insert(all.vertices.end(), surface.Get().vertices.begin(), surface.Get().vertices.end());
        for (Triangle triangle : surface.Get().triangles)
        {
            for (std::uint32_t& corner : triangle.corners)
                corner += first;
            all.triangles.push_back(triangle);
        }
        // The first grid to reach a shown cell provides its vertex; for later ones `try_emplace`
        // returns that same vertex.
        for (const auto& [cell, vertex] : surface.GetBorder())
            others.emplace_back(
                first + vertex, shown.try_emplace(shares.FindShown({grid, cell}), first + vertex).first->second);
    }
    std::vector<std::uint32_t> numbers(all.vertices.size());
    std::iota(numbers.begin(), numbers.end(), 0);
    for (const auto& [vertex, other] : others)
        numbers[vertex] = other;
    for (Triangle& triangle : all.triangles)
    {
        for (std::uint32_t& corner : triangle.corners)
            corner = numbers[corner];
        if (const auto& [a, b, c] = triangle.corners; b == c || c == a)
            triangle.Remove();
    }
    all.TidyUp();
    return all;
}
} // namespace Verifier::Dual
