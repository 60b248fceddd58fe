#pragma once

#include "foundation/qdKinetraVerifierProgressHandler.h"

#include <atomic>
#include <exception>

namespace Verifier
{
/// Stands between moves that are simulated and the host's progress handler. When that throws, it only stops them, so
/// that everybody knows the same moves; what it has thrown comes afterwards.
class HostProgress final : public qdKinetraVerifierProgressHandler
{
public:
    explicit HostProgress(qdKinetraVerifierProgressHandler* handler) : m_handler(handler) {}

    /// None when the host has none.
    qdKinetraVerifierProgressHandler* GetHandler() { return m_handler ? this : nullptr; }

    void RethrowFailure() const
    {
        if (m_failure)
            std::rethrow_exception(m_failure);
    }

    bool IsAborted() override
    {
        bool isAborted = true;
        Tell([&] { isAborted = m_handler->IsAborted(); });
        return isAborted;
    }
    void SetCount(std::int32_t steps) override
    {
        Tell([&] { m_handler->SetCount(steps); });
    }
    void SetPosition(std::int32_t step) override
    {
        Tell([&] { m_handler->SetPosition(step); });
    }
    void SetOperationKind(std::int32_t kind) override
    {
        Tell([&] { m_handler->SetOperationKind(kind); });
    }

private:
    template <class Call>
    void Tell(const Call& call)
    {
        if (m_hasFailed)
            return;
        try
        {
            call();
        }
        catch (...)
        {
            if (!m_hasFailed.exchange(true))
                m_failure = std::current_exception();
        }
    }

    qdKinetraVerifierProgressHandler* m_handler;
    std::atomic<bool> m_hasFailed{false};
    std::exception_ptr m_failure;
};
} // namespace Verifier
