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

QD_API qdstring GetVersionText(); ///< the branch and the revision that the sources come from
QD_API qdstring GetRevisionText();
QD_API qdstring GetReleaseText();
QD_API qdstring GetWpoText(); ///< whole-program optimisation, "on" or "off"
QD_API qdstring GetConfigurationText();
QD_API qdstring GetPlatformText();
QD_API qdstring GetCompilerText();
} // namespace misc
