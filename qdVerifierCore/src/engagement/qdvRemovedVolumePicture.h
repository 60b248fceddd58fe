#pragma once

#include "qdVerifierCore/src/engagement/qdvCuttingResults.h"

namespace Verifier
{
/// Shows in the picture what each of the last moves took from the stock.
class qdvRemovedVolumePicture final : public qdvCuttingResults
{
public:
    /// The stock must outlive the moves that cut it.
    void SetStock(const qdvWorkpiece& stock);

    // From the simulation.
    void BeginMoves(std::uint64_t count) override;
    void EndMove() override;

private:
    const qdvWorkpiece* m_stock = nullptr;
    std::array<Entries, 3> m_taken; ///< by the current move
};
} // namespace Verifier
