#include "qdVerifierCore/src/triangulation/outline/Axis.h"

#include <array>
#include <cmath>
#include <numbers>

namespace Verifier::Dual::Outline
{
Axis FindAxis(const qdvExtFieldWorkpiece& stock, const SweptPlaces& swept, const qdvVertexData& end)
{
    constexpr std::uint64_t kMost = 8;    // moves on each side
    constexpr double kLeastSlope = 0.001; // of their climb by their length
    constexpr double kMostSlope = 0.7;
    constexpr double kLeastTurn = 0.1;
    constexpr double kLeastPitch = 2; // in nail distances; rows on formed faces may climb a little
    Axis axis(stock);
    const ToolWays* const ways = swept.GetWays();
    const auto [cutter, trace, pieces] = ways ? ways->FindCut(end.moveWord) : ToolWays::Cut();
    if (!trace)
        return axis;
    const Vector way(trace->GetStartPosition().GetAxis());
    const Vector step(trace->GetMoveVector());
    const double slope = std::abs(Dot(step, way)) / Length(step);
    const bool isArc = !pieces.empty() && pieces.front().bend != 0;
    if (!isArc && !(slope > kLeastSlope && slope < kMostSlope))
        return axis;
    std::array<Vector, 3> places;
    if (isArc)
        places = {Vector(pieces.front().from), Vector(pieces.front().GetPlace(0.5f)), Vector(pieces.front().to)};
    else
    {
        const auto getTrace = [&](std::uint64_t move) -> const qdvToolTrace&
        { return ways->GetMove(move)->GetTrace(); };
        const auto goesOn = [&](std::uint64_t move)
        {
            const Vector other(getTrace(move).GetMoveVector());
            return std::abs(Length(other) - Length(step)) + std::abs(Dot(other - step, way)) <
                   kNear * stock.GetPrecision();
        };
        const std::uint64_t own = end.GetMove();
        std::uint64_t first = own;
        std::uint64_t last = own;
        while (first > 0 && own - first < kMost && goesOn(first - 1))
            --first;
        while (last + 1 < ways->GetMoveCount() && last - own < kMost && goesOn(last + 1))
            ++last;
        places = {Vector(getTrace(first).GetStartPosition().position),
            Vector(getTrace((first + last + 1) / 2).GetStartPosition().position),
            Vector(getTrace(last).GetEndPosition().position)};
    }
    const auto getChord = [&](int i)
    {
        const Vector chord = places[i + 1] - places[i];
        return chord - way * Dot(chord, way);
    };
    const Vector a = getChord(0);
    const Vector b = getChord(1);
    const Vector across = Cross(a, b);
    const double turn = 2 * std::atan2(Dot(across, way), Dot(a, b));
    const double rise = Dot(places[2] - places[0], way) / turn;
    if (std::abs(turn) < kLeastTurn || std::abs(rise) * 2 * std::numbers::pi < kLeastPitch * stock.GetPrecision())
        return axis;
    axis.place = places[1] + Cross(across, b * Dot(a, a) + a * Dot(b, b)) / (2 * Dot(across, across));
    axis.way = way;
    axis.rise = rise;
    axis.ways = ways;
    axis.cutter = cutter;
    return axis;
}
} // namespace Verifier::Dual::Outline
