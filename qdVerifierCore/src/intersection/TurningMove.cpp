#include "qdVerifierCore/src/intersection/TurningMove.h"

#include "qdVerifierCore/SolidIntersection/src/EarlierCuts.h"
#include "qdVerifierCore/SolidIntersection/src/revolved/CutAboutAnyAxis.h"
#include "qdVerifierCore/SolidIntersection/src/revolved/CutRevolvedRegion.h"
#include "qdVerifierCore/SolidIntersection/src/revolved/qdvRevolvedRegion.h"
#include "qdVerifierCore/SolidIntersection/src/surfaces/SurfaceStep.h"
#include "qdVerifierCore/src/intersection/DivideIntoScrews.h"
#include "qdVerifierCore/src/intersection/FilmsOfArcs.h"
#include "qdVerifierCore/src/intersection/LinearSegment.h"
#include "qdVerifierCore/src/intersection/ShowSweeps.h"
#include "qdVerifierCore/src/intersection/qdvCommonIntersectionStructures.h"
#include "qdVerifierCore/src/nails/qdvNailCallback.h"
#include "qdVerifierCore/src/nails/qdvSolidIntersectorInterface.h"
#include "qdVerifierCore/src/tooltraces/GetToolElementBehavior.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElement.h"
#include "qdVerifierCore/src/turning/SweepBody.h"
#include "qdVerifierCore/src/turning/SweepSection.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>
#include <span>

namespace Verifier::qdvMoveIntersection
{
namespace
{
using Region = cadcam::qd2dRegion;
using Point = qdvToolSection::Point;
using Vector = qdvSpindleAxis::Vector;
using Box = geom::TAlignedBox3<float>;

/// Computes the region that an element sweeps in the half-plane beside a turning axis, and removes the solid that this
/// region forms all around the axis.
class TurningMove
{
public:
    TurningMove(const qdvSpindleAxis& axis, const Parameters& parameters)
        : m_workpiece(*parameters.workpiece->FindExtended()),
          m_parameters(parameters),
          m_axis(axis),
          m_tolerance(0.01 * m_workpiece.GetPrecision()),
          m_space(FindSpaceAround(m_axis, m_workpiece.GetStockBox())),
          m_material(FindMaterialAround(m_axis, m_workpiece, parameters.interleaving))
    {
    }
    virtual ~TurningMove() = default;

    /// Returns flags. If there are callbacks, each piece of the movement is cut by itself; otherwise all at once.
    std::uint32_t Intersect(const LinearizedToolTrace& segments)
    {
        if (m_material.IsEmpty())
            return 0;
        const std::size_t count = segments.segments.size();
        const bool isCutAtOnce = !AnyCallbackNeedsNails(*m_parameters.callbacks);
        std::uint32_t flags = 0;
        std::vector<Region> steps;
        std::vector<Region> passed;
        Region cutBefore;
        if (m_parameters.earlierCuts)
        {
            for (const qdvGeneralLinearToolTrace& segment : segments.segments)
                passed.push_back(FindPassed(segment));
            // Mostly nothing is met, and then it doesn't matter what other elements cut before.
            if (!IsMet(cadcam::Unite(passed)))
                return 0;
            cutBefore = AddCuts({}, m_parameters.earlierCuts->GetWayBefore());
        }
        for (std::size_t i = 0; i < count; ++i)
        {
            const qdvGeneralLinearToolTrace& segment = segments.segments[i];
            const auto interval = qdvInterpolationInterval::FromStepCount(i, count);
            for (qdvAbstractNailCallback* callback : *m_parameters.callbacks)
                callback->BeginSegment(interval, segment.GetStartPosition(), segment.GetEndPosition());
            if (m_parameters.earlierCuts)
                FindFirstMet(segment, passed[i], cutBefore, steps);
            else
                steps.push_back(FindPassed(segment));
            if (isCutAtOnce && i + 1 < count)
                continue;
            Region region = cadcam::Unite(steps);
            if (!m_parameters.earlierCuts) // with earlier cuts, the regions differ between slices, and are ready
            {
                if (steps.size() > 1)
                    region = cadcam::Simplify(region, m_tolerance / 2);
                if ((m_parameters.collisionCheck || m_parameters.films) && !m_parameters.cutting)
                    region = GetSurelyPassed(region);
                if (m_parameters.films)
                    region = LeaveOutFilms(std::move(region));
            }
            steps.clear();
            m_way = isCutAtOnce && count > 1
                        ? Point()
                        : GetPlace(segment.GetEndPosition()) - GetPlace(segment.GetStartPosition());
            const bool hasCut = Cut(region, isCutAtOnce ? qdvInterpolationInterval() : interval, m_parameters);
            if (hasCut)
                flags |= Result::Touched;
            ShowTurnedRegion(region, m_axis, m_parameters, hasCut);
        }
        return flags;
    }

