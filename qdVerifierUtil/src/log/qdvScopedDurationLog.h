#pragma once

#include "qdVerifierUtil/src/log/qdvScopedProfile.h"

#include <source_location>

namespace Verifier
{
/// Adds the time of its block to the profile, and writes it to the log when the setting LogDurations is on.
class qdvScopedDurationLog
{
public:
    /// The name must outlive the scope.
    explicit qdvScopedDurationLog(
        const char* name, const std::source_location& place = std::source_location::current());
    ~qdvScopedDurationLog();
    qdvScopedDurationLog& operator=(qdvScopedDurationLog&&) = delete;

private:
    const char* m_name; ///< none when nobody wants to know
    std::source_location m_place;
    misc::qdPerformanceTimer m_timer;
    qdvScopedProfile m_profile;
};
} // namespace Verifier
