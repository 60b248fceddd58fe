#include "qdVerifierCore/src/workpiece/MeshNails.h"

#include "foundation/qdException.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "foundation/qdvProgressStepper.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/workpiece/NailOps.h"
#include "qdVerifierCore/src/workpiece/ToNewZ.h"
#include "qdVerifierUtil/src/log/LogLine.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

namespace Verifier::MeshNails
{
namespace
{
using Point = cadcam::qdTPoint3d<double>;

constexpr float kSmallestSlope = 0.0001f; ///< of the normal of a steep wall along the nail

/// Where an edge passes a row. Neighbours that share the edge get the same number to the last bit.
double GetColumnAt(const Point& a, const Point& b, double row)
{
    const auto [low, high] = a.y < b.y ? std::pair(a, b) : std::pair(b, a);
    return low.x + (row - low.y) * (high.x - low.x) / (high.y - low.y);
}

/// The first grid line at or behind a place.
std::int32_t FindLine(double place, std::int32_t count)
{
    return static_cast<std::int32_t>(std::clamp(std::ceil(place), 0.0, static_cast<double>(count)));
}

/// A triangle over a grid whose lines have the coordinates 0, 1, 2 ... Lines on its lower and left sides are in it,
/// those on the others aren't.
class Triangle
{
public:
    explicit Triangle(const std::array<Point, 3>& corners)
        : m_corners(corners), m_normal(Cross(corners[1] - corners[0], corners[2] - corners[0]))
    {
    }

    bool IsUpright() const { return m_normal.z == 0; }

    /// The unit normal when the grid lines have those distances.
    util::Vector GetNormal(double spacingX, double spacingY) const
    {
        return util::Vector(Normalized(Point{m_normal.x / spacingX, m_normal.y / spacingY, m_normal.z}));
    }

    template <class Use>
    void ForNails(std::int32_t countX, std::int32_t countY, const Use& use) const
    {
        const auto [lowest, highest] = std::minmax({m_corners[0].y, m_corners[1].y, m_corners[2].y});
        const std::int32_t end = FindLine(highest, countY);
        for (std::int32_t j = FindLine(lowest, countY); j < end; ++j)
        {
            const auto [from, to] = FindColumns(j);
            const std::int32_t last = FindLine(to, countX);
            for (std::int32_t i = FindLine(from, countX); i < last; ++i)
                use(i, j, GetHeight(i, j));
        }
    }

private:
    std::pair<double, double> FindColumns(double row) const
    {
        std::array<double, 2> columns{};
        int found = 0;
        for (int k = 0; k < 3; ++k)
        {
            const Point& a = m_corners[k];
            const Point& b = m_corners[(k + 1) % 3];
            if ((a.y <= row) != (b.y <= row))
                columns[found++] = GetColumnAt(a, b, row);
        }
        return std::minmax(columns[0], columns[1]);
    }

    /// Steep triangles magnify rounding, but nothing lies outside them.
    double GetHeight(double x, double y) const
    {
        const Point& corner = m_corners[0];
        const double height = corner.z - ((x - corner.x) * m_normal.x + (y - corner.y) * m_normal.y) / m_normal.z;
        const auto [lowest, highest] = std::minmax({m_corners[0].z, m_corners[1].z, m_corners[2].z});
        return std::clamp(height, lowest, highest);
    }

