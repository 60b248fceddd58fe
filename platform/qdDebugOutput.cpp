/*
 * Passes debug text to one replaceable sink for the whole process, which writes to the error
 * output unless another is set.
 */
#include "platform/qdDebugOutput.h"

#include "platform/qdProcess.h"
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
    // The size is given, so characters of value 0 don't cut the text short.
    std::fwrite(narrow.data(), 1, narrow.size(), stderr);
}

struct Output : qdReplaceable<void(std::wstring_view)>
{
    Output() : qdReplaceable(WriteToErrorOutput) {}
};

/// Objects with static lifetime still report while the process ends.
Output& GetOutput()
{
    return GetOfProcess<Output>();
}
} // namespace

// The handler covers the whole body, so a failed conversion or a throwing sink loses the text but
// never reaches the caller.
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
