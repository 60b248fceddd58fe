#include "qdVerifierCore/src/triangulation/ToolWays.h"

#include "foundation/float_mask_scope.h"
#include "qdVerifierCore/SolidIntersection/src/swept/ConvexSolidsOfProfile.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvUprightSweep.h"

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
} // namespace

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

std::vector<const ToolWays::Piece*> ToolWays::Cutter::FindPieces(const Box& box) const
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
    { return std::tuple(piece->from.x, piece->from.y, piece->to.x, piece->to.y, piece->to.z - piece->from.z); };
    std::ranges::sort(found, {}, [&](const Piece* piece) { return std::tuple(getWay(piece), piece->from.z, piece); });
    const auto repeated = std::ranges::unique(found, {}, getWay);
    found.erase(repeated.begin(), repeated.end());
    return found;
}

ToolWays::Cutter& ToolWays::FindCutter(const Profile& profile)
{
    const auto known = std::ranges::find(m_cutters, profile, &Cutter::profile);
    if (known != m_cutters.end())
        return *known;
    Cutter& cutter = m_cutters.emplace_back(profile);
    cutter.solids = SI::MakeSolidsOfElement(*profile, 0, 0, kDeviation * m_spacing);
    for (const SI::qdvConvexSolid& solid : cutter.solids)
    {
        cutter.radius = std::max(cutter.radius, static_cast<float>(solid.GetLargestRadius()));
        cutter.length = std::max(cutter.length, static_cast<float>(solid.GetMiddle() + solid.GetHalfHeight()));
    }
    cutter.length -= kDeviation * m_spacing; // or it might only touch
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
    constexpr int kMostPieces = 1024;
    const auto isStraight = [&](int count) // the first one
    {
        const auto getPoint = [&](int i) { return trace.GetPositionAt(0.5f * i / count).position; };
        return Length((getPoint(0) + getPoint(2)) / 2 - getPoint(1)) < kDeviation * m_spacing;
    };
    int count = 1;
    while (count < kMostPieces && !(isStraight(count) && isStraight(2 * count)))
        count *= 2;
    std::vector<Box::Vector> places;
    for (int i = 0; i <= count; ++i)
    {
        const auto frame = trace.GetPositionAt(static_cast<float>(i) / count);
        if (const auto axis = frame.GetAxis(); std::max(std::abs(axis.x), std::abs(axis.y)) > kUpright || axis.z < 0)
            return;
        places.emplace_back(frame.position);
    }
    const auto getBend = [&](int i)
    {
        const auto flat = [](const Box::Vector& way) { return Box::Vector(way.x, way.y, 0); };
        const auto a = flat(places[i] - places[i - 1]);
        const auto b = flat(places[i + 1] - places[i]);
        return 2 * Cross(a, b).z / (Length(a) * Length(b) * Length(a + b));
    };
    Cutter& cutter = FindCutter(profile);
    for (int i = 0; i < count; ++i)
        cutter.Add({places[i], places[i + 1], moveWord, count == 1 ? 0 : getBend(std::clamp(i, 1, count - 1))});
}
} // namespace Verifier
