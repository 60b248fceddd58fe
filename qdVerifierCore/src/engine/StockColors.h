#pragma once

#include "qdVerifierCore/src/rendering/qdvVertexDataVisualizer.h"

#include <optional>

namespace Verifier
{
class FineParts;
class StockChunks;
class qdvGEInterface;

/// The data for colouring the stock's surface: by moves, by chunks, or by the distance from the targets.
class StockColors
{
public:
    using Sources = qdvVertexDataVisualizer::Sources;

    StockColors(const qdvParameters& parameters, const qdvView& view, const qdvSimulationList& simulation,
        StockChunks& chunks, qdvGEInterface& targets)
        : m_parameters(parameters), m_view(view), m_simulation(simulation), m_chunks(chunks), m_targets(targets)
    {
    }

    // Whether the colours of the present picture show deviations.
    bool ShowDeviation() const;
    bool ShowChunks() const;

    /// A number that changes if the colours change because of the targets. Nothing if they don't depend on these.
    std::optional<std::uint64_t> GetTargetVersion() const;

    /// Updates the data for the present colours. Throws `qdAbortedOperationException` if the host stops it.
    Sources Prepare(qdvWorkpiece& stock, const FineParts& fineParts, qdKinetraVerifierProgressHandler* progressHandler);

private:
    const qdvParameters& m_parameters;
    const qdvView& m_view;
    const qdvSimulationList& m_simulation;
    StockChunks& m_chunks;
    qdvGEInterface& m_targets;
};
} // namespace Verifier
