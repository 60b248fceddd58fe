#pragma once

#include "qdVerifierCore/src/chunks/ChunkOperations.h"
#include "qdVerifierCore/src/state/SimulationEvent.h"

namespace Verifier
{
/// Chunks were deleted. It remembers where they lay, since their ids may be others when the moves are simulated again.
class DeleteOrKeepChunksEvent : public SimulationEvent
{
public:
    struct Places
    {
        std::vector<cadcam::qdTPoint3d<float>> positions;
        float distance = 0;
        ChunkSelection selection = ChunkSelection::These;
    };

    DeleteOrKeepChunksEvent() = default; ///< for loading
    explicit DeleteOrKeepChunksEvent(Places places);

    Places& GetPlaces() { return m_places; }

    void Apply(const SimulationEventContext& context) const override;

private:
    Places m_places;
};
} // namespace Verifier
