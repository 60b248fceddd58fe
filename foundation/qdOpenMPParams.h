#pragma once

#include <cstdint>

namespace misc
{
class qdParamStorage;
}

/// How the parallel regions of the engine run.
class qdOpenMPParams
{
public:
    /// The number of threads for a region that isn't inside another one. The user's choice, read once per process.
    static std::int32_t GetThreadCount();

    /// What the storage holds, or the number of processors if that makes no sense. Stores what it finds missing.
    static std::int32_t ReadThreadCount(misc::qdParamStorage& storage);
};
