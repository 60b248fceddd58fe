#include "qdVerifierCore/src/engine/qdvEngine.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

namespace Verifier
{
qdvEngine::qdvEngine() : m_globalData{this, nullptr}
{
    m_parameters.ApplyFloatingPointExceptions();
}

qdvEngine::~qdvEngine() = default;

qdvWorkpiece& qdvEngine::GetActiveWorkpiece() const
{
    if (!m_workpiece)
        misc::ThrowException("Zorvex: Active workpiece is not initialized!");
    return *m_workpiece;
}
} // namespace Verifier
