/*
 * Copies the nails of a workpiece that run through a box into flat arrays, one board after the
 * other. Each board is read twice: the first pass counts intervals to find where every nail
 * starts, the second fills them in parallel.
 */
#include "qdVerifierCore/src/chunks/qdvMaterialBoard.h"

#include "foundation/ParallelFor.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"

namespace Verifier
{
namespace
{
using AlignedBox = geom::TAlignedBox3<float>;

qdvMaterialBoard Read(const qdvBoard& board, const AlignedBox& box)
{
    const qdvNailRect nails = qdvNailGroupLayout(board.GetFirstAxis(), board.GetSecondAxis(), 1)
                                  .FindNails(util::ToNewZ(board.GetDirection(), box));
    qdvMaterialBoard material{board.GetDirection(), board.GetFirstAxis(), board.GetSecondAxis(), nails, {0}, {}};
    qdvBoard::Room room;
    std::uint32_t count = 0;
    // One entry for each nail and one more for the total.
    if (!nails.IsEmpty())
        material.firstIntervals.reserve(material.GetPlace(nails.x0, nails.y1) + 1);
    for (std::int32_t j = nails.y0; j < nails.y1; ++j)
        for (std::int32_t i = nails.x0; i < nails.x1; ++i)
        {
            // Two points bound an interval. Nails with 4 and 2 points lead to the starts 0, 2 and
            // 3.
            count += static_cast<std::uint32_t>(board.ReadNail(board.GetIndex(i, j), room).size() / 2);
            material.firstIntervals.push_back(count);
        }
    material.intervals.resize(count);
    // Every row writes only from its own first interval on, so rows need no lock. Each also has
    // its own room, which `ReadNail` would otherwise share between threads.
    misc::ParallelFor(nails.y1 - nails.y0,
        [&](std::int32_t row)
        {
            const std::int32_t j = nails.y0 + row;
            qdvBoard::Room roomOfRow;
            auto* interval = material.intervals.data() + material.firstIntervals[material.GetPlace(nails.x0, j)];
            for (std::int32_t i = nails.x0; i < nails.x1; ++i)
            {
                const qdvBoard::Points points = board.ReadNail(board.GetIndex(i, j), roomOfRow);
                // Heights count from the base of the board; adding it gives stock coordinates. The
                // lower end tells the chunk.
                for (std::size_t entry = 0; entry + 1 < points.size(); entry += 2)
                    *interval++ = {points[entry].height + board.GetBase(), points[entry + 1].height + board.GetBase(),
                        points[entry].data.chunkId};
            }
        });
    return material;
}
} // namespace

std::vector<qdvMaterialBoard> ReadMaterial(qdvWorkpiece& workpiece, const AlignedBox& box)
{
    std::vector<qdvMaterialBoard> boards;
    for (const qdvBoard* const board : workpiece.GetBoards())
        boards.push_back(Read(*board, box));
    return boards;
}
} // namespace Verifier
