/*
 * Takes one pass of a tool element through a chain of choices until an algorithm does the cutting
 * or checking: arc or straight pieces, then the spindle mode, then the kind of solid, then mesh or
 * profile. The entry point may replace chords by larger arc pieces; both routes meet in `CutWay`,
 * which first finishes delayed cuts where the pass needs them. Below that, each piece yields a
 * `Result`, and these are merged with `|=`. The state kept between passes lies in the stock: the
 * scratch data of its boards and the last cutter of each slice. The stock must therefore be
 * prepared before a cutting or additive pass.
 */
#include "qdVerifierCore/src/intersection/qdvMoveIntersection.h"

#include "foundation/Require.h"
#include "foundation/float_mask_scope.h"
#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "qdVerifierCore/src/bodies/ClosedSurface.h"
#include "qdVerifierCore/src/intersection/DivideIntoScrews.h"
#include "qdVerifierCore/src/intersection/MayMeetThread.h"
#include "qdVerifierCore/src/intersection/MeshMilling.h"
#include "qdVerifierCore/src/intersection/RevolvedMilling.h"
#include "qdVerifierCore/src/intersection/ShowSweeps.h"
#include "qdVerifierCore/src/intersection/ToolTraceConversion.h"
#include "qdVerifierCore/src/intersection/TurningMove.h"
#include "qdVerifierCore/src/intersection/WireCutting.h"
#include "qdVerifierCore/src/intersection/qdSweepBBox.h"
#include "qdVerifierCore/src/intersection/qdvCommonIntersectionStructures.h"
#include "qdVerifierCore/src/nails/qdvNailCallback.h"
#include "qdVerifierCore/src/tooltraces/VisitToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElement.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdverifiermath/qdvReal.h"
#include "settings/qdDebugSettings.h"
#include "tools/parts/qdContourTurningSolidDefinition.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"
#include "tools/parts/qdTurningSolidDefinition.h"
#include "tools/parts/qdWireSolidDefinition.h"

#include <boost/core/demangle.hpp>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <typeinfo>
#include <utility>

