#pragma once

#include "qdVerifierCore/src/engine/qdvEngine.h"

namespace Verifier
{
/// Takes the engine's lock for each call of the host, as given in `Calls.inc`.
class LockedEngine : public qdvEngine
{
public:
    using qdKinetraVerifier::SetMoveID;
#define QD_FORWARD(how, result, operation, parameters, arguments) auto operation parameters->result override;
#define QD_FORWARD_RECORDER(...)
#include "qdVerifierUtil/src/interface/Calls.inc"
#include "qdVerifierUtil/src/interface/ExperimentalCalls.inc"
#undef QD_FORWARD
#undef QD_FORWARD_RECORDER
};
} // namespace Verifier
