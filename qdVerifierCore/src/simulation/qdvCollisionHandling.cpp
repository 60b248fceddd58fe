/*
 * Maps a type of tool element to its safety distance, and throws for a value that matches none of
 * the four types.
 */
#include "qdVerifierCore/src/simulation/qdvCollisionHandling.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElementType.h"

namespace Verifier::qdvCollisionHandling
{
float SafetyDistances::GetForToolElement(qdvToolElementType type) const
{
    // There is no default label, so compilers can warn about an enumerator without a case.
    switch (type)
    {
    case qdvToolElementType::Flute:
        return m_flute;
    case qdvToolElementType::Shaft:
        return m_shaft;
    case qdvToolElementType::Arbor:
        return m_arbor;
    case qdvToolElementType::Holder:
        return m_holder;
    }
    misc::ThrowException("Verifier::qdvCollisionHandling::SafetyDistances::GetForToolElement: Unknown tool element!");
}
} // namespace Verifier::qdvCollisionHandling
