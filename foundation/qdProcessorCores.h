#pragma once

#include <cstdint>

namespace misc
{
/// What thread pools are sized by; at least 1.
std::int32_t GetNumberOfPhysicalCores();
} // namespace misc
