#pragma once

#include "qdVerifierCore/src/nails/qdvNailCallback.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"

#include <array>

namespace Verifier
{
class qdvWorkpiece;

/// Marks in the picture where moves went into material that they must not touch, for the last ones that were simulated.
class qdvCollisionPoints : public qdvAbstractNailCallback
{
public:
    void SetStock(const qdvWorkpiece& workpiece);

    // From the simulation.
    void BeginMoves(std::uint64_t count) override;
    bool NeedsNails() const override { return true; }
    void NailChanged(std::uint32_t i, std::uint32_t j, const NailDirection& direction, const qdvNailChange& change,
        const qdvNailChange& taken) override;

private:
    std::array<VerifierUtil::qdFieldCoordinateScaling, 3> m_axes;
};
} // namespace Verifier
