/*
 * Times many small integer writes to a memory stream and the reading of them back. Writer and
 * reader work on a stream that they don't own, so it has to outlive them.
 */
#include "foundation/streams/qdBIBasicTypes.h"
#include "foundation/streams/qdBOBasicTypes.h"
#include "foundation/streams/qdMemoryIOStream.h"

#include <benchmark/benchmark.h>

namespace
{
/// One small write a value, as a save makes them. The time must grow no faster than their number.
void WriteMemoryStream(benchmark::State& state)
{
    for (auto _ : state)
    {
        // A new stream each time, so that its growth from empty is part of what is measured.
        misc::qdMemoryIOStream stream;
        misc::qdBOBasicTypes writer(stream);
        for (std::int64_t i = 0; i < state.range(0); ++i)
            writer.Write(static_cast<std::int32_t>(i));
        benchmark::DoNotOptimize(stream.GetData());
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
    state.SetComplexityN(state.range(0));
}
// Runs with 10,000 values, then ten times as many up to 10,000,000, and fits a line to the times.
BENCHMARK(WriteMemoryStream)->RangeMultiplier(10)->Range(10'000, 10'000'000)->Complexity(benchmark::oN);

void ReadMemoryStream(benchmark::State& state)
{
    misc::qdMemoryIOStream stream;
    misc::qdBOBasicTypes writer(stream);
    for (std::int32_t i = 0; i < state.range(0); ++i)
        writer.Write(i);
    misc::qdBIBasicTypes reader(stream, {});
    for (auto _ : state)
    {
        // The reader goes on from the stream's position, so each pass must rewind first.
        stream.SetPosition(0);
        std::int64_t sum = 0;
        for (std::int64_t i = 0; i < state.range(0); ++i)
            sum += reader.Read<std::int32_t>();
        benchmark::DoNotOptimize(sum);
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(ReadMemoryStream)->Arg(10'000'000);
} // namespace
