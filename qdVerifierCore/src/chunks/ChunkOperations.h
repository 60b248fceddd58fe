#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <cstdint>
#include <set>
#include <vector>

namespace Verifier
{
struct qdvMaterialBoard;

enum class ChunkSelection
{
    These,
    AllOthers
};

/// Takes chunks out of the stock. Returns whether it had any of them.
bool RemoveChunks(qdvWorkpiece& workpiece, const std::set<std::int32_t>& ids, ChunkSelection selection);

/// Lets the chunks of a stock go on in another one that was made anew, also with a finer or coarser grid.
void CopyChunkIds(qdvWorkpiece& source, qdvWorkpiece& target);

bool HaveSameGrid(const qdvExtFieldWorkpiece& a, const qdvExtFieldWorkpiece& b);

/// Unites the stock with the material of another one. Throws when their grids differ.
void AddMaterial(qdvExtFieldWorkpiece& workpiece, const qdvExtFieldWorkpiece& source);

/// Takes away the chunks of a part of the stock that the whole one has no longer. Its material, at least there, tells.
void RemoveMissingChunks(qdvWorkpiece& part, const std::vector<qdvMaterialBoard>& whole);

/// The same in a part with a finer grid, which may find that something thin holds them. The coarse part shows what has
/// gone: it is the same part with the grid of the whole stock, as the moves alone have left it. Each stretch of a nail
/// goes with the chunk around it, or, where there is none or several, with most of what it hangs together with, if any,
/// or else with most of the part. Returns whether something was held.
bool BreakOffChunks(qdvWorkpiece& part, const std::vector<qdvMaterialBoard>& whole, qdvWorkpiece& coarsePart);

/// Takes away the loose pieces of a part with a finer grid that no nail of the whole stock meets. What reaches a side
/// of the part stays, as it may hang together with the rest beyond it, unless the space of the whole stock ends there,
/// too.
void RemoveUnknownPieces(
    qdvWorkpiece& part, const std::vector<qdvMaterialBoard>& whole, const geom::TAlignedBox3<float>& wholeSpace);

/// Of the ring that a chunk fills while the stock turns.
double MeasureRing(qdvWorkpiece& stock, std::int32_t id);

/// The chunks that the positions name: each means the one that it lies in, or else the nearest one on the nails around
/// it, and all others within the distance. Where nothing stands while the stock turns, it means those that pass there.
std::set<std::int32_t> FindChunksAt(
    qdvWorkpiece& workpiece, const std::vector<cadcam::qdTPoint3d<float>>& positions, float distance);
} // namespace Verifier
