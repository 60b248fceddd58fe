/*
 * Generates the bodies of the `LockedEngine` methods from two lists of calls. Each forwarded entry
 * wraps the `qdvEngine` call in a lambda and hands it to the function named by `how`, which
 * decides what happens around it.
 */
#include "qdVerifierCore/src/engine/LockedEngine.h"

#include "qdVerifierUtil/src/interface/StaticSimulationData.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"

namespace Verifier
{
namespace
{
/// Nothing to do here: the decorator already passes on its partner's engine.
qdKinetraVerifier& FindEngine(qdKinetraVerifier& partner)
{
    return partner;
}
} // namespace

// The qualified name `qdvEngine::operation` switches off virtual dispatch; without it, the
// override would call itself forever.
#define QD_FORWARD(how, result, operation, parameters, arguments)                                                      \
    auto LockedEngine::operation parameters->result                                                                    \
    {                                                                                                                  \
        return how([&]() -> result { return qdvEngine::operation arguments; });                                        \
    }
#define QD_FORWARD_RECORDER(...)
#include "qdVerifierUtil/src/interface/Calls.inc"
#include "qdVerifierUtil/src/interface/ExperimentalCalls.inc"
#undef QD_FORWARD
#undef QD_FORWARD_RECORDER
} // namespace Verifier
