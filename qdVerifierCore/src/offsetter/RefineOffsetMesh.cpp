#include "qdVerifierCore/src/offsetter/RefineOffsetMesh.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdAbortedOperationException.h"
#include "foundation/qdvProgressStepper.h"
#include "meshes/WeldVertices.h"
#include "qdVerifierCore/src/offsetter/OffsetSurface.h"
#include "qdVerifierUtil/src/log/LogLine.h"

#include <OpenMesh/Core/Mesh/TriMesh_ArrayKernelT.hh>

#include <algorithm>
#include <cmath>
#include <limits>
#include <set>

namespace Verifier
{
namespace
{
struct Traits : OpenMesh::DefaultTraits
{
    using Point = OpenMesh::Vec3d;
    VertexAttributes(OpenMesh::Attributes::Status);
    HalfedgeAttributes(OpenMesh::Attributes::PrevHalfedge | OpenMesh::Attributes::Status);
    EdgeAttributes(OpenMesh::Attributes::Status);
    FaceAttributes(OpenMesh::Attributes::Status);
};

using Net = OpenMesh::TriMesh_ArrayKernelT<Traits>;
using Point = OffsetSurface::Point;
using Deviation = OffsetSurface::Deviation;

constexpr std::int32_t kChunk = 256; ///< edges or faces that a thread takes at once

/// Calls `work(i)` for all indices on all threads.
template <class Work>
void ForAll(std::size_t count, const Work& work)
{
    misc::ParallelFor(static_cast<std::int32_t>((count + kChunk - 1) / kChunk),
        [&](std::int32_t chunk)
        {
            const std::size_t first = static_cast<std::size_t>(chunk) * kChunk;
            for (std::size_t i = first; i < std::min(first + kChunk, count); ++i)
                work(i);
        });
}

class Refiner
{
public:
    Refiner(const OffsetSurface& surface, const OffsetRefinement& refinement)
        : m_surface(surface), m_refinement(refinement), m_progress(refinement.progressHandler, 1, refinement.levels + 1)
    {
    }

    /// Triangles that can't be neighbours of the others get points of their own. Returns whether there was none.
    bool Import(const cadcam::qdTMesh<float>& mesh)
    {
        for (const auto& point : mesh.GetPoints())
            m_net.add_vertex({point.x, point.y, point.z});
        bool allFit = true;
        for (const auto& triangle : mesh.GetTriangles())
        {
            std::array<Net::VertexHandle, 3> corners;
            std::ranges::transform(triangle.vertexIndices, corners.begin(),
                [](std::uint32_t index) { return Net::VertexHandle(static_cast<int>(index)); });
            if (m_net.add_face(corners.data(), corners.size()).is_valid())
                continue;
            allFit = false;
            for (Net::VertexHandle& corner : corners)
                corner = m_net.add_vertex(m_net.point(corner));
            m_net.add_face(corners.data(), corners.size());
        }
        return allFit;
    }

    /// Stock surfaces have their points on sharp edges already, so only what is next to one is drawn onto it.
    void MoveOntoSurface()
    {
        std::vector<Point> places(m_net.n_vertices());
        ForAll(places.size(),
            [&](std::size_t i)
            {
                constexpr double kNear = 0.1;
                constexpr double kSmooth = 0.95; // cosine of the angle between two faces
                const Net::VertexHandle vertex(static_cast<int>(i));
                const Point place = GetPlace(vertex);
                const Point direction = m_surface.Measure(place).direction;
                std::vector<Point> around;
                bool isSharp = false;
                for (const auto neighbour : m_net.vv_range(vertex))
                {
                    around.push_back(place + (GetPlace(neighbour) - place) * kNear);
                    isSharp |= Dot(m_surface.Measure(around.back()).direction, direction) < kSmooth;
                }
                const auto onEdge = isSharp ? m_surface.FindBetween(around, m_refinement.precision) : std::nullopt;
                places[i] = onEdge ? *onEdge : m_surface.Push(place);
            });
        for (std::size_t i = 0; i < places.size(); ++i)
            SetPlace(Net::VertexHandle(static_cast<int>(i)), places[i]);
    }

