#include "qdVerifierCore/src/intersection/MeshMilling.h"

#include "qdVerifierCore/SolidIntersection/src/GetCutNormal.h"
#include "qdVerifierCore/SolidIntersection/src/HeightFieldWriter.h"
#include "qdVerifierCore/SolidIntersection/src/ListSurfaceWriter.h"
#include "qdVerifierCore/SolidIntersection/src/surfaces/SurfaceSweep.h"
#include "qdVerifierCore/src/bodies/JoinTriangles.h"
#include "qdVerifierCore/src/intersection/DivideIntoScrews.h"
#include "qdVerifierCore/src/intersection/SamplingHistogram.h"
#include "qdVerifierCore/src/intersection/qdSweepBBox.h"
#include "qdVerifierCore/src/nails/qdvHeightField2d.h"
#include "qdVerifierCore/src/nails/qdvListSurface.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElement.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdverifiermath/qdvReal.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>

namespace Verifier::qdvMoveIntersection
{
namespace
{
using Box = geom::TAlignedBox3<float>;
using Scaling = VerifierUtil::qdFieldCoordinateScaling;
using Solid = cadcam::qdExtrudedSolidDefinition<double>;
using Surface = std::shared_ptr<const SI::ClosedSurface>;
using Vector = cadcam::qdTPoint3d<double>;

void ReportStep(const qdvInterpolationInterval& interval, const qdvGeneralLinearToolTrace& ends,
    const qdvNailCallbackCaller& caller)
{
    caller.BeginStep(
        interval, ends.GetStartPosition().position, ends.GetEndPosition().position, ends.GetPositionAt(0.5f).GetAxis());
}

bool IsRevolved(const Parameters& parameters)
{
    return parameters.toolData->HasToolElementProfileData(parameters.toolElement->GetId());
}

/// Divides a piece of a movement into screw motions; pieces of threads already are such motions.
std::vector<ScrewPiece> FindScrews(const qdvGeneralLinearToolTrace& trace, const Parameters& parameters)
{
    if (parameters.spindle.mode == MoveMode::Threading)
        return {{trace, {}}};
    const float asForArcs = parameters.workpiece->GetPrecision() / 10;
    const float tolerance = parameters.cuttingTolerance;
    return DivideIntoScrews(IsRevolved(parameters) ? trace.WithoutRoll() : trace,
        tolerance > 0 ? std::min(tolerance, asForArcs) : asForArcs);
}

/// A box around all that a surface sweeps on a screw motion, and somewhat more.
Box GetReach(const qdvGeneralLinearToolTrace& ends, const SI::ClosedSurface& surface)
{
    return SI::MakeScrew(ends, surface.middle).GetBox(surface.box.GetDiagonalLength() / 2);
}

/// Data of a movement that all boards share.
struct Way
{
    const LinearSegment& segment;
    const SI::ClosedSurface& surface;
    const Parameters& parameters;
    std::vector<ScrewPiece> pieces = FindScrews(segment.trace, parameters);
    std::optional<SI::SurfaceSweep> sweep{}; ///< sweep of the last piece

