#pragma once

#include "foundation/AtEnd.h"
#include "foundation/qdFinishing.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "foundation/streams/qdBOBoostArchive.h"
#include "foundation/streams/qdMultiSectionProgressWrapper.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"

namespace Verifier
{
/// Shows the host a part of the work, of so many steps, while it is written or read.
template <class Archive>
auto ShowPart(Archive& archive, qdKinetraVerifierProgressHandler* handler, const wchar_t* text, std::uint64_t steps)
{
    archive.SetProgressHandler(handler, steps);
    if (handler)
        handler->SetText(text);
    return misc::AtEnd([&archive] { archive.SetProgressHandler(nullptr, 0); });
}

/// Reports the items of a loop to the host, which may stop it, and sees that they don't take all memory.
class ProgressSection
{
public:
    using Progress = misc::qdBOBoostArchive::Progress;

    template <class Archive>
    ProgressSection(const Archive& archive, std::uint64_t count, std::uint64_t weight)
        : ProgressSection(archive.GetProgress(), count, weight)
    {
    }
    ProgressSection(const Progress& progress, std::uint64_t count, std::uint64_t weight) : m_progress(progress)
    {
        if (m_progress)
            m_progress->BeginSection(count, weight);
    }
    ~ProgressSection()
    {
        if (m_progress)
            misc::FinishOrReport([this] { m_progress->EndSection(); });
    }
    ProgressSection& operator=(ProgressSection&&) = delete;

    void Step()
    {
        constexpr std::uint64_t kMemoryCheckInterval = 1 << 16;
        if (++m_count % kMemoryCheckInterval == 0)
            qdvRuntime::CheckMemoryLoad("ProgressSection::Step");
        if (m_progress)
            m_progress->Step(1);
    }

private:
    Progress m_progress;
    std::uint64_t m_count = 0;
};
} // namespace Verifier
