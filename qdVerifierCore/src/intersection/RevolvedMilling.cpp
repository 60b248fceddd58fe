#include "qdVerifierCore/src/intersection/RevolvedMilling.h"

#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorFactory.h"
#include "qdVerifierCore/src/intersection/qdSweepBBox.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElement.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <span>

namespace Verifier::qdvMoveIntersection
{
namespace
{
using Intersector = qdvIntersectorCache::Intersector;
using Box = cadcam::qd3dBoundingBox<float>;
using AlignedBox = qdvWorkpiece::AlignedBox;

/// Only a flute and a shaft may leave something standing for speed. The setting Discrete5x wants tools that turn to be
/// followed as closely as the nails can show.
float GetCuttingTolerance(const Parameters& parameters)
{
    constexpr float kClosest = 0.05f; // as a share of the distance between nails
    if (parameters.settings.discrete5x != 0 && parameters.cutting)
        return kClosest * parameters.workpiece->GetMinNailDistance();
    const qdvToolElementType type = parameters.toolElement->GetType();
    const bool cutsRoughly = type == qdvToolElementType::Flute || type == qdvToolElementType::Shaft;
    return cutsRoughly ? parameters.cuttingTolerance : 0;
}

qdvSolidIntersectorStaticOptions MakeOptions(const LinearSegment& segment, const Parameters& parameters)
{
    qdvSolidIntersectorStaticOptions options;
    options.m_interleaving = parameters.interleaving;
    options.m_offset = parameters.offset;
    options.m_radialOffset = segment.deviation;
    options.m_cuttingTolerance = GetCuttingTolerance(parameters);
    if (qdDebugSettings::GetDebugCuttingTolerance())
        LogLine() << "Cutting tolerance: " << options.m_cuttingTolerance;
    options.m_clipBox = parameters.workpiece->GetWorkspace();
    return options;
}

std::uint32_t GetFlags(const qdvSolidIntersectionResult& outcome)
{
    return !outcome.changed ? 0u : outcome.stamped ? Result::Intersected | Result::InSteps : Result::Intersected;
}

Box GetCheckedSweptBox(const qdvRevolvedLinearToolTrace& trace, const qdvRevolvedToolElementProfileData& profile,
    const LinearSegment& segment, const Parameters& parameters)
{
    const Box box = GetRevolvedSweptBox(trace, profile, parameters.offset, segment.deviation);
    box.CheckInitialized();
    return box;
}

std::uint32_t CutBoard(std::span<const qdvRevolvedLinearToolTrace> traces, const AlignedBox& reach,
    const LinearSegment& segment, qdvListSurface& board, const Parameters& parameters)
{
    qdvSolidIntersectorStaticOptions options = MakeOptions(segment, parameters);
    options.m_applyImmediately = parameters.collisionCheck || parameters.closedCaps;
    const qdvToolElementId& id = parameters.toolElement->GetId();
    const qdvIntersectorKey key(id.toolIndex, id.elementIndex, options);
    auto& structures = board.GetScratch().GetStructures(parameters.interleaving);
    const AlignedBox material = FindReachableMaterial(board, reach, parameters);
    if (!material.IsValid())
    {
        structures.EndWay(key);
        return 0;
    }

    const Intersector intersector = structures.GetOrCreateIntersector(key, options,
        [&]
        {
            return qdvSolidIntersectorFactory::CreateTwoSidedIntersectors(
                options, parameters.toolData->GetToolElementProfileData(id), board);
        });
    const IntersectorCallContext context =
        MakeContext(segment, parameters, options, board.GetNailDirection(), material);
    std::uint32_t flags = 0;
    if (traces.size() == 1)
        flags = GetFlags(intersector->Intersect(board.ToBoard(traces.front()), parameters.moveInfo, context));
    else
    {
        std::vector<qdvRevolvedLinearToolTrace> onBoard;
        for (const qdvRevolvedLinearToolTrace& trace : traces)
            onBoard.push_back(board.ToBoard(trace));
        flags = GetFlags(intersector->IntersectChain(onBoard, parameters.moveInfo, context));
    }
    if (parameters.additive && flags != 0)
        board.GetNailGroups(parameters.interleaving).MarkChanged(material);
    return flags;
}
} // namespace

void SnapToPreviousFrame(qdvRevolvedLinearToolTrace& trace, const Frame& previousFrame, float distance)
{
    const auto isNear = [distance](const qdvToolTrace::Vector& a, const qdvToolTrace::Vector& b)
    { return Dot(a - b, a - b) <= distance * distance; };

    const qdvToolTrace::Vector axis = previousFrame.GetAxis();
    if (isNear(trace.GetStartPoint(), previousFrame.position) && isNear(trace.GetStartAxis(), axis))
        trace = {previousFrame.position, axis, trace.GetEndPoint(), trace.GetEndAxis()};
}

cadcam::qd3dBoundingBox<float> GetRevolvedSweptBox(const qdvRevolvedLinearToolTrace& trace,
    const qdvRevolvedToolElementProfileData& profile, float offset, float deviation)
{
    const float radius = profile.GetDiameter() / 2;
    const float height = profile.GetHeightSpan();
    const float bottom = profile.GetLowestHeight();
    cadcam::qd3dBoundingBox<float> box = qdSweepBBox::ComputeCylinderSweep(trace.GetStartPoint(), trace.GetEndPoint(),
        trace.GetStartAxis(), trace.GetEndAxis(), {radius, bottom, bottom + height});

    // An element that shrinks still reaches up to its neighbours.
    const float margin = std::max(offset, 0.0f) + deviation;
    box.Inflate(margin, margin, margin);
    return box;
}

Result IntersectMove_Revolved_Field(
    const LinearSegment& segment, qdvFieldWorkpiece& workpiece, const Parameters& parameters)
{
    const qdvToolElementId& id = parameters.toolElement->GetId();
    const qdvRevolvedToolElementProfileData& profile = parameters.toolData->GetToolElementProfileData(id);
    qdvRevolvedLinearToolTrace trace(segment.trace);
    const Box sweptBox = GetCheckedSweptBox(trace, profile, segment, parameters);
    SnapToPreviousFrame(trace, parameters.previousFrame, parameters.snapDistance);
    qdvSolidIntersectorStaticOptions options = MakeOptions(segment, parameters);
    options.m_applyImmediately = parameters.closedCaps;
    options.m_isThreeAxisField = !parameters.additive;

    qdvHeightBoard& board = workpiece.GetHeightBoard();
    const qdvIntersectorKey key(id.toolIndex, id.elementIndex, options);
    auto& structures = board.GetScratch().GetStructures(parameters.interleaving);
    const AlignedBox material = FindReachableMaterial(board, GetReach(sweptBox, parameters), parameters);
    if (!material.IsValid())
    {
        structures.EndWay(key);
        return {};
    }

    const Intersector intersector = structures.GetOrCreateIntersector(key, options,
        [&] { return qdvSolidIntersectorFactory::CreateOneSidedIntersector(options, profile, board.GetField()); });
    Result result;
    result.flags = GetFlags(intersector->Intersect(board.ToBoard(trace), parameters.moveInfo,
        MakeContext(segment, parameters, options, board.GetNailDirection(), material)));
    if ((parameters.cutting || parameters.additive) && result.flags != 0)
        result.changedBox = sweptBox;
    if (parameters.additive && result.flags != 0)
        board.GetNailGroups().MarkChanged(material, parameters.interleaving);
    return result;
}

Result IntersectMove_Revolved_ExtField(
    const LinearSegment& segment, qdvExtFieldWorkpiece& workpiece, const Parameters& parameters)
{
    const qdvRevolvedToolElementProfileData& profile =
        parameters.toolData->GetToolElementProfileData(parameters.toolElement->GetId());
    qdvRevolvedLinearToolTrace trace(segment.trace);
    const Box sweptBox = GetCheckedSweptBox(trace, profile, segment, parameters);
    const AlignedBox reach = GetReach(sweptBox, parameters);
    if (!reach.IsValid())
        return {};

    if (qdDebugSettings::GetDebugMoveIntersection())
        LogLine() << "MillingRevolved";
    SnapToPreviousFrame(trace, parameters.previousFrame, parameters.snapDistance);
    return CutBoards(segment, sweptBox, workpiece, parameters,
        [&](qdvListSurface& board) {
            return CutBoard({&trace, 1}, reach, segment, board, parameters);
        });
}

Result IntersectMoveAtOnce_Revolved_ExtField(
    const LinearizedToolTrace& segments, qdvExtFieldWorkpiece& workpiece, const Parameters& parameters)
{
    const qdvRevolvedToolElementProfileData& profile =
        parameters.toolData->GetToolElementProfileData(parameters.toolElement->GetId());
    const LinearSegment last{segments.segments.back(), segments.deviation, segments.interval};
    std::vector<qdvRevolvedLinearToolTrace> traces;
    Box sweptBox;
    Frame previous = parameters.previousFrame;
    for (const qdvGeneralLinearToolTrace& segment : segments.segments)
    {
        traces.emplace_back(segment);
        sweptBox.Extend(GetCheckedSweptBox(traces.back(), profile, last, parameters));
        SnapToPreviousFrame(traces.back(), previous, parameters.snapDistance);
        previous = segment.GetEndPosition();
    }
    const AlignedBox reach = GetReach(sweptBox, parameters);
    return CutBoards(last, sweptBox, workpiece, parameters,
        [&](qdvListSurface& board) { return CutBoard(traces, reach, last, board, parameters); });
}
} // namespace Verifier::qdvMoveIntersection
