#pragma once

#include "foundation/qdstring.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"

namespace Verifier
{
class qdvSimulationList;

/// How a stock leaves the engine.
struct StockExport
{
    const misc::qdstring* fileName; ///< of an STL file, or null for a mesh
    int quality;                    ///< that of triangulators
    SurfaceWish surface{};          ///< with a tolerance of 0 as it is
    bool hasColors = false;         ///< then the kinds are the bytes of colours
    bool showsTurning = false; ///< a stock that isn't round comes out as all that it passes, with the spindle always on
    int refineFactor = 1;      ///< of turning stocks, see `CreateRotationalField`
    const qdvSimulationList* simulation = nullptr; ///< that has cut the stock, if known
};

/// Returns the mesh unless it has gone to a file. Reduced meshes of stocks with three boards come back anyway.
qdvTriangulator::MeshPointer ExportStock(qdvWorkpiece& stock, const StockExport& wish);
} // namespace Verifier
