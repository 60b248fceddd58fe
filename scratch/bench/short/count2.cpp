// Preloaded into a benchmark: it runs with one thread, callgrind counts only what it measures, and QD_ITERATIONS tells
// how often.
#include <benchmark/benchmark.h>
#include <valgrind/callgrind.h>

#include <cstdlib>
#include <dlfcn.h>
#include <thread>

namespace
{
// Finds the next definition of a mangled name in the search order after this library, the one that
// is replaced here, and calls it. The types have to fit the real function, as the cast checks
// nothing; a member function gets `this` as its first argument.
template <class Result, class... Arguments>
Result Call(const char* name, Arguments... arguments)
{
    return reinterpret_cast<Result (*)(Arguments...)>(dlsym(RTLD_NEXT, name))(arguments...);
}
} // namespace

// Code that asks for the number of processors to size its pool gets one thread.
unsigned std::thread::hardware_concurrency() noexcept
{
    return 1;
}

void benchmark::State::StartKeepRunning()
{
    Call<void>("_ZN9benchmark5State16StartKeepRunningEv", this);
    // Counting starts after the library's own preparation, and stops before its closing work.
    CALLGRIND_START_INSTRUMENTATION;
}

void benchmark::State::FinishKeepRunning()
{
    CALLGRIND_STOP_INSTRUMENTATION;
    Call<void>("_ZN9benchmark5State17FinishKeepRunningEv", this);
    CALLGRIND_DUMP_STATS;
}

void benchmark::State::PauseTiming()
{
    CALLGRIND_STOP_INSTRUMENTATION;
    Call<void>("_ZN9benchmark5State11PauseTimingEv", this);
}

void benchmark::State::ResumeTiming()
{
    Call<void>("_ZN9benchmark5State12ResumeTimingEv", this);
    CALLGRIND_START_INSTRUMENTATION;
}

benchmark::internal::Benchmark* benchmark::internal::RegisterBenchmarkInternal(Benchmark* made)
{
    made = Call<Benchmark*>("_ZN9benchmark8internal25RegisterBenchmarkInternalEPNS0_9BenchmarkE", made);
    // The 0 is a placeholder: Iterations below reads the same variable and takes its value
    // instead.
    return std::getenv("QD_ITERATIONS") ? made->Iterations(0) : made;
}

/// Also of those that have a number of their own.
benchmark::internal::Benchmark* benchmark::internal::Benchmark::Iterations(IterationCount count)
{
    const char* const wanted = std::getenv("QD_ITERATIONS");
    return Call<Benchmark*>(
        "_ZN9benchmark8internal9Benchmark10IterationsEl", this, wanted ? std::atoll(wanted) : count);
}
