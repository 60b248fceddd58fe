#include "qdVerifierCore/src/intersection/LinearSegment.h"

#include "qdVerifierCore/src/intersection/FilmsOfArcs.h"
#include "qdVerifierCore/src/nails/qdvNailCallback.h"
#include "qdVerifierCore/src/nails/qdvSolidIntersectorInterface.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <algorithm>
#include <array>
#include <span>
#include <utility>

namespace Verifier::qdvMoveIntersection
{
namespace
{
using Box = geom::TAlignedBox3<float>;

using Directions = std::array<std::uint32_t, 3>;

/// The order in which three boards are cut: Z, X, Y. If a check may stop at the first hit, the board where the fewest
/// nails have to be looked at comes first.
Directions GetNailDirectionOrder(const Box& sweptBox, const Parameters& parameters)
{
    qdvWorkpiece& workpiece = *parameters.workpiece;
    Directions directions{2, 0, 1};
    if (!parameters.stopAtFirstHit || !workpiece.HasLevelNails() || !parameters.interleaving.HasAllBoards())
        return directions;

    Box box = workpiece.GetLastComputedBoundingBox(parameters.interleaving);
    box.Intersect(sweptBox);
    const Box::Vector size = box.GetSize();
    const std::array<float, 3> areas{size.y * size.z, size.x * size.z, size.x * size.y};
    std::ranges::sort(
        directions, {}, [&areas](std::uint32_t direction) { return std::pair(areas[direction], direction); });
    return directions;
}

/// The region in which the movement can meet material. It is a little larger than the swept box, to see whether
/// material goes on above the tool. Added material ends at the workspace.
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
    Box material = board.GetNailGroups().GetGroupMaterialBox(boardReach, slice);
    // A tool that only touches the bottom must not remove everything above it.
    if (!parameters.workpiece->IsExtendedModel())
        material.min.z = std::max(material.min.z, std::min(board.GetNailTolerance(), material.max.z));
    return material;
}
} // namespace

Result CutBoards(const Box& sweptBox, const Parameters& parameters, const CutBoard& cutBoard)
{
    const Box reach = GetReach(sweptBox, parameters);
    Result result;
    const Directions directions = GetNailDirectionOrder(sweptBox, parameters);
    for (const std::uint32_t direction : std::span(directions).first(parameters.workpiece->HasLevelNails() ? 3 : 1))
    {
        qdvBoard& board = parameters.workpiece->GetBoard(direction);
        if (!parameters.interleaving.HasBoard(board.GetDirection()))
            continue;
        const Box material = FindReachableMaterial(board, reach, parameters);
        const std::uint32_t flags = cutBoard(board, material);
        if (parameters.additive && flags != 0)
            board.GetNailGroups().MarkChanged(material, parameters.interleaving);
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
    // A flute that is slightly tilted leaves a film above it, which other parts would hit. So cuts remove such films,
    // and checks ignore them.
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
        // Threads are cut with flat walls, which aren't exact.
        .deviation = parameters.spindle.mode == MoveMode::Threading ? film : 0,
        .checks = parameters.collisionCheck,
        .stopsAtFirstHit = parameters.stopAtFirstHit,
        .earlierCuts = parameters.earlierCuts,
        .leftovers = parameters.films,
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
