#pragma once

#include "qdVerifierCore/src/history/ChangeMap.h"
#include "qdVerifierCore/src/state/qdvTimeTrackedParameters.h"

namespace Verifier
{
/// The parameters that hold for each move, so that old moves can be simulated again with the same result.
class qdvTimeTrackedParameterList : public ChangeMap<qdvTimeTrackedParameters>
{
public:
    qdvTimeTrackedParameterList()
        : ChangeMap("Verifier::qdvTimeTrackedParameterList::ChangeMap<enum VerifierUtil::TurningRotaryAxis>")
    {
        SetValue(0, 0, {}); // the map is for several things; here it only has number 0
    }

    /// Sets the parameters for this and all later moves. Returns whether anything changed.
    bool SetParameters(std::uint64_t moveIndex, const qdvTimeTrackedParameters& parameters)
    {
        return SetValue(0, moveIndex, parameters);
    }

    /// The reference is valid until the list changes. For moves that don't exist yet, returns the current parameters.
    const qdvTimeTrackedParameters& GetParametersAt(std::uint64_t moveIndex) const { return *FindValue(0, moveIndex); }
    const qdvTimeTrackedParameters& GetCurrentParameters() const { return *FindLastValue(0); }

    const Changes& GetChanges() const { return GetAll().front(); }

    void Clear() { *this = {}; }
};
} // namespace Verifier
