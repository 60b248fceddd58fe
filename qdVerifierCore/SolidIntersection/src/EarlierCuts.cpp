#include "qdVerifierCore/SolidIntersection/src/EarlierCuts.h"

#include "qdVerifierCore/SolidIntersection/src/swept/RoundUp.h"
#include "qdVerifierCore/SolidIntersection/src/swept/StraightSteps.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElement.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace Verifier::SI
{
namespace
{
using Vector = EarlierCuts::Vector;

constexpr double kNever = qdvNailInterval::kFar;
constexpr std::int32_t kPlaces = std::tuple_size_v<NailLane>; ///< how many points are checked on a line, evenly spaced

constexpr double kNothing = 1e-9; ///< components below this are rounding errors

double GetShare(std::int32_t place)
{
    return (place + 0.5) / kPlaces;
}

/// A line in the stock, in tool coordinates.
struct Line
{
    Vector from;
    Vector to;
};

Line SeeFrom(const auto& step, const Vector& middle, const Vector& from, const Vector& to)
{
    return {middle + step.toTool.Rotate(from - step.start), middle + step.toTool.Rotate(to - step.start)};
}

/// The box of all places that a line passes, seen from the tool, while the tool moves by `way`.
geom::TAlignedBox3<double> GetPassed(const Line& line, const Vector& way)
{
    geom::TAlignedBox3<double> passed;
    for (const Vector& place : {line.from, line.to, line.from - way, line.to - way})
        passed.Extend(place);
    return passed;
}

/// Lowers `distances` to how far the tool moves until one of the solids covers each checked point of the line.
void FindDistances(const ConvexSolids& solids, const Line& line, const Vector& way, NailLane& distances)
{
    const double length = Length(way);
    const Vector ahead = length > 0 ? way / length : Vector{0, 0, 1};
    const double lean = std::hypot(ahead.x, ahead.y);
    const Vector along = lean > kNothing ? Vector{-ahead.x * ahead.z / lean, -ahead.y * ahead.z / lean, lean}
                                         : Vector{1, 0, 0}; // the tool axis without its part along the movement
    const Vector beside = Cross(ahead, along);
    const Vector step = line.to - line.from;
    const Vector stepOnWay{Dot(step, along), Dot(step, beside), Dot(step, ahead)};
    const bool isAlongWay = std::abs(stepOnWay.x) + std::abs(stepOnWay.y) < kNothing;
    for (const qdvConvexSolid& solid : solids)
    {
        const Vector from = line.from - Vector{0, 0, solid.GetMiddle()};
        const Vector fromOnWay{Dot(from, along), Dot(from, beside), Dot(from, ahead)};
        TiltedNails ways;
        ways.count = isAlongWay ? RoundUp(1) : kPlaces;
        ways.lean.fill(lean);
        ways.up.fill(ahead.z);
        for (std::int32_t i = 0; i < ways.count; ++i)
        {
            ways.along[i] = fromOnWay.x + stepOnWay.x * GetShare(i);
            ways.side[i] = fromOnWay.y + stepOnWay.y * GetShare(i);
        }
        NailIntervals solidOnWays;
        PierceSolid(solid, ways, solidOnWays);
        for (std::int32_t i = 0; i < kPlaces; ++i)
        {
            const qdvNailInterval interval = solidOnWays.Get(isAlongWay ? 0 : i);
            const double height = fromOnWay.z + stepOnWay.z * GetShare(i);
            const double distance = std::max(height - interval.high, 0.0);
            if (distance <= length && height >= interval.low)
                distances[i] = std::min(distances[i], distance);
        }
    }
}

/// The same for a mesh. A ray from each point, against the movement, finds the first triangle that will pass it. If the
/// ray leaves the mesh there, the point was inside from the start.
void FindDistances(const cadcam::TriangleTree& surface, const Line& line, const Vector& way, NailLane& distances)
{
    const double length = Length(way);
    const Vector ahead = length > 0 ? way / length : Vector{0, 0, 1};
    for (std::int32_t i = 0; i < kPlaces; ++i)
    {
        if (distances[i] == 0)
            continue;
        const auto face = surface.FindFirst(line.from + (line.to - line.from) * GetShare(i), -ahead);
        if (!face)
            continue;
        const double distance = Dot(face->triangle->GetNormal(), ahead) < 0 ? 0 : face->distance;
        if (distance <= length)
            distances[i] = std::min(distances[i], distance);
    }
}

std::shared_ptr<const cadcam::TriangleTree> MakeTree(const ClosedSurface& surface)
{
    std::vector<cadcam::TriangleTree::Triangle> triangles;
    const auto getPoint = [&](std::uint32_t corner) { return cadcam::TriangleTree::Point(surface.points[corner]); };
    for (const auto& [corners, normal, cornerNormals] : surface.triangles)
        triangles.push_back({{getPoint(corners[0]), getPoint(corners[1]), getPoint(corners[2])}, 0});
    return std::make_shared<cadcam::TriangleTree>(std::move(triangles));
}
} // namespace

EarlierCuts::EarlierCuts(const qdvToolElement& part, float offset, Cutters cutters, Way way, std::size_t countBefore,
    const qdvAdditionalToolData& toolData, float spacing, double contourTolerance)
    : m_part(part),
      m_offset(offset),
      m_cutters(std::move(cutters)),
      m_way(std::move(way)),
      m_countBefore(countBefore),
      m_toolData(toolData),
      m_spacing(spacing),
      m_contourTolerance(contourTolerance)
{
}

EarlierCuts::Shape EarlierCuts::MakeShape(const qdvToolElement& part, float offset) const
{
    const auto& box = m_toolData.GetToolElementData(part.GetId()).box;
    const double room = std::max(offset, 0.f) + m_spacing;
    const auto space = geom::TAlignedBox3<double>{Vector(box.GetMinimum()), Vector(box.GetMaximum())}.Grown(room);
    if (!m_toolData.HasToolElementProfileData(part.GetId()))
        return {MakeTree(*part.GetClosedSurface(offset)), {}, space};
    return {nullptr,
        MakeSolidsOfElement(m_toolData.GetToolElementProfileData(part.GetId()), offset, m_contourTolerance), space};
}

void EarlierCuts::Prepare() const
{
    if (!m_shapes.empty())
        return;
    m_shapes.push_back(MakeShape(m_part, m_offset));
    for (const qdvToolElement* cutter : m_cutters.elements)
        m_shapes.push_back(MakeShape(*cutter, static_cast<float>(m_cutters.growth)));

    const auto& box = m_toolData.GetToolElementData(m_part.GetId()).box;
    m_middle = Vector(box.GetMinimum() + box.GetMaximum()) / 2;
    const double radius = box.GetDiagonalLength() / 2;
    geom::TAlignedBox3<double> ofAll;
    for (const Shape& shape : m_shapes)
        ofAll.Extend(shape.box);
    std::array<Vector, 8> corners;
    ofAll.GetCorners(corners, geom::CornerOrder::TwoQuads);
    constexpr float kStray = 0.1f; // how far the steps may stray from the true movement, in nail distances
    const TurnLimits limits = GetTurnLimits(kStray * m_spacing, m_spacing, 0);
    const bool isRevolved = std::ranges::all_of(m_shapes, [](const Shape& shape) { return shape.surface == nullptr; });
    double length = 0;
    for (std::size_t i = 0; i < m_way.segments.size(); ++i)
    {
        const qdvGeneralLinearToolTrace& piece = m_way.segments[i];
        const auto steps = DivideIntoSteps(isRevolved ? piece.WithoutRoll() : piece, m_middle, radius, limits);
        for (const SurfaceStep& step : steps)
        {
            if (&step != &steps.front()) // turning the tool between two steps takes some time, too
                length += m_spacing;
            geom::TAlignedBox3<double> reach;
            for (const Vector& corner : corners)
            {
                const Vector fromMiddle = step.rotation.Rotate(corner - m_middle);
                reach.Extend(step.from + fromMiddle);
                reach.Extend(step.to + fromMiddle);
            }
            const auto toTool = step.rotation.Conjugated();
            m_steps.push_back({toTool, step.from, toTool.Rotate(step.to - step.from), length, reach});
            length += Length(step.to - step.from);
        }
        if (i + 1 == m_countBefore)
            m_firstStep = m_steps.size();
    }

    constexpr std::size_t kGroup = 32;
    m_shapes.front().box.GetCorners(corners, geom::CornerOrder::TwoQuads);
    for (auto rest = std::span<const Step>(m_steps).subspan(m_firstStep); !rest.empty();)
    {
        StepGroup& group = m_groups.emplace_back(rest.first(std::min(kGroup, rest.size())));
        const Step& first = group.steps.front();
        for (const Step& step : group.steps)
            for (const Vector& corner : corners)
                for (const Vector& place : {corner - m_middle, corner - m_middle + step.way})
                    group.box.Extend(m_middle + first.toTool.Rotate(
                                                    step.start - first.start + step.toTool.Conjugated().Rotate(place)));
        rest = rest.subspan(group.steps.size());
    }
}

/// The time at which any of the shapes first covers each checked point of the line; `kNever` if none does.
NailLane EarlierCuts::FindTimes(
    std::span<const Shape> shapes, std::span<const Step> steps, const Vector& from, const Vector& to) const
{
    NailLane times;
    times.fill(kNever);
    const geom::TAlignedBox3<double> places{Minimum(from, to), Maximum(from, to)};
    for (const Step& step : steps)
    {
        if (!step.reach.Overlaps(places))
            continue;
        const Line line = SeeFrom(step, m_middle, from, to);
        NailLane distances;
        for (std::int32_t i = 0; i < kPlaces; ++i)
            distances[i] = times[i] < kNever ? 0 : kNever; // points that an earlier step has covered need no search
        const geom::TAlignedBox3<double> passed = GetPassed(line, step.way);
        for (const auto& [surface, solids, box] : shapes)
            if (box.Overlaps(passed))
                surface ? FindDistances(*surface, line, step.way, distances)
                        : FindDistances(solids, line, step.way, distances);
        for (std::int32_t i = 0; i < kPlaces; ++i)
            times[i] = std::min(times[i], step.startTime + distances[i]);
        if (*std::ranges::max_element(times) < kNever)
            break;
    }
    return times;
}

EarlierCuts::Vector EarlierCuts::FindFirstCutBefore(const Vector& from, const Vector& to) const
{
    if (m_countBefore == 0)
        return to;
    Prepare();
    constexpr double kThinnest = 0.5; // in nail distances: thinner cuts may be missed
    const double length = Length(to - from);
    const Vector step = (to - from) * std::min(kPlaces * kThinnest * m_spacing / length, 1.0);
    for (Vector start = from; Length(start - from) < length; start += step)
    {
        const NailLane times =
            FindTimes(std::span(m_shapes).subspan(1), std::span(m_steps).first(m_firstStep), start, start + step);
        if (const auto first = std::ranges::find_if(times, [](double time) { return time < kNever; });
            first != times.end())
            return start + step * GetShare(first - times.begin());
    }
    return to;
}

void EarlierCuts::MarkCutBefore(const Vector& from, const Vector& to, Places& passed) const
{
    Prepare();
    const NailLane times = FindTimes(std::span(m_shapes).subspan(1), std::span(m_steps).first(m_firstStep), from, to);
    for (std::size_t i = 0; i < times.size(); ++i)
        passed[i] = passed[i] || times[i] < kNever;
}

bool EarlierCuts::Contain(const Vector& from, const Vector& to) const
{
    Prepare();
    // Lengths and times closer than this count as equal, since rounding may let the part just miss a point.
    const double kAtOnce = 1e-3 * m_spacing;
    const std::span<const Shape> shapes = m_shapes;
    const auto steps = std::span<const Step>(m_steps).first(m_cutters.goAlong ? m_steps.size() : m_firstStep);
    std::vector<Step> ofPart; // the steps on which the part comes near the line; the loop below only shortens it
    for (const auto& [group, box] : m_groups)
        if (box.Overlaps(GetPassed(SeeFrom(group.front(), m_middle, from, to), {})))
            for (const Step& step : group)
                if (shapes.front().box.Overlaps(GetPassed(SeeFrom(step, m_middle, from, to), step.way)))
                    ofPart.push_back(step);
    for (Vector end = to; Length(end - from) > kAtOnce; end = (from + end) / 2)
    {
        const NailLane times = FindTimes(shapes.first(1), ofPart, from, end);
        if (std::ranges::min(times) == kNever)
            // The part reaches none of the points. In a height field the line may go on far above the tool, so try its
            // lower half.
            continue;
        const NailLane cuts = FindTimes(shapes.subspan(1), steps, from, end);
        if (!std::ranges::equal(cuts, times, [&](double cut, double time) { return cut <= time + kAtOnce; }))
            return false;
        if (times.back() < kNever)
            return true;
    }
    return true;
}

bool EarlierCuts::ContainColumn(const Vector& from, const Vector& top, const Vector& bottom) const
{
    if (!m_cutters.goAlong)
        return Contain(from, top);
    return Contain(from, FindFirstCutBefore(from, top)) || FindFirstCutBefore(from, bottom) != bottom;
}
} // namespace Verifier::SI
