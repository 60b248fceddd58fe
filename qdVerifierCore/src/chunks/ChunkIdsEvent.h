#pragma once

#include "qdVerifierCore/src/state/SimulationEvent.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <map>

namespace Verifier
{
using PlacesOfChunks = std::map<std::int32_t, cadcam::qdTPoint3d<float>>; ///< inside them, by id

/// The chunks of the stock had these ids when its state was saved, or after others were deleted. So they have them
/// again when it comes back, and that deletion spares them on other nails, too.
class ChunkIdsEvent : public EventWith<PlacesOfChunks>
{
public:
    using EventWith::EventWith;

    bool ChangesStock() const override { return false; }
    void Apply(const SimulationEventContext&) const override {}
};
} // namespace Verifier
