#pragma once

#include "foundation/qdstring.h"
#include "meshes/Declarations.h"
#include "qdVerifierUtil/src/interface/qdExperimentalTypes.h"

#include <map>
#include <vector>

namespace VerifierUtil
{
/// Operations beside the stable interface. They belong to the engine.
///
/// Renderer groups are what the engine hands to a host's renderer one by one. Each holds a
/// piece of the stock's surface, or the edges of one.
class qdExperimentalMethods
{
public:
    using Box = cadcam::qd3dBoundingBox<float>;
    using MeshPointer = misc::qdAutoPointer<cadcam::qdTMesh<float>>;
    using NailCallback = qdRawNailAccess::Callback;

    /// Lets the host see the nails along Z, X and Y that moves change from now on; null for directions that it doesn't
    /// want. They come in portions of at least the batch size, the rest with `GetAllNails`. The callbacks stay with the
    /// host.
    virtual void SetNailCallback(NailCallback* xy, NailCallback* yz, NailCallback* zx, std::uint64_t batchSize) = 0;

    /// Sends all nails of the stock to the callbacks, row by row. Throws for a height field.
    virtual void GetAllNails() = 0;

    virtual qdvChunkInfo GetChunkInfo(std::int32_t id) = 0; ///< throws without a stock

    /// Not a number when there is no such chunk. Throws without a stock.
    virtual float GetChunkVolume(std::int32_t id) = 0;

    /// Hidden chunks are neither drawn nor in the meshes of the stock. New ids make them visible again.
    virtual void SetChunkVisible(std::int32_t id, bool visible) = 0;

    /// How far chunks can go straight along an axis. Nothing is known of other directions. Both throw without a stock,
    /// and for a height field.
    virtual ChunkMovability GetChunkMovabilityInDirection(
        std::int32_t id, const cadcam::qdTPoint3d<float>& direction) = 0;
    virtual std::vector<ChunkMovabilityRecord> GetChunkMovabilityAlongAllMainAxes() = 0;

    /// What the moves have taken from a `QDV_FM_DEXELBLOCK`, as the vectors for cutting results tell. None for other
    /// stocks or when one is missing. With a file's name the mesh goes there, and none is returned.
    virtual MeshPointer GetCuttingResultMesh(const misc::qdstring* fileName, float tolerance) = 0;

    /// How many grid points lie in material for some of their nails and outside for others. `RepairStock` mends them.
    virtual std::int32_t GetNumberOfNailDefects() = 0;

    /// Exchanges material and air within the box of the first stock. A height field stays as it is.
    virtual void InvertStock() = 0;

    /// How many times finer, at least, boxes with a factor up to 0 refine what a tool has cut: rounded up to 2, 4 or 8.
    /// The tool is given by the host's number.
    virtual void SetToolRefineFactor(std::int32_t toolId, std::int32_t factor) = 0;
    virtual void ResetToolRefineFactors() = 0;

    /// What the straight moves were, by the host's numbers, and their tools, by index.
    virtual void GetToolsAndMoves(
        std::map<std::int32_t, ToolRecord>& tools, std::map<std::int32_t, MoveRecord>& moves) = 0;

    /// Appends the host's numbers of the moves that may have gone through a box, once for every element of the tool:
    /// the box around all its way meets this one.
    virtual void GetMoveIdsInBox(const Box& box, std::vector<std::int32_t>& ids) = 0;

    /// The host's numbers of the moves that have left surface there, in the order of the moves.
    virtual void GetMoveIdsInRendererGroup(std::int32_t group, std::vector<std::int32_t>& ids) = 0;

    /// What groups say is always up to date.
    void ResetMoveMap() {}

    /// What the stock was made of. Only boxes and meshes have any.
    virtual std::vector<MeshPointer> GetInitialStockMeshes() = 0;

    /// The triangles of these meshes that reach into a group, counted through all meshes.
    virtual void GetTriangleIdsInRendererGroup(std::int32_t group, std::vector<std::int32_t>& ids) = 0;

    virtual bool IsTurningSpindleOn() = 0;

    /// The host's numbers of all tools that were ever set, in their order. Throws for another number of them.
    virtual void GetAllCustomToolIds(std::vector<std::int32_t>& ids) = 0;
    virtual void SetAllCustomToolIds(const std::vector<std::int32_t>& ids) = 0;

    /// Whether buffered moves end with the first one that collides or comes too close. It is still made, the others go
    /// on waiting.
    virtual void EnableStopOnCollision(bool enable) = 0;
    virtual bool IsStopOnCollisionEnabled() = 0;

    /// Of all moves that could reach the stock, in their order; volumes that weren't tracked are -1.
    virtual void GetRemovedVolumesAndMoveIds(std::vector<float>& volumes, std::vector<float>& ids) = 0;

    /// Remembers the present state of stock, tools and moves, and returns its identifier: the last one when nothing has
    /// changed since. Buffered moves that weren't simulated are discarded. Throws for a height field.
    virtual misc::qdstring CreateRestorePoint() = 0;

    /// Goes back to a restore point, or forward again to one that came later; those end when a new point is made or any
    /// is removed, and all when there is a new stock. Tools, their behaviour and the spindle are as they were. What was
    /// set for the next moves stays: the index of the tool, move id, rapid mode.
    virtual void Restore(const misc::qdstring& identifier) = 0;
    virtual void RemoveRestorePoint(const misc::qdstring& identifier) = 0;
    virtual void RemoveAllRestorePoints() = 0;

protected:
    ~qdExperimentalMethods() = default;
};
} // namespace VerifierUtil
