#pragma once

#include "foundation/qdstring.h"

#include <cstdint>

namespace misc
{
inline constexpr std::int32_t kRevisionNumber = 740450;

/// The stamp of this release, for the system information in every recorded log. Constants, so that the same sources
/// always give the same library.
constexpr std::int32_t GetCompileDay()
{
    return 29;
}
constexpr std::int32_t GetCompileMonth()
{
    return 5;
}
constexpr std::int32_t GetCompileYear()
{
    return 2018;
}
constexpr std::int32_t GetRevisionNumber()
{
    return kRevisionNumber;
}

qdstring GetVersionText(); ///< the branch and the revision that the sources come from
qdstring GetRevisionText();
qdstring GetReleaseText();
qdstring GetWpoText(); ///< whole-program optimisation, "on" or "off"
qdstring GetConfigurationText();
qdstring GetPlatformText();
qdstring GetCompilerText();
} // namespace misc