    /// Draws the corners of triangles that look to the wrong side to the middle of their neighbours. Returns what
    /// part of the triangles still does.
    double Unfold()
    {
        constexpr int kMostPasses = 20;
        std::vector<Net::FaceHandle> folded = FindFolded();
        for (int pass = 0; pass < kMostPasses && !folded.empty(); ++pass)
        {
            for (const Net::FaceHandle face : folded)
                for (const Net::VertexHandle corner : m_net.fv_range(face))
                    SetPlace(corner, m_surface.Push(GetMiddleAround(corner)));
            folded = FindFolded();
        }
        return static_cast<double>(folded.size()) / static_cast<double>(m_net.n_faces());
    }

    void Refine()
    {
        std::vector<Net::EdgeHandle> edges(m_net.edges_begin(), m_net.edges_end());
        for (int level = 0; level < m_refinement.levels && !edges.empty(); ++level)
        {
            m_progress.Update(level);
            if (m_progress.IsAborted())
                throw qdAbortedOperationException();
            m_newEdges.clear();
            SplitEdges(edges);
            SplitFaces();
            Flip();
            edges = m_newEdges;
        }
        m_progress.Finish();
    }

    double GetWorstErrorOfEdges() const
    {
        std::vector<double> errors(m_net.n_edges());
        ForAll(errors.size(),
            [&](std::size_t i)
            {
                const Surroundings places = GetSurroundings(Net::EdgeHandle(static_cast<int>(i)));
                errors[i] = Measure(places.start, places.end).error;
            });
        return std::ranges::max(errors);
    }

    /// Their sides don't tell it: a triangle may cut off a sharp edge or a corner.
    double GetWorstErrorOfFaces() const { return std::ranges::max(MeasureFaces(), {}, &Deviation::error).error; }

    /// Neighbours that rounding brings to one place become one point.
    void JoinEqualNeighbours()
    {
        const auto round = [this](Net::VertexHandle vertex) { return cadcam::qdTPoint3d<float>(GetPlace(vertex)); };
        for (const auto edge : m_net.edges())
        {
            const auto side = m_net.halfedge_handle(edge, 0);
            if (round(m_net.from_vertex_handle(side)) == round(m_net.to_vertex_handle(side)) &&
                m_net.is_collapse_ok(side))
                m_net.collapse(side);
        }
        for (const auto face : m_net.faces()) // two triangles back to back are left of a tetrahedron
            if (!m_net.is_boundary(face) && m_net.valence(*m_net.cfv_iter(face)) == 2)
            {
                m_net.delete_face(m_net.opposite_face_handle(m_net.halfedge_handle(face)));
                m_net.delete_face(face);
            }
        m_net.garbage_collection();
    }

    misc::qdAutoPointer<cadcam::qdTMesh<float>> Export(measures::qdMeasurable::Units units) const
    {
        using Mesh = cadcam::qdTMesh<float>;
        Mesh::Points points;
        std::set<std::array<float, 3>> taken;
        for (const auto vertex : m_net.vertices())
        {
            cadcam::qdTPoint3d<float>& point = points.emplace_back(GetPlace(vertex));
            // Where two parts of the surface touch, they stay apart: an edge of both would have four triangles.
            while (!taken.insert({point.x, point.y, point.z}).second && !m_net.is_boundary(vertex))
                point.x = std::nextafter(point.x, std::numeric_limits<float>::max());
        }
        Mesh::Triangles triangles;
        for (const auto face : m_net.faces())
        {
            auto vertex = m_net.cfv_iter(face);
            for (std::uint32_t& corner : triangles.emplace_back().vertexIndices)
                corner = static_cast<std::uint32_t>((vertex++)->idx());
        }
        const auto mesh = misc::MakeAutoPointer<Mesh>(points, triangles, units);
        cadcam::WeldVertices(*mesh, 0); // for triangles that have points of their own
        mesh->UpdateAllTriangleNormals();
        return mesh;
    }

private:
    struct Candidate
    {
        Net::EdgeHandle edge;
        Deviation worst;
    };

