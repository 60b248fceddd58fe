#pragma once

#include "foundation/qdstring.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

namespace Verifier
{
/// How a stock leaves the engine.
struct StockExport
{
    const misc::qdstring* fileName;                ///< of an STL file, or null for a mesh
    int quality;                                   ///< that of triangulators
    SurfaceWish surface;                           ///< with a tolerance of 0 as it is
    bool hasColors = false;                        ///< then the kinds are the bytes of colours
    const qdvSimulationList* simulation = nullptr; ///< that has cut the stock, if known
};

/// Whether a stock turns on an always running spindle, and no setting cuts it open. Then it shows all that it passes.
bool ShowsAllItPasses(const qdvWorkpiece& stock);

/// Besides those, stocks that are round anyway come as such.
bool ComesOutRound(const qdvWorkpiece& stock);
Dual::Surface MakeRoundSurface(const qdvWorkpiece& stock, const SurfaceWish& wish);

/// The surface of the body that a stock shows, whoever asks.
std::unique_ptr<qdvTriangulator> ShowStock(qdvWorkpiece& stock, const SurfaceWish& wish);

/// Where that body lies.
qdvWorkpiece::Box GetShownBox(const qdvWorkpiece& stock);

/// Returns the mesh unless it has gone to a file. Reduced meshes of stocks with three boards come back anyway.
qdvTriangulator::MeshPointer ExportStock(qdvWorkpiece& stock, const StockExport& wish);
} // namespace Verifier
