#pragma once

#include "qdVerifierCore/src/state/SimulationEvent.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <map>
#include <utility>

namespace Verifier
{
/// The chunks of the stock had these ids when its state was saved. So they have them again when it comes back.
class ChunkIdsEvent : public SimulationEvent
{
public:
    using Places = std::map<std::int32_t, cadcam::qdTPoint3d<float>>; ///< inside the chunks, by id

    explicit ChunkIdsEvent(Places places = {}) : m_places(std::move(places)) {}

    Places& GetPlaces() { return m_places; }
    const Places& GetPlaces() const { return m_places; }

    bool ChangesStock() const override { return false; }
    void Apply(const SimulationEventContext&) const override {}

private:
    Places m_places;
};
} // namespace Verifier
