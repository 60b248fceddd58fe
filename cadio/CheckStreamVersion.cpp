/*
 * Accepts a stream version from the caller's first known one up to 2055, both included, and
 * otherwise throws an exception whose details name the version that was read and the range that is
 * known.
 */
#include "cadio/CheckStreamVersion.h"

#include "qdverifiermath/qdcadcamException.h"

namespace cadcam
{
void CheckStreamVersion(std::uint32_t version, std::uint32_t firstKnown)
{
    constexpr std::uint32_t kUnknownVersion = 2335;
    constexpr std::uint32_t kLastKnown = 2055;
    if (version >= firstKnown && version <= kLastKnown)
        return;
    const misc::qdException details(
        0, L"binary log file version doesn't match logger supported versions.\nVersion read: " +
               misc::ToString(version) + L", version known: " + misc::ToString(firstKnown) + L" to " +
               misc::ToString(kLastKnown) + L". Cannot process this file.");
    throw qdcadcamException(kUnknownVersion, &details);
}
} // namespace cadcam
