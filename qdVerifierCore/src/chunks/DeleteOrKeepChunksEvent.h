#pragma once

#include "qdVerifierCore/src/chunks/ChunkOperations.h"
#include "qdVerifierCore/src/state/SimulationEvent.h"

namespace Verifier
{
/// As `FindChunksAt` finds them.
struct NamedChunks
{
    std::vector<cadcam::qdTPoint3d<float>> positions;
    float distance = 0;
    ChunkSelection selection = ChunkSelection::These;
};

/// Chunks were deleted. It remembers where they lay, since their ids may be others when the moves are simulated again.
class DeleteOrKeepChunksEvent : public EventWith<NamedChunks>
{
public:
    using EventWith::EventWith;

    void Apply(const SimulationEventContext& context) const override;
};
} // namespace Verifier
