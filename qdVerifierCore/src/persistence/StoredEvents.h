#pragma once

#include "qdVerifierCore/src/persistence/qdVerifierBIArchive.h"
#include "qdVerifierCore/src/persistence/qdVerifierBOArchive.h"
#include "qdVerifierCore/src/state/SimulationEvent.h"

#include <tuple>
#include <vector>

namespace Verifier
{
using SimulationEventPointer = misc::qdAutoPointer<SimulationEvent>;

/// One set of tools that the host has set again.
struct StoredRepeatedTools
{
    auto GetFields() { return std::tie(eventCount, tools.first, tools.count, moves); }

    std::uint64_t eventCount = 0; ///< of the file's events that came before
    ToolRange tools;
    std::vector<std::uint64_t> moves; ///< before which the host has set them
};

/// All `RepeatedToolsEvent`s of a file together, as the last of its events. Other programs would repeat each of them.
class RepeatedToolsInFile : public EventWith<std::vector<StoredRepeatedTools>>
{
public:
    using EventWith::EventWith;

    bool ChangesStock() const override { return false; }
    void Apply(const SimulationEventContext&) const override {}
};

void SaveEvent(qdVerifierBOArchive& archive, const SimulationEventPointer& event);
SimulationEventPointer LoadEvent(qdVerifierBIArchive& archive);
} // namespace Verifier
