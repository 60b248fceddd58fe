#include "platform/qdDebugOutput.h"

#include "platform/qdTextEncoding.h"

#include <cstdio>
#include <mutex>
#include <utility>

namespace platform
{
namespace
{
struct SinkHolder
{
    std::mutex mutex;
    DebugOutputSink sink;
};

/// Never destroyed: objects with static lifetime still report while the process ends.
SinkHolder& GetSinkHolder()
{
    static SinkHolder& holder = *new SinkHolder;
    return holder;
}
} // namespace

void WriteDebugOutput(std::wstring_view text) noexcept
try
{
    SinkHolder& holder = GetSinkHolder();
    const std::lock_guard lock(holder.mutex);
    if (holder.sink)
    {
        holder.sink(text);
        return;
    }
    const std::string narrow = NarrowFromWide(text);
    std::fwrite(narrow.data(), 1, narrow.size(), stderr);
}
catch (...)
{
}

DebugOutputSink SetDebugOutputSink(DebugOutputSink sink)
{
    SinkHolder& holder = GetSinkHolder();
    const std::lock_guard lock(holder.mutex);
    return std::exchange(holder.sink, std::move(sink));
}
} // namespace platform
