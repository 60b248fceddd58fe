#include "platform/qdDebugOutput.h"

#include "platform/qdReplaceable.h"
#include "platform/qdTextEncoding.h"

#include <cstdio>

namespace platform
{
namespace
{
void WriteToErrorOutput(std::wstring_view text)
{
    const std::string narrow = NarrowFromWide(text);
    std::fwrite(narrow.data(), 1, narrow.size(), stderr);
}

/// Never destroyed: objects with static lifetime still report while the process ends.
qdReplaceable<void(std::wstring_view)>& GetOutput()
{
    static auto& output = *new qdReplaceable<void(std::wstring_view)>(WriteToErrorOutput);
    return output;
}
} // namespace

void WriteDebugOutput(std::wstring_view text) noexcept
try
{
    GetOutput()(text);
}
catch (...)
{
}

DebugOutputSink SetDebugOutputSink(DebugOutputSink sink)
{
    return GetOutput().Replace(std::move(sink));
}
} // namespace platform
