#pragma once

#include "foundation/qdPerformanceTimer.h"

namespace Verifier
{
/// Adds the time of its block to the profile.
class qdvScopedProfile
{
public:
    /// The name must outlive the scope.
    explicit qdvScopedProfile(const char* name) : m_name(name) {}
    ~qdvScopedProfile();
    qdvScopedProfile& operator=(qdvScopedProfile&&) = delete;

private:
    const char* m_name;
    misc::qdPerformanceTimer m_timer;
};
} // namespace Verifier
