#pragma once

#include "foundation/qdPerformanceTimer.h"
#include "foundation/qdstring.h"
#include "qdVerifierCore/src/recording/MemoryMonitor.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Verifier
{
/// What the steps of a replay took, and which moves came from them. The profile leaves out the memory that it needs
/// itself.
class qdvReplayProfile
{
public:
    struct Step
    {
        std::string text; ///< the call
        double seconds;
        std::uint64_t memory; ///< the most that the process had for itself during the call, in bytes
    };

    static constexpr std::uint32_t kNoStep = ~0u;

    /// For a simulation that has that many moves before the first step.
    explicit qdvReplayProfile(std::uint64_t moveCount) : m_stepsOfMoves(moveCount, kNoStep) {}

    void BeginStep();

    /// With the number of moves that the simulation has by now.
    void EndStep(const misc::qdstring& text, std::uint64_t moveCount);

    const std::vector<Step>& GetSteps() const { return m_steps; }

    /// For every move of the simulation the index of its step, if it came from one.
    const std::vector<std::uint32_t>& GetStepsOfMoves() const { return m_stepsOfMoves; }

private:
    std::vector<Step> m_steps;
    std::vector<std::uint32_t> m_stepsOfMoves;
    std::uint64_t m_ownMemory = 0; ///< as the process grows by it: in pages
    misc::qdPerformanceTimer m_timer;
    MemoryMonitor m_memory;
};
} // namespace Verifier
