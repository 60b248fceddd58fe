/*
 * Tests whether two triangles go through each other, with the edges of each against the inside of
 * the other, as one alone may have all the piercing edges. Corners are indices into one list of
 * vertices, and edges that end in a shared index are skipped.
 */
#include "qdVerifierCore/src/triangulation/CutEachOther.h"

#include <algorithm>

namespace Verifier::Dual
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
    // Ends on different sides of the plane give volumes of opposite sign; an end on the plane
    // gives 0 and is no cut.
    if (GetVolume(a, b, c, start) * GetVolume(a, b, c, end) >= 0)
        return false;
    // Three equal signs mean that the line passes inside all edges.
    const double first = GetVolume(start, end, a, b);
    return first * GetVolume(start, end, b, c) > 0 && first * GetVolume(start, end, c, a) > 0;
}

bool Cuts(std::span<const Vector> vertices, const Corners& corners, const Corners& others)
{
    const auto getPlace = [&](std::uint32_t corner) { return Point(vertices[corner]); };
    const auto isShared = [&](std::uint32_t corner) { return std::ranges::find(others, corner) != others.end(); };
    const std::array triangle{getPlace(others[0]), getPlace(others[1]), getPlace(others[2])};
    for (int i = 0; i < 3; ++i)
        if (const std::uint32_t start = corners[i], end = corners[(i + 1) % 3];
            !isShared(start) && !isShared(end) && Pierces(getPlace(start), getPlace(end), triangle))
            return true;
    return false;
}
} // namespace

bool CutEachOther(std::span<const Vector> vertices, const Corners& first, const Corners& second)
{
    return Cuts(vertices, first, second) || Cuts(vertices, second, first);
}
} // namespace Verifier::Dual
