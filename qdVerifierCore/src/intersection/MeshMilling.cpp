#include "qdVerifierCore/src/intersection/MeshMilling.h"

#include "qdVerifierCore/SolidIntersection/src/GetCutNormal.h"
#include "qdVerifierCore/SolidIntersection/src/HeightFieldWriter.h"
#include "qdVerifierCore/SolidIntersection/src/ListSurfaceWriter.h"
#include "qdVerifierCore/SolidIntersection/src/surfaces/SurfaceSweep.h"
#include "qdVerifierCore/SolidIntersection/src/swept/StraightSteps.h"
#include "qdVerifierCore/src/intersection/SamplingHistogram.h"
#include "qdVerifierCore/src/intersection/SweptOutline.h"
#include "qdVerifierCore/src/intersection/qdSweepBBox.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElement.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

#include <memory>

namespace Verifier::qdvMoveIntersection
{
namespace
{
using AlignedBox = qdvWorkpiece::AlignedBox;
using Box = cadcam::qd3dBoundingBox<float>;
using Scaling = VerifierUtil::qdFieldCoordinateScaling;
using Surface = std::shared_ptr<const SI::ClosedSurface>;

/// The surface is exact, so only what bounds added material is left to choose.
IntersectorCallContext MakeContext(const LinearSegment& segment, const Parameters& parameters,
    const NailDirection& direction, const AlignedBox& material)
{
    qdvSolidIntersectorStaticOptions options;
    options.m_clipBox = parameters.workpiece->GetWorkspace();
    return MakeContext(segment, parameters, options, direction, material);
}

void ReportStep(
    const SI::SurfaceStep& step, const qdvGeneralLinearToolTrace& trace, const qdvNailCallbackCaller& caller)
{
    const auto startTime = static_cast<float>(step.startTime);
    const auto endTime = static_cast<float>(step.endTime);
    caller.BeginStep({startTime, endTime}, trace.GetPositionAt(startTime).position,
        trace.GetPositionAt(endTime).position, cadcam::qdTPoint3d<float>(step.rotation.Rotate({0, 0, 1})));
}

/// Calls `use` with every nail that the surface passes over within the material, the stretches that it sweeps there,
/// and a function that tells the normals of the surface that it leaves. All is in the frame of the nails. Returns
/// whether any call did so: whether it changed anything.
template <class Use>
bool SweepNails(const qdvGeneralLinearToolTrace& trace, const SI::ClosedSurface& surface, const Scaling& columns,
    const Scaling& rows, const AlignedBox& material, SI::NailCrossings::Ends ends, const Parameters& parameters,
    const qdvNailCallbackCaller& caller, const Use& use)
{
    const float setting = qdDebugSettings::GetGeneralMeshToolTolerance();
    const float tolerance = setting > 0 ? setting : parameters.cuttingTolerance;
    if (qdDebugSettings::GetDebugCuttingTolerance())
        LogLine() << "Cutting tolerance: " << tolerance;
    const auto limits =
        SI::GetTurnLimits(tolerance, std::min(columns.spacing, rows.spacing), parameters.stampingAngle);
    const std::vector<SI::SurfaceStep> steps = SI::DivideIntoSteps(trace, surface, limits);
    SamplingHistogram::Add(static_cast<std::int32_t>(steps.size()));
    bool changed = false;
    for (const SI::SurfaceStep& step : steps)
    {
        if (steps.size() > 1 && !caller.IsEmpty())
            ReportStep(step, trace, caller);
        const SI::SurfaceSweep sweep(surface, step);
        AlignedBox box = sweep.GetBox();
        box.Intersect(material);
        if (!box.IsValid())
            continue;
        SI::NailCrossings crossings(columns, rows, parameters.interleaving, box, ends);
        sweep.AddTo(crossings);
        crossings.TakeNails(
            [&](std::int32_t column, std::int32_t row, const auto& intervals)
            {
                const auto getNormal = [&](const SI::NailCrossings::End& end, bool isUpper)
                {
                    const cadcam::qdTPoint3d<double> place{
                        columns.GetCoordinate(column), rows.GetCoordinate(row), end.height};
                    const cadcam::qdTPoint3d<double> normal = sweep.GetNormal(end.triangle, place);
                    const bool isInsideOut = ends == SI::NailCrossings::Ends::AllOfTwisted && (normal.z > 0) != isUpper;
                    return SI::GetCutNormal(isInsideOut ? -normal : normal, isUpper);
                };
                changed |= use(column, row, intervals, getNormal);
            });
        if (changed && parameters.stopAtFirstHit)
            break;
    }
    return changed;
}

std::uint32_t CutBoard(const LinearSegment& segment, const SI::ClosedSurface& surface, SI::NailCrossings::Ends ends,
    const AlignedBox& reach, qdvListSurface& board, const Parameters& parameters)
{
    const AlignedBox material = PrepareBoard(board, reach, parameters);
    if (!material.IsValid())
        return 0;

    const IntersectorCallContext context = MakeContext(segment, parameters, board.GetNailDirection(), material);
    SI::ListSurfaceWriter writer(board, context.options.m_clipBox, parameters.moveInfo, context);
    const bool changed = SweepNails(ToBoard(segment.trace, board), surface, board.GetFirstAxis(), board.GetSecondAxis(),
        material, ends, parameters, context.caller,
        [&](std::int32_t column, std::int32_t row, const auto& intervals, const auto& getNormal)
        {
            bool hasNailChanged = false;
            for (const auto& [low, high] : intervals)
                hasNailChanged |= writer.Change(column, row, low.height, high.height,
                    [&](bool isUpper) { return getNormal(isUpper ? high : low, isUpper); });
            return hasNailChanged;
        });
    if (changed && parameters.additive)
        board.GetNailGroups(parameters.interleaving).MarkChanged(material);
    return changed ? std::uint32_t{Result::Intersected} : 0;
}

Result SweepSurface(const LinearSegment& segment, const SI::ClosedSurface& surface, SI::NailCrossings::Ends ends,
    qdvExtFieldWorkpiece& workpiece, const Parameters& parameters)
{
    if (surface.triangles.empty())
        return {};
    const Box sweptBox =
        qdSweepBBox::ComputeBoxSweep(segment.trace.GetStartPosition(), segment.trace.GetEndPosition(), surface.box);
    AlignedBox reach = GetReach(sweptBox, workpiece);
    if (parameters.additive)
        reach = GetReachInWorkspace(reach, workpiece);
    if (!reach.IsValid() || (!parameters.additive && workpiece.IsFreeOfMaterial(reach, parameters.interleaving)))
        return {};

    return CutBoards(segment, sweptBox, workpiece, parameters,
        [&](qdvListSurface& board) { return CutBoard(segment, surface, ends, reach, board, parameters); });
}
} // namespace

Result IntersectMove_Mesh_Field(
    const LinearSegment& segment, qdvFieldWorkpiece& workpiece, const Parameters& parameters)
{
    const Surface surface = parameters.toolElement->GetClosedSurface(parameters.offset);
    if (surface->triangles.empty())
        return {};
    const Box sweptBox =
        qdSweepBBox::ComputeBoxSweep(segment.trace.GetStartPosition(), segment.trace.GetEndPosition(), surface->box);
    const AlignedBox material = PrepareField(workpiece, sweptBox, parameters);
    if (!material.IsValid())
        return {};

    qdvHeightField2d& field = workpiece.GetHeightField();
    const IntersectorCallContext context =
        MakeContext(segment, parameters, NailDirection(2, field.GetBase()), material);
    SI::HeightFieldWriter writer(field, parameters.moveInfo, &context);
    SweepNails(qdvGeneralLinearToolTrace(segment.trace, -field.GetBase()), *surface, field.GetAxisX(), field.GetAxisY(),
        material, writer.NeedsUpperSide() ? SI::NailCrossings::Ends::All : SI::NailCrossings::Ends::Lowest, parameters,
        context.caller,
        [&](std::int32_t column, std::int32_t row, const auto& intervals, const auto& getNormal)
        {
            const SI::NailCrossings::End& low = intervals.front().low;
            const SI::NailCrossings::End& high = intervals.back().high;
            if (writer.NeedsUpperSide())
                writer.Fill(column, row, low.height, high.height, [&] { return -getNormal(high, true); });
            else if (writer.GetRow(row)[column] > low.height)
                writer.Lower(column, row, low.height, getNormal(low, false));
            return writer.HasChanged();
        });

    Result result;
    if (writer.HasChanged())
        result.flags = Result::Intersected;
    if ((parameters.cutting || parameters.additive) && writer.HasChanged())
        result.changedBox = sweptBox;
    if (parameters.additive && writer.HasChanged())
        workpiece.GetNailGroups().MarkChanged(material, parameters.interleaving);
    return result;
}

Result IntersectMove_Mesh_ExtField(
    const LinearSegment& segment, qdvExtFieldWorkpiece& workpiece, const Parameters& parameters)
{
    if (!CutsWithOutline(segment.trace, parameters))
        return SweepSurface(segment, *parameters.toolElement->GetClosedSurface(parameters.offset),
            SI::NailCrossings::Ends::All, workpiece, parameters);

    const qdvGeneralLinearToolTrace still({}, {});
    // Beyond the spindle the outline goes the other way.
    Result result = SweepSurface({still, segment.deviation, segment.interval}, *SweepOutline(segment.trace, parameters),
        SI::NailCrossings::Ends::AllOfTwisted, workpiece, parameters);
    return result;
}
} // namespace Verifier::qdvMoveIntersection
