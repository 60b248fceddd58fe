#include "foundation/qdOpenMPExceptionCollector.h"

#include "foundation/ParallelFor.h"
#include "platform/qdDebugOutput.h"
#include "tests/foundation/streams/StreamTesting.h"

#include <gtest/gtest.h>

#include <atomic>
#include <functional>
#include <new>
#include <stdexcept>
#include <thread>

namespace
{
using misc::qdOpenMPExceptionCollector;

/// Runs the action on three threads, which all collect what it throws.
void RunRegion(qdOpenMPExceptionCollector& exceptions, const std::function<void(int)>& action)
{
    std::atomic<int> begun = 0;
    misc::RunTogether(3,
        [&](std::int32_t)
        {
            for (++begun; begun < 3;) // so that each thread has a turn
                std::this_thread::yield();
            for (int round = 0; round < 2; ++round)
                try
                {
                    action(misc::GetHelperNumber());
                }
                catch (...)
                {
                    exceptions.Add();
                }
        });
}

TEST(qdOpenMPExceptionCollector, ThrowsTheFirstExceptionOfEachThread)
{
    qdOpenMPExceptionCollector exceptions;
    int round[3] = {};
    RunRegion(exceptions,
        [&](int thread)
        {
            const bool isFirst = round[thread]++ == 0;
            if (thread == 0)
                throw misc::qdException(1, isFirst ? L"first" : L"second");
            if (thread == 2)
                throw std::runtime_error("bad allocation");
        });
    EXPECT_EQ(MessageOf([&] { exceptions.RethrowIfAny(); }),
        L"Exceptions in OpenMP section:\nthread 0: qdException: first\nthread 2: std::exceptionbad allocation");
}

TEST(qdOpenMPExceptionCollector, KnowsNoMoreThanThatSomethingWasThrown)
{
    qdOpenMPExceptionCollector exceptions;
    RunRegion(exceptions,
        [](int thread)
        {
            if (thread == 1)
                throw 42;
        });
    EXPECT_EQ(
        MessageOf([&] { exceptions.RethrowIfAny(); }), L"Exceptions in OpenMP section:\nthread 1: Unknown exception.");
}

TEST(qdOpenMPExceptionCollector, WarnsOfExceptionsThatNobodyAskedFor)
{
    std::wstring output;
    const auto previous = platform::SetDebugOutputSink([&](std::wstring_view text) { output += text; });
    const auto outputAfter = [&](const std::function<void(qdOpenMPExceptionCollector&)>& end)
    {
        output.clear();
        qdOpenMPExceptionCollector exceptions;
        exceptions.Add(std::bad_alloc());
        end(exceptions);
    };

    outputAfter([](auto&) {});
    EXPECT_EQ(output, L"WARNING: Exceptions from OpenMP section ignored!"
                      L"If this was intentionally, please call SetIgnoreCollectedExceptions(true)!"
                      L"Exceptions in OpenMP section:\nthread 0: std::exceptionstd::bad_alloc");
    outputAfter([](auto& exceptions) { exceptions.SetIgnoreCollectedExceptions(true); });
    EXPECT_EQ(output, L"");
    outputAfter([](auto& exceptions) { EXPECT_THROW(exceptions.RethrowIfAny(), misc::qdException); });
    EXPECT_EQ(output, L"");
    qdOpenMPExceptionCollector().RethrowIfAny();
    platform::SetDebugOutputSink(previous);
}
} // namespace
