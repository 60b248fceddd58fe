#pragma once

#include "qdVerifierCore/src/persistence/qdvSerialization.h"

#include <optional>

/// Stock files: a stock, and what is needed to go on with it.
namespace Verifier::StockSerializer
{
struct StockFile
{
    qdvSerialization::WorkpiecePointer stock;
    std::optional<qdvSimulationList> simulation; ///< missing when only the stock was saved
};

void Serialize(misc::qdBinOutputStream& stream, const qdvSerialization::WorkpiecePointer& stock,
    const StoredParameters& parameters, const qdvSimulationList& simulation, const HostData& host);

/// The parameters of the file are for other readers. They are read over a copy of the given ones.
StockFile Deserialize(misc::qdBinInputStream& stream, StoredParameters parameters, const HostData& host);
} // namespace Verifier::StockSerializer
