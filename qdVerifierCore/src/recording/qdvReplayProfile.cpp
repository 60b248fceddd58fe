#include "qdVerifierCore/src/recording/qdvReplayProfile.h"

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
    const std::uint64_t ownMemory = GetOwnMemory();
    const auto index = static_cast<std::uint32_t>(m_steps.size());
    m_steps.push_back({text.ToUtf8().substr(0, kLongestText), seconds, memory - std::min(memory, ownMemory)});
    m_textSize += m_steps.back().text.capacity();
    m_stepsOfMoves.resize(moveCount, index);
}

std::uint64_t qdvReplayProfile::GetOwnMemory() const
{
    return m_steps.capacity() * sizeof(Step) + m_textSize + m_stepsOfMoves.capacity() * sizeof(std::uint32_t);
}
} // namespace Verifier
