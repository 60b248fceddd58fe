#include "foundation/qdVerifierGlobalData.h"

#include <utility>

namespace Verifier
{
namespace
{
thread_local qdVerifierGlobalData* current = nullptr;
}

qdVerifierGlobalData& qdVerifierGlobalData::GetDefault()
{
    static qdVerifierGlobalData data;
    return data;
}

qdVerifierGlobalData& qdVerifierGlobalData::GetCurrent()
{
    return current ? *current : GetDefault();
}

qdvGlobalDataScope::qdvGlobalDataScope(qdVerifierGlobalData& data) : m_previous(std::exchange(current, &data)) {}

qdvGlobalDataScope::~qdvGlobalDataScope()
{
    current = m_previous;
}
} // namespace Verifier
