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
constexpr std::size_t kMostChanges = 64; ///< all further ones share the last box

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
    constexpr std::uint64_t kSpread = 0x9e3779b97f4a7c15;
    std::pair from(cadcam::GetHash(piece.from), piece.bend);
    std::pair to(cadcam::GetHash(piece.to), -piece.bend);
    if (to < from)
        std::swap(from, to);
    const std::uint64_t hash =
        (from.first ^ std::rotl(to.first, 21) ^ std::bit_cast<std::uint32_t>(from.second + 0.0f)) * kSpread;
    return (hash ^ hash >> 32) * kSpread;
}

/// Whether two pieces are the same, in either direction.
bool GoTheSameWay(const ToolWays::Piece& a, const ToolWays::Piece& b)
{
    return (a.from == b.from && a.to == b.to && a.bend == b.bend) ||
           (a.from == b.to && a.to == b.from && a.bend == -b.bend);
}

bool IsStraight(const qdvToolTrace& trace)
{
    return dynamic_cast<const qdvLinearToolTrace*>(&trace) != nullptr;
}

/// Adds the pieces of a move.
void MakePieces(
    const qdvToolTrace& trace, std::uint32_t moveWord, float deviation, std::vector<ToolWays::Piece>& pieces)
{
    using Point = ToolWays::Box::Vector;
    constexpr float kShortest = 1.0f / 1024; // share of the move
    const auto getPoint = [&](float time) -> Point { return trace.GetPositionAt(time).position; };
    if (IsStraight(trace))
        return pieces.push_back({getPoint(0), getPoint(1), moveWord});
    const auto add = [&](const auto& addHalf, float start, const Point& from, float end, const Point& to) -> void
    {
        constexpr float kBeside = 0.236f;    // share of the piece: after whole turns, the tip isn't at its start there
        constexpr float kThirdOfTurn = 1.1f; // on longer arcs, the detour over that point is longer than this
        constexpr float kSteep = 800;        // sweeps of steeper arcs are off by over four times the deviation
        const float half = (start + end) / 2;
        const Point middle = getPoint(half);
        const Point beside = getPoint(std::lerp(start, end, kBeside));
        const ToolWays::Piece piece = MakeArc(from, middle, to, moveWord, deviation);
        const float turn = piece.bend - MakeArc(from, beside, to, moveWord, deviation).bend;
        const float length = GetLengthFromAbove(to - from);
        const float past = GetLengthFromAbove(beside - from) + GetLengthFromAbove(to - beside);
        const bool risesEvenly = std::abs(middle.z - (from.z + to.z) / 2) <= deviation &&
                                 std::abs(to.z - from.z) * std::pow(piece.bend * length, 2.0f) <= kSteep * deviation;
        if (end - start <= kShortest || (risesEvenly && past < kThirdOfTurn * length + deviation &&
                                            std::abs(turn) * length * length < 12 * deviation))
            return pieces.push_back(piece);
        addHalf(addHalf, start, from, half, middle);
        addHalf(addHalf, half, middle, end, to);
    };
    add(add, 0, getPoint(0), 1, getPoint(1));
}

bool StaysUpright(const qdvRevolvedLinearToolTrace& ends)
{
    const auto isUpright = [](const qdvPosition& tool) { return tool.IsUpright() && tool.axis.z > 0; };
    return isUpright(ends.GetStartAxisPosition()) && isUpright(ends.GetEndAxisPosition());
}

/// The place in a group's hash table where the number of the stretch with the same way is, or where that of this one
/// belongs, which is the last.
std::uint32_t& FindSame(ToolWays::Group& group, const ToolWays::Stretch& last)
{
    std::vector<std::uint32_t>& known = group.known;
    if (known.size() <= 2 * last.GetNumber())
    {
        known.assign(std::max<std::size_t>(4 * std::bit_ceil(last.GetNumber()), 64), cadcam::kFreePlace);
        for (std::uint32_t i = 0; i < last.GetNumber(); ++i)
            if (group.boxes.GetLevels().front()[i].IsValid()) // otherwise it is repeated itself
                cadcam::FindPlace(known, group.stretches[i]->GetHash(), [](std::uint32_t) { return true; }) = i;
    }
    return cadcam::FindPlace(known, last.GetHash(),
        [&](std::uint32_t other) { return group.stretches[other]->GetHash() != last.GetHash(); });
}

