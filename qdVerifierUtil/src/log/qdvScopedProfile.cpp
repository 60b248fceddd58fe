#include "qdVerifierUtil/src/log/qdvScopedProfile.h"

#include "qdVerifierUtil/src/log/qdvBenchmark.h"

#include <new>

namespace Verifier
{
qdvScopedProfile::~qdvScopedProfile()
{
    try
    {
        qdvBenchmark::AddToProfile(m_name, m_timer.GetElapsed());
    }
    catch (const std::bad_alloc&) // a lost time is no reason to fail
    {
    }
}
} // namespace Verifier
