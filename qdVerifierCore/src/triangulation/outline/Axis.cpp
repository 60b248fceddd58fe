#include "qdVerifierCore/src/triangulation/outline/Axis.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace Verifier::Dual::Outline
{
namespace
{
/// Returns the first, the middle and the last position of a tool on those moves that go on like one of them. Programs
/// round positions, so only several short straight moves together tell the helix that they follow.
std::array<Vector, 3> FollowMoves(const SweptPlaces& swept, std::uint64_t own)
{
    const ToolWays& ways = *swept.GetWays();
    constexpr std::uint64_t kMost = 8; // moves on each side
    std::uint64_t first = own;
    while (own - first < kMost && ways.GoesOn(first))
        --first;
    std::uint64_t last = own;
    while (last - own < kMost && last + 1 < ways.GetMoveCount() && ways.GoesOn(last + 1))
        ++last;
    swept.NoteMove(last + 1); // which may still come
    const auto getStart = [&](std::uint64_t move)
    { return Vector(ways.GetMove(move)->GetTrace().GetStartPosition().position); };
    return {getStart(first), getStart((first + last + 1) / 2),
        Vector(ways.GetMove(last)->GetTrace().GetEndPosition().position)};
}

/// Whether a mill that climbs so far in each turn leaves a thread. Most are as wide there as below, and so take all
/// that stands between the turns.
bool LeavesThread(const ToolWays::Cutter& mill, double climb)
{
    const auto getsNarrower = [](const auto& element)
    {
        const auto way = element->GetEndPoint() - element->GetStartPoint();
        return way.x * way.y < 0;
    };
    return mill.length < climb || std::ranges::any_of(mill.part.profile->GetElements(), getsNarrower);
}
} // namespace

Axis FindSpindle(const qdvExtFieldWorkpiece& stock)
{
    Axis spindle;
    spindle.way[static_cast<int>(stock.GetSpindleState().GetTurningAxis())] = 1;
    return spindle;
}

/// Seen along the tool, three of its positions lie on a circle around the axis.
static Axis FindAxisOfMove(const qdvExtFieldWorkpiece& stock, const SweptPlaces& swept, const qdvVertexData& end)
{
    constexpr double kLeastSlope = 0.001; // climb of the moves, as a share of their length
    constexpr double kMostSlope = 0.7;
    constexpr double kSteepest = 0.3; // rise by radius; on steeper ones, corners of mills leave more than their faces
    constexpr double kWhole = 6;      // nearly a turn
    constexpr double kLeastTurn = 0.1;
    constexpr double kLeastPitch = 2; // in nail distances; rows on formed faces may climb a little
    const double spacing = stock.GetPrecision();
    const Axis spindle = FindSpindle(stock);
    const ToolWays* const ways = swept.GetWays();
    const auto [cutter, trace, pieces] = ways ? ways->FindCut(end.moveWord) : ToolWays::Cut();
    if (!trace)
        return spindle;
    const Vector way(trace->GetStartPosition().GetAxis());
    const Vector step(trace->GetMoveVector());
    const double slope = std::abs(Dot(step, way)) / Length(step);
    const ToolWays::Piece* const arc = !pieces.empty() && pieces.front().bend != 0 ? &pieces.front() : nullptr;
    if (!arc && !(slope > kLeastSlope && slope < kMostSlope))
        return spindle;
    const auto [from, middle, to] = arc ? std::array{Vector(arc->from), Vector(arc->GetPlace(0.5f)), Vector(arc->to)}
                                        : FollowMoves(swept, end.GetMove());
    const auto getAcross = [&](const Vector& chord) { return chord - way * Dot(chord, way); };
    const Vector a = getAcross(middle - from);
    const Vector b = getAcross(to - middle);
    const Vector across = Cross(a, b);
    const double turn = 2 * std::atan2(Dot(across, way), Dot(a, b));
    const double rise = Dot(to - from, way) / turn;
    const double pitch = 2 * std::numbers::pi * std::abs(rise);
    if (std::abs(turn) < kLeastTurn || pitch < kLeastPitch * spacing || !LeavesThread(*cutter, pitch))
        return spindle;
    const Vector place = middle + Cross(across, b * Dot(a, a) + a * Dot(b, b)) / (2 * Dot(across, across));
    const double radius = Length(getAcross(middle - place));
    if (std::abs(rise) > kSteepest * radius)
        return spindle;
    const bool isWhole = !arc || std::abs(Dot(step, way)) > kWhole * std::abs(rise);
    return {place, way, radius, rise, isWhole, &swept, cutter};
}

const Axis& FindAxis(const qdvExtFieldWorkpiece& stock, const SweptPlaces& swept, const qdvVertexData& end)
{
    auto& known = swept.GetAxis(end.moveWord);
    if (!known)
        known = std::make_shared<const Axis>(FindAxisOfMove(stock, swept, end));
    return *known;
}

std::optional<Axis> FindAxis(const qdvExtFieldWorkpiece& stock, const SweptPlaces& swept, std::span<const End> ends)
{
    bool isMilled = false;
    for (const End& end : ends)
        if (end.data)
        {
            if (const Axis& axis = FindAxis(stock, swept, *end.data); axis.rise != 0)
                return axis;
            isMilled |= swept.IsMilled(end.data->moveWord);
        }
    return isMilled ? std::nullopt : std::optional(FindSpindle(stock));
}
} // namespace Verifier::Dual::Outline
