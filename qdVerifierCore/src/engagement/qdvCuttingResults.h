#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/nails/qdvNailCallback.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"

#include <array>
#include <cstdint>
#include <vector>

namespace Verifier
{
/// Appends what moves take from the nails to vectors of the host, which must outlive the simulation of the moves.
class qdvCuttingResults : public qdvAbstractNailCallback
{
public:
    using Entries = std::vector<VerifierUtil::qdCuttingResultEntry>;
    using Parts = std::array<bool, 4>; ///< flute, shaft, arbor, holder

    /// A vector for the nails along X, Y and Z; null where nothing is wanted.
    void Set(const Parts& parts, const std::array<Entries*, 3>& entries);
    void Clear() { *this = {}; }

    /// Of the stock. What lies below it is left out.
    void SetLowestCorner(const cadcam::qdTPoint3d<float>& corner) { m_lowest = corner; }

    /// Takes the host's place: all that moves take comes to the log.
    void SetForLog() { Set({true, true, true, true}, {&m_entriesForLog[0], &m_entriesForLog[1], &m_entriesForLog[2]}); }
    void WriteToLog();

    /// The parts of the tool that are wanted.
    const Parts& GetParts() const { return m_parts; }

    /// What was taken away, as a stock with the grid of the one that it comes from. None when not all vectors are
    /// wanted or nothing is in them.
    misc::qdAutoPointer<qdvExtFieldWorkpiece> MakeRemovedStock(const qdvWorkpiece& stock) const;

    /// A line for all that the last move has taken.
    void AddLastMove(qdvDebugDrawGroup& group, const qdvWorkpiece& stock) const;

    // From the simulation.
    bool NeedsNails() const override { return true; }
    void BeginMove(
        const qdvToolMove& move, const qdvAdditionalMoveParameters& parameters, const qdvToolTrace& trace) override;
    void NailChanged(std::uint32_t i, std::uint32_t j, const NailDirection& direction, const qdvNailChange& change,
        const qdvNailChange& second) override;
    void BeginDelayedCut(const qdvToolMove& move) override;
    void EndDelayedCut() override { m_move = m_interruptedMove; }

private:
    struct Move
    {
        std::int32_t number = -1;
        float id = 0;
    };

    Parts m_parts{};
    std::array<Entries*, 3> m_entries{};
    std::array<Entries, 3> m_entriesForLog;
    cadcam::qdTPoint3d<float> m_lowest;
    Move m_move;
    Move m_interruptedMove;
};
} // namespace Verifier
