/*
 * Turns the traces of upright tools into straight pieces and arcs, and keeps them in groups, one
 * for each list of parts that cut together. `Add` divides a trace until its pieces pass for arcs,
 * and hands them to a group, which files them in nested boxes. A group's cutters sample the tool's
 * lower side once, when the group begins. Moves have to come in ascending order of their move
 * words, since `Has` searches the pieces by halving.
 */
#include "qdVerifierCore/src/triangulation/ToolWays.h"

#include "foundation/float_mask_scope.h"
#include "qdVerifierCore/SolidIntersection/src/swept/ConvexSolidsOfProfile.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvUprightSweep.h"
#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/tooltraces/VisitToolTrace.h"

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
    // Twice the area of the triangle, positive for a turn to the left. Divided by `length` it is
    // how far the middle lies off the chord. Upright ways have a length of 0 and count as
    // straight, so nothing is divided by 0.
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
    // A chord strays from its arc by its length squared times the bend / 8. Taking 5.5 instead
    // makes up for arcs being longer than their chord, by 1.21 times at a third of a turn. Length
    // 1, bend 1 and deviation 0.005 give 6.03, so 7 parts.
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
    // The arc starts off turned by `angle` from the whole chord, and the first part's chord has
    // come back by `step`. Each later one turns by two steps more.
    Box::Vector next =
        turn({way.x * share, way.y * share, way.z / count}, std::sin(step - angle), std::cos(step - angle));
    for (int i = 1; i <= count; ++i)
    {
        // The last part takes the very end, so that rounding leaves no gap to the next piece.
        part.to = i < count ? part.from + next : to;
        if (part.GetBox().Overlaps(box))
            parts.push_back(part);
        part.from = part.to;
        next = turn(next, sine, cosine);
    }
}

ToolWays::Cutter::Cutter(const Part& part, float deviation)
    : part(part), deviation(deviation), solids(SI::MakeSolidsOfElement(*part.profile, 0, 0, deviation))
{
    for (const SI::qdvConvexSolid& solid : solids)
    {
        radius = std::max(radius, static_cast<float>(solid.GetLargestRadius()));
        length = std::max(length, static_cast<float>(solid.GetMiddle() + solid.GetHalfHeight()));
    }
    length -= deviation;                     // or it might only touch
    const misc::float_mask_scope arithmetic; // as in `SweptPlaces`
    heights.fill(std::numeric_limits<float>::infinity());
    SI::qdvUprightSweep::Lane distances;
    // One call of `FindEnds` fills all samples, so there have to be as many lanes as heights.
    static_assert(distances.size() == std::tuple_size_v<decltype(heights)>);
    for (std::size_t i = 0; i < distances.size(); ++i)
        distances[i] = radius * static_cast<double>(i) / (distances.size() - 1);
    for (const SI::qdvConvexSolid& solid : solids)
    {
        constexpr double kFar = std::numeric_limits<float>::max();
        const SI::qdvUprightSweep::Vector middle(0, 0, solid.GetMiddle());
        SI::qdvUprightSweep sweep;
        sweep.SetWay(solid, {0, 0, 1}, middle, middle, false);
        SI::qdvUprightSweep::Ends ends;
        sweep.FindEnds(sweep.GetRow(0), distances.data(), distances.size(), {-kFar, kFar}, false, ends);
        std::ranges::transform(ends.heights, heights, heights.begin(),
            [](double height, float least) { return std::min(static_cast<float>(height), least); });
    }
}

float ToolWays::Cutter::GetLeastHeight(float distance) const
{
    constexpr float kRounding = 1e-5f;
    if (distance > radius * (1 + kRounding))
        return std::numeric_limits<float>::infinity();
    const float last = heights.size() - 1;
    // Rounds down to the sample nearer the axis, which is no higher where the lower side rises
    // outwards: with a radius of 15, a distance of 7.9 reads `heights[7]`. A radius of 0 would
    // divide by 0.
    return radius == 0 ? 0 : heights[static_cast<std::size_t>(std::clamp(distance / radius, 0.0f, 1.0f) * last)];
}

void ToolWays::Group::Add(const Piece& piece)
{
    std::size_t index = pieces.size();
    pieces.push_back(piece);
    for (std::size_t level = 0; index > 0 || level == 0; ++level)
    {
        index /= kInBox;
        // A new level begins with the first box below it, which holds all earlier pieces. With the
        // ninth piece, level 0 gets its second box, and level 1 begins with the box of the first
        // eight and is extended by the ninth.
        if (level == boxes.size())
            boxes.emplace_back(1, level == 0 ? Box() : boxes[level - 1].front());
        boxes[level].resize(std::max(boxes[level].size(), index + 1));
        boxes[level][index].Extend(piece.GetBox());
    }
}

bool ToolWays::Has(std::uint32_t moveWord) const
{
    const qdvVertexData data{.moveWord = moveWord};
    return std::ranges::any_of(m_groups,
        [&](const Group& group)
        {
            return std::ranges::binary_search(group.pieces, moveWord - data.GetPart(), {}, &Piece::moveWord) &&
                   std::ranges::any_of(
                       group.cutters, [&](const Cutter& cutter) { return cutter.part.number == data.GetPart(); });
        });
}

ToolWays::Group& ToolWays::FindGroup(std::span<const Part> parts)
{
    const auto known = std::ranges::find_if(m_groups,
        [&](const Group& group) { return std::ranges::equal(group.cutters, parts, {}, &Cutter::part); });
    if (known != m_groups.end())
        return *known;
    // The deque leaves other groups where they are, so pointers to them in `m_moves` stay valid.
    Group& group = m_groups.emplace_back();
    for (const Part& part : parts)
        group.cutters.emplace_back(part, kDeviation * m_spacing);
    return group;
}

void ToolWays::Add(const qdvToolTrace& trace, std::span<const Part> parts, std::uint32_t moveWord)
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
        // A closed circle ends where it starts and would look straight through any point between;
        // only the longer way past `beside` gives it away. A quarter turn has a ratio of 1.06, a
        // third 1.12.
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
    // Looks at all ends of pieces before a group is sought, so that a tilted tool leaves nothing
    // behind.
    for (int i = 0; i <= count; ++i)
        if (const auto axis = trace.GetPositionAt(i / count).GetAxis();
            std::max(std::abs(axis.x), std::abs(axis.y)) > kUpright || axis.z < 0)
            return;
    Group& group = FindGroup(parts);
    for (int i = 0; i < count; ++i)
        group.Add(makeArc(i / count, (i + 0.5f) / count, (i + 1) / count));
}
} // namespace Verifier