/// See `ToolWays::GoesOn`.
bool GoesOnLike(const qdvToolTrace& before, const qdvToolTrace& move, const ToolWays::Group& group)
{
    constexpr float kAhead = 0.6f; // the cosine from one to the next
    constexpr float kNear = 4;     // times the deviation of pieces
    const qdvToolTrace::Frame start = move.GetStartPosition();
    const auto middle = before.GetEndPosition().position;
    const auto last = middle - before.GetStartPosition().position;
    const auto next = move.GetEndPosition().position - start.position;
    const auto gap = start.position - middle;
    const float rise = Dot(next - last, start.GetAxis());
    return Dot(last, next) > kAhead * Dot(last, last) &&
           Length(gap) + std::abs(Length(next) - Length(last)) + std::abs(rise) < kNear * group.deviation;
}

std::uint32_t GetMoveWord(std::uint64_t move)
{
    qdvVertexData data;
    data.SetMove(static_cast<std::int32_t>(move));
    return data.moveWord;
}

/// How high the lower side of solids is above the tip, at places that lie evenly from the axis out to a distance.
ToolWays::Cutter::Heights FindHeights(std::span<const SI::qdvConvexSolid> solids, float farthest)
{
    const misc::float_mask_scope arithmetic; // sweeps may compute NaN beside the solid
    ToolWays::Cutter::Heights heights;
    heights.fill(std::numeric_limits<float>::infinity());
    SI::qdvUprightSweep::Lane distances;
    static_assert(distances.size() == std::tuple_size_v<decltype(heights)>);
    for (std::size_t i = 0; i < distances.size(); ++i)
        distances[i] = farthest * static_cast<double>(i) / (distances.size() - 1);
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
    return heights;
}
} // namespace

ToolWays::Piece ToolWays::Piece::GetForward() const
{
    Piece piece = *this;
    if (std::tie(to.x, to.y, to.z) < std::tie(from.x, from.y, from.z))
    {
        std::swap(piece.from, piece.to);
        piece.bend = -bend;
    }
    return piece;
}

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

ToolWays::Box::Vector ToolWays::Piece::GetWay(float share) const
{
    const Box::Vector way = to - from;
    const float turn = bend == 0 ? 0 : std::asin(GetLengthFromAbove(way) * bend / 2) * (2 * share - 1);
    const float sine = std::sin(turn);
    const float cosine = std::cos(turn);
    return {cosine * way.x - sine * way.y, sine * way.x + cosine * way.y, way.z};
}

float ToolWays::Piece::FindNearestShare(const Box::Vector& point) const
{
    const Box::Vector way = to - from;
    if (way.x == 0 && way.y == 0)
        return way.z < 0 ? 1 : 0;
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
    return std::clamp(share, 0.0f, 1.0f);
}

/// An arc is seen from the middle of the straight line between its ends, as its centre may be very far away. The angle
/// of the nearest place isn't needed, which would take long to find.
///
///            outwards
///       to     ^    from        A straight line at right angles to `outwards` has the whole piece on its other side.
///        '-.___|___.-'          The gap to that line is the least one. It is as long as the gap, but for points on the
///              |                centre's side of an arc.
///           (centre)
///
/// From a point on the piece, or in an arc's centre, rounding may turn `outwards` anywhere. So the line goes around a
/// triangle that holds the piece: its ends, and the corner where an arc's tangents at both ends meet.
ToolWays::Piece::Gap ToolWays::Piece::FindGap(const Box::Vector& point) const
{
    const auto getLeast = [&](const Box::Vector& outwards, const Box::Vector& corner) {
        return std::min({Dot(point - from, outwards), Dot(point - to, outwards), Dot(point - corner, outwards)});
    };
    const auto getGap = [&](const Box::Vector& nearest, const Box::Vector& corner)
    {
        const Box::Vector beside = point - nearest;
        const float length = GetLengthFromAbove(beside);
        const float share = 1 / std::max(length, std::numeric_limits<float>::min());
        const Box::Vector outwards(beside.x * share, beside.y * share, 0);
        return Gap{length, getLeast(outwards, corner), outwards};
    };
    if (bend == 0)
        return getGap(FindNearest(point), from);
    const Box::Vector way = to - from;
    const Box::Vector middle = (from + to) / 2;
    const float half = GetLengthFromAbove(way) / 2;
    const float curve = std::abs(bend);
    const float sine = half * curve;
    const float cosine = std::sqrt(1 - sine * sine);
    const Box::Vector ahead(way.x / (2 * half), way.y / (2 * half), 0);
    const Box::Vector inwards = Box::Vector(-ahead.y, ahead.x, 0) * (bend < 0 ? -1.0f : 1.0f);
    const Box::Vector corner = middle - inwards * (half * sine / cosine);
    const float x = Dot(point - middle, ahead);
    const float y = Dot(point - middle, inwards);
    if (std::abs(x) * cosine + y * sine > half * cosine) // an end is nearest
        return getGap(x > 0 ? to : from, corner);
    const float fromCenter = std::sqrt(x * x * curve * curve + (cosine - y * curve) * (cosine - y * curve)); // radii
    const float length = (curve * (x * x + y * y - half * half) - 2 * y * cosine) / (fromCenter + 1);
    const float share = std::copysign(1 / std::max(fromCenter, std::numeric_limits<float>::min()), length);
    const Box::Vector outwards = ahead * (x * curve * share) + inwards * ((y * curve - cosine) * share);
    return {std::abs(length), length < 0 ? getLeast(outwards, corner) : length, outwards};
}

