#include "qdVerifierCore/src/triangulation/reduction/TidyThinTriangles.h"

#include "qdVerifierCore/src/triangulation/reduction/ComingTriangles.h"

#include <cmath>

namespace Verifier::Dual
{
namespace
{
constexpr std::uint32_t kNone = SurfaceFans::kNone;
constexpr float kFlat = 1.0f / 64; ///< of the tolerance: corners that lie nearer to a side lie on it

class Tidier
{
public:
    Tidier(std::span<Vector> vertices, std::span<Triangle* const> triangles, SurfaceFans& fans, TriangleFinder& finder,
        float tolerance)
        : m_vertices(vertices), m_triangles(triangles), m_fans(fans), m_finder(finder), m_tolerance(tolerance)
    {
    }

    /// Removes triangles without an area. Several of them may lie on one another, and only the outermost one can be
    /// turned at first.
    void Run()
    {
        std::vector<std::uint32_t> thin;
        for (std::uint32_t i = 0; i < m_triangles.size(); ++i)
            if (IsThin(*m_triangles[i]))
                thin.push_back(i);
        for (bool isAnyTurned = true; isAnyTurned;)
        {
            isAnyTurned = false;
            for (const std::uint32_t triangle : std::exchange(thin, {}))
                if (const std::uint32_t other = TurnLongSide(triangle); other != kNone)
                {
                    isAnyTurned = true;
                    thin.insert(thin.end(), {triangle, other});
                }
                else
                    thin.push_back(triangle);
            std::erase_if(thin, [&](std::uint32_t triangle) { return !IsThin(*m_triangles[triangle]); });
        }
        for (const std::uint32_t triangle : thin)
            Widen(triangle);
    }

private:
    /// The corner opposite to the long side of a triangle without an area.
    std::uint32_t FindCornerOfLongSide(std::uint32_t triangle) const
    {
        const auto getOppositeLength = [this](std::uint32_t corner)
        {
            const std::uint32_t next = SurfaceFans::GetNext(corner);
            return Length(
                m_vertices[m_fans.GetVertex(next)] - m_vertices[m_fans.GetVertex(SurfaceFans::GetNext(next))]);
        };
        return std::ranges::max({3 * triangle, 3 * triangle + 1, 3 * triangle + 2}, {}, getOppositeLength);
    }

    /// Gives a triangle without an area, which can't be turned, a very small one. Some programs leave out triangles
    /// without any when they read a file, which leaves a hole. Of several on one line, the outermost one takes a corner
    /// of the next one with it.
    void Widen(std::uint32_t triangle)
    {
        constexpr float kLeast = 1e-4f; // of the way to the corner beyond the long side; floats may need more
        const std::uint32_t corner = FindCornerOfLongSide(triangle);
        const std::uint32_t beyond = m_fans.FindBeyond(corner);
        if (beyond == kNone || !HasArea(beyond / 3))
            return;
        Vector& place = m_vertices[m_fans.GetVertex(corner)];
        const Vector way = m_vertices[m_fans.GetVertex(beyond)] - place;
        for (float share = kLeast; share < 1 && !HasArea(triangle); share *= 2)
            place += way * share;
    }

    bool HasArea(std::uint32_t triangle) const
    {
        const auto& [a, b, c] = m_triangles[triangle]->corners;
        return Cross(m_vertices[b] - m_vertices[a], m_vertices[c] - m_vertices[a]) != Vector();
    }

    bool IsThin(const Triangle& triangle) const
    {
        const auto& [a, b, c] = triangle.corners;
        const Vector next = m_vertices[b] - m_vertices[a];
        const Vector last = m_vertices[c] - m_vertices[a];
        return !triangle.IsRemoved() && GetShape(next, last, Length(Cross(next, last))) < kThinnest;
    }

    /// Turns the long side of a triangle without an area, in which one corner lies on the opposite side. That side then
    /// leads from this corner to the triangle beyond, which it divides. Returns the triangle beyond, if it can be done.
    std::uint32_t TurnLongSide(std::uint32_t triangle)
    {
        if (m_triangles[triangle]->IsRemoved())
            return kNone;
        const auto getPlace = [this](std::uint32_t corner) { return m_vertices[m_fans.GetVertex(corner)]; };
        const std::uint32_t corner = FindCornerOfLongSide(triangle);
        const Vector place = getPlace(corner);
        const Vector next = getPlace(SurfaceFans::GetNext(corner)) - place;
        const Vector last = getPlace(SurfaceFans::GetNext(SurfaceFans::GetNext(corner))) - place;
        const float shape = GetShape(next, last, Length(Cross(next, last)));
        const std::uint32_t beyond = m_fans.FindBeyond(corner);
        if (beyond == kNone || m_fans.AreJoined(m_fans.GetVertex(corner), m_fans.GetVertex(beyond)))
            return kNone;
        const Triangle& other = *m_triangles[beyond / 3];
        const Vector opposite = getPlace(beyond) - place;
        const Vector first = Cross(next, opposite);
        const Vector second = Cross(opposite, last);
        const Vector whole = Cross(last - opposite, next - opposite); // a thin one may look otherwise than the surface
        const float area = Length(whole);
        const bool areOnOneLine = shape == 0 && area == 0; // then shorter sides bring each of them beside others
        if (areOnOneLine ? Length(opposite) >= Length(last - next)
                         : std::abs(Dot(whole, next)) > m_tolerance * kFlat * area || Dot(first, whole) <= 0 ||
                               Dot(second, whole) <= 0 ||
                               std::min(GetShape(next, opposite, Length(first)),
                                   GetShape(opposite, last, Length(second))) <= 2 * shape)
            return kNone;
        const std::uint32_t side = SurfaceFans::GetNext(corner);
        const std::uint32_t from = m_fans.GetVertex(corner);
        const std::uint32_t to = m_fans.GetVertex(beyond);
        m_coming.Clear();
        m_coming.Add(m_vertices, {from, m_fans.GetVertex(side), to});
        m_coming.Add(m_vertices, {from, to, m_fans.GetVertex(SurfaceFans::GetNext(side))});
        if (m_coming.CutAny(m_vertices, {&m_finder}, [this](std::uint32_t i) { return m_triangles[i]->corners; }))
            return kNone;
        m_fans.TurnSide(corner, beyond);
        for (const std::uint32_t turned : {triangle, beyond / 3})
        {
            if (from == to) // they lay back to back
                m_triangles[turned]->Remove();
            m_finder.Change(turned, TriangleFinder::GetHull(m_vertices, *m_triangles[turned]));
        }
        m_triangles[triangle]->normal = other.normal;
        m_triangles[triangle]->kind = other.kind;
        return beyond / 3;
    }

    std::span<Vector> m_vertices;
    std::span<Triangle* const> m_triangles;
    SurfaceFans& m_fans;
    TriangleFinder& m_finder;
    float m_tolerance;
    ComingTriangles m_coming;
};
} // namespace

void TidyThinTriangles(std::span<Vector> vertices, std::span<Triangle* const> triangles, SurfaceFans& fans,
    TriangleFinder& finder, float tolerance)
{
    Tidier(vertices, triangles, fans, finder, tolerance).Run();
}
} // namespace Verifier::Dual
