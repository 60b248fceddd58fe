#pragma once

#include "qdVerifierCore/src/rendering/Picture.h"
#include "qdVerifierCore/src/rendering/qdvVertexDataVisualizer.h"

namespace Verifier
{
class qdvWorkpiece;

/// The surface of the stock, coloured by what is known of it. It looks smooth where the nails say so, and sharp at
/// edges.
Picture MakeStockPicture(qdvWorkpiece& workpiece, const qdvVertexDataVisualizer& visualizer,
    const qdvVertexDataVisualizer::Sources& sources);
} // namespace Verifier