namespace Verifier::qdvMoveIntersection
{
namespace
{
bool IsUpright(const cadcam::qdExtrudedSolidDefinition<double>& punch, const Frame& place)
{
    // `ToTool` maps points, so a shift in it would spoil a direction. Subtracting the mapped
    // origin removes the shift and leaves only the direction of extrusion.
    const auto axis = Normalized(punch.ToTool(punch.GetExtrusionVector()) - punch.ToTool({0, 0, 0}));
    return qdvPosition(place.position, place.rotation.Rotate(cadcam::qdTPoint3d<float>(axis))).IsUpright();
}

/// Punches a sheet with an extruded solid: if the movement reaches the middle of the sheet, the hole goes through. A
/// punch that is tilted or moves sideways cuts what it sweeps.
Result IntersectMove_Punching(
    const cadcam::qdExtrudedSolidDefinition<double>& punch, const LinearSegment& segment, const Parameters& parameters)
{
    // These are copies because the ends are moved apart below, while the caller's segment must
    // stay as it is.
    Frame start = segment.trace.GetStartPosition();
    Frame end = segment.trace.GetEndPosition();
    const auto way = end.position - start.position;
    // Upward movements have positive z. With this setting a retracting punch has no effect at all,
    // even if it is tilted.
    if (way.z > 0 && parameters.settings.skipRetractPunching)
        return {};

    // Sideways movement up to `snapDistance` still counts as straight down. Beyond that, or with a
    // tilted punch, the real sweep is cut and nothing is lengthened to go through the sheet.
    const bool isUpright = IsUpright(punch, start);
    if (!isUpright || std::abs(way.x) > parameters.snapDistance || std::abs(way.y) > parameters.snapDistance)
    {
        LogLine() << "Warning! Mesh cutting is used for punching due to "
                  << (isUpright ? "lateral displacement of the punch tool!"
                                : "non-orthogonal orientation of the punch tool to the sheet!");
        return IntersectMove_Mesh(segment, parameters);
    }

    const auto surface = parameters.toolElement->GetClosedSurface(parameters.offset);
    // The box covers the whole movement of the grown or shrunk punch, so `low` and `high` are the
    // lowest and highest places that it reaches.
    const auto sweptBox = qdSweepBBox::ComputeBoxSweep(start, end, surface->box);
    const float low = sweptBox.min.z;
    const float high = sweptBox.max.z;
    const float bottom = parameters.workpiece->GetStockBox().min.z;
    const float top = parameters.workpiece->GetStockBox().max.z;
    // The middle decides between a full hole and none. With a sheet from 0 to 10 the middle is 5:
    // a punch that comes down to 6 leaves the sheet whole, one that comes down to 5 or 4 goes
    // through.
    const float middle = (bottom + top) / 2;
    if (middle < low || middle > high)
        return {};

    // The sweep is lengthened until it stands out by one sheet thickness on both sides. For a
    // sheet from 0 to 10 and a sweep from 4 to 15, the upper end rises by 10 + 10 - 15 = 5 and the
    // lower one sinks by 4 - 0 + 10 = 14, which gives -10 to 20. A side that stands out enough
    // already stays, because of the `max` with 0.
    const float margin = top - bottom;
    // References keep the direction of the movement: whichever of `start` and `end` is higher is
    // raised, and the other is lowered. Without vertical movement, `start` is raised and `end`
    // lowered.
    Frame& upper = way.z > 0 ? end : start;
    Frame& lower = way.z > 0 ? start : end;
    upper.position.z += std::max(0.f, top + margin - high);
    lower.position.z -= std::max(0.f, low - bottom + margin);
    return IntersectMove_Mesh({qdvGeneralLinearToolTrace(start, end), segment.deviation, segment.interval}, parameters);
}

/// A flute that is wider than high counts as a grinding wheel.
bool IsGrindingWheel(const Parameters& parameters)
{
    // Elements without profile data are turned away before the profile is read. The comparison is
    // strict, so a flute of diameter 20 and height 20 is no wheel, but one of diameter 100 and
    // height 20 is.
    const qdvToolElementId& id = parameters.toolElement->GetId();
    if (parameters.toolElement->GetType() != qdvToolElementType::Flute ||
        !parameters.toolData->HasToolElementProfileData(id))
        return false;
    const qdvRevolvedToolElementProfileData& profile = parameters.toolData->GetToolElementProfileData(id);
    return profile.GetDiameter() > profile.GetHeightSpan();
}

constexpr std::int32_t kWithoutMeshes = 0; ///< value of the setting `MeshTools`

/// The convex solids that replace a profile have no holes, so hollow elements need their mesh.
bool NeedsMesh(const Parameters& parameters)
{
    // Zero forbids meshes here and a positive value demands them. A negative value leaves the
    // choice to the test below, which asks for a mesh only if holes are simulated, the stock is an
    // extended model and the profile is hollow.
    const int setting = parameters.settings.meshTools;
    if (setting >= 0)
        return setting != kWithoutMeshes;
    return parameters.simulatesHoles && parameters.workpiece->IsExtendedModel() &&
           parameters.toolData->GetToolElementProfileData(parameters.toolElement->GetId()).HasHole();
}

/// Whether the movement is simulated as a screw motion. That is so for threads, and for grinding wheels whose axis
/// turns: straight steps would leave a rough surface behind a sharp edge, and there would be many where the rim swings
/// far.
bool GoesOnScrews(const qdvGeneralLinearToolTrace& trace, const Parameters& parameters)
{
    // Threads come first, so they go on screws whatever the element's shape, its turn or the model
    // of the stock.
    if (parameters.spindle.mode == MoveMode::Threading)
        return true;
    constexpr float kFar = 4; // in nail distances
    // For axes of unit length, the length of their difference is nearly the angle in radians while
    // the turn is small.
    const float turn = Length(trace.GetEndPosition().GetAxis() - trace.GetStartPosition().GetAxis());
    if (turn <= Math::Epsilon() || !parameters.workpiece->IsExtendedModel() || !IsGrindingWheel(parameters))
        return false;
    const qdvRevolvedToolElementProfileData& profile =
        parameters.toolData->GetToolElementProfileData(parameters.toolElement->GetId());
    // The turn times the radius is about the way of the rim. A turn of 0.1 with diameter 100 moves
    // the rim by 5: that is more than 4 nail distances of 1, but not of 2. A profile without arcs
    // goes on screws even if the rim moves less.
    return !profile.HasArcs() || turn * profile.GetDiameter() / 2 > kFar * parameters.workpiece->GetMinNailDistance();
}

// Adds the method only to a result that already has an effect. Otherwise a pass that met nothing
// would get a flag that isn't zero and look as if it had done something.
void AddMethod(qdvToolMove::Effect method, Result& result)
{
    if (result.flags != 0)
        result.flags |= method;
}

// Cuts or checks one piece with the element's mesh and marks the result with `WithMesh`. The sweep
// is shown even if nothing was touched; the last argument tells the two cases apart.
Result CutWithMesh(const LinearSegment& segment, const Parameters& parameters)
{
    const qdvGeneralLinearToolTrace& way = segment.trace;
    if (qdDebugSettings::GetDebugMoveIntersection())
        LogLine() << "performing5AxisMotion=" << (way.GetStartPosition().rotation != way.GetEndPosition().rotation);
    if (qdDebugSettings::GetDebugCuttingTolerance())
        LogLine() << "Cutting tolerance: " << GetScrewTolerance(parameters);
    Result result = IntersectMove_Mesh(segment, parameters);
    AddMethod(Result::WithMesh, result);
    ShowMeshSweep(way, parameters, result.flags & Result::Touched);
    return result;
}

// Usually cuts the whole piece with the profile. If a mesh is required, or on threads, the mesh
// does all the work. A swinging wheel is cut with the mesh, and the profile follows only if the
// pass needs an exact end.
Result CutWithProfile(const LinearSegment& segment, const Parameters& parameters)
{
    const bool isSwinging = GoesOnScrews(segment.trace, parameters);
    const bool needsMesh = NeedsMesh(parameters);
    Result result;
    if (isSwinging || needsMesh)
        result = CutWithMesh(segment, parameters);
    if (needsMesh || parameters.spindle.mode == MoveMode::Threading || (isSwinging && !parameters.needsExactEnd))
        return result;
    // A mesh is slightly smaller than the element. The next move must not collide with what remains at its start.
    const Frame& end = segment.trace.GetEndPosition();
    // After a screw motion the way has already been cut, so the trace shrinks to a standstill at
    // the end position. Passing the whole segment would cut the swing a second time in a straight
    // step.
    const qdvGeneralLinearToolTrace trace = isSwinging ? qdvGeneralLinearToolTrace(end, end) : segment.trace;
    // The result is merged, not assigned, so that the flags and boxes of an earlier mesh pass
    // survive.
    result |= IntersectMove_Revolved({&trace, 1}, segment.deviation, segment.interval, parameters);
    ShowRevolvedElement(end, parameters);
    return result;
}

Result CutWithSolid(const LinearSegment& segment, const Parameters& parameters)
{
    using Solid = cadcam::qdSolidDefinition<double>;
    const bool isThread = parameters.spindle.mode == MoveMode::Threading;
    // Differs from `NeedsMesh`: a negative setting permits meshes here, since elements given as a
    // mesh have no profile to fall back on. Only zero shuts them out.
    const bool mayBeMesh = parameters.settings.meshTools != kWithoutMeshes;
    return misc::Visit(
        parameters.toolElement->GetSolid(), &Solid::AcceptVisitor,
        [&](const cadcam::qdWireSolidDefinition<double>& wire) {
            // A wire can only remove or check; in an additive pass it has no effect.
            return parameters.additive ? Result()
                                       : IntersectMove_Wire(wire, segment, *parameters.workpiece, parameters);
        },
        [&](const cadcam::qdMeshSolidDefinition<double>&)
        {
            // The exception is narrow: only holders, only on threads and only with this setting.
            // Such a holder returns an empty result, so it reports no collision either.
            const bool isIgnored = isThread && parameters.toolElement->GetType() == qdvToolElementType::Holder &&
                                   parameters.settings.ignoreThreadingMeshHolder;
            return mayBeMesh && !isIgnored ? CutWithMesh(segment, parameters) : Result();
        },
        [&](const cadcam::qdExtrudedSolidDefinition<double>& solid)
        {
            // Only cutting passes punch, as punching lengthens the sweep, and a check would then
            // report hits where the punch never goes. Threads use the mesh even if the setting
            // forbids meshes for other moves.
            if (!parameters.cutting || isThread || !parameters.settings.enablePunching)
                return isThread || mayBeMesh ? CutWithMesh(segment, parameters) : Result();
            RequireExtended(*parameters.workpiece,
                "Cannot handle extruded tool-part in qdvMoveIntersection::IntersectMove_ExtrudedSolid, please use "
                "5axis data-model!");
            return IntersectMove_Punching(solid, segment, parameters);
        },
        [&](const cadcam::qdRevolvedSolidDefinition<double>&) { return CutWithProfile(segment, parameters); },
        [](const cadcam::qdTypedExtrudedSolidDefinition<double>&) -> Result
        {
            misc::ThrowException(
                "Verifier::qdvMoveIntersection::IntersectLinearMove_DispatchSolid::SolidDispatcher::Visit: "
                "Unsupported solid definition!");
        },
        [](const Solid&) -> Result
        { misc::ThrowException("Unsupported solid definition in qdvMoveIntersection::IntersectMove_Solid!"); });
}

// Callbacks must hear of the piece before it is simulated, so that what they receive belongs to
// the right interval. A route that bypasses this method is only open to passes without callbacks.
Result IntersectSegment(const LinearSegment& segment, const Parameters& parameters)
{
    for (qdvAbstractNailCallback* callback : *parameters.callbacks)
        callback->BeginSegment(segment.interval, segment.trace.GetStartPosition(), segment.trace.GetEndPosition());
    return CutWithSolid(segment, parameters);
}

/// Whether each piece begins where the last one ended. Single marks on a turning stock don't.
bool AreOneWay(const std::vector<qdvGeneralLinearToolTrace>& pieces)
{
    // The frames are compared exactly, rotation included. If no gap is found, the search returns
    // the end; a list with fewer than two pieces therefore counts as one way.
    return std::ranges::adjacent_find(pieces, [](const auto& piece, const auto& next)
               { return piece.GetEndPosition() != next.GetStartPosition(); }) == pieces.end();
}

// Simulates a chain of straight pieces. Plain cuts with a profile hand over the whole chain in one
// call; other passes go piece by piece.
Result IntersectLinearMove(const LinearizedToolTrace& segments, const Parameters& parameters)
{
    const std::size_t count = segments.segments.size();
    if (count == 1)
        return IntersectSegment({segments.segments.front(), segments.deviation, segments.interval}, parameters);

    // Each condition excludes a pass that needs the pieces one at a time or isn't mere removal.
    // Callbacks, for example, must be told where each piece begins, which the single call below
    // doesn't do.
    const bool isPlainCut =
        parameters.cutting && !parameters.additive && !parameters.collisionCheck && parameters.callbacks->empty();
    if (parameters.workpiece->IsExtendedModel() && isPlainCut && AreOneWay(segments.segments) &&
        dynamic_cast<const cadcam::qdRevolvedSolidDefinition<double>*>(&parameters.toolElement->GetSolid()) &&
        !NeedsMesh(parameters))
        return IntersectMove_Revolved(segments.segments, segments.deviation, segments.interval, parameters);

    Result result;
    // A copy is needed because `previousFrame` moves on with each piece. The first piece still
    // sees the caller's value.
    Parameters current = parameters;
    for (std::size_t i = 0; i < count; ++i)
    {
        // The share depends only on the index and the count, not on the length of the piece.
        // Pieces of different lengths thus get equal parts of the move's interval.
        const auto share = qdvInterpolationInterval::FromStepCount(i, count);
        qdvInterpolationInterval interval = segments.interval;
        interval.Restrict(share.GetStart(), share.GetEnd());
        result |= IntersectSegment({segments.segments[i], segments.deviation, interval}, current);
        current.previousFrame = segments.segments[i].GetEndPosition();
        // The test comes after the merge, so the hit that ends the loop is part of the result.
        if (parameters.stopAtFirstHit && result.flags & Result::Touched)
            break;
    }
    return result;
}

/// Cuts a thread with grinding wheels, inserts and their holders, as a sequence of screw motions.
Result IntersectThread(const qdvToolTrace& trace, const LinearizedToolTrace& segments, const Parameters& parameters)
{
    // For threads, the given segments serve only wires and the display of grinding. The other
    // elements follow screws that are derived anew from the trace.
    const bool isGrinding = IsGrindingWheel(parameters);
    RequireExtended(*parameters.workpiece,
        isGrinding ? "Grinding is only supported for 5axis model" : "Threading is only supported for 5axis model!");
    if (parameters.toolData->GetWireDiameter(parameters.toolElement->GetToolIndex()) > 0) // a wire may be endless
        return IntersectLinearMove(segments, parameters);

    Result result;
    for (const auto& [piece, interval] : DivideIntoScrews(trace, GetScrewTolerance(parameters)))
    {
        // Only checks may skip a piece that can't meet the thread. Cutting and additive passes
        // simulate every piece.
        if (!parameters.cutting && !parameters.additive && !MayMeetThread(trace, interval, parameters))
            continue;
        result |= IntersectSegment({piece, 0, interval}, parameters);
        if (parameters.stopAtFirstHit && result.flags & Result::Touched)
            break;
    }
    if (isGrinding)
    {
        // Grinding is reported as a method of its own, although the screws were cut with a mesh.
        // `Touched | WithMesh` becomes `Touched` and then `Touched | Ground`, while an empty
        // result stays empty. The mesh flag must go first, or it could by itself make `AddMethod`
        // add `Ground`.
        result.flags &= ~Result::WithMesh;
        AddMethod(Result::Ground, result);
        ShowGrinding(segments, parameters);
    }
    return result;
}

// Unsupported combinations throw here, before the algorithm of the mode starts. An additive pass
// with eccentric turning doesn't throw but returns an empty result. Milling leaves the switch and
// takes the straight pieces.
Result IntersectByMode(const qdvToolTrace& trace, const LinearizedToolTrace& segments, const Parameters& parameters)
{
    switch (parameters.spindle.mode)
    {
    case MoveMode::Turning:
        misc::Require(!parameters.additive, "Verifier::qdvMoveIntersection::IntersectMove: "
                                            "Additive tool behavior is not supported in the turning mode!");
        RequireExtended(*parameters.workpiece,
            "Turning mode (stock spindle on) is not supported for the 3x-model. Please chose 5x-model!");
        return IntersectMove_Turning(segments, parameters);
    case MoveMode::EccentricTurning:
        RequireExtended(*parameters.workpiece,
            "Cannot intersect with eccentric tool spindle in 3axis-model, please chose 5axis model!");
        return parameters.additive ? Result() : IntersectMoveWithToolSpindle(segments, parameters);
    case MoveMode::Threading:
        return IntersectThread(trace, segments, parameters);
    case MoveMode::Milling:
        break;
    }
    return IntersectLinearMove(segments, parameters);
}

// Atomic, since the threads of several slices may count at the same time.
std::atomic<std::uint32_t> finishedBeforeRevolved = 0;
std::atomic<std::uint32_t> finishedBeforeMesh = 0;

/// Cuts what was left at the ends of earlier movements.
void FinishWays(const Parameters& parameters)
{
    for (qdvBoard* const board : parameters.workpiece->GetBoards())
    {
        // `Flush` must stay first in this condition: it does the cuts, and they are needed whether
        // or not the debug setting is on. The setting only decides about counting and logging.
        if (!board->GetScratch().Flush(parameters.interleaving) || !qdDebugSettings::GetDebugFlushing())
            continue;
        const auto& solid = parameters.toolElement->GetSolid();
        const bool isRevolved = dynamic_cast<const cadcam::qdRevolvedSolidDefinition<double>*>(&solid);
        // Counted per board, not per move: a pass that finishes cuts on three boards adds three.
        ++(isRevolved ? finishedBeforeRevolved : finishedBeforeMesh);
        LogLine() << "Flushed for move " << parameters.moveInfo.move
                  << (isRevolved ? ", revolved cutting" : ", mesh cutting") << ", nails " << board->GetDirection();
    }
}

/// The same before a pass that needs these cuts. Whether it does may only depend on the moves, not on the material:
/// each thread sees other nails, and all must do the same.
void FinishWaysFirst(const Parameters& parameters)
{
    // A check changes no material, so it can usually leave the delayed cuts waiting. It needs them
    // done if it sees everything or if a callback looks at the nails.
    if (!parameters.cutting && !parameters.additive)
    {
        if (parameters.seesAll || AnyCallbackNeedsNails(*parameters.callbacks))
            FinishWays(parameters);
        return;
    }
    // The pointer is null before `PrepareStock` was called, so cutting without a prepared stock
    // isn't allowed.
    auto& structures = FindCommonStructures(*parameters.workpiece)->GetStructures(parameters.interleaving);
    // Only the tool's index is compared, so changing between elements of one tool doesn't finish
    // the cuts. Changing `closedCaps` does, even with the same tool.
    const std::pair cutter(parameters.toolElement->GetId().toolIndex, parameters.closedCaps);
    // The exchange must come first, because `||` stops at the first true operand and the cutter
    // would then not be remembered. The initial index -1 differs from that of a real tool, so the
    // first cutter always finishes what is waiting.
    if (std::exchange(structures.lastCutter, cutter) != cutter || parameters.collisionCheck || parameters.additive)
        FinishWays(parameters);
}

Result CutWay(const qdvToolTrace& trace, const LinearizedToolTrace& segments, const Parameters& parameters)
{
    // This also runs if the pass meets nothing in this slice. All slices must finish their cuts at
    // the same moves, or their states would drift apart.
    FinishWaysFirst(parameters);
    Result result = parameters.meetsNothing ? Result() : IntersectByMode(trace, segments, parameters);
    // The box of what was really cut replaces the box from the algorithm. If nothing was cut, the
    // box is invalid and the algorithm's own box stays. Turned results keep theirs in
    // `turnedSpace`.
    if (parameters.cutting && !parameters.additive) // a movement sweeps much space without material
        if (const auto cutBox = parameters.workpiece->TakeCutBox(parameters.interleaving); cutBox.IsValid())
            (result.flags & Result::Turned ? result.turnedSpace.box : result.changedBox) = cutBox;
    return result;
}

// The distance in the xy plane; z is ignored, so it also holds for arcs that rise.
float GetRadius(const Frame& frame, const qdvToolTrace::Vector& center)
{
    return std::hypot(frame.position.x - center.x, frame.position.y - center.y);
}

float GetDiameter(const Parameters& parameters)
{
    const qdvToolElementId& id = parameters.toolElement->GetId();
    const qdvAdditionalToolData& toolData = *parameters.toolData;
    return toolData.HasToolElementProfileData(id) ? toolData.GetToolElementProfileData(id).GetDiameter()
                                                  : toolData.GetWireDiameter(id.toolIndex);
}

bool IsCylinder(const Parameters& parameters)
{
    // A line passes if it is parallel to one of the profile's axes: (5, 0) to (5, 20) does, the
    // cone line (0, 0) to (5, 5) doesn't. Stepped cylinders pass as well.
    const auto isSquare = [](const auto& line)
    { return line->GetStartPoint().x == line->GetEndPoint().x || line->GetStartPoint().y == line->GetEndPoint().y; };
    const auto& profile = parameters.toolData->GetToolElementProfileData(parameters.toolElement->GetId());
    return parameters.offset <= 0 && !profile.HasArcs() && std::ranges::all_of(profile.GetElements(), isSquare);
}

/// Whether an upright element of this kind can cut an arc without straight pieces.
bool CanFollowArc(const Parameters& parameters, bool isLevel)
{
    // Wires qualify at once. A revolved element must do without a mesh, and on an extended model a
    // rising arc also demands a cylinder. The caller checks separately that the tool is upright.
    const auto& solid = parameters.toolElement->GetSolid();
    if (dynamic_cast<const cadcam::qdWireSolidDefinition<double>*>(&solid))
        return true;
    return dynamic_cast<const cadcam::qdRevolvedSolidDefinition<double>*>(&solid) && !NeedsMesh(parameters) &&
           (!parameters.workpiece->IsExtendedModel() || isLevel || IsCylinder(parameters));
}

/// The centre of an arc, if an upright tool can cut it as an arc, without straight pieces.
std::optional<qdvToolTrace::Vector> FindCenterOfUprightArc(
    const qdvToolTrace& trace, const LinearizedToolTrace& chords, const Parameters& parameters)
{
    // How much the radius may change, as a share of the arc's length: programs are rounded.
    constexpr float kRound = 1e-2f;
    // The pointer refers to the caller's trace itself and is null for every other kind of trace.
    const auto* const arc = VisitToolTrace(
        trace, [](const qdvHelixToolTrace& helix) { return &helix; },
        [](const qdvToolTrace&) -> const qdvHelixToolTrace* { return nullptr; });
    const bool isLevel = trace.GetStartPosition().position.z == trace.GetEndPosition().position.z;
    if (!arc || parameters.spindle.mode != MoveMode::Milling || !CanFollowArc(parameters, isLevel))
        return {};
    const qdvRevolvedLinearToolTrace ends(trace);
    // There must be at least one chord, as the first one stands for the whole arc in the test of
    // the radius.
    const qdvGeneralLinearToolTrace& first = chords.segments.front();
    // The arc's plane must be level and the tool upright at both ends. The radius may drift by a
    // hundredth of the first chord: over a chord of 10, from 50 to 50.05 is accepted and from 50
    // to 50.2 is not.
    const bool isRound =
        qdvPosition({}, cadcam::Normalized(arc->GetNormal())).IsUpright() && ends.GetStartAxisPosition().IsUpright() &&
        ends.GetEndAxisPosition().IsUpright() &&
        std::abs(GetRadius(first.GetEndPosition(), arc->GetCenter()) -
                 GetRadius(first.GetStartPosition(), arc->GetCenter())) <= kRound * Length(first.GetMoveVector());
    return isRound ? std::optional(arc->GetCenter()) : std::nullopt;
}

Result CutArc(const qdvToolTrace& trace, const LinearizedToolTrace& chords, const qdvToolTrace::Vector& center,
    const Parameters& parameters)
{
    const bool isLevel = trace.GetStartPosition().position.z == trace.GetEndPosition().position.z;
    // Nearly a quarter of a turn, or a twelfth if it rises, so that it rises evenly.
    const float ofArc = isLevel ? 0.3f : 0.034f;
    constexpr float kOfTool = 0.25f;
    // A quarter of the tool's radius: 1.25 for a diameter of 10. With callbacks the deviation of
    // the given chords is kept, so that pieces don't get coarser.
    const float deviation = // callbacks want small pieces
        parameters.callbacks->empty() ? kOfTool * GetDiameter(parameters) / 2 : chords.deviation;
    // The smaller limit wins. With 1.25 from the tool and an arc of radius 2, a level arc gets 0.3
    // * 2 = 0.6 and a rising one 0.034 * 2 = 0.068. The second share belongs to pieces of about 30
    // degrees, since 1 - cos 15° is about 0.034.
    LinearizedToolTrace arcs{
        {}, std::min(deviation, ofArc * GetRadius(trace.GetStartPosition(), center)), chords.interval};
    ToolTraceUtil::DivideArc(trace, arcs.deviation, arcs.segments);
    // The centre tells the algorithms that the pieces stand for an arc. It is set on a copy, so
    // the caller's parameters don't carry it into the next pass.
    Parameters onArc = parameters;
    onArc.center = center;
    return CutWay(trace, arcs, onArc);
}
} // namespace

// Merges a later piece into the sum: flags gather and boxes grow, nothing is taken away. A default
// `Result` is the starting point.
Result& Result::operator|=(const Result& later)
{
    flags |= later.flags;
    changedBox.Extend(later.changedBox);
    turnedSpace.Extend(later.turnedSpace);
    return *this;
}

Result IntersectMove(const qdvToolTrace& trace, const LinearizedToolTrace& segments, const Parameters& parameters)
{
    // The scope needs its name: an unnamed object would end with this statement and no longer
    // cover the simulation below.
    const misc::float_mask_scope arithmetic; // sweeps go wrong where they miss
    const bool isLogged = qdDebugSettings::GetDebugMoveIntersection();
    if (isLogged)
        LogLine() << " Movetype: " << boost::core::demangle(typeid(trace).name()).c_str();
    const auto center = FindCenterOfUprightArc(trace, segments, parameters);
    // The given chords are only cut if no centre was found. On an arc they supply just the
    // interval, the deviation and the test of the radius.
    const Result result = center ? CutArc(trace, segments, *center, parameters) : CutWay(trace, segments, parameters);
    if (isLogged)
        LogLine() << "Intersected: " << (result.flags & Result::Touched ? 1 : 0)
                  << ", buffered: 0"; // always 0; kept for readers of old logs
    return result;
}

// The totals cover all stocks since the program started, as they are never set back. They stay
// zero if `DebugFlushing` was off throughout.
void LogFinishedWays()
{
    LogLine() << "CollisionFlushes, beforeRevolved: " << finishedBeforeRevolved
              << ", beforeMesh: " << finishedBeforeMesh;
}
} // namespace Verifier::qdvMoveIntersection