    std::array<Point, 3> m_corners;
    Point m_normal;
};

/// Calls `use` with every place where a nail passes through the mesh: the nail's index, the height, and the normal. A
/// nail that runs through an edge or a corner meets only one of the triangles there, so that it enters a closed mesh as
/// often as it leaves it.
template <class Use>
void ForCrossings(const Mesh& mesh, std::uint32_t direction, const Scaling& first, const Scaling& second, float base,
    qdKinetraVerifierProgressHandler* progressHandler, const Use& use)
{
    constexpr std::int32_t kMeshImport = 2;
    constexpr std::int32_t kReports = 100;
    if (progressHandler)
        progressHandler->SetOperationKind(kMeshImport);
    const std::size_t trianglesPerReport = mesh.GetTrianglesCount() / kReports + 1;
    qdvProgressStepper progress(progressHandler, 1, kReports);

    for (std::size_t triangle = 0; triangle < mesh.GetTrianglesCount(); ++triangle)
    {
        if (triangle % trianglesPerReport == 0)
            progress.Update(static_cast<std::int32_t>(triangle / trianglesPerReport));
        if (progress.IsAborted())
            misc::ThrowException("User canceled.");

        std::array<Point, 3> corners;
        for (int k = 0; k < 3; ++k)
        {
            const util::Vector corner = util::ToNewZ(direction, mesh.GetTriangleVertex(triangle, k));
            corners[k] = {(static_cast<double>(corner.x) - first.start) / first.spacing,
                (static_cast<double>(corner.y) - second.start) / second.spacing, static_cast<double>(corner.z) - base};
        }
        const Triangle shadow(corners);
        if (shadow.IsUpright())
            continue;
        const util::Vector normal = shadow.GetNormal(first.spacing, second.spacing);
        shadow.ForNails(first.count, second.count,
            [&](std::int32_t i, std::int32_t j, double height)
            { use(static_cast<std::size_t>(first.count) * j + i, static_cast<float>(height), normal); });
    }
    progress.Finish();
}

/// Calls `use` with the points that lie in one place of the nail, up to one behind the last, and with how many more of
/// them look down than up.
template <class Use>
void ForPlaces(const qdvNail& nail, const Use& use)
{
    constexpr float kSamePlace = 0.0001f;
    for (auto first = nail.begin(); first != nail.end();)
    {
        int change = 0;
        auto last = first;
        for (; last != nail.end() && last->height - first->height <= kSamePlace; ++last)
            change += NailOps::HasDownwardNormal(*last) ? 1 : -1;
        use(first, last, change);
        first = last;
    }
}

const qdvSurfaceElement& FindPoint(const qdvSurfaceElement* first, const qdvSurfaceElement* last, bool looksDown)
{
    return *std::find_if(
        first, last, [looksDown](const qdvSurfaceElement& p) { return NailOps::HasDownwardNormal(p) == looksDown; });
}

/// What any of the solids encloses; they may all be inside out. Nothing is told when a surface is missing or doubled.
std::optional<qdvNail> UniteSolids(const qdvNail& nail)
{
    qdvNail united;
    int depth = 0;
    ForPlaces(nail,
        [&](auto first, auto last, int change)
        {
            const bool wasOutside = depth == 0;
            depth += change;
            if (wasOutside != (depth == 0))
                united.push_back(FindPoint(first, last, change > 0));
        });
    return depth == 0 ? std::optional(std::move(united)) : std::nullopt;
}

/// One point for each place. Where as many look up as down, there may be no surface, or a doubled one.
qdvNail MergePlaces(const qdvNail& nail, bool withBalancedOnes)
{
    qdvNail merged;
    ForPlaces(nail,
        [&](auto first, auto last, int change)
        {
            if (change != 0 || withBalancedOnes)
                merged.push_back(FindPoint(first, last, change >= 0));
        });
    return merged;
}

/// Makes stretches of material, which begin with a surface that looks down and end with one that looks up.
void PairPoints(qdvNail& nail)
{
    if (nail.size() % 2 != 0)
    {
        const auto odd = NailOps::HasDownwardNormal(nail.front()) ? nail.end() - 1 : nail.begin();
        nail.erase(odd, odd + 1);
    }
    bool entersMaterial = true;
    for (qdvSurfaceElement& point : nail)
    {
        if (NailOps::HasDownwardNormal(point) != entersMaterial)
            NailOps::FlipNormal(point);
        float& slope = point.data.normal.z;
        slope = entersMaterial ? std::min(slope, -kSmallestSlope) : std::max(slope, kSmallestSlope);
        entersMaterial = !entersMaterial;
    }
}

/// Makes the most of the places where a nail passes through a mesh.
qdvNail FindStretches(const qdvNail& crossings)
{
    std::optional<qdvNail> nail = UniteSolids(crossings);
    if (!nail)
    {
        nail = MergePlaces(crossings, false);
        if (nail->size() % 2 != 0)
            if (qdvNail all = MergePlaces(crossings, true); all.size() % 2 == 0)
                nail = std::move(all);
    }
    PairPoints(*nail);
    return std::move(*nail);
}

bool HasOpenBottom(
    const Mesh& mesh, const Scaling& x, const Scaling& y, qdKinetraVerifierProgressHandler* progressHandler)
{
    std::vector<std::uint32_t> crossings(static_cast<std::size_t>(x.count) * y.count);
    ForCrossings(mesh, 2, x, y, 0, progressHandler,
        [&crossings](std::size_t nail, float, const util::Vector&) { ++crossings[nail]; });
    const auto isSingle = [&](std::int32_t i, std::int32_t j)
    { return crossings[static_cast<std::size_t>(x.count) * j + i] == 1; };
    for (std::int32_t j = 1; j < y.count; ++j)
        for (std::int32_t i = 1; i < x.count; ++i)
            if (isSingle(i, j) && isSingle(i - 1, j) && isSingle(i, j - 1) && isSingle(i - 1, j - 1))
                return true;
    return false;
}
} // namespace

Scaling MoveInside(Scaling axis)
{
    const float margin = 0.001f * axis.spacing;
    axis.start += margin;
    axis.spacing -= 2 * margin / static_cast<float>(axis.count - 1);
    return axis;
}

std::vector<qdvNail> FindMaterial(const Mesh& mesh, std::uint32_t direction, const Scaling& first,
    const Scaling& second, float base, qdKinetraVerifierProgressHandler* progressHandler)
{
    std::vector<qdvNail> nails(static_cast<std::size_t>(first.count) * second.count);
    ForCrossings(mesh, direction, first, second, base, progressHandler,
        [&nails](std::size_t nail, float height, const util::Vector& normal)
        { nails[nail].push_back(MakeInitialPoint(height, normal)); });
    for (qdvNail& nail : nails)
    {
        std::ranges::stable_sort(nail, {}, &qdvSurfaceElement::height);
        nail = FindStretches(nail);
    }
    return nails;
}

/// Every triangle gets a prism below it. Where two of them touch, their sides cancel each other out.
MeshPointer CloseBottom(const MeshPointer& mesh, const Scaling& x, const Scaling& y, float height,
    qdKinetraVerifierProgressHandler* progressHandler)
{
    if (!HasOpenBottom(*mesh, x, y, progressHandler))
        return mesh;
    LogLine() << "Detected open Z-bottom => closing.";
    Mesh::Points points;
    Mesh::Triangles triangles;
    for (std::size_t triangle = 0; triangle < mesh->GetTrianglesCount(); ++triangle)
    {
        const auto first = static_cast<std::uint32_t>(points.size());
        for (int k = 0; k < 3; ++k)
            points.push_back(mesh->GetTriangleVertex(triangle, k));
        for (int k = 0; k < 3; ++k)
        {
            const auto& corner = points[first + k];
            points.push_back({corner.x, corner.y, height});
        }
        constexpr std::uint32_t kPrism[][3] = {
            {0, 1, 2}, {3, 5, 4}, {3, 4, 1}, {3, 1, 0}, {4, 5, 2}, {4, 2, 1}, {5, 3, 0}, {5, 0, 2}};
        for (const auto& [a, b, c] : kPrism)
            triangles.push_back({.vertexIndices = {first + a, first + b, first + c}});
    }
    return misc::MakeAutoPointer<Mesh>(points, triangles, mesh->GetUnits());
}
} // namespace Verifier::MeshNails
