#pragma once

#include "qdVerifierCore/src/parameters/qdvParameters.h"
#include "qdVerifierCore/src/persistence/StoredTool.h"
#include "qdVerifierCore/src/rendering/qdvColorScheme.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"
#include "qdverifiermath/Frame.h"

namespace Verifier
{
/// What the host has set on an engine, as far as files keep it.
struct StoredParameters
{
    using ColorStops = std::vector<qdvColorScheme::Stop>;

    /// Takes over all there is; loading then replaces what it finds.
    StoredParameters(const qdvParameters& parameters, const qdvView& view);

    void RestoreTo(qdvParameters& parameters, qdvView& view) const;

    qdvParameters parameters;
    StockForm nextStock; ///< `RestoreTo` leaves its boxes: they only hold with the stock in the file
    bool drawsCustomTools;
    MATH::Frame<float> customToolPosition;
    misc::qdAutoPointer<StoredTool> customTool;
    qdvColorData surfaceColor;
    qdvColorData collisionColor;
    std::array<ColorStops, 7> colorStops;
    VerifierUtil::WorkpieceDrawModes drawMode;

    /// What a stock that came from a file keeps when it is made anew, in place of the host's choice for the next stock.
    bool keepsStockModel = false;
    bool keepsStockPrecision = false;
};

void SaveParameters(qdVerifierBOArchive& archive, const StoredParameters& parameters);
void LoadParameters(qdVerifierBIArchive& archive, StoredParameters& parameters);

/// Follows the parameters wherever these aren't for a stock alone.
void SaveDrawMode(qdVerifierBOArchive& archive, const StoredParameters& parameters);
void LoadDrawMode(qdVerifierBIArchive& archive, StoredParameters& parameters);
} // namespace Verifier
