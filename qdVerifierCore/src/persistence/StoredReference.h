#pragma once

#include "foundation/streams/qdBIBoostArchive.h"

namespace Verifier
{
/// Reads a pointer to an object that is known to lie before it in the archive, or to none: a class, and the object's
/// number.
inline void SkipReference(misc::qdBIBoostArchive& archive)
{
    constexpr std::int16_t kNone = -1;
    std::int16_t classId = kNone;
    std::uint32_t objectId = 0;
    archive >> classId;
    if (classId != kNone)
        archive >> objectId;
}
} // namespace Verifier