    Point GetPlace(Net::VertexHandle vertex) const
    {
        const auto& point = m_net.point(vertex);
        return {point[0], point[1], point[2]};
    }
    void SetPlace(Net::VertexHandle vertex, const Point& place)
    {
        m_net.set_point(vertex, {place.x, place.y, place.z});
    }

    std::array<Point, 3> GetCorners(Net::FaceHandle face) const
    {
        auto vertex = m_net.cfv_iter(face);
        const Point a = GetPlace(*vertex++);
        const Point b = GetPlace(*vertex++);
        return {a, b, GetPlace(*vertex)};
    }

    Point GetMiddleAround(Net::VertexHandle vertex) const
    {
        Point sum;
        for (const auto neighbour : m_net.vv_range(vertex))
            sum += GetPlace(neighbour);
        return sum / static_cast<double>(m_net.valence(vertex));
    }

    std::vector<Net::FaceHandle> FindFolded() const
    {
        std::vector<char> isFolded(m_net.n_faces());
        ForAll(isFolded.size(),
            [&](std::size_t i)
            {
                const auto corners = GetCorners(Net::FaceHandle(static_cast<int>(i)));
                isFolded[i] = !LooksOut(corners[0], corners[1], corners[2]);
            });
        std::vector<Net::FaceHandle> folded;
        for (std::size_t i = 0; i < isFolded.size(); ++i)
            if (isFolded[i])
                folded.emplace_back(static_cast<int>(i));
        return folded;
    }

    /// The corners of the two triangles at an edge: its start, its end, and the third one on its left and right.
    struct Surroundings
    {
        Point start;
        Point end;
        Point left;
        Point right;
    };

    Surroundings GetSurroundings(Net::EdgeHandle edge) const
    {
        const auto halfedge = m_net.halfedge_handle(edge, 0);
        const auto opposite = m_net.opposite_halfedge_handle(halfedge);
        const auto getThird = [this](Net::HalfedgeHandle side)
        { return GetPlace(m_net.to_vertex_handle(m_net.next_halfedge_handle(side))); };
        return {GetPlace(m_net.from_vertex_handle(halfedge)), GetPlace(m_net.to_vertex_handle(halfedge)),
            getThird(halfedge), getThird(opposite)};
    }

    /// Whether a triangle has the surface's outer side where it should be. None that does can cut through others near
    /// it. Across a sharp edge its middle may belong to the other side of the solid; then its corners know better.
    bool LooksOut(const Point& a, const Point& b, const Point& c) const
    {
        const Point normal = Cross(b - a, c - a) * (m_refinement.isInside ? -1.0 : 1.0);
        const auto getDirection = [this](const Point& place) { return m_surface.Measure(place).direction; };
        return Dot(normal, getDirection((a + b + c) / 3)) > 0 ||
               Dot(normal, getDirection(a) + getDirection(b) + getDirection(c)) > 0;
    }

    Deviation Measure(const Point& from, const Point& to) const
    {
        return m_surface.FindWorstPlace(from, to, m_refinement.tolerance);
    }

    void SplitEdges(const std::vector<Net::EdgeHandle>& edges)
    {
        std::vector<Candidate> candidates(edges.size());
        ForAll(edges.size(),
            [&](std::size_t i)
            {
                const Surroundings places = GetSurroundings(edges[i]);
                candidates[i] = {edges[i], Measure(places.start, places.end)};
            });
        std::erase_if(candidates, [this](const Candidate& c) { return c.worst.error <= m_refinement.tolerance; });
        std::ranges::stable_sort(candidates, std::greater(), [](const Candidate& c) { return c.worst.error; });
        for (const Candidate& candidate : candidates)
            SplitEdge(candidate);
    }

