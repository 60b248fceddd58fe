#pragma once

#include "foundation/streams/qdBOBoostArchive.h"
#include "foundation/streams/qdMultiSectionProgressWrapper.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"

namespace Verifier
{
/// Reports the items of a loop to the host, who may stop it, and sees to it that they don't take all memory.
class ProgressSection
{
public:
    template <class Archive>
    ProgressSection(const Archive& archive, std::uint64_t count, std::uint64_t weight)
        : m_progress(archive.GetProgress())
    {
        if (m_progress)
            m_progress->BeginSection(count, weight);
    }
    ~ProgressSection()
    {
        if (m_progress)
            m_progress->EndSection();
    }
    void Step()
    {
        constexpr std::uint64_t kBetweenChecks = 1 << 16;
        if (++m_count % kBetweenChecks == 0)
            qdvRuntime::CheckMemoryLoad("ProgressSection");
        if (m_progress)
            m_progress->Step(1);
    }

private:
    misc::qdBOBoostArchive::Progress m_progress;
    std::uint64_t m_count = 0;
};
} // namespace Verifier
