#include "qdVerifierCore/src/triangulation/ToolWays.h"

#include "foundation/float_mask_scope.h"
#include "qdVerifierCore/SolidIntersection/src/swept/ConvexSolidsOfProfile.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvUprightSweep.h"
#include "qdVerifierCore/src/tooltraces/VisitToolTrace.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <tuple>

namespace Verifier
{
namespace
{
/// In nail distances. So far ways and outlines may be from the straight pieces that stand for them.
constexpr float kDeviation = 0.005f;

float GetLengthFromAbove(const ToolWays::Box::Vector& way)
{
    return Length(ToolWays::Box::Vector(way.x, way.y, 0));
}

/// Through three points. What is straight so far has no bend.
ToolWays::Piece MakeArc(const ToolWays::Box::Vector& from, const ToolWays::Box::Vector& middle,
    const ToolWays::Box::Vector& to, std::uint32_t moveWord, float deviation)
{
    const float twice = Cross(middle - from, to - middle).z;
    const float length = GetLengthFromAbove(to - from);
    const bool isStraight = std::abs(twice) <= deviation * length;
    return {from, to, moveWord,
        isStraight ? 0 : 2 * twice / (GetLengthFromAbove(middle - from) * GetLengthFromAbove(to - middle) * length)};
}
} // namespace

void ToolWays::Piece::Divide(float deviation, const Box& box, std::vector<Piece>& parts) const
{
    if (bend == 0)
        return parts.push_back(*this);
    const Box::Vector way = to - from;
    const float length = GetLengthFromAbove(way);
    const auto count = static_cast<int>(length * std::sqrt(std::abs(bend) / (5.5f * deviation))) + 1;
    const auto turn = [](const Box::Vector& way, float sine, float cosine) -> Box::Vector {
        return {cosine * way.x - sine * way.y, sine * way.x + cosine * way.y, way.z};
    };
    const float angle = std::asin(length * bend / 2); // half of it
    const float step = angle / count;
    const float cosine = std::cos(2 * step);
    const float sine = std::sin(2 * step);
    const float share = std::sin(step) / std::sin(angle);
    Piece part = *this;
    Box::Vector next =
        turn({way.x * share, way.y * share, way.z / count}, std::sin(step - angle), std::cos(step - angle));
    for (int i = 1; i <= count; ++i)
    {
        part.to = i < count ? part.from + next : to;
        if (part.GetBox().Overlaps(box))
            parts.push_back(part);
        part.from = part.to;
        next = turn(next, sine, cosine);
    }
}

float ToolWays::Cutter::GetLeastHeight(float distance) const
{
    constexpr float kRounding = 1e-5f;
    if (distance > radius * (1 + kRounding))
        return std::numeric_limits<float>::infinity();
    const float last = heights.size() - 1;
    return radius == 0 ? 0 : heights[static_cast<std::size_t>(std::clamp(distance / radius, 0.0f, 1.0f) * last)];
}

void ToolWays::Cutter::Add(const Piece& piece)
{
    std::size_t index = pieces.size();
    pieces.push_back(piece);
    for (std::size_t level = 0; index > 0 || level == 0; ++level)
    {
        index /= kInBox;
        if (level == boxes.size())
            boxes.emplace_back(1, level == 0 ? Box() : boxes[level - 1].front());
        boxes[level].resize(std::max(boxes[level].size(), index + 1));
        boxes[level][index].Extend(piece.GetBox());
    }
}

std::vector<ToolWays::Piece> ToolWays::Cutter::FindPieces(const Box& box) const
{
    std::vector<const Piece*> found;
    const auto look = [&](const auto& lookInside, std::size_t level, std::size_t start) -> void
    {
        const std::size_t count = level == 0 ? pieces.size() : boxes[level - 1].size();
        for (std::size_t i = start; i < std::min(start + kInBox, count); ++i)
            if (!(level == 0 ? pieces[i].GetBox() : boxes[level - 1][i]).Overlaps(box))
                continue;
            else if (level == 0)
                found.push_back(&pieces[i]);
            else
                lookInside(lookInside, level - 1, i * kInBox);
    };
    look(look, boxes.size(), 0);
    const auto getWay = [](const Piece* piece)
    {
        return std::tuple(
            piece->from.x, piece->from.y, piece->to.x, piece->to.y, piece->to.z - piece->from.z, piece->bend);
    };
    std::ranges::sort(found, {}, [&](const Piece* piece) { return std::tuple(getWay(piece), piece->from.z, piece); });
    const auto repeated = std::ranges::unique(found, {}, getWay);
    std::vector<Piece> straight;
    for (const Piece* const piece : std::span(found.begin(), repeated.begin()))
        piece->Divide(deviation, box, straight);
    return straight;
}

ToolWays::Cutter& ToolWays::FindCutter(const Profile& profile)
{
    const auto known = std::ranges::find(m_cutters, profile, &Cutter::profile);
    if (known != m_cutters.end())
        return *known;
    Cutter& cutter = m_cutters.emplace_back(profile, kDeviation * m_spacing);
    cutter.solids = SI::MakeSolidsOfElement(*profile, 0, 0, cutter.deviation);
    for (const SI::qdvConvexSolid& solid : cutter.solids)
    {
        cutter.radius = std::max(cutter.radius, static_cast<float>(solid.GetLargestRadius()));
        cutter.length = std::max(cutter.length, static_cast<float>(solid.GetMiddle() + solid.GetHalfHeight()));
    }
    cutter.length -= cutter.deviation;       // or it might only touch
    const misc::float_mask_scope arithmetic; // as in `SweptPlaces`
    cutter.heights.fill(std::numeric_limits<float>::infinity());
    SI::qdvUprightSweep::Lane distances;
    static_assert(distances.size() == std::tuple_size_v<decltype(cutter.heights)>);
    for (std::size_t i = 0; i < distances.size(); ++i)
        distances[i] = cutter.radius * static_cast<double>(i) / (distances.size() - 1);
    for (const SI::qdvConvexSolid& solid : cutter.solids)
    {
        constexpr double kFar = std::numeric_limits<float>::max();
        const SI::qdvUprightSweep::Vector middle(0, 0, solid.GetMiddle());
        SI::qdvUprightSweep sweep;
        sweep.SetWay(solid, {0, 0, 1}, middle, middle, false);
        SI::qdvUprightSweep::Ends ends;
        sweep.FindEnds(sweep.GetRow(0), distances.data(), distances.size(), {-kFar, kFar}, false, ends);
        std::ranges::transform(ends.heights, cutter.heights, cutter.heights.begin(),
            [](double height, float least) { return std::min(static_cast<float>(height), least); });
    }
    return cutter;
}

void ToolWays::Add(const qdvToolTrace& trace, const Profile& profile, std::uint32_t moveWord)
{
    constexpr float kUpright = 1e-6f;
    constexpr float kMostPieces = 1024;
    const float deviation = kDeviation * m_spacing;
    const auto getPoint = [&](float time) { return trace.GetPositionAt(time).position; };
    const auto makeArc = [&](float from, float middle, float to)
    { return MakeArc(getPoint(from), getPoint(middle), getPoint(to), moveWord, deviation); };
    const auto isArc = [&](float count) // the first one
    {
        constexpr float kBeside = 0.25f;
        constexpr float kThirdOfTurn = 1.1f; // the way past there by the direct one
        const Piece piece = makeArc(0, 0.5f / count, 1 / count);
        const Piece other = makeArc(0, kBeside / count, 1 / count);
        const Box::Vector beside = getPoint(kBeside / count);
        const float length = GetLengthFromAbove(piece.to - piece.from);
        return GetLengthFromAbove(beside - piece.from) + GetLengthFromAbove(piece.to - beside) <
                   kThirdOfTurn * length + deviation &&
               std::abs(piece.bend - other.bend) * length * length < 12 * deviation;
    };
    float count = VisitToolTrace(
        trace, [](const qdvSweepHelixToolTrace& sweep) { return std::ceil(std::abs(sweep.GetSweepAngle()) / 90); },
        [](const qdvToolTrace&) { return 1.0f; });
    count = std::clamp(count, 1.0f, kMostPieces);
    while (count < kMostPieces && !isArc(count))
        count *= 2;
    for (int i = 0; i <= count; ++i)
        if (const auto axis = trace.GetPositionAt(i / count).GetAxis();
            std::max(std::abs(axis.x), std::abs(axis.y)) > kUpright || axis.z < 0)
            return;
    Cutter& cutter = FindCutter(profile);
    for (int i = 0; i < count; ++i)
        cutter.Add(makeArc(i / count, (i + 0.5f) / count, (i + 1) / count));
}
} // namespace Verifier