    void SplitEdge(const Candidate& candidate)
    {
        constexpr double kFarthest = 4; // in lengths of the edge: the tip of a thin layer
        const auto [start, end, left, right] = GetSurroundings(candidate.edge);
        AddSidesAt(candidate.edge);
        const Point& worst = candidate.worst.place;
        const std::array<Point, 2> sides = {(start + worst) / 2, (worst + end) / 2};
        const auto split = [&](const std::optional<Point>& place)
        {
            if (!place || IsNext(*place, start, end) || !LooksOut(start, *place, left) ||
                !LooksOut(*place, end, left) || !LooksOut(*place, start, right) || !LooksOut(end, *place, right))
                return false;
            AddEdgesAt(m_net.split(candidate.edge, {place->x, place->y, place->z}));
            return true;
        };
        if (split(m_surface.FindBetween(sides, kFarthest * Length(end - start))) || split(m_surface.Push(worst)) ||
            split(m_surface.Push((start + end) / 2)))
            return;
        m_newEdges.push_back(candidate.edge); // there may be room later
        const auto side = m_net.halfedge_handle(candidate.edge, 0);
        for (const auto halfedge : {side, m_net.opposite_halfedge_handle(side)})
            Relax(m_net.to_vertex_handle(m_net.next_halfedge_handle(halfedge)));
    }

    /// Moves a vertex to the middle of its neighbours as long as no triangle folds.
    void Relax(Net::VertexHandle vertex)
    {
        const Point before = GetPlace(vertex);
        SetPlace(vertex, m_surface.Push(GetMiddleAround(vertex)));
        for (const auto face : m_net.vf_range(vertex))
        {
            const auto [a, b, c] = GetCorners(face);
            if (!LooksOut(a, b, c))
                return SetPlace(vertex, before);
        }
        AddEdgesAt(vertex);
    }

    /// Whether a place is so near to one end of an edge that triangles between them would be useless.
    static bool IsNext(const Point& place, const Point& start, const Point& end)
    {
        constexpr double kLeastPart = 0.02;
        return std::min(Length(place - start), Length(place - end)) < kLeastPart * Length(end - start);
    }

    void AddEdgesAt(Net::VertexHandle vertex)
    {
        for (const auto edge : m_net.ve_range(vertex))
            m_newEdges.push_back(edge);
    }

    /// The other sides of both triangles at an edge. Where points lie along a sharp edge, one of these may have to turn
    /// before anything else helps.
    void AddSidesAt(Net::EdgeHandle edge)
    {
        const auto first = m_net.halfedge_handle(edge, 0);
        for (const auto halfedge : {first, m_net.opposite_halfedge_handle(first)})
            for (const auto side : {m_net.next_halfedge_handle(halfedge), m_net.prev_halfedge_handle(halfedge)})
                m_newEdges.push_back(m_net.edge_handle(side));
    }

    /// Where each triangle strays most inside.
    std::vector<Deviation> MeasureFaces() const
    {
        constexpr int kParts = 6;
        std::vector<Deviation> worst(m_net.n_faces());
        ForAll(worst.size(),
            [&](std::size_t face)
            {
                const auto [a, b, c] = GetCorners(Net::FaceHandle(static_cast<int>(face)));
                for (int i = 1; i < kParts - 1; ++i)
                    for (int j = 1; i + j < kParts; ++j)
                    {
                        const Point place = (a * i + b * j + c * (kParts - i - j)) / kParts;
                        if (const double error = std::abs(m_surface.Measure(place).error); error > worst[face].error)
                            worst[face] = {error, place};
                    }
            });
        return worst;
    }

    /// Sharp corners lie inside of triangles whose sides are all right.
    void SplitFaces()
    {
        std::vector<double> errors(m_net.n_faces());
        ForAll(errors.size(),
            [&](std::size_t i)
            {
                const auto [a, b, c] = GetCorners(Net::FaceHandle(static_cast<int>(i)));
                const auto getError = [this](const Point& place) { return std::abs(m_surface.Measure(place).error); };
                const double error = getError((a + b + c) / 3);
                if (error > m_refinement.tolerance &&
                    error > std::max({getError((a + b) / 2), getError((b + c) / 2), getError((c + a) / 2)}))
                    errors[i] = error;
            });
        for (std::size_t i = 0; i < errors.size(); ++i)
            if (errors[i] > 0)
                SplitFace(Net::FaceHandle(static_cast<int>(i)));
    }