    /// The box around everything that was cut.
    const Box& GetChangedBox() const { return m_changedBox; }

    /// Closer to the axis nothing was cut.
    double GetLowestRadius() const { return m_lowestRadius; }

protected:
    const Parameters& GetParameters() const { return m_parameters; }
    const qdvSpindleAxis& GetAxis() const { return m_axis; }

    /// The error of the regions: each outline has one, and uniting regions adds another.
    double GetTolerance() const { return 2 * m_tolerance; }

    /// How the tool moves in the half-plane, if it goes straight on.
    const Point& GetWay() const { return m_way; }

private:
    virtual void SetRegion(const Region& region) = 0;
    virtual bool CutBoard(qdvListSurface& board, const IntersectorCallContext& context) const = 0;

    Point GetPlace(const Frame& frame) const
    {
        const auto [along, across, beside] = m_axis.ToSpindle(Vector(frame.position));
        return {along, std::hypot(across, beside)};
    }

    Region FindPassed(const qdvGeneralLinearToolTrace& way)
    {
        return Sweep(*m_parameters.toolElement, m_parameters.offset, way);
    }

    /// Finds which part of a region the checked element reaches before the cutting ones, and appends it to `met`; then
    /// adds to `cut` what these remove on this movement. Where both come, the movement is divided into halves, down to
    /// the distance between nails. Then the cutting elements count as first.
    void FindFirstMet(const qdvGeneralLinearToolTrace& way, const Region& region, Region& cut, std::vector<Region>& met)
    {
        using enum cadcam::BooleanOperationType;
        const auto isTold = [&] { return m_parameters.stopAtFirstHit && !met.empty(); };
        if (isTold())
            return;
        const Region passed = Combine(region, cut, Difference);
        const Region cutAtEnd = AddCuts(cut, {&way, 1});
        if (IsMet(passed))
        {
            const Region left = Combine(passed, cutAtEnd, Difference);
            if (IsMet(left))
                met.push_back(GetSurelyPassed(left));
            const Region both = Combine(passed, cutAtEnd, Intersection);
            if (!isTold() && Length(way.GetMoveVector()) > m_workpiece.GetPrecision() && IsMet(both))
            {
                const auto middle = way.GetPositionAt(0.5f);
                for (const qdvGeneralLinearToolTrace& half :
                    {qdvGeneralLinearToolTrace(way.GetStartPosition(), middle), {middle, way.GetEndPosition()}})
                    FindFirstMet(half, Combine(FindPassed(half), both, Intersection), cut, met);
            }
        }
        cut = cutAtEnd;
    }

    /// Adds to `cut` what the other elements remove on some movements.
    Region AddCuts(const Region& cut, std::span<const qdvGeneralLinearToolTrace> ways)
    {
        std::vector<Region> steps{cut};
        for (const qdvGeneralLinearToolTrace& way : ways)
            for (const qdvToolElement* cutter : m_parameters.earlierCuts->GetCutters())
                steps.push_back(Sweep(*cutter, 0, way));
        return cadcam::Unite(steps);
    }

    /// Takes out where arcs have truly been, the latest first, until nothing else is met.
    Region LeaveOutFilms(Region region)
    {
        const qdvTurnedSpace space = GetSpace(region);
        const Box place = m_axis.GetBoxAroundCylinder(space.first, space.last, space.radius);
        for (const std::uint64_t arc : m_parameters.films->Find(place, m_parameters.spindle))
        {
            if (!Meets(region))
                break;
            const auto [elements, way] = m_parameters.films->Follow(arc, static_cast<float>(m_tolerance));
            std::vector<Region> passed;
            for (const qdvGeneralLinearToolTrace& piece : way.segments)
                for (const qdvToolElement* element : elements)
                    passed.push_back(Sweep(*element, 0, piece));
            region = Combine(region, cadcam::Unite(passed), cadcam::BooleanOperationType::Difference);
        }
        return region;
    }

    /// Shrinks a region by its possible error, so that rounding is no collision. Material left by an earlier cut has
    /// such an error, too. At the axis nothing is removed, as that isn't a border of the region.
    Region GetSurelyPassed(Region region) const
    {
        const double reserve = 4 * m_tolerance;
        // Extends the region across the axis, so that it doesn't shrink there.
        ReachAxis(region, 0.01 * m_tolerance, -2 * reserve);
        return ClipAboveZero(cadcam::Grow(region, -reserve, m_tolerance));
    }

