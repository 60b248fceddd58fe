/*
 * Passes the host's calls for restore points straight on to the engine, which does the work. The
 * identifier returned on creation is what restoring and removing take later.
 */
#include "qdVerifierCore/src/engine/qdvExperimentalMethods.h"

#include "qdVerifierCore/src/engine/qdvEngine.h"

namespace Verifier
{
misc::qdstring qdvExperimentalMethods::CreateRestorePoint()
{
    return m_engine.CreateRestorePoint();
}

void qdvExperimentalMethods::Restore(const misc::qdstring& identifier)
{
    m_engine.Restore(identifier);
}

void qdvExperimentalMethods::RemoveRestorePoint(const misc::qdstring& identifier)
{
    m_engine.RemoveRestorePoint(identifier);
}

void qdvExperimentalMethods::RemoveAllRestorePoints()
{
    m_engine.RemoveAllRestorePoints();
}
} // namespace Verifier
