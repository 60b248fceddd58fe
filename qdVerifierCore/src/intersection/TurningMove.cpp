#include "qdVerifierCore/src/intersection/TurningMove.h"

#include "meshes/qdTMesh.h"
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorInterface.h"
#include "qdVerifierCore/SolidIntersection/src/revolved/CutRevolvedRegion.h"
#include "qdVerifierCore/SolidIntersection/src/revolved/qdvRevolvedRegion.h"
#include "qdVerifierCore/src/intersection/RevolvedMilling.h"
#include "qdVerifierCore/src/simulation/qdvCommonIntersectionStructures.h"
#include "qdVerifierCore/src/simulation/qdvCoordinateSelector.h"
#include "qdVerifierCore/src/simulation/qdvNailCallback.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElement.h"
#include "qdVerifierCore/src/turning/SweepBody.h"
#include "qdVerifierCore/src/turning/SweepSection.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>

namespace Verifier::qdvMoveIntersection
{
namespace
{
using Polygon = qdvToolSection::Polygon;
using Polygons = std::vector<Polygon>;
using Vector = qdvSpindleAxis::Vector;

class TurningMove
{
public:
    TurningMove(qdvExtFieldWorkpiece& workpiece, const Parameters& parameters)
        : m_workpiece(workpiece),
          m_parameters(parameters),
          m_axis(parameters.turningAxis),
          m_tolerance(0.01 * workpiece.GetPrecision()),
          m_material(FindMaterial())
    {
    }

    /// Callbacks want to know which part of the way did what. Otherwise all is cut at once.
    Result Intersect(const LinearizedToolTrace& segments)
    {
        Result result;
        result.flags = Result::Turned;
        if (m_material.IsEmpty())
            return result;

        const std::size_t count = segments.segments.size();
        const bool isCutAtOnce = m_parameters.callbacks->empty();
        Polygons polygons;
        for (std::size_t i = 0; i < count; ++i)
        {
            const qdvGeneralLinearToolTrace& segment = segments.segments[i];
            const auto interval = qdvInterpolationInterval::FromStepCount(i, count);
            for (qdvAbstractNailCallback* callback : *m_parameters.callbacks)
                callback->BeginSegment(interval, segment.GetStartPosition(), segment.GetEndPosition());
            Sweep(segment, polygons);
            if (isCutAtOnce)
                continue;
            result |= Cut(polygons, interval);
            polygons.clear();
        }
        if (isCutAtOnce)
            result |= Cut(count > 1 ? Unite(polygons) : polygons, {});
        return result;
    }

private:
    qdvTurnedSpace FindMaterial() const
    {
        const auto& box = m_workpiece.GetStockBox();
        const auto material = m_workpiece.GetMaterialBoundingBox(
            qdvWorkpiece::AlignedBox{box.GetMinimum(), box.GetMaximum()}, m_parameters.interleaving);
        qdvTurnedSpace space{3e38, -3e38, 0};
        if (!material.IsValid())
            return space;
        for (int corner = 0; corner < 8; ++corner)
        {
            const cadcam::qdTPoint3d<float> point{corner & 1 ? material.min.x : material.max.x,
                corner & 2 ? material.min.y : material.max.y, corner & 4 ? material.min.z : material.max.z};
            const Vector place = m_axis.ToSpindle(Vector(point));
            space.first = std::min(space.first, place.x);
            space.last = std::max(space.last, place.x);
            space.radius = std::max(space.radius, std::hypot(place.y, place.z));
        }
        return space;
    }

    void Sweep(const qdvGeneralLinearToolTrace& segment, Polygons& polygons)
    {
        const qdvToolElement& element = *m_parameters.toolElement;
        const MATH::Frame<float> start = segment.GetStartPosition();
        const MATH::Frame<float> end = segment.GetEndPosition();
        if (!NeedsWholeBody())
        {
            qdvToolSectionCache& sections =
                m_workpiece.GetCommonIntersectionStructures().GetStructures(m_parameters.interleaving).toolSections;
            const qdvToolSection& section =
                sections.Get(element, *m_parameters.toolData, m_parameters.offset, m_tolerance);
            if (SweepSection(section, m_axis, start, end, m_tolerance, polygons))
                return;
        }
        SweepBody(element.GetMesh(), m_axis, start, end, {m_material, m_parameters.offset, m_tolerance}, polygons);
    }

