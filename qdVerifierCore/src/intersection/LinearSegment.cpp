#include "qdVerifierCore/src/intersection/LinearSegment.h"

#include "qdVerifierCore/src/nails/qdvHeightField2d.h"
#include "qdVerifierCore/src/nails/qdvNailCallback.h"
#include "qdVerifierCore/src/nails/qdvSolidIntersectorInterface.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <algorithm>
#include <array>
#include <utility>

namespace Verifier::qdvMoveIntersection
{
namespace
{
using Box = geom::TAlignedBox3<float>;

/// Z, X, Y; when a check may stop at the first hit, the board over which the way has the smallest shadow comes first.
std::vector<std::uint32_t> GetNailDirectionOrder(const Box& sweptBox, const Parameters& parameters)
{
    qdvWorkpiece& workpiece = *parameters.workpiece;
    if (!workpiece.HasLevelNails())
        return {2};
    std::vector<std::uint32_t> directions{2, 0, 1};
    if (!parameters.stopAtFirstHit)
        return directions;

    Box box = workpiece.GetLastComputedBoundingBox(parameters.interleaving);
    box.Intersect(sweptBox);
    const Box::Vector size = box.GetSize();
    const std::array<float, 3> areas{size.y * size.z, size.x * size.z, size.x * size.y};
    std::ranges::sort(
        directions, {}, [&areas](std::uint32_t direction) { return std::pair(areas[direction], direction); });
    return directions;
}

/// A little more than the way sweeps, so that material above a tool can be told from material that ends there. What a
/// move adds ends where the workspace does.
Box GetReach(const Box& sweptBox, const Parameters& parameters)
{
    Box reach = sweptBox.Grown(parameters.workpiece->GetMinNailDistance() / 10);
    if (parameters.additive)
        reach.Intersect(parameters.workpiece->GetWorkspace());
    return reach;
}

Box FindReachableMaterial(qdvBoard& board, const Box& reach, const Parameters& parameters)
{
    const Box boardReach = board.ToBoard(reach);
    const qdvFieldInterleaving& slice = parameters.interleaving;
    if (parameters.additive)
        return boardReach;
    Box material = board.GetNailGroups(slice).GetGroupMaterialBox(boardReach, slice);
    if (dynamic_cast<const qdvHeightField2d*>(&board)) // what only touches the bottom would take all that is above
        material.min.z = std::max(material.min.z, std::min(board.GetNailTolerance(), material.max.z));
    return material;
}
} // namespace

Result CutBoards(const Box& sweptBox, const Parameters& parameters, const CutBoard& cutBoard)
{
    const Box reach = GetReach(sweptBox, parameters);
    Result result;
    for (const std::uint32_t direction : GetNailDirectionOrder(sweptBox, parameters))
    {
        qdvBoard& board = parameters.workpiece->GetBoard(direction);
        const Box material = FindReachableMaterial(board, reach, parameters);
        const std::uint32_t flags = cutBoard(board, material);
        if (parameters.additive && flags != 0)
            board.GetNailGroups(parameters.interleaving).MarkChanged(material, parameters.interleaving);
        result.flags |= flags;
        if (parameters.stopAtFirstHit && (result.flags & Result::Touched))
            break;
    }
    if (result.flags != 0)
        result.changedBox = sweptBox;
    return result;
}

IntersectorCallContext MakeContext(
    const qdvInterpolationInterval& interval, const Parameters& parameters, qdvBoard& board, const Box& material)
{
    // A flute that stands a trifle askew leaves a film above it, which no other part collides with. What cuts takes it.
    constexpr float kThickestFilm = 0.05f; // in nail distances
    const float film = kThickestFilm * parameters.workpiece->GetMinNailDistance();
    const NailCallbacks& callbacks = *parameters.callbacks;
    qdvIntersectorCache& structures = board.GetScratch().GetStructures(parameters.interleaving);
    return {
        .interleaving = parameters.interleaving,
        .reportsNails = parameters.closedCaps || parameters.collisionCheck || AnyCallbackNeedsNails(callbacks),
        .caller = {callbacks, board.GetNailDirection(), interval},
        .cuts = parameters.cutting,
        .adds = parameters.additive,
        .stampingStep = parameters.stampingAngle,
        .deviation = parameters.spindle.mode == MoveMode::Threading ? film : 0, // screws are cut with flat walls
        .checks = parameters.collisionCheck,
        .stopsAtFirstHit = parameters.stopAtFirstHit,
        .earlierCuts = parameters.earlierCuts,
        .waiting = &structures,
        .thinnest = parameters.cutting || parameters.seesAll ? 0 : film,
        .center = parameters.center ? std::optional(board.ToBoard(*parameters.center)) : std::nullopt,
        .cutBox = &structures.cutBox,
        .workspace = parameters.workpiece->GetWorkspace(),
        .material = material,
    };
}

bool AnyCallbackNeedsNails(const NailCallbacks& callbacks)
{
    return std::ranges::any_of(
        callbacks, [](const qdvAbstractNailCallback* callback) { return callback->NeedsNails(); });
}
} // namespace Verifier::qdvMoveIntersection
