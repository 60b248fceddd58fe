#pragma once

#include "foundation/qdstring.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

namespace Verifier
{
/// What `ExportStock` makes of a stock.
struct StockExport
{
    const misc::qdstring* fileName; ///< name of an STL file; null if only the mesh is wanted
    int quality;                    ///< see `qdvTriangulator::GetTolerance`
    SurfaceWish surface;            ///< with the tolerance 0, the host wants no reduced mesh
    bool hasColors = false;         ///< the file has colours; kinds of triangles are the bytes of `qdvColorData`
    const qdvSimulationList* simulation = nullptr; ///< the moves that have cut the stock, if known
};

/// Whether pictures and meshes show a stock as it looks while it spins: as the round body that it sweeps. That is so if
/// its spindle always turns, unless a setting cuts the stock open.
bool IsShownSpinning(const qdvWorkpiece& stock);

/// Whether the mesh of a stock is made by `MakeRoundSurface`: if the stock is shown spinning, or is exactly round.
bool HasRoundMesh(const qdvWorkpiece& stock);

/// Turns the outline of a stock around the spindle's axis. It ends a little outside of the wished space.
Dual::Surface MakeRoundSurface(const qdvWorkpiece& stock, const SurfaceWish& wish);

/// Makes the triangles of a stock, of a round one by `MakeRoundSurface`.
std::unique_ptr<qdvTriangulator> CreateTriangulator(qdvWorkpiece& stock, const SurfaceWish& wish);

/// The stock's box, or the box of the round body if the stock is shown spinning.
qdvWorkpiece::Box GetShownBox(const qdvWorkpiece& stock);

/// Writes a stock into a file, or returns its mesh. Reduced meshes of stocks with three boards are also returned if
/// they were written.
qdvTriangulator::MeshPointer ExportStock(qdvWorkpiece& stock, const StockExport& wish);
} // namespace Verifier
