#pragma once

#include "qdVerifierCore/src/nails/qdvNailCallback.h"
#include "qdVerifierCore/src/names/Declarations.h"

namespace Verifier
{
/// Marks in the picture where moves went into material that they must not touch, for the last ones that were simulated.
class qdvCollisionPoints : public qdvAbstractNailCallback
{
public:
    void SetStock(qdvWorkpiece& stock) { m_stock = &stock; } ///< must outlive the moves that cut it

    // From the simulation.
    void BeginMoves(std::uint64_t count) override;
    bool NeedsNails() const override { return true; }
    void NailChanged(std::uint32_t i, std::uint32_t j, const NailDirection& direction, const qdvNailChange& change,
        const qdvNailChange& taken) override;

private:
    qdvWorkpiece* m_stock = nullptr;
};
} // namespace Verifier
