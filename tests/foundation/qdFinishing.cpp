/*
 * Replaces the global allocation functions so that a test can take away the memory of its own
 * thread, and checks that FinishOrReport still reports a failed step.
 */
#include "foundation/qdFinishing.h"

#include "platform/qdDebugOutput.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <new>

namespace
{
// Kept per thread, so that other threads go on allocating.
thread_local bool hasMemory = true;
} // namespace

void* operator new(std::size_t size)
{
    void* const memory = hasMemory ? std::malloc(size) : nullptr;
    return memory ? memory : throw std::bad_alloc();
}
void operator delete(void* memory) noexcept
{
    std::free(memory);
}
void operator delete(void* memory, std::size_t) noexcept
{
    std::free(memory);
}

namespace
{
/// The process would end if the report failed, too.
TEST(FinishOrReport, TellsOfAFailureWithoutMemory)
{
    std::wstring output;
    // Reserved in advance, because the sink appends while allocations fail.
    output.reserve(1000);
    const auto previous = platform::SetDebugOutputSink([&](std::wstring_view text) { output += text; });
    const std::function<void()> step = []
    {
        hasMemory = false;
        throw std::bad_alloc();
    };
    misc::FinishOrReport(step);
    // Memory must be back before the sink is restored and the expectation is evaluated, as both
    // may allocate.
    hasMemory = true;
    platform::SetDebugOutputSink(previous);
    EXPECT_NE(output, L"");
}
} // namespace
