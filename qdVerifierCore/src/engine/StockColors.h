#pragma once

#include "qdVerifierCore/src/rendering/qdvVertexDataVisualizer.h"

#include <optional>

namespace Verifier
{
class FineParts;
class StockChunks;
class qdvGEInterface;

/// What the colours of the stock's surface can tell: its moves, its chunks, and how far it lies from the targets.
class StockColors
{
public:
    using Sources = qdvVertexDataVisualizer::Sources;

    StockColors(const qdvParameters& parameters, const qdvView& view, const qdvSimulationList& simulation,
        StockChunks& chunks, qdvGEInterface& targets)
        : m_parameters(parameters), m_view(view), m_simulation(simulation), m_chunks(chunks), m_targets(targets)
    {
    }

    // Whether pictures depend on them.
    bool ShowDeviation() const;
    bool ShowChunks() const;

    /// Another one when the same stock has other colours because of the targets.
    std::optional<std::uint64_t> GetTargetVersion() const;

    /// Brings up to date what the colours tell of the stock. Throws `qdAbortedOperationException` when that is stopped.
    Sources Prepare(qdvWorkpiece& stock, const FineParts& fineParts, qdKinetraVerifierProgressHandler* progressHandler);

private:
    const qdvParameters& m_parameters;
    const qdvView& m_view;
    const qdvSimulationList& m_simulation;
    StockChunks& m_chunks;
    qdvGEInterface& m_targets;
};
} // namespace Verifier