    /// Flat holders aren't made to cut, so what they hit is looked at more closely.
    bool NeedsWholeBody() const
    {
        if (!m_parameters.toolData->HasExtrudedToolElementData(m_parameters.toolElement->GetId()))
            return false;
        switch (m_parameters.toolElement->GetType())
        {
        case qdvToolElementType::Flute:
            return m_parameters.turnsWholeBody || qdDebugSettings::GetNewTurningFlute();
        case qdvToolElementType::Holder:
            return m_parameters.turnsWholeBody || qdDebugSettings::GetNewTurningHolder();
        default:
            return m_parameters.turnsWholeBody;
        }
    }

    Polygons Unite(const Polygons& polygons) const
    {
        double largest = 1;
        for (const Polygon& polygon : polygons)
            for (const auto& point : polygon)
                largest = std::max({largest, std::abs(point.x), point.y});
        cadcam::qd2dPolygonSet set(largest);
        for (const Polygon& polygon : polygons)
            set.Add(polygon);
        return set.GetPolygons();
    }

    Result Cut(const Polygons& polygons, const qdvInterpolationInterval& interval)
    {
        SI::qdvRevolvedRegion region;
        for (const Polygon& polygon : polygons)
            region.Add(polygon);
        Result result;
        if (region.IsEmpty() || region.GetLengths().first > m_material.last ||
            region.GetLengths().last < m_material.first || region.GetRadii().first > m_material.radius)
            return result;

        for (qdvListSurface& board : m_workpiece.GetSurfaces())
        {
            if (m_parameters.collisionCheck)
                board.GetIntersectionStructures().GetStructures(m_parameters.interleaving).Flush();
            for (qdvAbstractNailCallback* callback : *m_parameters.callbacks)
                callback->SetCoordinateSelector(qdvCoordinateSelector(static_cast<std::int32_t>(board.GetDirection())));
            if (CutRevolvedRegion(
                    region, m_parameters.turningAxis, board, m_parameters.moveInfo, MakeContext(board, interval)))
                result.flags |= Result::Intersected;
            if (m_parameters.stopAtFirstHit && result.flags & Result::Intersected)
                break;
        }
        if (m_parameters.cutting && result.flags & Result::Intersected)
            result.turnedBox = GetTurnedBox(region);
        return result;
    }

    cadcam::qd3dBoundingBox<float> GetTurnedBox(const SI::qdvRevolvedRegion& region) const
    {
        const auto radius = static_cast<float>(region.GetRadii().last);
        cadcam::qdTPoint3d<float> lowest{-radius, -radius, -radius};
        cadcam::qdTPoint3d<float> highest{radius, radius, radius};
        lowest[m_parameters.turningAxis] = static_cast<float>(region.GetLengths().first);
        highest[m_parameters.turningAxis] = static_cast<float>(region.GetLengths().last);
        return {lowest, highest};
    }

    IntersectorCallContext MakeContext(const qdvListSurface& board, const qdvInterpolationInterval& interval) const
    {
        qdvSolidIntersectorStaticOptions options;
        options.m_interleaving = m_parameters.interleaving;
        return {
            .options = options,
            .reportsNails = true,
            .caller = {*m_parameters.callbacks, board.GetNailDirection(), interval},
            .renderProxy = {},
            .cuts = m_parameters.cutting,
            .adds = false,
        };
    }

    qdvExtFieldWorkpiece& m_workpiece;
    const Parameters& m_parameters;
    qdvSpindleAxis m_axis;
    double m_tolerance;
    qdvTurnedSpace m_material;
};
} // namespace

Result IntersectMove_Turning(const LinearizedToolTrace& segments, const Parameters& parameters)
{
    return TurningMove(dynamic_cast<qdvExtFieldWorkpiece&>(*parameters.workpiece), parameters).Intersect(segments);
}
} // namespace Verifier::qdvMoveIntersection
