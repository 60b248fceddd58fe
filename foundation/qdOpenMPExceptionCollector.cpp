#include "foundation/qdOpenMPExceptionCollector.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdAbortedOperationException.h"
#include "platform/qdDebugOutput.h"

#include <new>

namespace misc
{
qdOpenMPExceptionCollector::~qdOpenMPExceptionCollector()
{
    if (m_isHandled || !m_hasFailed)
        return;
    try
    {
        const qdstring warning = L"WARNING: Exceptions from OpenMP section ignored!"
                                 L"If this was intentionally, please call SetIgnoreCollectedExceptions(true)!" +
                                 GetReport();
        platform::WriteDebugOutput(warning.ToWString());
    }
    catch (const std::bad_alloc&)
    {
        platform::WriteDebugOutput(L"WARNING: Exceptions from OpenMP section ignored!");
    }
}

void qdOpenMPExceptionCollector::Add(const qdException& e) noexcept
{
    AddMessage([&] { return L"qdException: " + e.GetFullMessage(); });
}

void qdOpenMPExceptionCollector::Add(const std::exception& e) noexcept
{
    AddMessage([&] { return L"std::exception" + qdstring(e.what()); });
}

void qdOpenMPExceptionCollector::Add() noexcept
try
{
    throw;
}
catch (const Verifier::qdAbortedOperationException&)
{
    m_isStopped = true;
}
catch (const qdException& e)
{
    Add(e);
}
catch (const std::bad_alloc& e)
{
    m_isOutOfMemory = true;
    Add(e);
}
catch (const std::exception& e)
{
    Add(e);
}
catch (...)
{
    AddMessage([] { return qdstring(L"Unknown exception."); });
}

void qdOpenMPExceptionCollector::RethrowIfAny()
{
    m_isHandled = true;
    if (m_isOutOfMemory)
        throw std::bad_alloc();
    if (m_hasFailed)
        throw qdException(0, GetReport());
    if (m_isStopped)
        throw Verifier::qdAbortedOperationException();
}

template <class MakeText>
void qdOpenMPExceptionCollector::AddMessage(const MakeText& makeText) noexcept
{
    const std::lock_guard lock(m_mutex);
    m_hasFailed = true;
    try
    {
        const std::size_t thread = GetHelperNumber();
        if (m_messages.size() <= thread)
            m_messages.resize(thread + 1);
        if (m_messages[thread].empty())
            m_messages[thread] = makeText();
    }
    catch (const std::bad_alloc&) // the region still fails, only without this text
    {
    }
}

qdstring qdOpenMPExceptionCollector::GetReport() const
{
    qdstring report = L"Exceptions in OpenMP section:\n";
    for (std::size_t thread = 0; thread < m_messages.size(); ++thread)
    {
        if (m_messages[thread].empty())
            continue;
        report += L"thread " + ToString(std::uint64_t{thread}) + L": " + m_messages[thread];
        if (thread + 1 < m_messages.size())
            report += L"\n";
    }
    return report;
}
} // namespace misc
