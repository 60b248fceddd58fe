#pragma once

#include "foundation/qdBuildStamp.h"

#include <cstdint>
#include <string>
#include <vector>

namespace misc
{
/// What two modules must have in common before they hand standard types to each other.
struct qdBuildSettings
{
    std::int32_t iteratorDebugLevel = 0;
    std::int32_t secureIterators = 0;
    std::int32_t debugBuild = 0;
    std::int32_t compilerVersion = 1600; ///< the generation of the interface, counted in toolset numbers
    std::int32_t iteratorDebugging = 0;
    std::int32_t stringSize = 0; ///< in bytes, like the sizes below
    std::int32_t vectorSize = 0;
    std::int32_t iteratorSize = 0;
    const char* runtimeVersion = "";
    std::int32_t revision = 0;
};

/// The settings of whatever module includes this header.
constexpr qdBuildSettings kBuildSettings = {
#ifdef _GLIBCXX_DEBUG
    .iteratorDebugging = 1,
#endif
    .stringSize = sizeof(std::string),
    .vectorSize = sizeof(std::vector<double>),
    .iteratorSize = sizeof(std::vector<double>::iterator),
    .runtimeVersion = __VERSION__,
    .revision = kRevisionNumber,
};

/// Finds out whether the code that calls it was built like the library, and lets the user decide what a difference
/// means.
class QD_API qdCompatibilityChecker
{
public:
    /// Holds the library's settings.
    qdCompatibilityChecker();
    virtual ~qdCompatibilityChecker() = default;

    /// Pass `kBuildSettings`. After a difference it returns when the user wants to go on, and throws a
    /// `std::runtime_error` when not.
    void Check(const qdBuildSettings& caller) const;

    /// The library's check of itself, done while it loads; later calls do nothing.
    static void CheckOnce();

private:
    qdBuildSettings m_library;
};

/// The text for the user, or an empty one when the modules fit together. Another revision alone is no difference.
QD_API std::string DescribeMismatches(const qdBuildSettings& caller, const qdBuildSettings& library);
} // namespace misc
