#pragma once

#include "foundation/qdstring.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

namespace Verifier
{
class qdvSimulationList;

/// How a stock leaves the engine.
struct StockExport
{
    const misc::qdstring* fileName;                ///< of an STL file, or null for a mesh
    int quality;                                   ///< that of triangulators
    SurfaceWish surface{};                         ///< with a tolerance of 0 as it is
    bool hasColors = false;                        ///< then the kinds are the bytes of colours
    int refineFactor = 1;                          ///< of turning stocks, see `CreateRotationalField`
    const qdvSimulationList* simulation = nullptr; ///< that has cut the stock, if known
};

/// The surface of the body that a stock shows, whoever asks: of all that it passes while it turns on an always running
/// spindle, unless a setting cuts it open.
std::unique_ptr<qdvTriangulator> ShowStock(qdvWorkpiece& stock, const SurfaceWish& wish, int refineFactor);

/// Where that body lies.
qdvWorkpiece::Box GetShownBox(const qdvWorkpiece& stock);

/// Returns the mesh unless it has gone to a file. Reduced meshes of stocks with three boards come back anyway.
qdvTriangulator::MeshPointer ExportStock(qdvWorkpiece& stock, const StockExport& wish);
} // namespace Verifier
