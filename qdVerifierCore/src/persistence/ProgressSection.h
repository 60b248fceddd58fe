#pragma once

#include "foundation/streams/qdBOBoostArchive.h"
#include "foundation/streams/qdMultiSectionProgressWrapper.h"

namespace Verifier
{
/// Reports the items of a loop to the host.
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
        if (m_progress)
            m_progress->Step(1);
    }

private:
    misc::qdBOBoostArchive::Progress m_progress;
};
} // namespace Verifier
