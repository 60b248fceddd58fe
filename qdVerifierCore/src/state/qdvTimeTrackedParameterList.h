#pragma once

#include "qdVerifierCore/src/history/ChangeMap.h"
#include "qdVerifierCore/src/state/qdvTimeTrackedParameters.h"

namespace Verifier
{
/// Which parameters held for which move, so that old moves can be simulated again as they were.
class qdvTimeTrackedParameterList : public ChangeMap<qdvTimeTrackedParameters>
{
public:
    qdvTimeTrackedParameterList()
        : ChangeMap("Verifier::qdvTimeTrackedParameterList::ChangeMap<enum VerifierUtil::TurningRotaryAxis>")
    {
        SetValue(0, 0, {}); // of one thing, the first one at move 0
    }

    /// Lets the parameters hold from that move on; returns whether anything changed.
    bool SetParameters(std::uint64_t moveIndex, const qdvTimeTrackedParameters& parameters)
    {
        return SetValue(0, moveIndex, parameters);
    }

    /// The reference holds until the list changes. Any index beyond the last move gives the current parameters.
    const qdvTimeTrackedParameters& GetParametersAt(std::uint64_t moveIndex) const { return *FindValue(0, moveIndex); }
    const qdvTimeTrackedParameters& GetCurrentParameters() const { return *FindLastValue(0); }

    const Changes& GetChanges() const { return GetAll().front(); }

    void Clear() { *this = {}; }
};
} // namespace Verifier
