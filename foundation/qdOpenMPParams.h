#pragma once

#include <cstdint>

namespace misc
{
class qdParamStorage;
}

/// How many threads the engine uses.
class qdOpenMPParams
{
public:
    /// The most for one piece of work. The user's choice, read once per process.
    static std::int32_t GetThreadCount();

    /// What the storage holds, or the number of processors if that makes no sense. Stores what it finds missing.
    static std::int32_t ReadThreadCount(misc::qdParamStorage& storage);
};
