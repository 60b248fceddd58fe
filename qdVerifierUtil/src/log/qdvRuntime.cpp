/*
 * Compares the memory in use with a limit and refuses work above it. IsMemoryFull decides both for
 * CheckMemoryLoad, which throws, and for MemoryWatch, whose callers stop by themselves. The limit
 * and the count of UrgentWork objects belong to the whole process and are atomic, so threads may
 * change them meanwhile.
 */
#include "qdVerifierUtil/src/log/qdvRuntime.h"

#include "foundation/qdException.h"
#include "platform/qdMemoryStatus.h"
#include "qdVerifierUtil/src/interface/qdVerifierException.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>

namespace Verifier::qdvRuntime
{
namespace
{
std::atomic<float> theMaxMemoryLoad = 0.95f;
std::atomic<std::int32_t> theUrgentWorkCount = 0;

float GetLimit()
{
    const float setting = qdDebugSettings::GetMaxMemoryLoad();
    return setting != qdDebugSettings::kNotSet ? setting : GetMaxMemoryLoad();
}

float GetUsed(const platform::MemoryStatus& status)
{
    return static_cast<float>(status.GetTotal()) - static_cast<float>(status.GetAvailable());
}

bool IsMemoryFull(const char* caller)
{
    if (theUrgentWorkCount > 0)
        return false;
    const platform::MemoryStatus status = platform::GetMemoryStatus();
    // Without virtual memory the same use is measured against physical memory alone: 12 GB in use
    // are 0.375 of 32 GB with swap, but 0.75 of 16 GB physical. The load can then exceed 1.
    const auto total = qdDebugSettings::GetDisableVirtualMemory() ? status.physicalTotal : status.GetTotal();
    const float load = GetUsed(status) / static_cast<float>(total);
    // Written this way round, a load that is not a number, as from 0 / 0, doesn't count as full.
    if (!(load > GetLimit()))
        return false;
    LogLine() << "Memory load: " << load << " Called from: " << caller;
    return true;
}
} // namespace

void SetMaxMemoryLoad(float load)
{
    theMaxMemoryLoad = std::abs(load);
}

float GetMaxMemoryLoad()
{
    return theMaxMemoryLoad;
}

float GetMemoryLoad()
{
    const platform::MemoryStatus status = platform::GetMemoryStatus();
    return std::min(GetUsed(status) / static_cast<float>(status.GetTotal()), 1.0f);
}

void CheckMemoryLoad(const char* caller)
{
    if (IsMemoryFull(caller))
        ThrowMemoryFull();
}

void ThrowMemoryFull()
{
    const misc::qdException reason(0, L"More than " + std::to_wstring(std::lround(GetLimit() * 100)) +
                                          L" % of the machine's memory is in use. SetMaxMemoryLoad sets this limit, or "
                                          L"MaxMemoryLoad in the settings file.");
    ThrowOutOfMemory(&reason);
}

void ThrowOutOfMemory(const misc::qdException* consequence)
{
    throw qdVerifierException(qdVerifierException::OutOfMemory, consequence);
}

UrgentWork::UrgentWork()
{
    // A count, not a flag, so that these objects may nest and overlap between threads.
    ++theUrgentWorkCount;
}

UrgentWork::~UrgentWork()
{
    --theUrgentWorkCount;
}

bool MemoryWatch::IsFull(std::uint64_t moves)
{
    constexpr std::uint64_t kInterval = 1000;
    const std::uint64_t untilLook = m_untilLook.load(std::memory_order_relaxed);
    // As the counter starts at 0, the first moves cause a look. At 300 a call it then goes 1000,
    // 700, 400, 100, and the next call looks. While memory is full, each call looks, to notice
    // when it is free again.
    const bool looks = untilLook < moves || WasFull();
    m_untilLook.store(looks ? kInterval : untilLook - moves, std::memory_order_relaxed);
    if (looks)
        m_isFull.store(IsMemoryFull("MemoryWatch::IsFull"), std::memory_order_relaxed);
    return WasFull();
}

MemoryReturn::MemoryReturn() : m_before(platform::GetPrivateMemory()) {}

MemoryReturn::~MemoryReturn()
{
    constexpr std::uint64_t kMuch = 1 << 26;
    if (platform::GetPrivateMemory() > m_before + kMuch)
        platform::ReturnFreeMemory();
}

float GetMemoryBelowMaxLoad()
{
    const float setting = qdDebugSettings::GetMaxMemoryLoad();
    const float limit = setting >= 0 && setting <= 1 ? setting : GetMaxMemoryLoad();
    const platform::MemoryStatus status = platform::GetMemoryStatus();
    const float available = static_cast<float>(status.physicalAvailable);
    // At a limit of 0.95, 16 GB of physical memory keep 0.8 GB free, so of 4 GB available 3.2 GB
    // may be taken.
    return std::max(available - (1 - limit) * static_cast<float>(status.physicalTotal), 0.0f);
}
} // namespace Verifier::qdvRuntime
