#pragma once

#include <atomic>
#include <cstdint>

namespace misc
{
class qdException;
}

namespace Verifier::qdvRuntime
{
/// The share of the machine's memory, swap included, that may be in use before memory-hungry work is refused. One for
/// the whole process; the setting MaxMemoryLoad goes before it.
void SetMaxMemoryLoad(float load);
float GetMaxMemoryLoad();

/// What is in use now, between 0 and 1.
float GetMemoryLoad();

/// Throws `qdVerifierException::OutOfMemory` when too much is in use. The caller's name goes to the log.
void CheckMemoryLoad(const char* caller);
[[noreturn]] void ThrowMemoryFull(); ///< the same exception, with the limit and who sets it

/// While it lives, no work is refused, however much memory is in use: saving a simulation and going back in it keep the
/// host's work from getting lost, and take little.
class UrgentWork
{
public:
    UrgentWork();
    ~UrgentWork();
    UrgentWork& operator=(UrgentWork&&) = delete;
};

/// For an allocation that failed, of which hosts know nothing. The exception can wrap what else they must know.
[[noreturn]] void ThrowOutOfMemory(const misc::qdException* consequence = nullptr);

/// Looks at the memory once in a thousand moves, so that they can stop between two of them. Any thread may ask.
class MemoryWatch
{
public:
    /// Whether too much is in use, to be asked once for every so many moves.
    bool IsFull(std::uint64_t moves);

    /// What the last look has shown.
    bool WasFull() const { return m_isFull.load(std::memory_order_relaxed); }

private:
    std::atomic<std::uint64_t> m_untilLook = 0; ///< threads may lose some counts to each other
    std::atomic<bool> m_isFull = false;
};

/// Work that may take much memory for a while gives it back to the system in the end, not only to the process.
class MemoryReturn
{
public:
    MemoryReturn();
    ~MemoryReturn();
    MemoryReturn& operator=(MemoryReturn&&) = delete;

private:
    std::uint64_t m_before;
};

/// Bytes of physical memory that may still be taken.
float GetMemoryBelowMaxLoad();
} // namespace Verifier::qdvRuntime