float ToolWays::Piece::FindAside(const Box::Vector& point) const
{
    const Box::Vector way = to - from;
    const Box::Vector beside = point - (from + to) / 2;
    const float half = GetLengthFromAbove(way) / 2;
    const float x = (beside.x * way.x + beside.y * way.y) / (2 * half);
    const float y = (way.x * beside.y - way.y * beside.x) / (2 * half);
    const float cosine = std::sqrt(1 - half * half * bend * bend);
    const float fromCenter = std::hypot(x * bend, cosine - y * bend); // radii
    return std::abs(2 * y * cosine - bend * (x * x + y * y - half * half)) / (fromCenter + 1);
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
        isRounded |= std::ranges::any_of(solid.GetWalls(), &SI::qdvConvexSolid::Wall::IsArc);
    }
    constexpr float kSmallest = 0.85f; // in nail distances; nails miss much of smaller ones
    for (const auto& element : part.profile->GetElements())
        if (const auto* const arc = dynamic_cast<const cadcam::qd2dArc<double>*>(element.Get());
            arc && arc->IsClockwise() && arc->GetRadius() > kSmallest * deviation / kDeviation)
            hollows.push_back(*arc);
    length -= deviation; // what its top only touches isn't cut
    tipRadius = std::min(radius, deviation / kDeviation);
    heights = FindHeights(solids, radius);
    tipHeights = FindHeights(solids, tipRadius);
    lowest = std::min(std::ranges::min(heights), std::ranges::min(tipHeights));
}

float ToolWays::Cutter::GetLeastHeight(float distance) const
{
    if (distance > radius * (1 + NailOps::kCoordinateError))
        return std::numeric_limits<float>::infinity();
    const auto& [known, farthest] = distance < tipRadius ? std::tie(tipHeights, tipRadius) : std::tie(heights, radius);
    const float last = known.size() - 1;
    return radius == 0 ? 0 : known[static_cast<std::size_t>(std::clamp(distance / farthest, 0.0f, 1.0f) * last)];
}

ToolWays::Stretch::Stretch(Group& group, std::size_t number, std::uint64_t firstMove)
    : m_group(group), m_number(number), m_firstMove(firstMove)
{
    constexpr std::size_t kUsual = 8;
    m_moves.reserve(kUsual);
}

ToolWays::Box ToolWays::Stretch::Add(Move move)
{
    constexpr std::size_t kMost = 32;
    constexpr int kBits = 3; // of the hash of a point: with all 0, a stretch ends there
    delete m_pieces.exchange(nullptr);
    const qdvToolTrace& trace = m_moves.emplace_back(std::move(move))->GetTrace();
    if (m_group.cutters.empty())
        return {};
    const qdvRevolvedLinearToolTrace ends(trace);
    m_isWhole = m_moves.size() == kMost || std::countl_zero(cadcam::GetHash(ends.GetEndPoint())) >= kBits;
    if (!StaysUpright(ends))
        return {};
    const auto addToHash = [this](const Piece& piece) { m_hash += Verifier::GetHash(piece); };
    if (IsStraight(trace)) // as most are: then the ends tell all
    {
        addToHash({ends.GetStartPoint(), ends.GetEndPoint(), 0});
        return Box::Between(ends.GetStartPoint(), ends.GetEndPoint()).Grown(m_group.deviation);
    }
    std::vector<Piece> pieces;
    MakePieces(trace, 0, m_group.deviation, pieces);
    std::ranges::for_each(pieces, addToHash);
    Box box;
    for (const Piece& piece : pieces)
        box.Extend(piece.GetBox());
    return box;
}

