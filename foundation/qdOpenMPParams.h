#pragma once

#include <cstdint>

/// How the parallel regions of the engine run; the user's parameters, read once per process.
class qdOpenMPParams
{
public:
    /// The number of threads for a region that isn't inside another one; at least 1.
    static std::int32_t GetThreadCount();
};
