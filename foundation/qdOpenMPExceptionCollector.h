#pragma once

#include "foundation/qdException.h"

#include <atomic>
#include <exception>
#include <mutex>
#include <vector>

namespace misc
{
/// An exception must not leave a thread that helps another one. All put theirs here, and the one that has help throws
/// them together:
///
///     misc::qdOpenMPExceptionCollector exceptions;
///     ... // on each thread
///         try
///         {
///             ...
///         }
///         catch (...)
///         {
///             exceptions.Add();
///         }
///     ... // on the one that has help, when all are done
///     exceptions.RethrowIfAny();
class qdOpenMPExceptionCollector
{
public:
    /// Exceptions that nobody asked for are written to the debugger output.
    ~qdOpenMPExceptionCollector();

    qdOpenMPExceptionCollector& operator=(qdOpenMPExceptionCollector&&) = delete;

    /// Keeps the text of the first exception of each thread.
    void Add(const qdException& e) noexcept;
    void Add(const std::exception& e) noexcept;
    void Add() noexcept; ///< whatever the calling handler has caught

    /// Throws one `misc::qdException` with all texts, or `std::bad_alloc` when memory has run out. When nothing is
    /// wrong but that the work was stopped, it throws `qdAbortedOperationException`.
    void RethrowIfAny();

    void SetIgnoreCollectedExceptions(bool ignore) { m_isHandled = ignore; }

private:
    template <class MakeText>
    void AddMessage(const MakeText& makeText) noexcept;
    qdstring GetReport() const;

    std::mutex m_mutex;               ///< guards what the workers write
    std::vector<qdstring> m_messages; ///< by thread number; empty for a thread without failure
    bool m_hasFailed = false;         ///< even if there was no memory for the text
    std::atomic<bool> m_isOutOfMemory = false;
    std::atomic<bool> m_isStopped = false;
    bool m_isHandled = false;
};
} // namespace misc
