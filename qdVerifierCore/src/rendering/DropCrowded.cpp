#include "qdVerifierCore/src/rendering/DropCrowded.h"

#include <algorithm>
#include <cstdint>

namespace Verifier
{
namespace
{
using Point = PictureEdges::Point;

// Steps from cell to cell in a grid as wide as strokes see, along X and Y. Along Z cells follow each other.
constexpr std::int64_t kStepX = std::int64_t(1) << 42;
constexpr std::int64_t kStepY = std::int64_t(1) << 21;

struct Sample // a place on a stroke, at most a nail distance from the next one
{
    std::int64_t cell;
    std::uint32_t stroke;
    float share; // of the stroke
    Point place;
    Point way;    // along the stroke, of length 1
    Point normal; // between those of both faces, of length 1
    bool isHollow;
};

std::vector<Sample> FindSamples(const PictureEdges::Strokes& strokes, float precision)
{
    const auto getCell = [&](float x) { return static_cast<std::int64_t>(std::floor(x / (kCrowd * precision))); };
    std::vector<Sample> samples;
    samples.reserve(2 * strokes.size());
    for (std::uint32_t i = 0; i < strokes.size(); ++i)
    {
        const auto& [from, to] = strokes[i].edge;
        const float length = Length(to - from);
        const float count = std::ceil(length / precision);
        Sample sample{{}, i, 1 / count, {}, (to - from) / length, Normalized(strokes[i].faces[0] + strokes[i].faces[1]),
            strokes[i].isHollow};
        for (float k = 0.5f; k < count; ++k)
        {
            sample.place = from + (to - from) * (k / count);
            sample.cell = getCell(sample.place.x) * kStepX + getCell(sample.place.y) * kStepY + getCell(sample.place.z);
            samples.push_back(sample);
        }
    }
    std::ranges::sort(samples, {}, &Sample::cell);
    return samples;
}

/// Whether others like it are on both sides of a sample. The surface turns by `turn` there.
bool IsBetween(const Sample& own, float turn, const std::vector<const Sample*>& others, float precision)
{
    constexpr float kParallel = 0.8f; // cosine of the largest angle between strokes that are alike
    constexpr float kAlike = 0.35f;   // how much their normals may differ, as a share of the turn; in a groove by all
    constexpr float kBeside = 0.25f;  // nail distances; what is nearer belongs to the same line
    const Point across = Cross(own.normal, own.way);
    std::array<bool, 2> areFull{};
    for (const Sample* const other : others)
    {
        const Point gap = other->place - own.place;
        const float side = Dot(gap, across);
        if (other->isHollow == own.isHollow && !areFull[side > 0] &&
            std::abs(side) > std::max(std::abs(Dot(gap, own.way)), kBeside * precision) &&
            Length(gap) < kCrowd * precision && std::abs(Dot(other->way, own.way)) > kParallel &&
            Length(other->normal - own.normal) < kAlike * turn)
            areFull[side > 0] = true;
        if (areFull[0] && areFull[1])
            return true;
    }
    return false;
}
} // namespace

void DropCrowded(PictureEdges::Strokes& strokes, const PictureEdges::Strokes& others, float precision)
{
    constexpr float kEnough = 0.3f; // share of a stroke
    const std::size_t count = strokes.size();
    strokes.insert(strokes.end(), others.begin(), others.end());
    const std::vector<Sample> samples = FindSamples(strokes, precision);
    strokes.resize(count);
    std::vector<float> shares(count);
    std::vector<const Sample*> around;
    std::array<std::vector<Sample>::const_iterator, 9>
        columns; // where samples around begin; as cells are in order, each only moves on
    columns.fill(samples.begin());
    for (auto first = samples.begin(), last = first; first != samples.end(); first = last)
    {
        last = std::ranges::find_if(
            first, samples.end(), [&](const Sample& sample) { return sample.cell != first->cell; });
        around.clear();
        for (int i = 0; auto& column : columns)
        {
            const std::int64_t middle = first->cell + (i / 3 - 1) * kStepX + (i % 3 - 1) * kStepY;
            ++i;
            while (column != samples.end() && column->cell < middle - 1)
                ++column;
            for (auto other = column; other != samples.end() && other->cell <= middle + 1; ++other)
                around.push_back(&*other);
        }
        for (const Sample& own : std::ranges::subrange(first, last))
            if (own.stroke < count)
            {
                const auto& [left, right] = strokes[own.stroke].faces;
                if (IsBetween(own, Length(left - right) / 2, around, precision))
                    shares[own.stroke] += own.share;
            }
    }
    std::erase_if(
        strokes, [&](const PictureEdges::Stroke& stroke) { return shares[&stroke - strokes.data()] > kEnough; });
}
} // namespace Verifier
