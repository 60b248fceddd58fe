#pragma once

#include <cstdint>

namespace Verifier::qdvRuntime
{
/// The share of the machine's memory, swap included, that may be in use before memory-hungry work is refused. One for
/// the whole process; the setting MaxMemoryLoad goes before it.
void SetMaxMemoryLoad(float load);
float GetMaxMemoryLoad();

/// What is in use now, between 0 and 1.
float GetMemoryLoad();

/// Throws `qdVerifierException` 3325 when too much is in use. The caller's name goes to the log.
void CheckMemoryLoad(const char* caller);

/// Work that may take much memory for a while gives it back to the system in the end, not only to the process.
class MemoryReturn
{
public:
    MemoryReturn();
    ~MemoryReturn();
    MemoryReturn(const MemoryReturn&) = delete;
    MemoryReturn& operator=(const MemoryReturn&) = delete;

private:
    std::uint64_t m_before;
};

/// Bytes of physical memory that may still be taken.
float GetMemoryBelowMaxLoad();
} // namespace Verifier::qdvRuntime
