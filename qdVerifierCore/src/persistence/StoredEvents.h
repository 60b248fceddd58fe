#pragma once

#include "qdVerifierCore/src/persistence/qdVerifierBIArchive.h"
#include "qdVerifierCore/src/persistence/qdVerifierBOArchive.h"
#include "qdVerifierCore/src/state/RepeatedToolList.h"
#include "qdVerifierCore/src/state/SimulationEvent.h"

#include <map>
#include <tuple>
#include <vector>

namespace Verifier
{
using SimulationEventPointer = misc::qdAutoPointer<SimulationEvent>;

/// The tools that the host has set again, and how many of them it had at each restore point.
struct StoredRepeatedTools
{
    auto GetFields() { return std::tie(all, restorePoints); }

    std::vector<RepeatedTools> all;
    std::map<std::int64_t, std::uint64_t> restorePoints;
    std::vector<std::int32_t> customIds; ///< of all tools, if one has several; come after the event
};

/// Files have no other place for them than the last of their events.
class RepeatedToolsInFile : public EventWith<StoredRepeatedTools>
{
public:
    using EventWith::EventWith;

    bool ChangesStock() const override { return false; }
    void Apply(const SimulationEventContext&) const override {}
};

void SaveEvent(qdVerifierBOArchive& archive, const SimulationEventPointer& event);
SimulationEventPointer LoadEvent(qdVerifierBIArchive& archive);
} // namespace Verifier