const ToolWays::Stretch::Pieces& ToolWays::Stretch::GetPieces() const
{
    if (const Pieces* const known = m_pieces.load(std::memory_order_acquire))
        return *known;
    auto made = std::make_unique<Pieces>();
    for (std::size_t i = 0; i < m_moves.size() && !m_group.cutters.empty(); ++i)
        if (const qdvToolTrace& trace = m_moves[i]->GetTrace(); StaysUpright(qdvRevolvedLinearToolTrace(trace)))
            MakePieces(trace, GetMoveWord(m_firstMove + i), m_group.deviation, made->all);
    for (const Piece& piece : made->all)
        made->boxes.Add(piece.GetBox());
    for (std::size_t i = 1; i < m_moves.size(); ++i)
        made->goOn.push_back(GoesOnLike(m_moves[i - 1]->GetTrace(), m_moves[i]->GetTrace(), m_group));
    const Pieces* known = nullptr; // another thread may have been quicker
    return m_pieces.compare_exchange_strong(known, made.get(), std::memory_order_acq_rel) ? *made.release() : *known;
}

std::vector<ToolWays::Piece> ToolWays::Group::FindPieces(const Box& box) const
{
    std::vector<Piece> found;
    boxes.ForEach(box,
        [&](std::size_t i)
        {
            found.reserve(OrderedBoxes::kInBox * OrderedBoxes::kInBox); // only here: most tools were never near
            const Stretch::Pieces& pieces = stretches[i]->GetPieces();
            pieces.boxes.ForEach(box, [&](std::size_t piece) { found.push_back(pieces.all[piece]); });
        });
    return found;
}

ToolWays::Cut ToolWays::FindCut(std::uint32_t moveWord) const
{
    const Cutter* const cutter = FindCutter(moveWord);
    if (!cutter)
        return {};
    const qdvVertexData data{.moveWord = moveWord};
    return {cutter, &GetMove(data.GetMove())->GetTrace(),
        std::ranges::equal_range(
            m_stretchOfMove[data.GetMove()]->GetPieces().all, moveWord - data.GetPart(), {}, &Piece::moveWord)};
}

