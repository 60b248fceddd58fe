/*
 * Measures time and peak memory between BeginStep and EndStep, which must be called in pairs.
 */
#include "qdVerifierCore/src/recording/qdvReplayProfile.h"

#include "platform/qdMemoryStatus.h"

#include <algorithm>

namespace Verifier
{
void qdvReplayProfile::BeginStep()
{
    m_memory.GetPeakAndReset();
    m_timer.Start();
}

void qdvReplayProfile::EndStep(const misc::qdstring& text, std::uint64_t moveCount)
{
    constexpr std::size_t kLongestText = (1 << 20) - 1;
    const double seconds = m_timer.GetElapsed();
    const std::uint64_t memory = m_memory.GetPeakAndReset();
    const std::uint64_t before = platform::GetPrivateMemory();
    const auto index = static_cast<std::uint32_t>(m_steps.size());
    // The min keeps the unsigned difference from wrapping below 0.
    m_steps.push_back({text.ToUtf8().substr(0, kLongestText), seconds, memory - std::min(memory, m_ownMemory)});
    // Existing entries stay: growing from 5 to 8 moves gives moves 5 to 7 this step's index.
    m_stepsOfMoves.resize(moveCount, index);
    m_ownMemory += std::max(platform::GetPrivateMemory(), before) - before;
}
} // namespace Verifier
