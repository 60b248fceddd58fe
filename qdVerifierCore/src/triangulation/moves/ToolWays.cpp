#include "qdVerifierCore/src/triangulation/moves/ToolWays.h"

#include "foundation/float_mask_scope.h"
#include "meshes/PointWelding.h"
#include "qdVerifierCore/SolidIntersection/src/swept/ConvexSolidsOfProfile.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvUprightSweep.h"
#include "qdVerifierCore/src/nails/NailOps.h"
#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"

#include <bit>
#include <cmath>
#include <limits>
#include <optional>

namespace Verifier
{
namespace
{
constexpr float kDeviation = 0.005f; ///< nail distances by which pieces may be off the path or the outline they replace

float GetLengthFromAbove(const ToolWays::Box::Vector& way)
{
    return Length(ToolWays::Box::Vector(way.x, way.y, 0));
}

/// An arc through three points. What is straight within the deviation has no bend.
ToolWays::Piece MakeArc(const ToolWays::Box::Vector& from, const ToolWays::Box::Vector& middle,
    const ToolWays::Box::Vector& to, std::uint32_t moveWord, float deviation)
{
    const float twice = Cross(middle - from, to - middle).z;
    const float length = GetLengthFromAbove(to - from);
    const bool isStraight = std::abs(twice) <= deviation * length;
    return {from, to, moveWord,
        isStraight ? 0 : 2 * twice / (GetLengthFromAbove(middle - from) * GetLengthFromAbove(to - middle) * length)};
}

/// Whether two parts have equal outlines. Hosts may set an equal tool anew before each operation.
bool AreAlike(const ToolWays::Part& a, const ToolWays::Part& b)
{
    const auto getArc = [](const auto& element)
    {
        const auto* const arc = dynamic_cast<const cadcam::qd2dArc<double>*>(element.Get());
        return arc ? std::optional(std::pair(arc->GetCenter(), arc->IsClockwise())) : std::nullopt;
    };
    const auto isSame = [&](const auto& x, const auto& y) {
        return x->GetStartPoint() == y->GetStartPoint() && x->GetEndPoint() == y->GetEndPoint() &&
               getArc(x) == getArc(y);
    };
    return a == b ||
           (a.number == b.number && std::ranges::equal(a.profile->GetElements(), b.profile->GetElements(), isSame));
}

/// The same for both directions.
std::uint64_t GetHash(const ToolWays::Piece& piece)
{
    return cadcam::GetHash(piece.from) + cadcam::GetHash(piece.to);
}

/// Whether two pieces are the same, in either direction.
bool GoTheSameWay(const ToolWays::Piece& a, const ToolWays::Piece& b)
{
    return (a.from == b.from && a.to == b.to && a.bend == b.bend) ||
           (a.from == b.to && a.to == b.from && a.bend == -b.bend);
}

/// The place in a group's hash table where the number of the same piece is, or where that of this one belongs.
std::uint32_t& FindSame(ToolWays::Group& group, const ToolWays::Piece& piece)
{
    std::vector<std::uint32_t>& known = group.known;
    const std::vector<ToolWays::Piece>& pieces = group.pieces;
    if (known.size() <= 2 * pieces.size())
    {
        known.assign(std::max<std::size_t>(4 * std::bit_ceil(pieces.size()), 64), cadcam::kFreePlace);
        for (std::uint32_t i = 0; i < pieces.size(); ++i)
            if (!pieces[i].isRepeated)
                cadcam::FindPlace(known, GetHash(pieces[i]), [](std::uint32_t) { return true; }) = i;
    }
    return cadcam::FindPlace(
        known, GetHash(piece), [&](std::uint32_t other) { return !GoTheSameWay(pieces[other], piece); });
}

/// Whether a move goes on like the one before. Another pass begins anew; ramps turn back, or around corners.
bool GoesOn(const qdvToolTrace& before, const qdvToolTrace& move, float spacing)
{
    constexpr float kAhead = 0.6f; // the cosine from one to the next
    constexpr float kNear = 0.02f; // nail distances
    const auto last = before.GetMoveVector();
    const auto next = move.GetMoveVector();
    const auto gap = move.GetStartPosition().position - before.GetEndPosition().position;
    const float rise = Dot(next - last, move.GetStartPosition().GetAxis());
    return Dot(last, next) > kAhead * Dot(last, last) &&
           Length(gap) + std::abs(Length(next) - Length(last)) + std::abs(rise) < kNear * spacing;
}
} // namespace

ToolWays::Box::Vector ToolWays::Piece::GetPlace(float share) const
{
    const Box::Vector way = to - from;
    if (bend == 0)
        return from + way * share;
    const float half = std::asin(GetLengthFromAbove(way) * bend / 2); // half of the arc's angle
    const float length = std::sin(half * share) / std::sin(half);
    const float sine = std::sin(half * (share - 1)) * length;
    const float cosine = std::cos(half * (share - 1)) * length;
    return from + Box::Vector(cosine * way.x - sine * way.y, sine * way.x + cosine * way.y, way.z * share);
}

ToolWays::Box::Vector ToolWays::Piece::FindNearest(const Box::Vector& point) const
{
    const Box::Vector way = to - from;
    const Box::Vector beside = point - from;
    const float square = std::max(way.x * way.x + way.y * way.y, std::numeric_limits<float>::min());
    float share = (beside.x * way.x + beside.y * way.y) / square;
    if (bend != 0)
    {
        const float length = std::sqrt(square);
        const float half = std::asin(length * bend / 2);
        const float aside = std::cos(half) - Cross(way, beside).z / length * bend; // from the arc's centre, in radii
        share = 0.5f + std::atan2((share - 0.5f) * length * bend, aside) / (2 * half);
    }
    return GetPlace(std::clamp(share, 0.0f, 1.0f));
}

ToolWays::Box::Vector ToolWays::Piece::FindNearestTip(const Box::Vector& point) const
{
    const Box::Vector way = to - from;
    const float square = std::max(Dot(way, way), std::numeric_limits<float>::min());
    return bend != 0 ? FindNearest(point) : from + way * std::clamp(Dot(point - from, way) / square, 0.0f, 1.0f);
}

ToolWays::Cutter::Cutter(const Part& part, float deviation)
    : part(part), solids(SI::MakeSolidsOfElement(*part.profile, 0, deviation))
{
    for (SI::qdvConvexSolid& solid : solids)
    {
        solid.SetFoot(deviation / kDeviation);
        radius = std::max(radius, static_cast<float>(solid.GetLargestRadius()));
        length = std::max(length, static_cast<float>(solid.GetMiddle() + solid.GetHalfHeight()));
    }
    constexpr float kSmallest = 0.85f; // in nail distances; nails miss much of smaller ones
    for (const auto& element : part.profile->GetElements())
        if (const auto* const arc = dynamic_cast<const cadcam::qd2dArc<double>*>(element.Get());
            arc && arc->IsClockwise() && arc->GetRadius() > kSmallest * deviation / kDeviation)
            hollows.push_back(*arc);
    length -= deviation;                     // what its top only touches isn't cut
    const misc::float_mask_scope arithmetic; // sweeps may compute NaN beside the solid
    heights.fill(std::numeric_limits<float>::infinity());
    SI::qdvUprightSweep::Lane distances;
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
    if (distance > radius * (1 + NailOps::kCoordinateError))
        return std::numeric_limits<float>::infinity();
    const float last = heights.size() - 1;
    return radius == 0 ? 0 : heights[static_cast<std::size_t>(std::clamp(distance / radius, 0.0f, 1.0f) * last)];
}

void ToolWays::Group::Add(Piece piece)
{
    std::uint32_t& same = FindSame(*this, piece);
    piece.isRepeated = same != cadcam::kFreePlace;
    if (!piece.isRepeated)
        same = static_cast<std::uint32_t>(pieces.size());
    std::size_t index = pieces.size();
    pieces.push_back(piece);
    for (std::size_t level = 0; level == 0 || boxes[level - 1].size() > 1; ++level, index /= kInBox)
    {
        if (level == boxes.size())
            boxes.emplace_back(1, boxes[level - 1].front());
        boxes[level].resize(std::max(boxes[level].size(), index + 1));
        boxes[level][index].Extend(piece.GetBox());
    }
}

std::vector<ToolWays::Piece> ToolWays::Group::FindPieces(const Box& box) const
{
    std::vector<Piece> found;
    found.reserve(kInBox * kInBox);
    const auto open = [&](const auto& openNext, std::size_t level, std::size_t first) -> void
    {
        const std::size_t end = std::min(first + kInBox, boxes[level].size());
        for (std::size_t i = first; i < end; ++i)
            if (!boxes[level][i].Overlaps(box))
                continue;
            else if (level == 0)
                found.push_back(pieces[i]);
            else
                openNext(openNext, level - 1, i * kInBox);
    };
    open(open, boxes.size() - 1, 0);
    return found;
}

ToolWays::Cut ToolWays::FindCut(std::uint32_t moveWord) const
{
    const Cutter* const cutter = FindCutter(moveWord);
    if (!cutter)
        return {};
    const qdvVertexData data{.moveWord = moveWord};
    const auto& [move, group, run] = m_moves[data.GetMove()];
    return {cutter, &move->GetTrace(),
        std::ranges::equal_range(group->pieces, moveWord - data.GetPart(), {}, &Piece::moveWord)};
}

const ToolWays::Cutter* ToolWays::FindCutter(std::uint32_t moveWord) const
{
    const qdvVertexData data{.moveWord = moveWord};
    if (static_cast<std::size_t>(data.GetMove()) < m_moves.size())
        for (const Cutter& cutter : m_moves[data.GetMove()].group->cutters)
            if (cutter.part.number == data.GetPart())
                return &cutter;
    return nullptr;
}

bool ToolWays::HavePassed(std::span<const Box::Vector> points, const Cut& cut) const
{
    const auto hasPassed = [&](const Cutter& cutter, const Piece& piece)
    {
        const auto isCut = [&](const Box::Vector& point)
        {
            const Box::Vector toTip = piece.FindNearest(point) - point;
            return toTip.z + cutter.GetLeastHeight(GetLengthFromAbove(toTip)) <= 0;
        };
        return std::ranges::all_of(points, isCut);
    };
    if (std::ranges::any_of(cut.pieces, [&](const Piece& piece) { return hasPassed(*cut.cutter, piece); }))
        return true;
    Box space = Box::Between(points.front(), points.front());
    space.min.z = -Box::kFar;
    for (const Group& group : m_groups)
        for (const Cutter& cutter : group.cutters)
            for (const Piece& piece : group.FindPieces(space.Grown({cutter.radius, cutter.radius, 0})))
                if (hasPassed(cutter, piece))
                    return true;
    return false;
}

ToolWays::Group& ToolWays::FindGroup(std::span<const Part> parts)
{
    const auto known = std::ranges::find_if(m_groups,
        [&](const Group& group) { return std::ranges::equal(group.cutters, parts, AreAlike, &Cutter::part); });
    if (known != m_groups.end())
        return *known;
    Group& group = m_groups.emplace_back();
    for (const Part& part : parts)
        m_hasHollows |= !group.cutters.emplace_back(part, kDeviation * m_spacing).hollows.empty();
    return group;
}

void ToolWays::Add(boost::intrusive_ptr<const qdvToolMove> move, std::span<const Part> parts)
{
    constexpr float kShortest = 1.0f / 1024; // share of the move
    const auto isUpright = [](const qdvPosition& tool) { return tool.IsUpright() && tool.axis.z > 0; };
    qdvVertexData data;
    data.SetMove(static_cast<std::int32_t>(m_moves.size()));
    Group& group = FindGroup(parts);
    const qdvToolTrace& trace = move->GetTrace();
    const bool goesOn = !m_moves.empty() && GoesOn(m_moves.back().move->GetTrace(), trace, m_spacing);
    m_moves.push_back({std::move(move), &group, goesOn ? m_moves.back().run : m_moves.size()});
    if (parts.empty())
        return;
    const qdvRevolvedLinearToolTrace ends(trace);
    if (!isUpright(ends.GetStartAxisPosition()) || !isUpright(ends.GetEndAxisPosition()))
        return;
    const float deviation = kDeviation * m_spacing;
    const auto getPoint = [&](float time) -> Box::Vector { return trace.GetPositionAt(time).position; };
    const auto add = [&](const auto& addHalf, float start, const Box::Vector& from, float end,
                         const Box::Vector& to) -> void
    {
        constexpr float kBeside = 0.236f;    // share of the piece: after whole turns, the tip isn't at its start there
        constexpr float kThirdOfTurn = 1.1f; // on longer arcs, the detour over that point is longer than this
        constexpr float kSteep = 800;        // sweeps of steeper arcs are off by over four times the deviation
        const float half = (start + end) / 2;
        const Box::Vector middle = getPoint(half);
        const Box::Vector beside = getPoint(std::lerp(start, end, kBeside));
        const Piece piece = MakeArc(from, middle, to, data.moveWord, deviation);
        const float turn = piece.bend - MakeArc(from, beside, to, data.moveWord, deviation).bend;
        const float length = GetLengthFromAbove(to - from);
        const float past = GetLengthFromAbove(beside - from) + GetLengthFromAbove(to - beside);
        const bool risesEvenly = std::abs(middle.z - (from.z + to.z) / 2) <= deviation &&
                                 std::abs(to.z - from.z) * std::pow(piece.bend * length, 2.0f) <= kSteep * deviation;
        if (end - start <= kShortest || (risesEvenly && past < kThirdOfTurn * length + deviation &&
                                            std::abs(turn) * length * length < 12 * deviation))
        {
            AddChange(group, piece);
            return group.Add(piece);
        }
        addHalf(addHalf, start, from, half, middle);
        addHalf(addHalf, half, middle, end, to);
    };
    add(add, 0, getPoint(0), 1, getPoint(1));
}

void ToolWays::GoBack(std::uint64_t moveCount)
{
    qdvVertexData data;
    data.SetMove(static_cast<std::int32_t>(moveCount));
    m_moves.erase(m_moves.begin() + moveCount, m_moves.end());
    for (Group& group : m_groups)
    {
        const std::vector<Piece> pieces = std::exchange(group.pieces, {});
        group.boxes.assign(1, {});
        group.known.clear();
        for (const Piece& piece : pieces)
            if (piece.moveWord < data.moveWord)
                group.Add(piece);
            else
                AddChange(group, piece);
    }
}

/// Adds the box in which a piece may have changed the surface: only below a level piece that the tool went before.
void ToolWays::AddChange(const Group& group, const Piece& piece)
{
    constexpr std::size_t kMost = 64; // then all further changes share the last box
    const auto isLevel = [](const Piece& way) { return way.bend == 0 && way.from.z == way.to.z; };
    const auto leads = [&](const Piece& way, const Box::Vector& point)
    { return GetLengthFromAbove(way.FindNearest(point) - point) <= kDeviation * m_spacing; };
    float above = Box::kFar;
    if (isLevel(piece) && m_changes.size() < kMost)
        for (const Piece& way : group.FindPieces({piece.from, {piece.from.x, piece.from.y, Box::kFar}}))
            if (isLevel(way) && leads(way, piece.from) && leads(way, piece.to))
                above = std::min(above, way.to.z);
    Box swept;
    for (const Cutter& cutter : group.cutters)
    {
        const float reach = std::max(cutter.radius - m_sight * m_spacing, 0.0f);
        Box box = piece.GetBox().Grown({reach, reach, 0});
        box.max.z = std::min(box.max.z + cutter.length, above + cutter.heights.back());
        swept.Extend(box);
    }
    (m_changes.size() < kMost ? m_changes.emplace_back() : m_changes.back()).Extend(swept);
}
} // namespace Verifier
