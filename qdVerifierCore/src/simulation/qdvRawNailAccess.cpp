/*
 * Collects the points of nails in one batch for each direction and hands them to the host's
 * callback. Changed nails are first only noted by index; when the move ends, they are read from
 * the stock, each once, and added to the batch, which is sent when it is full. SetStock must come
 * before the moves, as the indices refer to its boards. A failure of the callback is kept for
 * RethrowFailure, and changed nails aren't sent until it is cleared.
 */
#include "qdVerifierCore/src/simulation/qdvRawNailAccess.h"

#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <algorithm>
#include <utility>

namespace Verifier
{
void qdvRawNailAccess::SetCallbacks(const std::array<Callback*, 3>& callbacks, std::uint64_t batchSize)
{
    m_callbacks = callbacks;
    m_batchSize = batchSize;
    m_batches = {};
    m_failure = nullptr;
}

bool qdvRawNailAccess::IsOn() const
{
    return std::ranges::any_of(m_callbacks, [](const Callback* callback) { return callback != nullptr; });
}

void qdvRawNailAccess::SetStock(qdvWorkpiece& workpiece)
{
    m_stock = &workpiece;
    // Indices that were noted for the old stock would mean other nails in the new one.
    m_changedNails = {};
}

void qdvRawNailAccess::Describe(const qdvSurfaceElement& point, float base, Point& result) const
{
    result.height = point.height + base;
    result.normal = point.data.normal;
    if (!point.data.HasMove())
        return;
    const qdvMoveList& moves = m_simulation.GetMoveList();
    result.moveNumber = static_cast<std::uint32_t>(point.data.GetMove());
    // A number beyond the end of the list has no parameters to read, so the point is passed on
    // without a tool from there.
    if (result.moveNumber < moves.GetCount())
        result.toolId = m_simulation.GetCustomToolId(moves.GetMoveUnsafe(result.moveNumber).GetParameters());
}

void qdvRawNailAccess::Add(const qdvBoard& board, std::size_t index)
{
    const std::uint32_t direction = board.GetDirection();
    if (!m_callbacks[direction])
        return;
    Batch& batch = m_batches[direction];
    qdvBoard::Room room;
    const qdvBoard::Points nail = board.ReadNail(index, room);
    for (const qdvSurfaceElement& point : nail)
        Describe(point, board.GetBase(), batch.points.emplace_back());
    const auto rowLength = static_cast<std::size_t>(board.GetFirstAxis().count);
    // In rows of 10, index 23 becomes 3 along the first axis and 2 along the second. The points
    // are set only in Flush, as the vector that holds them may still move when it grows.
    batch.nails.push_back(
        {static_cast<std::uint32_t>(index % rowLength), static_cast<std::uint32_t>(index / rowLength), {}});
    batch.pointCounts.push_back(nail.size());
    if (batch.nails.size() >= m_batchSize)
        Flush(direction);
}

/// Sends the collected nails to the host. They are never sent twice, also if the host throws.
void qdvRawNailAccess::Flush(std::uint32_t direction)
{
    Batch batch = std::exchange(m_batches[direction], {});
    if (batch.nails.empty())
        return;
    const Point* first = batch.points.data();
    for (std::size_t i = 0; i < batch.nails.size(); ++i)
    {
        // With 2, 0 and 3 points, the nails begin at points 0, 2 and 2.
        batch.nails[i].points = {first, batch.pointCounts[i]};
        first += batch.pointCounts[i];
    }
    m_callbacks[direction]->ReceiveNails(batch.nails);
}

void qdvRawNailAccess::SendAllNails(const qdvWorkpiece& stock)
{
    for (const qdvBoard* const board : stock.GetBoards())
        for (std::int32_t i = 0; i < board->GetFirstAxis().count; ++i)
        {
            for (std::int32_t j = 0; j < board->GetSecondAxis().count; ++j)
                Add(*board, board->GetIndex(i, j));
            // Sends what is left after each row, so no nail waits for a full batch at the end.
            Flush(board->GetDirection());
        }
}

/// If there are several moves, the end of one may be cut with the next, and is then reported with that.
void qdvRawNailAccess::BeginMoves(std::uint64_t count)
{
    m_failure = nullptr;
    m_isSingleMove = count == 1;
}

void qdvRawNailAccess::NailChanged(
    std::uint32_t i, std::uint32_t j, const NailDirection& nails, const qdvNailChange&, const qdvNailChange&)
{
    const std::uint32_t direction = nails.GetCoordinate();
    if (m_callbacks[direction])
        m_changedNails[direction].push_back(
            m_stock->GetBoard(direction).GetIndex(static_cast<std::int32_t>(i), static_cast<std::int32_t>(j)));
}

void qdvRawNailAccess::RethrowFailure()
{
    if (const std::exception_ptr failure = std::exchange(m_failure, nullptr))
        std::rethrow_exception(failure);
}

/// Nails are read at the end of the move, when they have their final state.
void qdvRawNailAccess::EndMove()
try
{
    for (std::uint32_t direction = 0; direction < m_changedNails.size(); ++direction)
    {
        std::vector<std::size_t> nails = std::exchange(m_changedNails[direction], {});
        if (!std::ranges::is_sorted(nails))
            std::ranges::sort(nails);
        // A nail can be noted several times in one move. Only equal neighbours are found here, so
        // the indices must be sorted.
        const auto repeated = std::ranges::unique(nails);
        nails.erase(repeated.begin(), repeated.end());
        // After a failure in an earlier move, the list is still emptied, but nothing is sent.
        for (const std::size_t nail : nails)
            if (!m_failure)
                Add(m_stock->GetBoard(direction), nail);
    }
}
catch (...)
{
    // The exception ends here, so the caller can go on with the next moves.
    m_failure = std::current_exception();
}
} // namespace Verifier
