/*
 * Scales counted items to whole steps of the handler. A section opens with `BeginSection`, moves
 * on with `Step` and ends with `EndSection`, which reports whatever steps are still due. A limit
 * caps the steps of all sections together.
 */
#include "foundation/streams/qdMultiSectionProgressWrapper.h"

#include "foundation/Require.h"
#include "foundation/qdAbortedOperationException.h"
#include "foundation/qdFinishing.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"

#include <algorithm>

namespace misc::SerializationProgress
{
qdMultiSectionProgressWrapper::qdMultiSectionProgressWrapper(
    qdKinetraVerifierProgressHandler* handler, std::uint64_t limit)
    : m_handler(handler), m_limit(limit == kNoLimit ? 0 : limit)
{
}

qdMultiSectionProgressWrapper::~qdMultiSectionProgressWrapper()
{
    if (m_totalReported < m_limit)
        FinishOrReport([this] { Advance(m_limit - m_totalReported); });
}

void qdMultiSectionProgressWrapper::BeginSection(std::uint64_t count, std::uint64_t weight)
{
    Require(!m_inSection, "misc::SerializationProgress::qdMultiSectionProgressWrapper::BeginSection: "
                          "Can not start new section - already in section");
    m_current = 0;
    m_count = count;
    // Without items there is nothing to divide by, so `Update` has to leave such a section alone.
    m_weight = count == 0 ? 0 : weight;
    m_reported = 0;
    m_inSection = true;
}

void qdMultiSectionProgressWrapper::Step(std::uint64_t items)
{
    m_current += std::min(items, m_count - m_current);
    // The host is asked only after a step was reported: with 1000 items worth 10 steps, single
    // items lead to one question per 100.
    if (!Update() || !m_handler || !m_handler->IsAborted())
        return;
    // Taken back first, so that the handler doesn't carry the request into later work.
    m_handler->SetAborted(false);
    throw Verifier::qdAbortedOperationException();
}

void qdMultiSectionProgressWrapper::EndSection()
{
    m_current = m_count;
    Update();
    m_current = m_count = m_weight = m_reported = 0;
    m_inSection = false;
}

bool qdMultiSectionProgressWrapper::Update()
{
    if (m_weight == 0)
        return false;
    // Counting from the section's start keeps rounding errors from adding up: 3 items worth 10
    // steps reach 3, 6 and 10, reported as 3, 3 and 4.
    const std::uint64_t target = m_current * m_weight / m_count;
    std::uint64_t steps = target - m_reported;
    if (m_limit != 0)
        steps = std::min(steps, m_limit - m_totalReported);
    m_totalReported += steps;
    m_reported += steps;
    Advance(steps);
    return steps != 0;
}

void qdMultiSectionProgressWrapper::Advance(std::uint64_t steps)
{
    if (m_handler && steps != 0)
        m_handler->Advance(static_cast<std::uint32_t>(steps));
}
} // namespace misc::SerializationProgress
