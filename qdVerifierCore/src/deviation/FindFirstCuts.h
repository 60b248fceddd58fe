#pragma once

#include "qdVerifierCore/src/deviation/DistanceFunctor.h"
#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/names/Declarations.h"

#include <span>

namespace Verifier::ge
{
/// What an upright nail lacks of a target, and the deepest place in it.
struct Hole
{
    std::int32_t i;
    std::int32_t j;
    float middle;
    float height;
    Deviation deviation;
    qdvVertexData cut{}; ///< what took that place first
};

/// Tells which moves have made holes: nails only know what took something last. May change their order.
void FindFirstCuts(const qdvWorkpiece& workpiece, const qdvSimulationList& simulation, std::span<Hole> holes);
} // namespace Verifier::ge
