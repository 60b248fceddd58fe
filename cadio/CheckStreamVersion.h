#pragma once

#include <cstdint>

namespace cadcam
{
/// Throws `qdcadcamException` 2335 for a stream older than the first known version, and for one from the future.
void CheckStreamVersion(std::uint32_t version, std::uint32_t firstKnown);
} // namespace cadcam
