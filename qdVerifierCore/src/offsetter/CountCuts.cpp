#include "qdVerifierCore/src/offsetter/CountCuts.h"

#include "foundation/ParallelFor.h"

#include <algorithm>
#include <atomic>

namespace Verifier
{
namespace
{
using Point = cadcam::qdTPoint3d<double>;

double GetVolume(const Point& a, const Point& b, const Point& c, const Point& d)
{
    return Dot(Cross(b - a, c - a), d - a);
}

/// Whether a line between two places goes through the inside of a triangle.
bool Pierces(const Point& start, const Point& end, const std::array<Point, 3>& triangle)
{
    const auto& [a, b, c] = triangle;
    if (GetVolume(a, b, c, start) * GetVolume(a, b, c, end) >= 0)
        return false;
    const double first = GetVolume(start, end, a, b);
    return first * GetVolume(start, end, b, c) > 0 && first * GetVolume(start, end, c, a) > 0;
}

struct Box
{
    std::uint32_t triangle;
    Dual::Vector lowest;
    Dual::Vector highest;
};

class CutCounter
{
public:
    explicit CutCounter(const Dual::Surface& surface) : m_surface(surface)
    {
        for (std::uint32_t i = 0; i < surface.triangles.size(); ++i)
        {
            const auto& [first, second, third] = surface.triangles[i].corners;
            Box box{i, surface.vertices[first], surface.vertices[first]};
            for (const std::uint32_t corner : {second, third})
                for (int axis = 0; axis < 3; ++axis)
                {
                    const float place = surface.vertices[corner][axis];
                    box.lowest[axis] = std::min(box.lowest[axis], place);
                    box.highest[axis] = std::max(box.highest[axis], place);
                }
            m_boxes.push_back(box);
        }
        std::ranges::sort(m_boxes, {}, [](const Box& box) { return box.lowest.x; });
    }

    std::size_t Count() const
    {
        std::atomic<std::size_t> count = 0;
        misc::ParallelFor(static_cast<std::int32_t>(m_boxes.size()),
            [&](std::int32_t i)
            {
                const Box& box = m_boxes[i];
                for (std::size_t j = i + 1; j < m_boxes.size() && m_boxes[j].lowest.x <= box.highest.x; ++j)
                    if (const Box& other = m_boxes[j];
                        box.lowest.y <= other.highest.y && other.lowest.y <= box.highest.y &&
                        box.lowest.z <= other.highest.z && other.lowest.z <= box.highest.z &&
                        (Cuts(box.triangle, other.triangle) || Cuts(other.triangle, box.triangle)))
                        ++count;
            });
        return count;
    }

private:
    std::array<Point, 3> GetPlaces(std::uint32_t triangle) const
    {
        const auto& [a, b, c] = m_surface.triangles[triangle].corners;
        return {Point(m_surface.vertices[a]), Point(m_surface.vertices[b]), Point(m_surface.vertices[c])};
    }

    /// Whether a side of the one goes through the other.
    bool Cuts(std::uint32_t triangle, std::uint32_t other) const
    {
        const auto places = GetPlaces(triangle);
        const auto& corners = m_surface.triangles[triangle].corners;
        const auto& others = m_surface.triangles[other].corners;
        const auto isShared = [&](int i) { return std::ranges::find(others, corners[i]) != others.end(); };
        for (int i = 0; i < 3; ++i)
            if (const int next = (i + 1) % 3;
                !isShared(i) && !isShared(next) && Pierces(places[i], places[next], GetPlaces(other)))
                return true;
        return false;
    }

    const Dual::Surface& m_surface;
    std::vector<Box> m_boxes; ///< from the lowest X up
};
} // namespace

std::size_t CountCuts(const Dual::Surface& surface)
{
    return CutCounter(surface).Count();
}
} // namespace Verifier
