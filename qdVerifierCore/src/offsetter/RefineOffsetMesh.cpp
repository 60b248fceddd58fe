#include "qdVerifierCore/src/offsetter/RefineOffsetMesh.h"

#include "foundation/ParallelFor.h"
#include "qdVerifierCore/src/offsetter/OffsetSurface.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"
#include "qdVerifierCore/src/triangulation/reduction/CutEachOther.h"
#include "qdVerifierCore/src/triangulation/reduction/ReduceSurface.h"
#include "qdVerifierCore/src/triangulation/reduction/Untangle.h"
#include "qdVerifierUtil/src/log/WorkWatch.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <map>
#include <set>

namespace Verifier
{
namespace
{
using Point = OffsetSurface::Point;
using Corners = std::array<Dual::Vector, 3>;

class Refiner
{
public:
    Refiner(const cadcam::qdTMesh<float>& mesh, const OffsetSurface& offset, const OffsetRefinement& how,
        qdKinetraVerifierProgressHandler* progressHandler)
        : m_surface(Dual::ToSurface(mesh)),
          m_offset(offset),
          m_how(how),
          m_tolerance(kMargin * how.tolerance),
          m_progressHandler(progressHandler)
    {
    }

    /// Those from some on go to the surface. What lies beyond a sharp edge goes right there, in any order, and may fold
    /// the mesh. Unless it may, the point that has moved farthest goes half its way back where triangles cut each
    /// other, and strays only if there is another chance for it.
    void MovePoints(std::size_t begin = 0, bool mayStray = true)
    {
        auto& vertices = m_surface.vertices;
        const std::vector<Dual::Vector> before = vertices;
        const std::vector<Point> ways = FindWaysDown();
        ForAll(vertices.size() - begin,
            [&](std::size_t i) { vertices[begin + i] = FindPlace(vertices[begin + i], ways[begin + i]); });
        const auto getLength = [&](std::uint32_t corner) { return Length(vertices[corner] - before[corner]); };
        const auto goBack = [&](std::uint32_t corner)
        { return getLength(corner) < kNear * m_tolerance ? before[corner] : (vertices[corner] + before[corner]) / 2; };
        const auto getWay = [&](std::uint32_t corner)
        { return mayStray || !Strays(goBack(corner)) ? getLength(corner) : 0; };
        for (bool isAnyBack = !m_how.mayFold; std::exchange(isAnyBack, false);)
            for (const auto& [first, second] : Dual::FindCuts(m_surface))
            {
                const std::uint32_t farthest =
                    std::ranges::max({first[0], first[1], first[2], second[0], second[1], second[2]}, {}, getWay);
                if (getWay(farthest) > 0 && Dual::CutEachOther(vertices, first, second))
                {
                    vertices[farthest] = goBack(farthest);
                    isAnyBack = true;
                }
            }
    }