    void SplitFace(Net::FaceHandle face)
    {
        constexpr double kInwards = 0.1;
        const auto [a, b, c] = GetCorners(face);
        const Point middle = (a + b + c) / 3;
        const auto nearSide = [&](const Point& from, const Point& to)
        { return (from + to) / 2 * (1 - kInwards) + middle * kInwards; };
        const std::array<Point, 3> sides = {nearSide(a, b), nearSide(b, c), nearSide(c, a)};
        const double size = std::max({Length(b - a), Length(c - b), Length(a - c)});
        for (const auto& place : {m_surface.FindBetween(sides, size), std::optional(m_surface.Push(middle))})
            if (place && LooksOut(a, b, *place) && LooksOut(b, c, *place) && LooksOut(c, a, *place))
            {
                AddEdgesAt(m_net.split(face, {place->x, place->y, place->z}));
                return;
            }
    }

    /// Turns edges in their two triangles where that brings them nearer to the surface, or makes the triangles rounder
    /// and keeps the tolerance.
    void Flip()
    {
        std::sort(m_newEdges.begin(), m_newEdges.end());
        m_newEdges.erase(std::unique(m_newEdges.begin(), m_newEdges.end()), m_newEdges.end());
        for (const Net::EdgeHandle edge : m_newEdges)
        {
            if (m_net.is_boundary(edge) || !m_net.is_flip_ok(edge))
                continue;
            const auto [start, end, left, right] = GetSurroundings(edge);
            if (!LooksOut(right, end, left) || !LooksOut(left, start, right))
                continue;
            const double error = Measure(start, end).error;
            const double flipped = Measure(left, right).error;
            const bool isNearer = flipped < error / 2 && error > m_refinement.tolerance / 4;
            const bool isRounder = flipped <= std::max(error, m_refinement.tolerance / 4) &&
                                   GetCosine(left, start, end) + GetCosine(right, start, end) < -kRounder;
            if (isNearer || isRounder)
                m_net.flip(edge);
        }
    }

    /// Of the angle under which two places are seen.
    static double GetCosine(const Point& from, const Point& a, const Point& b)
    {
        const double lengths = Length(a - from) * Length(b - from);
        return lengths > 0 ? Dot(a - from, b - from) / lengths : 1;
    }

    static constexpr double kRounder = 0.05; ///< more than rounding, so that no edge turns to and fro

    const OffsetSurface& m_surface;
    const OffsetRefinement& m_refinement;
    qdvProgressStepper m_progress;
    Net m_net;
    std::vector<Net::EdgeHandle> m_newEdges;
};
} // namespace

misc::qdAutoPointer<cadcam::qdTMesh<float>> RefineOffsetMesh(
    const cadcam::qdTMesh<float>& mesh, const OffsetSurface& surface, const OffsetRefinement& refinement)
{
    constexpr double kMostFolds = 0.003;
    constexpr double kFarOff = 2;
    Refiner refiner(surface, refinement);
    if (!refiner.Import(mesh) && !refinement.takesAnyMesh)
        return {};
    refiner.MoveOntoSurface();
    if (refiner.Unfold() > kMostFolds && !refinement.takesAnyMesh)
        return {};
    refiner.Refine();
    const double errorOfEdges = refiner.GetWorstErrorOfEdges();
    if (errorOfEdges > kFarOff * refinement.tolerance && !refinement.takesAnyMesh)
        return {};
    const double error = std::max(errorOfEdges, refiner.GetWorstErrorOfFaces());
    if (error > refinement.precision)
    {
        LogLine() << "The offset mesh stays as coarse as its stock: a finer one would stray by " << error << ".";
        return misc::MakeAutoPointer<cadcam::qdTMesh<float>>(mesh);
    }
    if (error > refinement.tolerance)
        LogLine() << "The offset mesh strays by " << error << " where its triangles leave no room for more.";
    refiner.JoinEqualNeighbours();
    return refiner.Export(mesh.GetUnits());
}
} // namespace Verifier
