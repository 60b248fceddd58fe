#pragma once

#include <cmath>

namespace misc
{
/// Debug-drawing groups that several subjects of the engine draw into.
inline constexpr const wchar_t* kNailDataGroupName = L"NailData"; ///< one group for each sub-volume
inline constexpr const wchar_t* kDefaultGroupName = L"default";

/// Turning compares what it has rounded to five decimals, halves away from zero.
inline double RoundToFiveDecimals(double value)
{
    constexpr double kScale = 100000.0;
    return std::round(value * kScale) / kScale;
}
} // namespace misc