    /// Halves the longest sides of triangles that stray, in both triangles at the side. It doesn't help where a corner
    /// has found no place on the surface, or where triangles get smaller, but not nearer to it. Returns whether the
    /// latter has happened nowhere, and ends there if another way is left.
    bool AddPoints()
    {
        constexpr double kFew = 0.001;         // of the triangles; they may vanish when others are left out
        const int rounds = 2 * m_how.halvings; // the sides of a square and its diagonal take turns
        std::vector<Progress> progress;
        const auto strays = [&](std::uint32_t corner) { return Strays(m_surface.vertices[corner]); };
        for (int round = 0; round < rounds; ++round)
        {
            progress.resize(m_surface.triangles.size());
            ForAll(progress.size(),
                [&](std::size_t i)
                {
                    Progress& ofTriangle = progress[i];
                    if (ofTriangle.isDone)
                        return;
                    const double error = GetError(i);
                    ofTriangle.isDone =
                        error <= m_tolerance * kNearly || std::ranges::any_of(m_surface.triangles[i].corners, strays);
                    if (!ofTriangle.isDone)
                        ofTriangle.Add(error, GetLength(GetSide(i, FindLongestSide(i))));
                });
            const auto inVain = std::ranges::count(progress, true, &Progress::isInVain);
            if (!m_how.isLastWay && inVain > kFew * static_cast<double>(progress.size()))
                return false;
            std::map<Side, std::uint32_t> middles;
            for (std::size_t i = 0; i < progress.size(); ++i)
                if (!progress[i].isDone)
                    middles.emplace(GetSide(i, FindLongestSide(i)), 0);
            if (middles.empty())
                break;
            const std::size_t first = m_surface.vertices.size();
            for (auto& [side, middle] : middles)
            {
                middle = static_cast<std::uint32_t>(m_surface.vertices.size());
                const auto [a, b] = side;
                m_surface.vertices.push_back((m_surface.vertices[a] + m_surface.vertices[b]) / 2);
            }
            const auto isHalved = [&](const Side& side) { return middles.contains(side); };
            for (std::size_t i = 0; i < m_surface.triangles.size(); ++i) // also those that are added
                for (int side = FindLongestSide(i, isHalved); side >= 0; side = FindLongestSide(i, isHalved))
                {
                    Dual::Triangle other = m_surface.triangles[i];
                    const std::uint32_t middle = middles.at(GetSide(i, side));
                    m_surface.triangles[i].corners[(side + 1) % 3] = middle;
                    other.corners[side] = middle;
                    m_surface.triangles.push_back(other);
                    progress[i].isDone = false;
                    progress.push_back(Progress(progress[i]));
                }
            MovePoints(first);
        }
        return true;
    }

    void Untangle()
    {
        constexpr std::array kAnyRoom{std::numeric_limits<float>::infinity()};
        Dual::Untangle(
            m_surface, Dual::FindCuts(m_surface), kAnyRoom,
            [this](const Corners& corners) { return IsNearEnough(corners); }, m_progressHandler);
    }

    void Reduce()
    {
        const auto most = static_cast<float>(m_tolerance);
        Dual::ReduceSurface(m_surface, {most, most}, qdvTriangulator::GetThreadCount(), m_progressHandler,
            [this](const Corners& corners) { return IsNearEnough(corners); });
    }

    /// Where parts of the surface touch, they stay apart by as little as there is: an edge of both would have four
    /// triangles.
    void KeepPartsApart()
    {
        std::set<std::array<float, 3>> taken;
        for (Dual::Vector& vertex : m_surface.vertices)
            while (!taken.insert({vertex.x, vertex.y, vertex.z}).second)
                vertex.x = std::nextafter(vertex.x, std::numeric_limits<float>::max());
    }

    double GetLargestError() const
    {
        std::vector<double> errors(m_surface.triangles.size());
        ForAll(errors.size(), [&](std::size_t i) { errors[i] = GetError(i); });
        return errors.empty() ? std::numeric_limits<double>::max() : std::ranges::max(errors);
    }

    std::size_t CountCuts() const { return Dual::FindCuts(m_surface).size(); }

    misc::qdAutoPointer<cadcam::qdTMesh<float>> CreateMesh() const
    {
        return qdvExtFieldTriangulator(m_surface).CreateMesh();
    }

private:
    using Side = std::pair<std::uint32_t, std::uint32_t>; ///< its ends, the lower one first

    /// What halving has brought for a triangle and those that it is a part of.
    struct Progress
    {
        /// Takes no notice of triangles that are long for their error: they stray no less until they are as short as
        /// wide.
        void Add(double error, double longestSide)
        {
            constexpr double kLess = 0.7;
            constexpr double kLong = 5; // times the error
            constexpr int kMostInVain = 3;
            if (error < kLess * leastError)
            {
                leastError = error;
                inVain = 0;
            }
            else if (longestSide < kLong * error)
                isDone = isInVain = ++inVain > kMostInVain;
        }

        double leastError = std::numeric_limits<double>::max();
        int inVain = 0;
        bool isInVain = false;
        bool isDone = false;
    };

    /// Calls `work(i)` for all indices on all threads.
    template <class Work>
    void ForAll(std::size_t count, const Work& work) const
    {
        WorkWatch watch(m_progressHandler, static_cast<std::int32_t>(count));
        misc::ParallelForMany(count,
            [&](std::size_t i)
            {
                if (watch.GoesOn())
                    work(i);
            });
        watch.Finish();
    }

