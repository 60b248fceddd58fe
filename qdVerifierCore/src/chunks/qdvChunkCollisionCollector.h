#pragma once

#include "qdVerifierCore/src/nails/qdvNailCallback.h"
#include "qdVerifierUtil/src/Declarations.h"

#include <array>
#include <cstdint>
#include <deque>
#include <set>
#include <vector>

namespace Verifier
{
/// Notes which chunks each part of the tool touches, for the moves that are simulated last.
class qdvChunkCollisionCollector : public qdvAbstractNailCallback
{
public:
    void SetEnabled(bool enabled) { m_isEnabled = enabled; }
    bool IsEnabled() const { return m_isEnabled; }

    /// Every move that the host hands in, also one that is never simulated because it can't reach the stock.
    void AddMove(bool isOutsideStock) { m_isOutsideStock.push_back(isOutsideStock); }

    void StartReport();

    /// That many more moves are simulated: the report tells of them, too.
    void Report(std::uint64_t count);

    /// One for each move of the report, with every chunk once.
    std::vector<VerifierUtil::ToolChunkCollisions> GetCollisions() const;
    void Clear();

    void BeginMoves(std::uint64_t) override { m_simulated.clear(); } ///< of a run that has failed
    void BeginMove(
        const qdvToolMove& move, const qdvAdditionalMoveParameters& parameters, const qdvToolTrace& trace) override;
    void BeginToolElement(std::uint32_t elementId, std::int32_t elementType,
        const VerifierUtil::qdvToolElementBehavior& behavior) override;
    bool NeedsNails() const override { return true; }
    void NailChanged(std::uint32_t i, std::uint32_t j, const NailDirection& direction, const qdvNailChange& first,
        const qdvNailChange& second) override;

    /// The check that came before has told what was touched, and the move may be reported already.
    void BeginDelayedCut(const qdvToolMove&) override { m_isDelayedCut = true; }
    void EndDelayedCut() override { m_isDelayedCut = false; }

private:
    using Chunks = std::set<std::int32_t>;
    using ChunksOfParts = std::array<Chunks, 4>;

    bool m_isEnabled = false;
    std::deque<bool> m_isOutsideStock; ///< of the moves that were handed in and not yet reported
    std::deque<ChunksOfParts> m_simulated;
    std::uint64_t m_reportCount = 0;
    std::vector<ChunksOfParts> m_report; ///< up to the last move that was simulated while somebody collected
    std::size_t m_currentPart = 0;
    bool m_isDelayedCut = false;
};
} // namespace Verifier
