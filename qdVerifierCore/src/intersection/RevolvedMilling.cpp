#include "qdVerifierCore/src/intersection/RevolvedMilling.h"

#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorFactory.h"
#include "qdVerifierCore/src/intersection/qdSweepBBox.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElement.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <functional>

namespace Verifier::qdvMoveIntersection
{
namespace
{
using Intersector = qdvIntersectorCache::Intersector;
using Box = geom::TAlignedBox3<float>;

/// The tolerance for dividing turning movements. Only flute and shaft may use the host's tolerance, which is faster.
/// With the setting `Discrete5x`, the steps are as exact as nails can show.
float GetCuttingTolerance(const Parameters& parameters)
{
    constexpr float kClosest = 0.05f; // as a share of the distance between nails
    if (parameters.settings.discrete5x != 0 && parameters.cutting)
        return kClosest * parameters.workpiece->GetMinNailDistance();
    const qdvToolElementType type = parameters.toolElement->GetType();
    const bool cutsRoughly = type == qdvToolElementType::Flute || type == qdvToolElementType::Shaft;
    return cutsRoughly ? parameters.cuttingTolerance : 0;
}

qdvSolidIntersectorStaticOptions MakeOptions(const Parameters& parameters)
{
    qdvSolidIntersectorStaticOptions options;
    options.m_interleaving = parameters.interleaving;
    options.m_applyImmediately = parameters.collisionCheck || parameters.closedCaps;
    options.m_offset = parameters.offset;
    options.m_cuttingTolerance = GetCuttingTolerance(parameters);
    options.m_contourTolerance = parameters.settings.contourTolerance;
    if (qdDebugSettings::GetDebugCuttingTolerance())
        LogLine() << "Cutting tolerance: " << options.m_cuttingTolerance;
    options.m_clipBox = parameters.workpiece->GetWorkspace();
    return options;
}

std::uint32_t GetFlags(const qdvSolidIntersectionResult& outcome)
{
    return !outcome.changed ? 0u : outcome.stamped ? Result::Touched | Result::InSteps : Result::Touched;
}

/// Moves the start of a segment exactly to the end of the last one, if the whole element is nearly there already.
void SnapToPreviousFrame(
    qdvRevolvedLinearToolTrace& trace, const Frame& previousFrame, float distance, float heightOfElement)
{
    const auto isNear = [distance](const qdvToolTrace::Vector& a, const qdvToolTrace::Vector& b)
    { return Dot(a - b, a - b) <= distance * distance; };

    const qdvToolTrace::Vector axis = previousFrame.GetAxis();
    if (isNear(trace.GetStartPoint(), previousFrame.position) &&
        isNear(trace.GetStartAxis() * heightOfElement, axis * heightOfElement))
        trace = {previousFrame.position, axis, trace.GetEndPoint(), trace.GetEndAxis()};
}

std::uint32_t CutWithProfile(std::span<const qdvRevolvedLinearToolTrace> traces, float deviation,
    const qdvInterpolationInterval& interval, qdvBoard& board, const Box& material, const Parameters& parameters)
{
    const qdvSolidIntersectorStaticOptions options = MakeOptions(parameters);
    const qdvToolElementId& id = parameters.toolElement->GetId();
    const qdvIntersectorKey key(id.toolIndex, id.elementIndex, options);
    auto& structures = board.GetScratch().GetStructures(parameters.interleaving);
    // Where a way ends decides the last bits of the nails. In a stock with several boards, their slices depend on the
    // number of threads. So a slice without material doesn't end the way of a tool that cuts there.
    const bool mayEnd = !parameters.cutting || !parameters.workpiece->IsExtendedModel();
    if (!material.IsValid() && mayEnd)
    {
        structures.EndWay(key);
        return 0;
    }

    const auto create = [&]
    {
        return qdvSolidIntersectorFactory::CreateIntersector(
            options, parameters.toolData->GetToolElementProfileData(id), board);
    };
    const Intersector intersector = structures.GetOrCreateIntersector(key, options, std::ref(create));
    IntersectorCallContext context = MakeContext(interval, parameters, board, material);
    context.deviation = context.center ? 0 : deviation;
    thread_local std::vector<qdvRevolvedLinearToolTrace> onBoard;
    onBoard.clear();
    for (const qdvRevolvedLinearToolTrace& trace : traces)
        onBoard.push_back(board.ToBoard(trace));
    return GetFlags(intersector->IntersectChain(onBoard, parameters.moveInfo, context));
}
} // namespace

geom::TAlignedBox3<float> GetSweptBox(const qdvRevolvedLinearToolTrace& trace,
    const qdvRevolvedToolElementProfileData& profile, float offset, float deviation)
{
    const float radius = profile.GetDiameter() / 2;
    const float height = profile.GetHeightSpan();
    const float bottom = profile.GetLowestHeight();
    const Box box = qdSweepBBox::ComputeCylinderSweep(trace.GetStartPoint(), trace.GetEndPoint(), trace.GetStartAxis(),
        trace.GetEndAxis(), {radius, bottom, bottom + height});

    // An element with a negative offset still touches the neighbouring ones.
    const float margin = std::max(offset, 0.0f) + deviation;
    if (!box.IsValid())
        cadcam::ThrowUninitializedBoundingBox();
    return box.Grown(margin);
}

Result IntersectMove_Revolved(std::span<const qdvGeneralLinearToolTrace> pieces, float deviation,
    const qdvInterpolationInterval& interval, const Parameters& parameters)
{
    if (qdDebugSettings::GetDebugMoveIntersection())
        LogLine() << "MillingRevolved";
    const qdvRevolvedToolElementProfileData& profile =
        parameters.toolData->GetToolElementProfileData(parameters.toolElement->GetId());
    std::vector<qdvRevolvedLinearToolTrace> traces;
    Box sweptBox;
    Frame previous = parameters.previousFrame;
    for (const qdvGeneralLinearToolTrace& piece : pieces)
    {
        traces.emplace_back(piece);
        sweptBox.Extend(GetSweptBox(traces.back(), profile, parameters.offset, deviation));
        SnapToPreviousFrame(
            traces.back(), previous, parameters.snapDistance, profile.GetLowestHeight() + profile.GetHeightSpan());
        previous = piece.GetEndPosition();
    }
    const auto cutBoard = [&](qdvBoard& board, const Box& material)
    { return CutWithProfile(traces, deviation, interval, board, material, parameters); };
    return CutBoards(sweptBox, parameters, std::ref(cutBoard)); // copies of functions would need memory
}
} // namespace Verifier::qdvMoveIntersection
