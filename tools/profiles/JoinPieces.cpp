#include "tools/profiles/JoinPieces.h"

#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dPoint.h"
#include "geometry2d/split/qd2dContourContinuousSplitter.h"

#include <algorithm>
#include <cmath>
#include <ranges>

namespace cadcam::qdRevolvedProfileNormalization
{
namespace
{
using Point = qdTPoint2d<double>;
using Contour = qd2dContour<double>;
using Contours = std::vector<Contour>;

constexpr double kLargestGap = 0.01; ///< between pieces that look joined, in the unit of the profile

/// The distance up to which the ends of a line or path count as one.
double GetGap(const qd2dGeometry<double>& path)
{
    return std::min(kLargestGap, path.GetLength() / 4);
}

/// Whether both lines or arcs run along the same way, in whatever direction.
bool AreAlike(const qd2dGeometry<double>& a, const qd2dGeometry<double>& b)
{
    const auto areNear = [gap = GetGap(a)](const Point& p, const Point& q) { return Length(p - q) <= gap; };
    const auto endsAt = [&](const Point& start, const Point& end)
    { return areNear(a.GetStartPoint(), start) && areNear(a.GetEndPoint(), end); };
    if (!endsAt(b.GetStartPoint(), b.GetEndPoint()) && !endsAt(b.GetEndPoint(), b.GetStartPoint()))
        return false;
    const auto first = a.GetBoundingBox(); // tells arcs apart that complete a circle
    const auto second = b.GetBoundingBox();
    return areNear(first.GetMinimum(), second.GetMinimum()) && areNear(first.GetMaximum(), second.GetMaximum());
}

/// Takes away what is drawn twice: it would lead nowhere. Only paths that don't come back can hold such pieces at their
/// ends.
void DropRepetitions(Contours& paths, double tolerance)
{
    const auto isComplete = [tolerance](const Contour& path)
    {
        const auto& elements = path.GetElements();
        const bool isThereAndBack = elements.size() == 2 && AreAlike(*elements.front(), *elements.back());
        return !isThereAndBack && ComesBack(path, tolerance);
    };
    const auto isRepeated = [&](const Contour::Element& element, bool byComplete)
    {
        const auto isAlike = [&](const Contour::Element& other)
        { return other.Get() != element.Get() && AreAlike(*element, *other); };
        return std::ranges::any_of(paths, [&](const Contour& path)
            { return std::ranges::any_of(path.GetElements(), isAlike) && isComplete(path) == byComplete; });
    };
    for (Contour& path : paths | std::views::reverse) // what was drawn first keeps its place in the order
    {
        if (isComplete(path))
            continue;
        auto& elements = path.GetElements();
        while (!elements.empty() && isRepeated(elements.front(), false))
            elements.pop_front();
        while (!elements.empty() && isRepeated(elements.back(), false))
            elements.pop_back();
        if (std::ranges::all_of(elements, [&](const Contour::Element& element) { return isRepeated(element, true); }))
            elements.clear();
    }
    std::erase_if(paths, [](const Contour& path) { return path.IsEmpty(); });
}

/// Leads a path to where the next one starts, which may be itself. Lines get longer or shorter for that, if possible up
/// to the corner where they meet; a new line leads from arc to arc.
void CloseGap(Contour& path, const Contour& next)
{
    using Line = qd2dLine<double>;
    const Point end = path.GetEndPoint();
    const Point start = next.GetStartPoint();
    if (start == end)
        return;
    auto* const last = dynamic_cast<Line*>(path.GetElements().back().Get());
    auto* const first = dynamic_cast<Line*>(next.GetElements().front().Get());
    Point joint = last ? start : end;
    if (last && first)
    {
        const Point way = last->GetEndPoint() - last->GetStartPoint();
        const Point nextWay = first->GetEndPoint() - first->GetStartPoint();
        const Point corner = end + way * (Cross(start - end, nextWay) / Cross(way, nextWay));
        if (Length(corner - end) <= kLargestGap && Length(corner - start) <= kLargestGap)
            joint = corner;
    }
    if (last)
        last->SetEndPoint(joint);
    if (first)
        first->SetStartPoint(joint);
    if (!last && !first)
        path.AddGeometry(misc::MakeAutoPointer<Line>(end, start));
}

/// Closes paths that nearly come back to their start.
void CloseLoops(Contours& paths)
{
    for (Contour& path : paths)
        if (Length(path.GetEndPoint() - path.GetStartPoint()) <= GetGap(path))
            CloseGap(path, path);
}

/// Makes one path of all, if they follow each other with small gaps.
void JoinInOrder(Contours& paths)
{
    const auto areApart = [](const Contour& path, const Contour& next)
    { return Length(path.GetEndPoint() - next.GetStartPoint()) > kLargestGap; };
    if (std::ranges::adjacent_find(paths, areApart) != paths.end())
        return;
    for (std::size_t i = 1; i < paths.size(); ++i)
    {
        CloseGap(paths.front(), paths[i]);
        paths.front().AddGeometries(paths[i]);
    }
    paths.resize(1);
    CloseLoops(paths);
}

/// Makes one path of two, turned as needed, if their ends meet.
bool Join(Contour& path, Contour& other, double tolerance)
{
    const auto meet = [tolerance](const Point& a, const Point& b) { return Length(a - b) <= tolerance; };
    if (meet(path.GetStartPoint(), other.GetStartPoint()))
        path.Reverse();
    else if (meet(path.GetEndPoint(), other.GetEndPoint()))
        other.Reverse();

    if (!meet(path.GetEndPoint(), other.GetStartPoint()))
    {
        if (!meet(other.GetEndPoint(), path.GetStartPoint()))
            return false;
        std::swap(path, other);
    }
    CloseGap(path, other);
    path.AddGeometries(other);
    return true;
}

/// Whether lines have to bridge the gaps of a loop, since its pieces are in order: nothing meets but its start and end.
/// Two lines are a side in two pieces rather than a loop, and so is what has a gap at the axis.
bool IsLoopWithGaps(const Contours& paths)
{
    std::vector<Point> ends;
    for (const Contour& path : paths)
        if (!ends.empty() && Length(path.GetStartPoint() - ends.back()) <= kLargestGap)
            ends.back() = path.GetEndPoint();
        else
            ends.insert(ends.end(), {path.GetStartPoint(), path.GetEndPoint()});
    const auto isOneLine = [](const Contour& path) { return path.GetElements().size() == 1; };
    if (ends.size() <= 2 || (paths.size() == 2 && std::ranges::all_of(paths, isOneLine)) ||
        std::any_of(ends.begin() + 1, ends.end() - 1, [](const Point& end) { return end.x <= kLargestGap; }))
        return false;
    std::size_t meetings = 0;
    for (auto end = ends.begin(); end != ends.end(); ++end)
        meetings += std::count_if(
            end + 1, ends.end(), [end](const Point& other) { return Length(other - *end) <= kLargestGap; });
    return meetings == 1 && Length(ends.back() - ends.front()) <= kLargestGap;
}
} // namespace

bool ComesBack(const Contour& path, double tolerance)
{
    const Point start = path.GetStartPoint();
    const Point end = path.GetEndPoint();
    return Length(end - start) <= tolerance || std::max(std::abs(start.x), std::abs(end.x)) <= tolerance;
}

Contours JoinPieces(const Contour& profile, double tolerance)
{
    using Place = qd2dPoint<double>;
    Contours paths;
    for (const auto& path : qd2dContourContinuousSplitter::Split(profile, tolerance))
        paths.push_back(std::move(*path));
    JoinInOrder(paths);
    DropRepetitions(paths, tolerance);
    if (IsLoopWithGaps(paths))
        return paths;
    for (const double gap : {tolerance, kLargestGap})
        for (std::size_t i = 0; i < paths.size(); ++i)
        {
            const auto continues = [&](Contour& other)
            { return !ComesBack(other, tolerance) && Join(paths[i], other, gap); };
            while (!ComesBack(paths[i], tolerance))
            {
                const auto next = std::find_if(paths.begin() + i + 1, paths.end(), continues);
                if (next == paths.end())
                    break;
                paths.erase(next);
            }
        }
    const auto isCrumb = [&](const Contour& path)
    { return path.GetLength() <= kLargestGap && !dynamic_cast<const Place*>(path.GetElements().front().Get()); };
    if (!std::ranges::all_of(paths, isCrumb))
        std::erase_if(paths, isCrumb);
    CloseLoops(paths);
    return paths;
}
} // namespace cadcam::qdRevolvedProfileNormalization
