/*
 * Checks how exceptions thrown on several threads are gathered and raised as one after the
 * parallel section. RunRegion provides the threads and calls Add in its handler; the test then
 * calls RethrowIfAny on its own thread and compares the combined message. The last test covers the
 * collector's destructor, which writes a warning to the debug output if nobody dealt with what was
 * collected.
 */
#include "foundation/qdOpenMPExceptionCollector.h"

#include "foundation/ParallelFor.h"
#include "platform/qdDebugOutput.h"
#include "tests/foundation/streams/StreamTesting.h"

#include <gtest/gtest.h>

#include <array>
#include <atomic>
#include <functional>
#include <map>
#include <new>
#include <stdexcept>
#include <string>
#include <thread>

namespace
{
using misc::qdOpenMPExceptionCollector;

/// Runs the action twice on each of three threads, which all collect what it throws. Returns their numbers.
std::array<int, 3> RunRegion(qdOpenMPExceptionCollector& exceptions, const std::function<void(int, int)>& action)
{
    // Each part writes only its own element, so no lock is needed.
    std::array<int, 3> numbers;
    std::atomic<int> begun = 0;
    misc::RunTogether(3,
        [&](std::int32_t part)
        {
            numbers[part] = misc::GetHelperNumber();
            // No part goes on before all three have begun, so none of them can share a thread.
            // Otherwise one thread could run two parts, and its first exception would hide the
            // other's.
            for (++begun; begun < 3;) // so that each thread has a turn
                std::this_thread::yield();
            // The handler lies inside the loop, so a part that throws in round 0 throws again in
            // round 1.
            for (int round = 0; round < 2; ++round)
                try
                {
                    action(part, round);
                }
                catch (...)
                {
                    // Add takes no argument here and has to pick up the exception being handled,
                    // so it belongs inside the handler.
                    exceptions.Add();
                }
        });
    return numbers;
}

TEST(qdOpenMPExceptionCollector, ThrowsTheFirstExceptionOfEachThread)
{
    qdOpenMPExceptionCollector exceptions;
    const auto numbers = RunRegion(exceptions,
        [&](int part, int round)
        {
            if (part == 0)
                throw misc::qdException(1, round == 0 ? L"first" : L"second");
            if (part == 2)
                throw std::runtime_error("bad allocation");
        });
    std::wstring expected = L"Exceptions in OpenMP section:";
    // Which thread runs which part isn't fixed. The map sorts the expected lines by thread number,
    // the order in which the message lists them.
    for (const auto& [number, text] :
        std::map<int, std::wstring>{{numbers[0], L"qdException: first"}, {numbers[2], L"std::exceptionbad allocation"}})
        expected += L"\nthread " + std::to_wstring(number) + L": " + text;
    EXPECT_EQ(MessageOf([&] { exceptions.RethrowIfAny(); }), expected);
}

TEST(qdOpenMPExceptionCollector, KnowsNoMoreThanThatSomethingWasThrown)
{
    qdOpenMPExceptionCollector exceptions;
    const auto numbers = RunRegion(exceptions,
        [](int part, int)
        {
            if (part == 1)
                throw 42;
        });
    EXPECT_EQ(MessageOf([&] { exceptions.RethrowIfAny(); }),
        L"Exceptions in OpenMP section:\nthread " + std::to_wstring(numbers[1]) + L": Unknown exception.");
}

TEST(qdOpenMPExceptionCollector, WarnsOfExceptionsThatNobodyAskedFor)
{
    std::wstring output;
    const auto previous = platform::SetDebugOutputSink([&](std::wstring_view text) { output += text; });
    // The collector is destroyed when this lambda returns, so the output is complete when the
    // caller compares it.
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
    // Rethrowing counts as dealing with the exceptions: the destructor stays silent afterwards.
    outputAfter([](auto& exceptions) { EXPECT_THROW(exceptions.RethrowIfAny(), misc::qdException); });
    EXPECT_EQ(output, L"");
    // With nothing collected, RethrowIfAny simply returns.
    qdOpenMPExceptionCollector().RethrowIfAny();
    platform::SetDebugOutputSink(previous);
}
} // namespace