    /// For each vertex, the direction to the target that is square to the triangles around it.
    std::vector<Point> FindWaysDown() const
    {
        std::vector<Point> ways(m_surface.vertices.size());
        for (const Dual::Triangle& triangle : m_surface.triangles)
        {
            const auto& [a, b, c] = triangle.corners;
            const Point corner(m_surface.vertices[a]);
            const Point normal = Cross(Point(m_surface.vertices[b]) - corner, Point(m_surface.vertices[c]) - corner);
            for (const std::uint32_t vertex : triangle.corners)
                ways[vertex] += m_how.isShrunk ? normal : -normal;
        }
        for (Point& way : ways)
            if (const double length = Length(way); length > 0)
                way = way / length;
        return ways;
    }

    /// In a narrow gap, the nearest place is on one of its sides, but a vertex belongs on its bottom.
    Dual::Vector FindPlace(const Dual::Vector& vertex, const Point& wayDown) const
    {
        const Point place(vertex);
        const double depth = m_offset.FindDepth(place, wayDown, m_how.precision).value_or(0);
        return Dual::Vector(m_offset.FindNearest(place + wayDown * depth));
    }

    bool Strays(const Dual::Vector& place) const { return GetError({place, place, place}) > m_tolerance * kNearly; }

    double GetError(std::size_t triangle) const
    {
        const auto& [a, b, c] = m_surface.triangles[triangle].corners;
        return GetError({m_surface.vertices[a], m_surface.vertices[b], m_surface.vertices[c]});
    }
    double GetError(const Corners& corners) const
    {
        return m_offset.GetLargestError({Point(corners[0]), Point(corners[1]), Point(corners[2])}, m_tolerance);
    }

    bool IsNearEnough(const Corners& corners) const { return GetError(corners) <= m_tolerance * kNearly; }

    Side GetSide(std::size_t triangle, int side) const
    {
        const auto& corners = m_surface.triangles[triangle].corners;
        return std::minmax(corners[side], corners[(side + 1) % 3]);
    }

    float GetLength(const Side& side) const
    {
        return Length(m_surface.vertices[side.first] - m_surface.vertices[side.second]);
    }

    int FindLongestSide(std::size_t triangle) const
    {
        return FindLongestSide(triangle, [](const Side&) { return true; });
    }

    /// Among some. Below 0 if there is none.
    template <class IsWanted>
    int FindLongestSide(std::size_t triangle, const IsWanted& isWanted) const
    {
        int longest = -1;
        float most = -1;
        for (int i = 0; i < 3; ++i)
        {
            const Side side = GetSide(triangle, i);
            const float length = GetLength(side);
            if (length > most && isWanted(side))
            {
                most = length;
                longest = i;
            }
        }
        return longest;
    }

    static constexpr double kNear = 0.1;    ///< of the tolerance: too little to halve
    static constexpr double kMargin = 0.95; ///< for rounding, and what errors are told too high
    static constexpr double kNearly = 1.001;

    Dual::Surface m_surface;
    const OffsetSurface& m_offset;
    OffsetRefinement m_how;
    double m_tolerance;
    qdKinetraVerifierProgressHandler* m_progressHandler;
};
} // namespace

std::optional<RefinedOffsetMesh> RefineOffsetMesh(const cadcam::qdTMesh<float>& mesh, const OffsetSurface& surface,
    const OffsetRefinement& how, qdKinetraVerifierProgressHandler* progressHandler)
{
    Refiner refiner(mesh, surface, how, progressHandler);
    refiner.MovePoints();
    if (!refiner.AddPoints())
        return {};
    refiner.Untangle();
    refiner.Reduce();
    if (!how.mayFold)
        refiner.MovePoints(0, false); // where there was no room before
    refiner.KeepPartsApart();
    const auto refined = refiner.CreateMesh();
    refined->SetUnits(mesh.GetUnits(), true);
    return RefinedOffsetMesh{refined, refiner.GetLargestError(), refiner.CountCuts()};
}
} // namespace Verifier
