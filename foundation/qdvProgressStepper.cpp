#include "foundation/qdvProgressStepper.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"

namespace Verifier
{
namespace
{
bool IsFirstThread()
{
    return misc::GetHelperNumber() == 0;
}
} // namespace

qdvProgressStepper::qdvProgressStepper(
    qdKinetraVerifierProgressHandler* handler, std::int32_t step, std::int32_t count, std::int32_t start)
    : m_handler(handler), m_step(step), m_count(count), m_lastReported(start - 1), m_start(start)
{
    if (m_handler)
        m_handler->SetCount(count);
}

void qdvProgressStepper::SetCount(std::int32_t count)
{
    if (!m_handler || !IsFirstThread())
        return;
    m_count = count;
    m_handler->SetCount(count);
}

void qdvProgressStepper::Update(std::int32_t index)
{
    if (!m_handler)
        return;
    {
        const misc::HelperRest rest; // the host may look at the work meanwhile
        if (m_handler->IsAborted())
            std::atomic_ref(m_isAborted).store(true, std::memory_order_relaxed);
    }
    if (IsFirstThread() && index - m_lastReported >= m_step)
        Report(index);
}

void qdvProgressStepper::Finish()
{
    if (m_handler && IsFirstThread() && m_lastReported < m_start + m_count)
        Report(m_start + m_count);
}

void qdvProgressStepper::Report(std::int32_t index)
{
    m_handler->SetPosition(index - m_start);
    m_lastReported = index;
}
} // namespace Verifier
