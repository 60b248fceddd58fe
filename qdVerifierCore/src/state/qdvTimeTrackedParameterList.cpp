/*
 * Enters default parameters at move 0, so that lookups have a value to dereference.
 */
#include "qdVerifierCore/src/state/qdvTimeTrackedParameterList.h"

namespace Verifier
{
qdvTimeTrackedParameterList::qdvTimeTrackedParameterList()
    : m_changes("Verifier::qdvTimeTrackedParameterList::ChangeMap<enum VerifierUtil::TurningRotaryAxis>")
{
    m_changes.SetValue(0, 0, {});
}
} // namespace Verifier