    const SI::SurfaceSweep& Sweep(const ScrewPiece& piece)
    {
        const qdvWorkpiece& stock = *parameters.workpiece;
        if (!sweep || pieces.size() > 1)
            sweep.emplace(surface, SI::MakeScrew(piece.ends, surface.middle),
                SI::ScrewFineness{GetScrewTolerance(parameters), stock.GetStockBox().Grown(stock.GetPrecision())});
        return *sweep;
    }
};

/// Calls `use` for every nail that the surface sweeps within the material, with the swept intervals and a function that
/// returns the normals of the new surface. All coordinates are those of the board. `tops`, the heights of the nails,
/// may be given if the movement only removes material. Returns whether any call returned true: whether anything
/// changed.
template <class Use>
bool SweepNails(
    Way& way, const qdvBoard& board, const IntersectorCallContext& context, const float* tops, const Use& use)
{
    const Parameters& parameters = way.parameters;
    const Scaling& columns = board.GetFirstAxis();
    const Scaling& rows = board.GetSecondAxis();
    SamplingHistogram::Add(static_cast<std::int32_t>(way.pieces.size()), GetScrewTolerance(parameters));
    bool changed = false;
    for (const ScrewPiece& piece : way.pieces)
    {
        if (way.pieces.size() > 1 && !context.caller.IsEmpty())
            ReportStep(piece.interval, board.ToBoard(piece.ends), context.caller);
        const auto getMet = [&](const Box& swept)
        {
            Box met = board.ToBoard(swept);
            met.Intersect(context.material.Grown({columns.spacing, rows.spacing, 0}));
            return met;
        };
        // A large solid sweeps so many walls that it pays to leave out pieces that never come near the material.
        if (!getMet(GetReach(piece.ends, way.surface)).IsValid())
            continue;
        const SI::SurfaceSweep& sweep = way.Sweep(piece);
        const Box box = getMet(sweep.GetBox());
        if (!box.IsValid())
            continue;
        // The walls of a screw motion aren't exact. A triangle slightly above a nail may belong to an interval that
        // cuts it, so it can't be skipped.
        const bool isExact = sweep.IsStraight();
        SI::NailCrossings crossings(columns, rows, parameters.interleaving, box,
            isExact ? 0 : 2 * GetScrewTolerance(parameters), isExact ? tops : nullptr, board.GetNailDirection());
        sweep.AddTo(crossings);
        crossings.TakeNails(
            [&](std::int32_t column, std::int32_t row, const auto& intervals)
            {
                const auto getNormal = [&](const SI::NailCrossings::End& end, bool isUpper)
                {
                    const Vector place(board.ToStock(column, row, end.height));
                    const cadcam::qdTPoint3d<float> normal(sweep.GetNormal(end.triangle, place));
                    return SI::GetCutNormal(Vector(util::ToNewZ(board.GetDirection(), normal)), isUpper);
                };
                changed |= use(column, row, intervals, getNormal);
            });
        if (changed && parameters.stopAtFirstHit)
            break;
    }
    return changed;
}

/// Cut a board; they return whether anything changed.
bool CutNails(Way& way, qdvHeightField2d& board, const IntersectorCallContext& context)
{
    SI::HeightFieldWriter writer(board, way.parameters.moveInfo, context);
    return SweepNails(way, board, context, writer.NeedsUpperSide() ? nullptr : writer.GetRow(0),
        [&](std::int32_t column, std::int32_t row, const auto& intervals, const auto& getNormal)
        {
            const SI::NailCrossings::End& low = intervals.front().low;
            const SI::NailCrossings::End& high = intervals.back().high;
            if (writer.NeedsUpperSide())
                writer.Fill(column, row, low.height, high.height, [&] { return -getNormal(high, true); });
            else if (writer.GetRow(row)[column] > low.height && high.height >= context.material.min.z)
                writer.Lower(column, row, low.height, getNormal(low, false));
            return writer.HasChanged();
        });
}

bool CutNails(Way& way, qdvListSurface& board, const IntersectorCallContext& context)
{
    SI::ListSurfaceWriter writer(board, way.parameters.moveInfo, context);
    return SweepNails(way, board, context, writer.IsFilling() ? nullptr : board.GetRowExtents(0).tops,
        [&](std::int32_t column, std::int32_t row, const auto& intervals, const auto& getNormal)
        {
            bool hasNailChanged = false;
            for (const auto& [low, high] : intervals)
                hasNailChanged |= writer.Change(column, row, low.height, high.height,
                    [&](bool isUpper) { return getNormal(isUpper ? high : low, isUpper); });
            return hasNailChanged;
        });
}

std::uint32_t CutWithSurface(Way& way, qdvBoard& board, const Box& material)
{
    if (!material.IsValid())
        return 0;

    const IntersectorCallContext context = MakeContext(way.segment.interval, way.parameters, board, material);
    auto* const heights = dynamic_cast<qdvHeightField2d*>(&board);
    const bool changed =
        heights ? CutNails(way, *heights, context) : CutNails(way, dynamic_cast<qdvListSurface&>(board), context);
    return changed ? std::uint32_t{Result::Touched} : 0;
}

Box GetSweptBox(Way& way)
{
    const qdvGeneralLinearToolTrace& trace = way.segment.trace;
    const SI::ClosedSurface& surface = way.surface;
    if (way.parameters.spindle.mode != MoveMode::Threading)
        return qdSweepBBox::ComputeBoxSweep(trace.GetStartPosition(), trace.GetEndPosition(), surface.box);

    const Box box = GetReach(trace, surface);
    // True for most of a thread that is longer than the stock.
    if (!box.Overlaps(way.parameters.workpiece->GetStockBox()))
        return box;
    return way.Sweep(way.pieces.front()).GetBox();
}

const Solid& GetSolid(const Parameters& parameters)
{
    return parameters.toolData->GetExtrudedToolElementData(parameters.toolElement->GetId());
}

/// Whether only the outline of a flat cutting part cuts: so it is on threads, where the rest of its body follows
/// behind. If it moves within its own plane, the outline would sweep nothing, and the whole part cuts.
bool CutsWithOutline(const qdvGeneralLinearToolTrace& trace, const Parameters& parameters)
{
    const qdvToolElement& element = *parameters.toolElement;
    if (parameters.spindle.mode != MoveMode::Threading || element.GetType() != qdvToolElementType::Flute ||
        !parameters.toolData->HasExtrudedToolElementData(element.GetId()))
        return false;

    // An outline that moves in its own plane sweeps no volume.
    const Frame start = trace.GetStartPosition();
    const Frame end = trace.GetEndPosition();
    const cadcam::qdTPoint3d<float> outline(GetSolid(parameters).GetContour().normal);
    const auto normal = start.rotation.Rotate(outline);
    if (Length(end.rotation.Rotate(outline) - normal) > Math::Epsilon())
        return true;
    const auto way = end.position - start.position;
    const float length = Length(way);
    return length > parameters.workpiece->GetRelativeEpsilon(Math::Epsilon()) &&
           std::abs(Dot(normal, way)) >= Math::Epsilon() * length;
}

/// The outline as a flat body without thickness, in tool coordinates: both sides of the extruded solid, moved into one
/// plane. A positive offset grows it; a negative one is ignored.
Surface FlattenToOutline(const Parameters& parameters, float tolerance)
{
    const Solid& solid = GetSolid(parameters);
    const auto toTool = [&](const Vector& local)
    { return Vector(parameters.toolElement->GetSolidTransform().matrix.TransformPoint(solid.ToTool(local))); };
    const Vector onPlane = toTool({0, 0, solid.GetContour().offset});
    const Vector normal = toTool({0, 0, 1}) - toTool({});
    const Vector extrusion = toTool(solid.GetExtrusionVector()) - toTool({});
    const double height = Dot(extrusion, normal);

    const float growth = std::max(parameters.offset, 0.0f);
    const auto flat = std::make_shared<SI::ClosedSurface>(*parameters.toolElement->GetClosedSurface(growth, tolerance));
    for (Vector& point : flat->points)
        if (std::abs(Dot(point - onPlane, normal)) > std::abs(height / 2))
            point -= extrusion;
    SI::ComputeNormals(*flat);
    return flat;
}
} // namespace

Result IntersectMove_Mesh(const LinearSegment& segment, const Parameters& parameters)
{
    const bool isThread = parameters.spindle.mode == MoveMode::Threading;
    const float tolerance = isThread || IsRevolved(parameters) ? GetScrewTolerance(parameters) : 0;
    const Surface surface = CutsWithOutline(segment.trace, parameters)
                                ? FlattenToOutline(parameters, tolerance)
                                : parameters.toolElement->GetClosedSurface(parameters.offset, tolerance);
    if (surface->triangles.empty())
        return {};
    Way way{segment, *surface, parameters};
    return CutBoards(GetSweptBox(way), parameters,
        [&way](qdvBoard& board, const Box& material) { return CutWithSurface(way, board, material); });
}
} // namespace Verifier::qdvMoveIntersection