const ToolWays::Cutter* ToolWays::FindCutter(std::uint32_t moveWord) const
{
    const qdvVertexData data{.moveWord = moveWord};
    if (static_cast<std::size_t>(data.GetMove()) < m_stretchOfMove.size())
        for (const Cutter& cutter : m_stretchOfMove[data.GetMove()]->GetGroup().cutters)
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

bool ToolWays::GoesOn(std::uint64_t number) const
{
    const Stretch& stretch = *m_stretchOfMove[number];
    if (number > stretch.GetFirstMove())
        return stretch.GetPieces().goOn[number - stretch.GetFirstMove() - 1];
    return number > 0 && GoesOnLike(GetMove(number - 1)->GetTrace(), GetMove(number)->GetTrace(), stretch.GetGroup());
}

ToolWays::Group& ToolWays::FindGroup(std::span<const Part> parts)
{
    const auto isOf = [&](const Group& group)
    { return std::ranges::equal(group.cutters, parts, AreAlike, &Cutter::part); };
    if (!m_stretches.empty() && isOf(m_stretches.back().GetGroup())) // as it mostly is
        return m_stretches.back().GetGroup();
    if (const auto known = std::ranges::find_if(m_groups, isOf); known != m_groups.end())
        return *known;
    Group& group = m_groups.emplace_back(kDeviation * m_spacing);
    for (const Part& part : parts)
        group.cutters.emplace_back(part, group.deviation);
    LookForRoundings();
    return group;
}

void ToolWays::Add(Stretch::Move move, std::span<const Part> parts)
{
    Add(std::move(move), FindGroup(parts));
}

void ToolWays::Add(Stretch::Move move, Group& group)
{
    if (!m_takesMore || &m_stretches.back().GetGroup() != &group)
    {
        EndStretch();
        group.stretches.push_back(&m_stretches.emplace_back(group, group.stretches.size(), GetMoveCount()));
        group.boxes.Add({});
        m_takesMore = true;
    }
    m_stretchOfMove.push_back(&m_stretches.back());
    group.boxes.ExtendLast(m_stretches.back().Add(std::move(move)));
    if (m_stretches.back().IsWhole())
        EndStretch();
}

/// Where the tool has only gone the same way again, nothing more is cut.
void ToolWays::EndStretch()
{
    if (!std::exchange(m_takesMore, false) || m_stretches.back().GetHash() == 0)
        return;
    const Stretch& last = m_stretches.back();
    Group& group = last.GetGroup();
    std::uint32_t& same = FindSame(group, last);
    if (same == cadcam::kFreePlace)
    {
        same = static_cast<std::uint32_t>(last.GetNumber());
        return;
    }
    group.boxes.Truncate(last.GetNumber());
    group.boxes.Add({});
}

void ToolWays::GoBack(std::uint64_t moveCount)
{
    if (moveCount < m_comparedMoves)
        AddChanges(moveCount);
    m_comparedMoves = std::min(m_comparedMoves, moveCount);
    m_shownMoves = std::min(m_shownMoves, moveCount);
    while (GetMoveCount() > moveCount)
    {
        const Stretch& last = m_stretches.back();
        Group& group = last.GetGroup();
        std::vector<Stretch::Move> left = last.GetMoves();
        left.resize(std::max(moveCount, last.GetFirstMove()) - last.GetFirstMove());
        group.known.clear();
        group.stretches.pop_back();
        group.boxes.Truncate(last.GetNumber());
        m_stretchOfMove.resize(last.GetFirstMove());
        m_stretches.pop_back();
        m_takesMore = false;
        for (Stretch::Move& move : left)
            Add(std::move(move), group);
    }
    while (!m_groups.empty() && m_groups.back().stretches.empty()) // tools that came later
        m_groups.pop_back();
    LookForRoundings();
}

/// Notes whether any cutter has `hollows`, and whether any is rounded.
void ToolWays::LookForRoundings()
{
    m_hasHollows = false;
    m_hasRoundedCutters = false;
    for (const Group& group : m_groups)
        for (const Cutter& cutter : group.cutters)
        {
            m_hasHollows |= !cutter.hollows.empty();
            m_hasRoundedCutters |= cutter.isRounded;
        }
}

void ToolWays::FindChanges()
{
    AddChanges(m_comparedMoves);
    m_comparedMoves = GetMoveCount();
}

/// Adds the boxes of all moves from one on, or of their stretches if there are many.
void ToolWays::AddChanges(std::uint64_t firstMove)
{
    for (std::uint64_t move = firstMove; move < GetMoveCount();)
    {
        const Stretch& stretch = *m_stretchOfMove[move];
        const Group& group = stretch.GetGroup();
        if (m_changes.size() < kMostChanges)
        {
            const std::uint32_t first = GetMoveWord(firstMove);
            for (const Piece& piece : stretch.GetPieces().all)
                if (piece.moveWord >= first)
                    AddChange(group, piece);
        }
        else
            m_changes.back().Extend(Widen(group, group.boxes.GetLevels().front()[stretch.GetNumber()], Box::kFar));
        move = stretch.GetFirstMove() + stretch.GetMoves().size();
    }
}

/// Adds the box in which a piece may have changed the surface: only below a level piece that the tool went before, and
/// not at all where it went the same way.
void ToolWays::AddChange(const Group& group, const Piece& piece)
{
    const auto isLevel = [](const Piece& way) { return way.bend == 0 && way.from.z == way.to.z; };
    const auto leads = [&](const Piece& way, const Box::Vector& point)
    { return GetLengthFromAbove(way.FindNearest(point) - point) <= group.deviation; };
    float above = Box::kFar;
    if (m_changes.size() < kMostChanges)
        for (const Piece& way :
            group.FindPieces({piece.from, {piece.from.x, piece.from.y, isLevel(piece) ? Box::kFar : piece.from.z}}))
        {
            if (way.moveWord >= piece.moveWord)
                break;
            if (GoTheSameWay(way, piece))
                return;
            if (isLevel(piece) && isLevel(way) && leads(way, piece.from) && leads(way, piece.to))
                above = std::min(above, way.to.z);
        }
    (m_changes.size() < kMostChanges ? m_changes.emplace_back() : m_changes.back())
        .Extend(Widen(group, piece.GetBox(), above));
}

/// The box that a group's tool has swept on a way, but narrower by the sight of surfaces. `above` is the height of a
/// level way right above, if there was one.
ToolWays::Box ToolWays::Widen(const Group& group, const Box& way, float above) const
{
    Box swept;
    for (const Cutter& cutter : group.cutters)
    {
        const float reach = std::max(cutter.radius - m_sight * m_spacing, 0.0f);
        Box box = way.Grown({reach, reach, 0});
        box.min.z += cutter.GetLeastHeight(0);
        box.max.z = std::min(box.max.z + cutter.length, above + cutter.heights.back());
        swept.Extend(box);
    }
    return swept;
}
} // namespace Verifier