    bool IsMet(const Region& region) { return Meets(GetSurelyPassed(region)); }

    bool Meets(Region region)
    {
        Parameters look = m_parameters;
        look.cutting = false;
        look.callbacks = &kNoCallbacks;
        look.stopAtFirstHit = true;
        return Cut(region, {}, look);
    }

    /// The region that an element sweeps, grown by the offset, or shrunk if it is negative.
    Region Sweep(const qdvToolElement& element, float offset, const qdvGeneralLinearToolTrace& way)
    {
        return FindCommonStructures(m_workpiece)
            ->sweptRegions.Get(m_parameters.moveInfo.move, element.GetId(), offset, way.GetStartPosition(),
                way.GetEndPosition(), [&] { return FindSwept(element, offset, way); });
    }

    Region FindSwept(const qdvToolElement& element, float offset, const qdvGeneralLinearToolTrace& way)
    {
        // Grows the region instead of the element: that gives the same, with round edges.
        const float growth = std::max(offset, 0.f);
        const qdvTurnedSpace space = m_space.Grown(growth);
        std::vector<Region> pieces(1);
        if (NeedsWholeBody(element, way.GetStartPosition()) ||
            !SweepSection(*element.GetSection(*m_parameters.toolData, offset - growth, m_tolerance), m_axis,
                way.GetStartPosition(), way.GetEndPosition(), m_tolerance, pieces.front()))
        {
            const bool isRound = m_parameters.toolData->HasToolElementProfileData(element.GetId());
            const float tolerance = GetScrewTolerance(m_parameters);
            const auto body = element.GetClosedSurface(offset - growth, isRound ? tolerance : 0);
            for (const auto& [piece, interval] : DivideIntoScrews(isRound ? way.WithoutRoll() : way, tolerance))
            {
                pieces.push_back(SweepBody(*body, SI::MakeScrew(piece, body->middle), m_axis, space, m_tolerance));
                ShowTurnedBody(piece, m_parameters);
            }
        }
        Region swept = cadcam::Unite(std::span<const Region>(pieces));
        if (offset < 0) // what reaches the axis hits a thin core there, whatever is forgiven
            ReachAxis(swept, m_tolerance - offset);
        return growth > 0 ? ClipAboveZero(cadcam::Grow(cadcam::Unite(swept), growth, m_tolerance)) : swept;
    }

    /// Whether the element's whole body must be swept, not only its section. That is so for round parts that aren't
    /// parallel to the axis, and for flat ones if the host or a setting wants their thickness to count.
    bool NeedsWholeBody(const qdvToolElement& element, const Frame& start) const
    {
        constexpr double kParallel = 1e-6;
        const Vector along = m_axis.TurnToSpindle(Vector(start.GetAxis()));
        if (!m_parameters.toolData->HasExtrudedToolElementData(element.GetId()))
            return std::hypot(along.y, along.z) > kParallel;
        const qdvToolElementType type = element.GetType();
        return GetToolElementBehavior(m_parameters.behavior, type).SimulateThicknessInTurning ||
               (type == qdvToolElementType::Flute && m_parameters.settings.newTurningFlute) ||
               (type == qdvToolElementType::Holder && m_parameters.settings.newTurningHolder);
    }

    /// Extends the region to the axis where it comes closer than its possible error. Otherwise a thin core would stay
    /// on the nail at the axis. Edges that run towards larger x have the region above them.
    static void ReachAxis(Region& region, double thinnest, double bottom = 0)
    {
        for (cadcam::qd2dPolygon& polygon : region)
        {
            cadcam::qd2dPolygon reaching;
            for (std::size_t i = 0; i < polygon.size(); ++i)
            {
                const auto& corner = polygon[i];
                const auto& next = polygon[(i + 1) % polygon.size()];
                reaching.push_back(corner); // the corner itself stays, as the edge on its other side also ends there
                if (next.x <= corner.x || std::min(corner.y, next.y) >= thinnest)
                    continue;
                const auto clip = [&](const auto& end) {
                    return end.y < thinnest ? end
                                            : corner + (next - corner) * ((thinnest - corner.y) / (next.y - corner.y));
                };
                const auto first = clip(corner);
                const auto last = clip(next);
                reaching.insert(reaching.end(), {first, {first.x, bottom}, {last.x, bottom}, last});
            }
            polygon = std::move(reaching);
        }
    }

    static qdvTurnedSpace GetSpace(const Region& region)
    {
        qdvTurnedSpace space;
        for (const cadcam::qd2dPolygon& polygon : region)
            for (const auto& point : polygon)
                space = {
                    std::min(space.first, point.x), std::max(space.last, point.x), std::max(space.radius, point.y)};
        return space;
    }

