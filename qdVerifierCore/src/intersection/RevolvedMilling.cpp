#include "qdVerifierCore/src/intersection/RevolvedMilling.h"

#include "foundation/qdNotBuiltYet.h"
#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "qdVerifierCore/SolidIntersection/src/classic/qdvSolidIntersectorFactory.h"
#include "qdVerifierCore/src/simulation/qdvNailCallback.h"
#include "qdVerifierCore/src/tooltraces/ToolTraceUtil.h"
#include "qdVerifierCore/src/tooltraces/qdSweepBBox.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElement.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>

namespace Verifier::qdvMoveIntersection
{
namespace
{
using Intersector = qdvInterleavedFieldIntersectionStructures::Intersector;

/// Only a flute and a shaft may leave something standing for speed.
float GetCuttingTolerance(const Parameters& parameters)
{
    const qdvToolElementType type = parameters.toolElement->GetType();
    const bool cutsRoughly = type == qdvToolElementType::Flute || type == qdvToolElementType::Shaft;
    return cutsRoughly ? parameters.cuttingTolerance : 0;
}

Intersector FindIntersector(qdvInterleavedFieldIntersectionStructures& structures, qdvHeightField2d& field,
    const qdvRevolvedToolElementProfileData& profile, const qdvToolElementId& id,
    const qdvSolidIntersectorStaticOptions& options)
{
    if (!options.m_threeAxisMove || qdDebugSettings::GetUseNew5xSolidsOnly())
        QD_NOT_BUILT_YET("tilted tools on the height field");
    return structures.GetOrCreateIntersector({id.toolIndex, id.elementIndex, options}, options,
        [&] { return qdvSolidIntersectorFactory::CreateOld3axIntersectors(options, profile, field); });
}
} // namespace

bool AnyCallbackNeedsNails(const NailCallbacks& callbacks)
{
    return std::ranges::any_of(
        callbacks, [](const qdvAbstractNailCallback* callback) { return callback->NeedsNails(); });
}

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

    // However much an offset shrinks an element, something of it stays.
    const float leastMargin = 1e-5f * box.GetDiagonalLength() - std::min(radius, height / 2);
    const float margin = std::max(offset + deviation, leastMargin);
    box.Inflate(margin, margin, margin);
    return box;
}

Result IntersectMove_Revolved_Field(
    const LinearSegment& segment, qdvFieldWorkpiece& workpiece, const Parameters& parameters)
{
    if (parameters.additive)
        QD_NOT_BUILT_YET("adding material to the height field");

    const qdvToolElementId& id = parameters.toolElement->GetId();
    const qdvRevolvedToolElementProfileData& profile = parameters.toolData->GetToolElementProfileData(id);
    qdvRevolvedLinearToolTrace trace(segment.trace);
    const auto sweptBox = GetRevolvedSweptBox(trace, profile, parameters.offset, segment.deviation);
    sweptBox.CheckInitialized();
    const qdvWorkpiece::AlignedBox reach{sweptBox.GetMinimum(), sweptBox.GetMaximum()};
    if (workpiece.IsFreeOfMaterial(reach, parameters.interleaving))
        return {};

    SnapToPreviousFrame(trace, parameters.previousFrame, parameters.snapDistance);
    const bool isUpright = ToolTraceUtil::ClassifyRevolvedTrace(trace).axisUp;

    // A check must see the stock as the moves before it left it, with all ends of their ways.
    auto& structures = workpiece.GetIntersectionStructures().GetStructures(parameters.interleaving);
    if (parameters.collisionCheck)
        structures.Flush();

    qdvSolidIntersectorStaticOptions options;
    options.m_interleaving = parameters.interleaving;
    options.m_offset = parameters.offset;
    options.m_radialOffset = segment.deviation;
    options.m_cuttingTolerance = GetCuttingTolerance(parameters);
    options.m_applyImmediately = parameters.closedCaps;
    options.m_isThreeAxisField = true;
    options.m_threeAxisMove = isUpright;
    options.m_correctStampingRotation = parameters.moveData.m_correctStampingRotation;

    const float base = workpiece.GetHeightField().GetBase();
    const NailCallbacks& callbacks = *parameters.callbacks;
    const IntersectorCallContext context{
        .options = options,
        .reportsNails = parameters.closedCaps || parameters.collisionCheck || AnyCallbackNeedsNails(callbacks),
        .caller = {callbacks, NailDirection(2, base), segment.interval},
        .renderProxy = {},
        .cuts = parameters.cutting,
        .adds = false,
        .stampingStep = parameters.stampingAngle,
    };
    const Intersector intersector = FindIntersector(structures, workpiece.GetHeightField(), profile, id, options);
    const qdvSolidIntersectionResult outcome =
        intersector->Intersect(qdvRevolvedLinearToolTrace(trace, -base), parameters.moveInfo, context);

    Result result;
    if (outcome.changed)
        result.flags |= Result::Intersected;
    if (outcome.endCapPending)
        result.flags |= Result::Buffered;
    if (parameters.cutting && result.flags != 0)
        result.changedBox = sweptBox;
    result.endFrame = segment.trace.GetEndPosition();
    return result;
}
} // namespace Verifier::qdvMoveIntersection
