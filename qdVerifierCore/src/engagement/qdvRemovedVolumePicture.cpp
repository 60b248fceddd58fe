/*
 * Gathers what the current move takes from the stock in three lists and, at the end of the move,
 * turns it into red triangles in a debug drawing group. SetStock must come before the first move
 * ends, as EndMove dereferences the stock.
 */
#include "qdVerifierCore/src/engagement/qdvRemovedVolumePicture.h"

#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"

namespace Verifier
{
namespace
{
qdvDebugDrawGroup& GetGroup()
{
    return qdvDebugDrawGroup::Get("RemovedVolume");
}
} // namespace

void qdvRemovedVolumePicture::SetStock(const qdvWorkpiece& stock)
{
    m_stock = &stock;
    Set({true, true, true, true}, {&m_taken[0], &m_taken[1], &m_taken[2]});
    SetLowestCorner(stock.GetStockBox().min);
}

void qdvRemovedVolumePicture::BeginMoves(std::uint64_t)
{
    GetGroup().Clear();
}

void qdvRemovedVolumePicture::EndMove()
{
    const auto removed = MakeRemovedStock(*m_stock);
    // Emptied before the early return, so that each move starts with empty lists.
    for (Entries& entries : m_taken)
        entries.clear();
    if (!removed)
        return;
    qdvTriangulator::Create(*removed)->Triangulate(
        [](std::span<const qdvTriangulator::Triangle> triangles)
        {
            for (const qdvTriangulator::Triangle& triangle : triangles)
                GetGroup().AddTriangle(triangle.corners, qdvDebugDrawGroup::kRed);
        });
}
} // namespace Verifier
