#pragma once

#include "qdVerifierCore/src/nails/qdvNailCallback.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierUtil/src/interface/qdExperimentalTypes.h"

#include <array>
#include <exception>
#include <vector>

namespace Verifier
{
struct qdvSurfaceElement;

/// Gives nails to the host as plain records: all nails on demand, and after each move those that have changed.
class qdvRawNailAccess : public qdvAbstractNailCallback
{
public:
    using Callback = VerifierUtil::qdRawNailAccess::Callback;

    explicit qdvRawNailAccess(const qdvSimulationList& simulation) : m_simulation(simulation) {}

    /// Callbacks for the nails along X, Y and Z, or null. Nails that were collected but not sent yet are dropped.
    void SetCallbacks(const std::array<Callback*, 3>& callbacks, std::uint64_t batchSize);
    bool IsOn() const;

    /// Sets the stock that the next moves change.
    void SetStock(qdvWorkpiece& workpiece);

    void SendAllNails(const qdvWorkpiece& stock);

    /// Rethrows what the host's callback has thrown during the last moves. The moves themselves are simulated to the
    /// end, as no cut may be half done.
    void RethrowFailure();

    void BeginMoves(std::uint64_t count) override;
    bool NeedsNails() const override { return m_isSingleMove; }
    void NailChanged(std::uint32_t i, std::uint32_t j, const NailDirection& direction, const qdvNailChange& change,
        const qdvNailChange& second) override;
    void EndMove() override;

private:
    using Nail = VerifierUtil::qdRawNailAccess::Nail;
    using Point = VerifierUtil::qdRawNailAccess::Point;

    /// Nails that are collected until they are sent. The points of all nails are stored one after another.
    struct Batch
    {
        std::vector<Nail> nails;
        std::vector<std::size_t> pointCounts;
        std::vector<Point> points;
    };

    void Describe(const qdvSurfaceElement& point, float base, Point& result) const;
    void Add(const qdvBoard& board, std::size_t index);
    void Flush(std::uint32_t direction);

    const qdvSimulationList& m_simulation;
    std::array<Callback*, 3> m_callbacks{}; ///< by direction, like all members below
    std::uint64_t m_batchSize = 1;
    std::array<Batch, 3> m_batches;
    qdvWorkpiece* m_stock = nullptr;
    bool m_isSingleMove = true;
    std::array<std::vector<std::size_t>, 3> m_changedNails; ///< not sent yet
    std::exception_ptr m_failure;
};
} // namespace Verifier
