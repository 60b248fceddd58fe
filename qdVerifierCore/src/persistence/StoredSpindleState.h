#pragma once

#include "qdVerifierCore/src/persistence/SerializeAll.h"

#include <cstdint>

namespace Verifier
{
/// How the stock turns.
struct StoredSpindleState
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        SerializeAll(archive, axis, isOn, isRotational, unused, mode);
    }

    std::int32_t axis = 0;
    bool isOn = false;
    bool isRotational = false;
    std::int32_t unused = 0;
    std::int32_t mode = 2; ///< automatic
};
} // namespace Verifier
