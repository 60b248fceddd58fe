#include "foundation/qdOpenMPParams.h"

#include "foundation/parameters/OpenParamStorage.h"
#include "platform/qdProcessors.h"

namespace
{
constexpr std::uint32_t kMostThreads = 1024; // far more end the process

std::uint32_t ReadOrWriteCount(misc::qdParamStorage& storage, const wchar_t* name, std::uint32_t defaultCount)
{
    const std::uint32_t count = storage.Read(name, std::uint32_t{0});
    if (count >= 1 && count <= kMostThreads)
        return count;
    try
    {
        storage.Write(name, defaultCount);
    }
    catch (const misc::qdParamStorageException&) // the next process finds out by itself
    {
    }
    return defaultCount;
}

std::int32_t OpenStorageAndRead()
try
{
    return qdOpenMPParams::ReadThreadCount(*misc::OpenParamStorage(L"QD", L"pelvarn", L"OpenmpParams"));
}
catch (const misc::qdParamStorageException&)
{
    return platform::GetProcessorCounts().logical;
}
} // namespace

std::int32_t qdOpenMPParams::GetThreadCount()
{
    static const std::int32_t count = OpenStorageAndRead();
    return count;
}

std::int32_t qdOpenMPParams::ReadThreadCount(misc::qdParamStorage& storage)
{
    ReadOrWriteCount(storage, L"DebugThreadCount", 1); // for whoever looks for it there
    return ReadOrWriteCount(storage, L"ThreadCount", platform::GetProcessorCounts().logical);
}
