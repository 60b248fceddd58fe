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

/// Tells the cells of a grid apart.
class CellGrid
{
public:
    explicit CellGrid(float size) : m_perLength(1.0 / size) {}

    std::int64_t Find(const Point& place) const
    {
        return Find(place.x) * kStepX + Find(place.y) * kStepY + Find(place.z);
    }

private:
    std::int64_t Find(float x) const
    {
        constexpr double kPositive = 1 << 20; // cells
        return static_cast<std::int64_t>(x * m_perLength + kPositive);
    }

    double m_perLength;
};

/// Whether some place has more strokes than a single line there. Most surfaces have none, so this comes first.
bool HasCrowds(const PictureEdges::Strokes& strokes, const PictureEdges::Strokes& others, float precision)
{
    constexpr float kCellSize = 2 * kCrowd; // nail distances
    constexpr float kLineInCell = 8;        // the same: a little more than its diagonal
    constexpr float kUnits = 16;            // in a nail distance, as sums of whole numbers don't depend on their order
    constexpr int kHashBits = 12;           // where two cells meet, one may seem crowded that isn't
    const CellGrid grid(kCellSize * precision);
    std::array<std::uint32_t, std::size_t(1) << kHashBits> lengths{};
    const auto isCrowded = [&](const PictureEdges::Stroke& stroke)
    {
        const auto& [from, to] = stroke.edge;
        const std::uint64_t key = 2 * static_cast<std::uint64_t>(grid.Find((from + to) / 2)) + stroke.isHollow;
        std::uint32_t& length = lengths[key * 0x9E3779B97F4A7C15u >> (64 - kHashBits)];
        length += static_cast<std::uint32_t>(std::min(Length(to - from) / precision, kCellSize) * kUnits);
        return length > kLineInCell * kUnits;
    };
    return std::ranges::any_of(strokes, isCrowded) || std::ranges::any_of(others, isCrowded);
}

/// How a stroke lies in space.
struct Course
{
    Point way;    ///< of length 1
    Point normal; ///< between those of both faces, of length 1
    float count;  ///< of its samples
};

/// A place on a stroke, at most a nail distance from the next one.
struct Sample
{
    std::int64_t cell;
    std::uint32_t stroke;
    Point place;
};

std::vector<Course> FindCourses(const PictureEdges::Strokes& strokes, float precision)
{
    std::vector<Course> courses;
    courses.reserve(strokes.size());
    for (const PictureEdges::Stroke& stroke : strokes)
    {
        const Point way = stroke.edge[1] - stroke.edge[0];
        const float length = Length(way);
        courses.push_back({way / length, Normalized(stroke.faces[0] + stroke.faces[1]),
            static_cast<float>(1 + static_cast<std::int64_t>(length / precision))});
    }
    return courses;
}

std::vector<Sample> FindSamples(
    const PictureEdges::Strokes& strokes, const std::vector<Course>& courses, float precision)
{
    const CellGrid grid(kCrowd * precision);
    constexpr std::int64_t kHollow = kStepY / 4; // cells along Z, so that hollow strokes never meet others
    std::vector<Sample> samples;
    samples.reserve(2 * strokes.size());
    for (std::uint32_t i = 0; i < strokes.size(); ++i)
    {
        const auto& [from, to] = strokes[i].edge;
        for (float k = 0.5f; k < courses[i].count; ++k)
        {
            const Point place = from + (to - from) * (k / courses[i].count);
            samples.push_back({grid.Find(place) + (strokes[i].isHollow ? kHollow : 0), i, place});
        }
    }
    std::ranges::sort(samples, {}, &Sample::cell);
    return samples;
}

/// Tells whether others like it are on both sides of a sample. All are hollow, or none.
class CrowdFinder
{
public:
    CrowdFinder(const PictureEdges::Strokes& strokes, const std::vector<Course>& courses, float precision)
        : m_strokes(strokes), m_courses(courses), m_precision(precision)
    {
    }

    bool IsBetween(const Sample& own, const std::vector<const Sample*>& others) const
    {
        constexpr float kParallel = 0.8f; // cosine of the largest angle between strokes that are alike
        constexpr float kAlike = 0.35f; // how much their normals may differ, as a share of the turn; in a groove by all
        constexpr float kBeside = 0.25f; // nail distances; what is nearer belongs to the same line
        constexpr float kLevel = 0.01f;  // from step to step the surface falls more; fins and slots lie side by side
        const PictureEdges::Stroke& stroke = m_strokes[own.stroke];
        const Course& course = m_courses[own.stroke];
        const float turn = Length(stroke.faces[0] - stroke.faces[1]) / 2;
        const Point across = Cross(course.normal, course.way);
        const float farthest = kCrowd * m_precision * kCrowd * m_precision; // squared
        std::array<bool, 2> areFull{};
        for (const Sample* const other : others)
        {
            const Point gap = other->place - own.place;
            const float side = Dot(gap, across);
            const float along = Dot(gap, course.way);
            const float square = Dot(gap, gap);
            if (square >= farthest || std::abs(side) <= std::max(std::abs(along), kBeside * m_precision) ||
                areFull[side > 0] || Dot(gap, stroke.faces[0]) * Dot(gap, stroke.faces[1]) > -kLevel * square)
                continue;
            const Course& there = m_courses[other->stroke];
            areFull[side > 0] = std::abs(Dot(there.way, course.way)) > kParallel &&
                                Length(there.normal - course.normal) < kAlike * turn;
            if (areFull[0] && areFull[1])
                return true;
        }
        return false;
    }

private:
    const PictureEdges::Strokes& m_strokes;
    const std::vector<Course>& m_courses;
    float m_precision;
};
} // namespace

void DropCrowded(PictureEdges::Strokes& strokes, const PictureEdges::Strokes& others, float precision)
{
    constexpr float kEnough = 0.3f; // share of a stroke
    if (!HasCrowds(strokes, others, precision))
        return;
    const std::size_t count = strokes.size();
    strokes.insert(strokes.end(), others.begin(), others.end());
    const std::vector<Course> courses = FindCourses(strokes, precision);
    const std::vector<Sample> samples = FindSamples(strokes, courses, precision);
    const CrowdFinder finder(strokes, courses, precision);
    std::vector<float> shares(count);
    std::vector<const Sample*> around;
    const auto isOwn = [&](const Sample& sample) { return sample.stroke < count; };
    std::array<std::vector<Sample>::const_iterator, 9>
        columns; // where samples around begin; as cells are in order, each only moves on
    columns.fill(samples.begin());
    for (auto first = samples.begin(), last = first; first != samples.end(); first = last)
    {
        last = std::find_if(first, samples.end(), [&](const Sample& sample) { return sample.cell != first->cell; });
        if (std::none_of(first, last, isOwn))
            continue;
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
            if (isOwn(own) && finder.IsBetween(own, around))
                shares[own.stroke] += 1 / courses[own.stroke].count;
    }
    strokes.resize(count);
    std::erase_if(
        strokes, [&](const PictureEdges::Stroke& stroke) { return shares[&stroke - strokes.data()] > kEnough; });
}
} // namespace Verifier
