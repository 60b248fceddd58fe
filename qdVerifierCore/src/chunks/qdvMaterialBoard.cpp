#include "qdVerifierCore/src/chunks/qdvMaterialBoard.h"

#include "foundation/ParallelFor.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <algorithm>
#include <map>

namespace Verifier
{
namespace
{
using AlignedBox = geom::TAlignedBox3<float>;
using Interval = qdvMaterialBoard::Interval;

qdvMaterialBoard Read(const qdvBoard& board, const AlignedBox& box)
{
    const qdvNailRect nails = qdvNailGroupLayout(board.GetFirstAxis(), board.GetSecondAxis(), {}, 1)
                                  .FindNails(util::ToNewZ(board.GetDirection(), box));
    qdvMaterialBoard material{board.GetDirection(), board.GetFirstAxis(), board.GetSecondAxis(), nails, {0}, {}};
    qdvBoard::Room room;
    std::uint32_t count = 0;
    if (!nails.IsEmpty())
        material.firstIntervals.reserve(material.GetPlace(nails.x0, nails.y1) + 1);
    for (std::int32_t j = nails.y0; j < nails.y1; ++j)
        for (std::int32_t i = nails.x0; i < nails.x1; ++i)
        {
            count += static_cast<std::uint32_t>(board.ReadNail(board.GetIndex(i, j), room).size() / 2);
            material.firstIntervals.push_back(count);
        }
    material.intervals.resize(count);
    misc::ParallelFor(nails.y1 - nails.y0,
        [&](std::int32_t row)
        {
            const std::int32_t j = nails.y0 + row;
            qdvBoard::Room roomOfRow;
            Interval* interval = material.intervals.data() + material.firstIntervals[material.GetPlace(nails.x0, j)];
            for (std::int32_t i = nails.x0; i < nails.x1; ++i)
            {
                const qdvBoard::Points points = board.ReadNail(board.GetIndex(i, j), roomOfRow);
                for (std::size_t entry = 0; entry + 1 < points.size(); entry += 2)
                    *interval++ = {points[entry].height + board.GetBase(), points[entry + 1].height + board.GetBase(),
                        points[entry].data.chunkId};
            }
        });
    return material;
}

/// Uncut nails all show the same points, which take the chunk of most of them; only the others need points of their
/// own.
void WriteToSharedPoints(qdvBoard& board, const qdvMaterialBoard& material)
{
    const std::span<qdvSurfaceElement> shared = board.GetSharedPoints();
    if (shared.empty())
        return;
    std::map<std::int32_t, std::size_t> nailCounts;
    qdvBoard::Room room;
    for (std::int32_t j = material.nails.y0; j < material.nails.y1; ++j)
        for (std::int32_t i = material.nails.x0; i < material.nails.x1; ++i)
            if (board.ReadNail(board.GetIndex(i, j), room).data() == shared.data())
                ++nailCounts[material.GetIntervals(i, j).front().chunkId];
    const auto mostUsed = std::ranges::max_element(nailCounts, {}, [](const auto& count) { return count.second; });
    if (mostUsed != nailCounts.end())
        for (qdvSurfaceElement& point : shared)
            point.data.chunkId = mostUsed->first;
}

void Write(qdvBoard& board, const qdvMaterialBoard& material)
{
    WriteToSharedPoints(board, material);
    board.PrepareForMarks();
    misc::ParallelFor(material.nails.y1 - material.nails.y0,
        [&](std::int32_t row)
        {
            const std::int32_t j = material.nails.y0 + row;
            qdvBoard::Room room;
            for (std::int32_t i = material.nails.x0; i < material.nails.x1; ++i)
            {
                const std::size_t nail = board.GetIndex(i, j);
                const std::span<const Interval> intervals = material.GetIntervals(i, j);
                for (std::size_t point = 0; point < 2 * intervals.size(); ++point)
                    if (const std::int32_t id = intervals[point / 2].chunkId;
                        board.ReadNail(nail, room)[point].data.chunkId != id)
                        board.SetChunkId(nail, point, id);
            }
        });
}
} // namespace

std::vector<qdvMaterialBoard> ReadMaterial(qdvWorkpiece& workpiece)
{
    constexpr float kFar = 1e30f;
    return ReadMaterial(workpiece, {{-kFar, -kFar, -kFar}, {kFar, kFar, kFar}});
}

std::vector<qdvMaterialBoard> ReadMaterial(qdvWorkpiece& workpiece, const AlignedBox& box)
{
    workpiece.FlushChanges();
    std::vector<qdvMaterialBoard> boards;
    for (const qdvBoard* const board : workpiece.GetBoards())
        boards.push_back(Read(*board, box));
    return boards;
}

void WriteChunkIds(qdvWorkpiece& workpiece, const std::vector<qdvMaterialBoard>& boards)
{
    for (std::size_t i = 0; i < boards.size(); ++i)
        Write(*workpiece.GetBoards()[i], boards[i]);
    workpiece.SetPieceMemory({}); // which knows the ids
}
} // namespace Verifier
