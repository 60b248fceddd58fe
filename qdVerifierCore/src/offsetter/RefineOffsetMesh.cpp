#include "qdVerifierCore/src/offsetter/RefineOffsetMesh.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdAbortedOperationException.h"
#include "foundation/qdvProgressStepper.h"
#include "meshes/WeldVertices.h"
#include "qdVerifierCore/src/offsetter/OffsetSurface.h"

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
        : m_surface(surface),
          m_refinement(refinement),
          m_tolerance(refinement.tolerance * kMargin),
          m_progress(refinement.progressHandler, 1, refinement.levels + 1)
    {
    }

    /// Triangles that can't be neighbours of the others get points of their own.
    void Import(const cadcam::qdTMesh<float>& mesh)
    {
        for (const auto& point : mesh.GetPoints())
            m_net.add_vertex({point.x, point.y, point.z});
        for (const auto& triangle : mesh.GetTriangles())
        {
            std::array<Net::VertexHandle, 3> corners;
            std::ranges::transform(triangle.vertexIndices, corners.begin(),
                [](std::uint32_t index) { return Net::VertexHandle(static_cast<int>(index)); });
            if (m_net.add_face(corners.data(), corners.size()).is_valid())
                continue;
            for (Net::VertexHandle& corner : corners)
                corner = m_net.add_vertex(m_net.point(corner));
            m_net.add_face(corners.data(), corners.size());
        }
    }

    /// Each vertex goes there along the way that its triangles look. Those that find no room are left out.
    void MoveOntoSurface()
    {
        std::vector<Point> places(m_net.n_vertices());
        ForAll(places.size(),
            [&](std::size_t i)
            {
                constexpr double kNear = 0.1;
                const Net::VertexHandle vertex(static_cast<int>(i));
                const Point place = GetPlace(vertex);
                std::vector<Point> around;
                Point normal;
                for (const auto face : m_net.vf_range(vertex))
                {
                    const Corners corners = GetCorners(face);
                    const Point way = (GetMiddle(corners) - place) * kNear;
                    around.insert(around.end(), {place + way, place - way});
                    normal += GetNormal(corners);
                }
                places[i] = FindPlace(place, around, Normalized(normal), m_refinement.precision);
            });
        std::vector<Net::VertexHandle> waiting(m_net.vertices_begin(), m_net.vertices_end());
        std::size_t count = 0;
        do // some have room only after their neighbours
        {
            count = waiting.size();
            std::erase_if(waiting, [&](Net::VertexHandle vertex) { return Move(vertex, places[vertex.idx()]); });
        } while (waiting.size() < count);
        for (const Net::VertexHandle vertex : waiting)
            Collapse(vertex);
        m_net.garbage_collection();
    }

    /// Adds points to the triangles that stray, the worst ones first.
    void Refine()
    {
        constexpr int kPassesOfLevel = 2; // until all sides of a triangle are halved
        constexpr int kMostTurns = 5;
        m_isChanged.assign(m_net.n_faces(), true);
        for (int i = 0; i < kMostTurns; ++i)
        {
            m_newEdges.assign(m_net.edges_begin(), m_net.edges_end());
            if (Flip() == 0)
                break;
        }
        constexpr int kPatience = 4;
        int patience = kPatience;
        std::size_t fewest = std::numeric_limits<std::size_t>::max();
        double leastError = std::numeric_limits<double>::max();
        for (int pass = 0; pass < kPassesOfLevel * m_refinement.levels && patience > 0; ++pass, --patience)
        {
            m_progress.Update(pass / kPassesOfLevel);
            if (m_progress.IsAborted())
                throw qdAbortedOperationException();
            std::vector<Candidate> candidates = FindStraying(&Refiner::Measure);
            if (candidates.empty())
            {
                m_isChanged.assign(m_net.n_faces(), true);
                candidates = FindStraying(&Refiner::MeasureClosely);
            }
            if (candidates.empty())
                break;
            if (candidates.size() < fewest || candidates[0].worst.error < leastError)
                patience = kPatience;
            fewest = std::min(fewest, candidates.size());
            leastError = std::min(leastError, candidates[0].worst.error);

            m_isChanged.assign(m_net.n_faces(), false);
            bool isBetter = false;
            for (const Candidate& candidate : candidates)
                if (!m_net.status(candidate.face).deleted() && !m_isChanged[candidate.face.idx()])
                    isBetter |= Improve(candidate);
            if (Flip() == 0 && !isBetter)
                break;
            for (const Candidate& candidate : candidates)
                m_isChanged[candidate.face.idx()] = true;
        }
        m_net.garbage_collection();
        m_progress.Finish();
    }

    /// Takes out vertices that the tolerance doesn't need, those first that change least.
    void Reduce()
    {
        std::vector<char> isNew(m_net.n_vertices(), true); // or has got other triangles
        for (bool isAnyGone = true; isAnyGone;)
        {
            std::vector<Exit> exits(m_net.n_vertices());
            ForAll(exits.size(),
                [&](std::size_t i)
                {
                    if (isNew[i])
                        exits[i] = FindExit(Net::VertexHandle(static_cast<int>(i)));
                });
            std::erase_if(exits, [](const Exit& exit) { return !exit.way.is_valid(); });
            std::ranges::stable_sort(exits, {}, &Exit::error);
            std::ranges::fill(isNew, false);
            isAnyGone = false;
            for (const auto& [way, error] : exits)
            {
                const auto vertex = m_net.from_vertex_handle(way);
                if (isNew[vertex.idx()] || !m_net.is_collapse_ok(way))
                {
                    isNew[vertex.idx()] = true;
                    continue;
                }
                for (const auto neighbour : m_net.vv_range(vertex))
                    isNew[neighbour.idx()] = true;
                m_net.collapse(way);
                isAnyGone = true;
            }
        }
        m_net.garbage_collection();
    }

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
    using Corners = std::array<Point, 3>;

    struct Deviation
    {
        double error = 0;               ///< never below 0
        std::array<double, 3> shares{}; ///< of the triangle's corners in the place
    };

    struct Candidate
    {
        Net::FaceHandle face;
        Deviation worst;
    };

    /// Where a vertex can go.
    struct Exit
    {
        Net::HalfedgeHandle way = Net::HalfedgeHandle(); ///< not valid when there is nowhere to go
        double error = 0;                                ///< that is left then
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

    Corners GetCorners(Net::FaceHandle face) const
    {
        auto vertex = m_net.cfv_iter(face);
        const Point a = GetPlace(*vertex++);
        const Point b = GetPlace(*vertex++);
        return {a, b, GetPlace(*vertex)};
    }

    static Point GetMiddle(const Corners& corners) { return (corners[0] + corners[1] + corners[2]) / 3; }
    static Point GetPerpendicular(const Corners& corners)
    {
        return Cross(corners[1] - corners[0], corners[2] - corners[0]);
    }
    static Point GetNormal(const Corners& corners) { return Normalized(GetPerpendicular(corners)); }

    /// The length of the longest side.
    static double GetSize(const Corners& corners)
    {
        const auto& [a, b, c] = corners;
        return std::max({Length(b - a), Length(c - b), Length(a - c)});
    }

    static bool IsThin(const Corners& corners)
    {
        constexpr double kThin = 0.001;
        const double size = GetSize(corners);
        return Length(GetPerpendicular(corners)) <= kThin * size * size;
    }

    /// The place on the surface above or below another one, or the sharp edge or corner that is next to it.
    Point FindPlace(const Point& place, std::span<const Point> around, const Point& normal, double limit) const
    {
        const Point onSurface = m_surface.FindAlong(place, normal, limit).value_or(m_surface.Push(place));
        const Point direction = m_surface.Measure(onSurface).direction;
        std::vector<Point> places;
        for (const Point& other : around)
            places.push_back(onSurface + other - place);
        const auto isSmooth = [&](const Point& other)
        { return Dot(m_surface.Measure(other).direction, direction) > kSmooth; };
        if (std::ranges::all_of(places, isSmooth))
            return onSurface;
        return m_surface.FindEdge(onSurface, places, limit).value_or(onSurface);
    }

    /// How far the surface is from a place in a triangle. Across the tip of a thin layer it is further away straight
    /// up.
    double GetError(const Point& place, const Corners& corners) const
    {
        constexpr double kAcross = 0.3;
        constexpr double kRound = 0.2; // height of a triangle in lengths of its longest side
        const auto [height, direction] = m_surface.Measure(place);
        const double error = std::abs(height);
        if (error > m_tolerance || error < m_tolerance / 20)
            return error;
        const Point normal = GetNormal(corners);
        if (std::abs(Dot(direction, normal)) > kAcross)
            return error;
        const double size = GetSize(corners);
        const double width = Length(GetPerpendicular(corners)) / size;
        const auto above = m_surface.FindAlong(place, normal, kFarthest * width);
        const double leastCosine = width > kRound * size ? 0 : 0.5;
        return above && Dot(m_surface.Measure(*above).direction, normal) > leastCosine ? Length(*above - place) : error;
    }

    /// Where a triangle strays most, of some places. It strays at most three times as far where its sides are on flat
    /// parts of the surface. Beyond the limit the first place that is found will do.
    Deviation MeasureRoughly(const Corners& corners, double limit = std::numeric_limits<double>::max()) const
    {
        constexpr std::array<std::array<double, 3>, 10> kPlaces = {
            {{1 / 3.0, 1 / 3.0, 1 / 3.0}, {0.5, 0.5, 0}, {0, 0.5, 0.5}, {0.5, 0, 0.5}, {0.25, 0.75, 0}, {0.75, 0.25, 0},
                {0, 0.25, 0.75}, {0, 0.75, 0.25}, {0.25, 0, 0.75}, {0.75, 0, 0.25}}};
        Deviation worst;
        for (const auto& shares : kPlaces)
            if (worst.error <= limit)
                Compare(worst, corners, shares);
        return worst;
    }

    /// Where a triangle strays most.
    Deviation Measure(const Corners& corners) const
    {
        Deviation worst = MeasureRoughly(corners);
        if (worst.error > m_tolerance / 3)
            for (double step = 0.125; step > 0.02; step /= 2)
                for (int i = 0; i < 3; ++i)
                    for (int j = 0; j < 3; ++j)
                        if (auto shares = worst.shares; i != j && shares[j] >= step)
                        {
                            shares[i] += step;
                            shares[j] -= step;
                            Compare(worst, corners, shares);
                        }
        return worst;
    }

    /// Sees what the others miss, but takes too long to do it after every change.
    Deviation MeasureClosely(const Corners& corners) const
    {
        constexpr int kParts = 8;
        Deviation worst;
        for (double i = 0; i <= kParts; ++i)
            for (double j = 0; i + j <= kParts; ++j)
                Compare(worst, corners, {i / kParts, j / kParts, (kParts - i - j) / kParts});
        return worst;
    }

    void Compare(Deviation& worst, const Corners& corners, const std::array<double, 3>& shares) const
    {
        const double error = GetError(GetPlace(corners, shares), corners);
        if (error > worst.error)
            worst = {error, shares};
    }

    static Point GetPlace(const Corners& corners, const std::array<double, 3>& shares)
    {
        return corners[0] * shares[0] + corners[1] * shares[1] + corners[2] * shares[2];
    }

    /// Among the triangles that have changed.
    std::vector<Candidate> FindStraying(Deviation (Refiner::*measure)(const Corners&) const) const
    {
        std::vector<Candidate> candidates;
        for (const auto face : m_net.faces())
            if (m_isChanged[face.idx()])
                candidates.push_back({face, {}});
        ForAll(candidates.size(),
            [&](std::size_t i) { candidates[i].worst = (this->*measure)(GetCorners(candidates[i].face)); });
        std::erase_if(candidates, [this](const Candidate& c) { return c.worst.error <= m_tolerance; });
        std::ranges::stable_sort(candidates, std::greater(), [](const Candidate& c) { return c.worst.error; });
        return candidates;
    }

    /// Returns whether there was a way to bring a triangle nearer to the surface.
    bool Improve(const Candidate& candidate)
    {
        constexpr double kAtSide = 0.15;
        const double error = candidate.worst.error;
        const auto& shares = candidate.worst.shares;
        const Corners corners = GetCorners(candidate.face);
        const Point place = GetPlace(corners, shares);
        const double size = GetSize(corners);

        std::array<Net::HalfedgeHandle, 3> sides; // each opposite to a corner
        for (const auto side : m_net.fh_range(candidate.face))
            for (int i = 0; i < 3; ++i)
                if (GetPlace(m_net.to_vertex_handle(m_net.next_halfedge_handle(side))) == corners[i])
                    sides[i] = side;
        const auto longest = std::ranges::max(sides, {},
            [this](Net::HalfedgeHandle side)
            { return Length(GetPlace(m_net.to_vertex_handle(side)) - GetPlace(m_net.from_vertex_handle(side))); });
        const auto splitLongest = [&] { return SplitEdge(longest, 0.5, error); };

        std::vector<Point> around;
        for (int i = 0; i < 3; ++i)
        {
            const Point way = (corners[i] + corners[(i + 1) % 3] - place * 2) * 0.9;
            around.insert(around.end(), {place + way, place - way});
        }
        const Point found = FindPlace(place, around, GetNormal(corners), kFarthest * size);
        const std::vector<Net::VertexHandle> vertices(m_net.fv_begin(candidate.face), m_net.fv_end(candidate.face));
        const auto takeNearVertex = [&](Net::VertexHandle vertex)
        { return Length(GetPlace(vertex) - found) < 0.3 * size && MoveIfBetter(vertex, found); };
        const auto splitFace = [&] { return Insert({candidate.face}, found, 1.5 * error, 1); };
        const auto least = std::ranges::min_element(shares) - shares.begin();
        if (std::ranges::any_of(vertices, takeNearVertex))
            return true;
        if (shares[least] > kAtSide ? splitFace() || splitLongest()
                                    : SplitEdge(sides[least], shares[(least + 2) % 3] / (1 - shares[least]), error) ||
                                          splitLongest() || splitFace())
            return true;
        constexpr std::size_t kMany = 40;
        return Insert({candidate.face}, found, error, kMany);
    }

    bool SplitEdge(Net::HalfedgeHandle side, double part, double error)
    {
        constexpr double kNear = 0.5;
        const auto opposite = m_net.opposite_halfedge_handle(side);
        if (m_net.is_boundary(m_net.edge_handle(side)))
            return false;
        const std::array<Net::VertexHandle, 4> vertices = {m_net.from_vertex_handle(side), m_net.to_vertex_handle(side),
            m_net.to_vertex_handle(m_net.next_halfedge_handle(side)),
            m_net.to_vertex_handle(m_net.next_halfedge_handle(opposite))};
        const std::vector<Net::FaceHandle> faces = {m_net.face_handle(side), m_net.face_handle(opposite)};
        const Corners other = GetCorners(faces[1]);
        const Point normal = Normalized(GetNormal(GetCorners(faces[0])) + GetNormal(other));
        const Point start = GetPlace(vertices[0]);
        const Point way = GetPlace(vertices[1]) - start;
        const Point place = start + way * part;
        const double size = Length(way);
        const double worst = std::max(error, MeasureRoughly(other).error);
        std::vector<Point> far;
        std::vector<Point> near;
        for (const auto vertex : vertices)
        {
            const Point toVertex = GetPlace(vertex) - place;
            far.insert(far.end(), {place + toVertex, place - toVertex});
            near.push_back(place + toVertex * std::min(1.0, kNear * size / Length(toVertex)));
        }
        const Point corner = FindPlace(place, far, normal, kFarthest * size);
        return Insert(faces, corner, worst, 2) || Insert(faces, FindPlace(place, near, normal, size / 2), 2 * worst, 2);
    }

    /// Replaces triangles by some that meet in a new point, with as many of their neighbours as wouldn't fit to these.
    bool Insert(std::vector<Net::FaceHandle> replaced, const Point& place, double worst, std::size_t most)
    {
        std::vector<std::pair<Net::HalfedgeHandle, bool>> known;
        std::vector<Net::HalfedgeHandle> border;
        const auto fits = [&](Net::HalfedgeHandle side)
        {
            const auto found = std::ranges::find(known, side, [](const auto& pair) { return pair.first; });
            if (found != known.end())
                return found->second;
            const Corners corners = GetFan(side, place);
            known.emplace_back(side, !IsThin(corners) &&
                                         LooksTo(GetNormal(GetCorners(m_net.face_handle(side))), corners) &&
                                         MeasureRoughly(corners, worst).error <= worst);
            return known.back().second;
        };
        for (bool isReady = false; !isReady;)
        {
            isReady = true;
            border.clear();
            Net::FaceHandle next;
            for (const auto face : replaced)
                for (const auto side : m_net.fh_range(face))
                    if (const auto outer = m_net.opposite_face_handle(side);
                        std::ranges::find(replaced, outer) == replaced.end())
                    {
                        border.push_back(side);
                        if (isReady && !fits(side))
                        {
                            isReady = false;
                            next = outer;
                        }
                    }
            if (isReady)
                break;
            if (!next.is_valid() || replaced.size() >= most)
                return false;
            replaced.push_back(next);
        }

        if (border.empty())
            return false; // a whole piece
        std::vector<Net::HalfedgeHandle> loop{border.front()};
        while (loop.size() < border.size())
        {
            const auto next = std::ranges::find(border, m_net.to_vertex_handle(loop.back()),
                [this](Net::HalfedgeHandle side) { return m_net.from_vertex_handle(side); });
            if (next == border.end() || std::ranges::find(loop, *next) != loop.end())
                return false; // it isn't one loop
            loop.push_back(*next);
        }
        if (replaced.size() > 2)
        {
            double before = 0;
            double after = 0;
            for (const auto face : replaced)
                before += GetExcess(GetCorners(face));
            for (const auto side : loop)
                after += GetExcess(GetFan(side, place));
            if (after > kBetter * before)
                return false;
        }
        std::vector<Net::VertexHandle> corners;
        for (const auto side : loop)
            corners.push_back(m_net.from_vertex_handle(side));
        for (const auto face : replaced)
            m_net.delete_face(face);
        const auto vertex = m_net.add_vertex({place.x, place.y, place.z});
        for (std::size_t i = 0; i < corners.size(); ++i)
            m_net.add_face(corners[i], corners[(i + 1) % corners.size()], vertex);
        NoteChange(vertex);
        return true;
    }

    Corners GetFan(Net::HalfedgeHandle side, const Point& place) const
    {
        return {GetPlace(m_net.from_vertex_handle(side)), GetPlace(m_net.to_vertex_handle(side)), place};
    }

    /// The error of a triangle that strays too far, otherwise 0.
    double GetExcess(const Corners& corners) const
    {
        const double rough = MeasureRoughly(corners).error;
        const double error = rough > m_tolerance ? rough : Measure(corners).error;
        return error > m_tolerance ? error : 0;
    }

    /// The triangles that are left of a vertex when it goes to the end of a side, each with the one before. Stops when
    /// one doesn't fit.
    template <class Fits>
    bool FitWithout(Net::HalfedgeHandle way, const Fits& fits) const
    {
        const auto vertex = m_net.from_vertex_handle(way);
        const Point place = GetPlace(vertex);
        const Point target = GetPlace(m_net.to_vertex_handle(way));
        return std::ranges::all_of(m_net.vf_range(vertex),
            [&](Net::FaceHandle face)
            {
                const Corners before = GetCorners(face);
                Corners corners = before;
                std::ranges::replace(corners, place, target);
                return face == m_net.face_handle(way) || face == m_net.opposite_face_handle(way) ||
                       fits(corners, GetNormal(before));
            });
    }

    /// The way of the least error, nothing when none keeps the tolerance.
    Exit FindExit(Net::VertexHandle vertex) const
    {
        std::vector<Exit> exits;
        for (const auto way : m_net.voh_range(vertex))
        {
            double worst = 0;
            const auto fits = [&](const Corners& corners, const Point& before)
            {
                if (IsThin(corners) || !LooksTo(before, corners))
                    return false;
                worst = std::max(worst, MeasureRoughly(corners, m_tolerance).error);
                return worst <= m_tolerance;
            };
            if (FitWithout(way, fits))
                exits.push_back({way, worst});
        }
        std::ranges::sort(exits, {}, &Exit::error);
        const auto keepsTolerance = [&](const Exit& exit)
        {
            return FitWithout(exit.way, [&](const Corners& corners, const Point&)
                { return m_surface.GetLargestError(corners, m_tolerance) <= m_refinement.tolerance; });
        };
        const auto best = std::ranges::find_if(exits, keepsTolerance);
        return best != exits.end() ? *best : Exit{};
    }

    /// Draws a vertex to one of its neighbours.
    void Collapse(Net::VertexHandle vertex)
    {
        const auto fits = [&](const Corners& corners, const Point& before) { return LooksTo(before, corners); };
        for (const auto way : m_net.voh_range(vertex))
            if (m_net.is_collapse_ok(way) && FitWithout(way, fits))
            {
                m_net.collapse(way);
                return;
            }
    }

    /// As long as no triangle folds.
    bool Move(Net::VertexHandle vertex, const Point& place)
    {
        const Point before = GetPlace(vertex);
        const auto fits = [&](Net::FaceHandle face)
        {
            const Corners old = GetCorners(face);
            Corners corners = old;
            std::ranges::replace(corners, before, place);
            return LooksTo(GetNormal(old), corners);
        };
        if (!std::ranges::all_of(m_net.vf_range(vertex), fits))
            return false;
        SetPlace(vertex, place);
        return true;
    }

    bool MoveIfBetter(Net::VertexHandle vertex, const Point& place)
    {
        const auto getExcess = [&]
        {
            double sum = 0;
            for (const auto face : m_net.vf_range(vertex))
                sum += GetExcess(GetCorners(face));
            return sum;
        };
        const Point before = GetPlace(vertex);
        const double excess = getExcess();
        if (!Move(vertex, place))
            return false;
        if (getExcess() > kBetter * excess)
        {
            SetPlace(vertex, before);
            return false;
        }
        NoteChange(vertex);
        return true;
    }

    /// Whether the outer side of a triangle is where it should be: where the surface has it, or else where another
    /// triangle there had it.
    bool LooksTo(const Point& before, const Corners& corners) const
    {
        constexpr double kClear = 0.5; // cosine of the angle to the surface
        const Point normal = GetPerpendicular(corners);
        const auto [height, direction] = m_surface.Measure(GetMiddle(corners));
        const double cosine = Dot(normal, direction);
        if (std::abs(height) <= m_tolerance && std::abs(cosine) > kClear * Length(normal))
            return cosine > 0;
        return Dot(normal, before) > 0;
    }

    void NoteChange(Net::VertexHandle vertex)
    {
        m_isChanged.resize(m_net.n_faces());
        for (const auto face : m_net.vf_range(vertex))
        {
            m_isChanged[face.idx()] = true;
            for (const auto edge : m_net.fe_range(face))
                m_newEdges.push_back(edge);
        }
    }

    /// Turns edges in their two triangles where that brings them nearer to the surface, or makes the triangles rounder
    /// and keeps the tolerance. Returns how many.
    std::size_t Flip()
    {
        std::sort(m_newEdges.begin(), m_newEdges.end());
        m_newEdges.erase(std::unique(m_newEdges.begin(), m_newEdges.end()), m_newEdges.end());
        std::size_t count = 0;
        for (const Net::EdgeHandle edge : m_newEdges)
        {
            if (m_net.status(edge).deleted() || m_net.is_boundary(edge) || !m_net.is_flip_ok(edge))
                continue;
            const auto side = m_net.halfedge_handle(edge, 0);
            const auto opposite = m_net.opposite_halfedge_handle(side);
            const Point start = GetPlace(m_net.from_vertex_handle(side));
            const Point end = GetPlace(m_net.to_vertex_handle(side));
            const Point left = GetPlace(m_net.to_vertex_handle(m_net.next_halfedge_handle(side)));
            const Point right = GetPlace(m_net.to_vertex_handle(m_net.next_halfedge_handle(opposite)));
            const std::array<Corners, 2> before = {Corners{start, end, left}, Corners{end, start, right}};
            const std::array<Corners, 2> after = {Corners{right, end, left}, Corners{left, start, right}};
            const Point normal = GetNormal(before[0]) + GetNormal(before[1]);
            if (!LooksTo(normal, after[0]) || !LooksTo(normal, after[1]))
                continue;
            const double error = GetErrorOfEdge(start, end);
            const double flipped = GetErrorOfEdge(left, right);
            const bool isNearer = flipped < error / 2 && error > m_tolerance / 4;
            const bool isRounder = flipped <= std::max(error, m_tolerance / 4) &&
                                   GetCosine(left, start, end) + GetCosine(right, start, end) < -kRounder;
            if ((!isNearer && !isRounder) ||
                std::max(MeasureRoughly(after[0]).error, MeasureRoughly(after[1]).error) >
                    2 * std::max({m_tolerance, MeasureRoughly(before[0]).error, MeasureRoughly(before[1]).error}))
                continue;
            m_net.flip(edge);
            for (const auto half : {side, opposite})
                m_isChanged[m_net.face_handle(half).idx()] = true;
            ++count;
        }
        m_newEdges.clear();
        return count;
    }

    double GetErrorOfEdge(const Point& from, const Point& to) const
    {
        double error = 0;
        for (const double part : {0.1, 0.25, 0.5, 0.75, 0.9})
            error = std::max(error, std::abs(m_surface.Measure(from + (to - from) * part).height));
        return error;
    }

    /// Of the angle under which two places are seen.
    static double GetCosine(const Point& from, const Point& a, const Point& b)
    {
        const double lengths = Length(a - from) * Length(b - from);
        return lengths > 0 ? Dot(a - from, b - from) / lengths : 1;
    }

    static constexpr double kMargin = 0.95;  ///< for what lies between the places that are measured
    static constexpr double kSmooth = 0.999; ///< cosine of the angle between two faces
    static constexpr double kFarthest = 30;  ///< in lengths of an edge: the tip of a thin layer
    static constexpr double kBetter = 0.7;   ///< what may be left of the errors after a change
    static constexpr double kRounder = 0.05; ///< more than rounding, so that no edge turns to and fro

    const OffsetSurface& m_surface;
    const OffsetRefinement& m_refinement;
    double m_tolerance;
    qdvProgressStepper m_progress;
    Net m_net;
    std::vector<Net::EdgeHandle> m_newEdges;
    std::vector<char> m_isChanged; ///< for each triangle
};

