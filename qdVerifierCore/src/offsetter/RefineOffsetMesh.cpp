#include "qdVerifierCore/src/offsetter/RefineOffsetMesh.h"

#include "foundation/ParallelFor.h"
#include "qdVerifierCore/src/offsetter/OffsetSurface.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"
#include "qdVerifierCore/src/triangulation/reduction/CutEachOther.h"
#include "qdVerifierCore/src/triangulation/reduction/ReduceSurface.h"
#include "qdVerifierUtil/src/log/WorkWatch.h"

#include <algorithm>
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
    Refiner(const cadcam::qdTMesh<float>& mesh, const OffsetSurface& offset, double tolerance, bool mayFold,
        qdKinetraVerifierProgressHandler* progressHandler)
        : m_surface(Dual::ToSurface(mesh)),
          m_offset(offset),
          m_tolerance(kMargin * tolerance),
          m_mayFold(mayFold),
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
        ForAll(vertices.size() - begin, [&](std::size_t i) { vertices[begin + i] = FindPlace(vertices[begin + i]); });
        const auto getLength = [&](std::uint32_t corner) { return Length(vertices[corner] - before[corner]); };
        const auto goBack = [&](std::uint32_t corner)
        { return getLength(corner) < kNear * m_tolerance ? before[corner] : (vertices[corner] + before[corner]) / 2; };
        const auto getWay = [&](std::uint32_t corner)
        { return mayStray || !Strays(goBack(corner)) ? getLength(corner) : 0; };
        for (bool isAnyBack = !m_mayFold; std::exchange(isAnyBack, false);)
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
    /// has found no place on the surface.
    void AddPoints(int rounds)
    {
        std::vector<char> isDone;
        const auto strays = [&](std::uint32_t corner) { return Strays(m_surface.vertices[corner]); };
        for (int round = 0; round < rounds; ++round)
        {
            isDone.resize(m_surface.triangles.size(), false);
            ForAll(isDone.size(),
                [&](std::size_t i)
                {
                    isDone[i] = isDone[i] || GetError(i) <= m_tolerance * kNearly ||
                                std::ranges::any_of(m_surface.triangles[i].corners, strays);
                });
            std::map<Side, std::uint32_t> middles;
            for (std::size_t i = 0; i < isDone.size(); ++i)
                if (!isDone[i])
                    middles.emplace(GetSide(i, FindLongestSide(i, [](const Side&) { return true; })), 0);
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
                    if (i < isDone.size())
                        isDone[i] = false;
                }
            MovePoints(first);
        }
    }

    void Reduce()
    {
        const auto most = static_cast<float>(m_tolerance);
        Dual::ReduceSurface(m_surface, {most, most}, qdvTriangulator::GetThreadCount(), m_progressHandler,
            [this](const Corners& corners) { return GetError(corners) <= m_tolerance * kNearly; });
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

    Dual::Vector FindPlace(const Dual::Vector& vertex) const
    {
        return Dual::Vector(m_offset.FindNearest(Point(vertex)));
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

    Side GetSide(std::size_t triangle, int side) const
    {
        const auto& corners = m_surface.triangles[triangle].corners;
        return std::minmax(corners[side], corners[(side + 1) % 3]);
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
            const float length = Length(m_surface.vertices[side.first] - m_surface.vertices[side.second]);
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
    double m_tolerance;
    bool m_mayFold;
    qdKinetraVerifierProgressHandler* m_progressHandler;
};
} // namespace

RefinedOffsetMesh RefineOffsetMesh(const cadcam::qdTMesh<float>& mesh, const OffsetSurface& surface, double tolerance,
    int halvings, bool mayFold, qdKinetraVerifierProgressHandler* progressHandler)
{
    Refiner refiner(mesh, surface, tolerance, mayFold, progressHandler);
    refiner.MovePoints();
    refiner.AddPoints(2 * halvings); // the sides of a square and its diagonal take turns
    refiner.Reduce();
    if (!mayFold)
        refiner.MovePoints(0, false); // where there was no room before
    refiner.KeepPartsApart();
    const auto refined = refiner.CreateMesh();
    refined->SetUnits(mesh.GetUnits(), true);
    return {refined, refiner.GetLargestError(), refiner.CountCuts()};
}
} // namespace Verifier
