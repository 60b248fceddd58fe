/*
 * Keeps one tolerance per thread, which StoredToolChecks raises while it exists and then puts
 * back. Nested objects must therefore end in reverse order, as scopes do.
 */
#include "tools/EnteredTolerance.h"

#include <utility>

namespace cadcam
{
namespace
{
thread_local double enteredTolerance = kEnteredTolerance;
}

double GetEnteredTolerance()
{
    return enteredTolerance;
}

StoredToolChecks::StoredToolChecks()
{
    constexpr double kMillimetresPerInch = 25.4;
    constexpr double kRounded = 1.001; // by the change of units
    // Starts from the constant, so a nested object doesn't widen the tolerance a second time.
    m_before = std::exchange(enteredTolerance, kRounded * kMillimetresPerInch * kEnteredTolerance);
}

StoredToolChecks::~StoredToolChecks()
{
    enteredTolerance = m_before;
}
} // namespace cadcam