double GetLargestError(const cadcam::qdTMesh<float>& mesh, const OffsetSurface& surface, double least)
{
    std::vector<double> errors(mesh.GetTrianglesCount());
    const auto getCorner = [&](std::size_t triangle, int i) { return Point(mesh.GetTriangleVertex(triangle, i)); };
    ForAll(errors.size(),
        [&](std::size_t i) {
            errors[i] = surface.GetLargestError({getCorner(i, 0), getCorner(i, 1), getCorner(i, 2)}, least);
        });
    return std::ranges::max(errors);
}
} // namespace

RefinedOffsetMesh RefineOffsetMesh(
    const cadcam::qdTMesh<float>& mesh, const OffsetSurface& surface, const OffsetRefinement& refinement)
{
    Refiner refiner(surface, refinement);
    refiner.Import(mesh);
    refiner.MoveOntoSurface();
    refiner.Refine();
    refiner.Reduce();
    refiner.JoinEqualNeighbours();
    const auto refined = refiner.Export(mesh.GetUnits());
    const double error = GetLargestError(*refined, surface, refinement.tolerance);
    if (error > refinement.tolerance)
        if (const double before = GetLargestError(mesh, surface, refinement.tolerance); before < error)
            return {misc::MakeAutoPointer<cadcam::qdTMesh<float>>(mesh), before};
    return {refined, error};
}
} // namespace Verifier
