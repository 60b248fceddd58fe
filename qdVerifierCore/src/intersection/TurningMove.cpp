#include "qdVerifierCore/src/intersection/TurningMove.h"

#include "qdVerifierCore/SolidIntersection/src/EarlierCuts.h"
#include "qdVerifierCore/SolidIntersection/src/revolved/CutAboutAnyAxis.h"
#include "qdVerifierCore/SolidIntersection/src/revolved/CutRevolvedRegion.h"
#include "qdVerifierCore/SolidIntersection/src/revolved/qdvRevolvedRegion.h"
#include "qdVerifierCore/SolidIntersection/src/surfaces/SurfaceStep.h"
#include "qdVerifierCore/src/intersection/DivideIntoScrews.h"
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
using Vector = qdvSpindleAxis::Vector;
using Box = geom::TAlignedBox3<float>;

/// Finds what an element sweeps beside an axis, and lets that be taken from the nails all round it.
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

    /// Returns the flags. Callbacks want to know which part of the way did what; otherwise all is cut at once.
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
            if (!IsMet(cadcam::Unite(passed))) // mostly so, and then it doesn't matter what the others cut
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
            if (!m_parameters.earlierCuts) // what is first met there differs between slices
            {
                if (steps.size() > 1)
                    region = cadcam::Simplify(region, m_tolerance / 2);
                if (m_parameters.collisionCheck && !m_parameters.cutting)
                    region = GetSurelyPassed(region);
            }
            steps.clear();
            const bool hasCut = Cut(region, isCutAtOnce ? qdvInterpolationInterval() : interval, m_parameters);
            if (hasCut)
                flags |= Result::Touched;
            ShowTurnedRegion(region, m_axis, m_parameters, hasCut);
        }
        return flags;
    }

    /// Around all that was cut.
    const Box& GetChangedBox() const { return m_changedBox; }

protected:
    const Parameters& GetParameters() const { return m_parameters; }
    const qdvSpindleAxis& GetAxis() const { return m_axis; }

    /// By which regions stray from what is passed: outlines do, and what unites them.
    double GetTolerance() const { return 2 * m_tolerance; }