    /// Removes the region all around the axis. Returns whether it met material.
    bool Cut(Region& region, const qdvInterpolationInterval& interval, const Parameters& parameters)
    {
        ReachAxis(region, GetTolerance());
        const qdvTurnedSpace space = GetSpace(region);
        double lowestRadius = 3e38;
        for (const cadcam::qd2dPolygon& polygon : region)
            for (const auto& point : polygon)
                lowestRadius = std::min(lowestRadius, point.y);
        if (space.first > m_material.last || space.last < m_material.first || lowestRadius > m_material.radius)
            return false;

        SetRegion(region);
        const Box around = m_axis.GetBoxAroundCylinder(space.first, space.last, space.radius);
        bool hasCut = false;
        for (qdvListSurface& board : m_workpiece.GetSurfaces())
        {
            if (!parameters.interleaving.HasBoard(board.GetDirection()))
                continue;
            IntersectorCallContext context = MakeContext(interval, parameters, board, board.ToBoard(around));
            context.earlierCuts = nullptr; // these were already subtracted from the region
            context.leftovers = nullptr;
            hasCut |= CutBoard(board, context);
            if (hasCut && context.stopsAtFirstHit)
                break;
        }
        if (hasCut)
        {
            m_changedBox.Extend(around);
            m_lowestRadius = std::min(m_lowestRadius, lowestRadius);
        }
        return hasCut;
    }

    qdvExtFieldWorkpiece& m_workpiece;
    const Parameters& m_parameters;
    const qdvSpindleAxis m_axis;
    const double m_tolerance;
    /// Space around the whole stock: the same for all slices, so that they cut the same region.
    const qdvTurnedSpace m_space;
    const qdvTurnedSpace m_material;
    Box m_changedBox;
    double m_lowestRadius = 3e38;
    Point m_way;
};

/// For a stock that turns about X, Y or Z: its nails are parallel to the axis or at right angles to it.
class MoveOfTurningStock : public TurningMove
{
public:
    explicit MoveOfTurningStock(const Parameters& parameters)
        : TurningMove(qdvSpindleAxis(parameters.spindle.stockAxis), parameters)
    {
    }

private:
    void SetRegion(const Region& region) override
    {
        m_region = {};
        m_region.Add(region, GetTolerance(), GetWay());
    }
    bool CutBoard(qdvListSurface& board, const IntersectorCallContext& context) const override
    {
        return CutRevolvedRegion(m_region, GetParameters().spindle.stockAxis, board, GetParameters().moveInfo, context);
    }

    SI::qdvRevolvedRegion m_region;
};

class MoveOfTurningTool : public TurningMove
{
public:
    explicit MoveOfTurningTool(const Parameters& parameters)
        : TurningMove(
              {Vector(parameters.spindle.toolAxisPosition), Vector(parameters.spindle.toolAxisDirection)}, parameters)
    {
    }

private:
    void SetRegion(const Region& region) override { m_region = cadcam::SplitIntoTrapezoids(cadcam::Unite(region)); }
    bool CutBoard(qdvListSurface& board, const IntersectorCallContext& context) const override
    {
        return SI::CutAboutAnyAxis(m_region, GetAxis(), board, GetParameters().moveInfo, context);
    }

    std::vector<cadcam::qd2dTrapezoid> m_region;
};

/// Whether ends of earlier movements were cut, anywhere, that will be marked as changed together with this pass.
bool HasCutEarlierEnds(const Parameters& parameters)
{
    return std::ranges::any_of(parameters.workpiece->GetBoards(),
        [&](qdvBoard* board) { return board->GetScratch().GetStructures(parameters.interleaving).cutBox.IsValid(); });
}
} // namespace

Result IntersectMove_Turning(const LinearizedToolTrace& segments, const Parameters& parameters)
{
    const bool hasCutEarlierEnds = HasCutEarlierEnds(parameters);
    MoveOfTurningStock move(parameters);
    Result result;
    result.flags = Result::Turned | move.Intersect(segments);
    result.turnedSpace = {move.GetChangedBox(), parameters.spindle.stockAxis,
        hasCutEarlierEnds ? 0 : static_cast<float>(move.GetLowestRadius())};
    return result;
}

Result IntersectMoveWithToolSpindle(const LinearizedToolTrace& segments, const Parameters& parameters)
{
    MoveOfTurningTool move(parameters);
    Result result;
    result.flags = move.Intersect(segments);
    result.changedBox = move.GetChangedBox();
    return result;
}
} // namespace Verifier::qdvMoveIntersection
