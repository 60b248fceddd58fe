/*
 * Throws for calls that would wait for themselves or change data still in use.
 */
#include "qdVerifierCore/src/engine/CallLock.h"

#include "foundation/Require.h"

namespace Verifier
{
void CallLock::RefuseHelpers() const
{
    if (misc::GetHelperNumber() != 0 && qdVerifierGlobalData::GetCurrent().engine == m_data.engine)
        misc::ThrowException("The engine can't be called from a thread that helps with one of its calls!");
}

void CallLock::RefuseInMiddleOfCall() const
{
    // The recursive mutex lets the same thread in again, so this flag must stop it.
    misc::Require(!m_isAtWork,
        "The engine is in the middle of a call: handlers, renderers and streams that it uses there "
        "can't change it. Do that when the call has returned!");
}
} // namespace Verifier