private:
    virtual void SetRegion(const Region& region) = 0;
    virtual bool CutBoard(qdvListSurface& board, const IntersectorCallContext& context) const = 0;

    Region FindPassed(const qdvGeneralLinearToolTrace& way)
    {
        return Sweep(*m_parameters.toolElement, m_parameters.offset, way);
    }

    /// Collects what the element meets of a region that it passes on a way, and adds to the cut one what the others
    /// take there. What both come to is told by the halves of the way, and on pieces as long as nails are apart it is
    /// the others'.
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

    /// With what the other elements take on some ways.
    Region AddCuts(const Region& cut, std::span<const qdvGeneralLinearToolTrace> ways)
    {
        std::vector<Region> steps{cut};
        for (const qdvGeneralLinearToolTrace& way : ways)
            for (const qdvToolElement* cutter : m_parameters.earlierCuts->GetCutters())
                steps.push_back(Sweep(*cutter, 0, way));
        return cadcam::Unite(steps);
    }

    /// Collisions are only what is more than rounding, and that on each nail, so that all slices agree. What is left
    /// was bounded by such a region, too, and each may be wrong by its outlines and by what unites them. The axis
    /// bounds nothing.
    Region GetSurelyPassed(Region region) const
    {
        const double reserve = 4 * m_tolerance;
        ReachAxis(region, 0.01 * m_tolerance, -2 * reserve); // a cut that stopped beside it may have left a core
        return ClipAboveZero(cadcam::Grow(region, -reserve, m_tolerance));
    }

    bool IsMet(const Region& region)
    {
        Region surelyPassed = GetSurelyPassed(region);
        Parameters look = m_parameters;
        look.cutting = false;
        look.callbacks = &kNoCallbacks;
        look.stopAtFirstHit = true;
        return Cut(surelyPassed, {}, look);
    }

    /// What an element sweeps that has grown by the offset, or shrunk when it is negative.
    Region Sweep(const qdvToolElement& element, float offset, const qdvGeneralLinearToolTrace& way)
    {
        return FindCommonStructures(m_workpiece)
            ->sweptRegions.Get(m_parameters.moveInfo.move, element.GetId(), offset, way.GetStartPosition(),
                way.GetEndPosition(), [&] { return FindSwept(element, offset, way); });
    }

    Region FindSwept(const qdvToolElement& element, float offset, const qdvGeneralLinearToolTrace& way)
    {
        const float growth = std::max(offset, 0.f); // of the region, which is the same and knows round edges
        const qdvTurnedSpace space = m_space.Grown(growth);
        std::vector<Region> pieces(1);
        if (NeedsWholeBody(element, way.GetStartPosition()) ||
            !SweepSection(CreateToolSection(element, *m_parameters.toolData, offset - growth, m_tolerance), m_axis,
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
        const Region swept = cadcam::Unite(std::span<const Region>(pieces));
        return growth > 0 ? ClipAboveZero(cadcam::Grow(cadcam::Unite(swept), growth, m_tolerance)) : swept;
    }

    /// Of round parts only those along the axis don't. Flat holders aren't made to cut, so what they hit is looked at
    /// more closely.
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

    /// No core is thinner than what the region may be wrong by. The nail on the axis would keep its material there.
    /// Edges towards larger x have the region above them.
    static void ReachAxis(Region& region, double thinnest, double bottom = 0)
    {
        for (cadcam::qd2dPolygon& polygon : region)
        {
            cadcam::qd2dPolygon reaching;
            for (std::size_t i = 0; i < polygon.size(); ++i)
            {
                const auto& corner = polygon[i];
                const auto& next = polygon[(i + 1) % polygon.size()];
                reaching.push_back(corner); // moved, it would take the line to its other neighbour along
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

    /// Returns whether it met material.
    bool Cut(Region& region, const qdvInterpolationInterval& interval, const Parameters& parameters)
    {
        ReachAxis(region, GetTolerance());
        qdvTurnedSpace space;
        double lowestRadius = 3e38;
        for (const cadcam::qd2dPolygon& polygon : region)
            for (const auto& point : polygon)
            {
                space = {
                    std::min(space.first, point.x), std::max(space.last, point.x), std::max(space.radius, point.y)};
                lowestRadius = std::min(lowestRadius, point.y);
            }
        if (space.first > m_material.last || space.last < m_material.first || lowestRadius > m_material.radius)
            return false;

        SetRegion(region);
        const Box around = m_axis.GetBoxAroundCylinder(space.first, space.last, space.radius);
        bool hasCut = false;
        for (qdvListSurface& board : m_workpiece.GetSurfaces())
        {
            IntersectorCallContext context = MakeContext(interval, parameters, board, board.ToBoard(around));
            context.earlierCuts = nullptr; // the region is without them
            hasCut |= CutBoard(board, context);
            if (hasCut && context.stopsAtFirstHit)
                break;
        }
        if (hasCut)
            m_changedBox.Extend(around);
        return hasCut;
    }

    qdvExtFieldWorkpiece& m_workpiece;
    const Parameters& m_parameters;
    const qdvSpindleAxis m_axis;
    const double m_tolerance;
    const qdvTurnedSpace m_space; ///< of the stock, the same for all slices, so that they cut the same region
    const qdvTurnedSpace m_material;
    Box m_changedBox;
};

/// About X, Y or Z, where the nails of the stock lie along the axis or across it.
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
        m_region.Add(region, GetTolerance());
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
} // namespace

Result IntersectMove_Turning(const LinearizedToolTrace& segments, const Parameters& parameters)
{
    MoveOfTurningStock move(parameters);
    Result result;
    result.flags = Result::Turned | move.Intersect(segments);
    result.turnedBox = move.GetChangedBox();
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
