/*
 * Moves the vertices of a stock's surface onto the surfaces that the tools swept. Placer first
 * asks the stock which move made each triangle, then builds a Sweep for these moves and their
 * neighbours in the list. Its Run computes a new place for each vertex, as the point where the
 * planes touching the nearest sweeps meet, and takes over the places that don't spoil the
 * triangles around them. The simulation must outlive the work, as sweeps point to its data.
 */
#include "qdVerifierCore/src/stockmesh/PutOnSweeps.h"

#include "foundation/ParallelFor.h"
#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "qdVerifierCore/src/intersection/qdvMoveSpindle.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/tooltraces/GetToolElementBehavior.h"
#include "qdVerifierCore/src/tooltraces/ToolTraceUtil.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/triangulation/PlaneSum.h"
#include "qdVerifierCore/src/triangulation/SurfaceFans.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"
#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <numbers>
#include <set>

namespace Verifier
{
namespace
{
using Vector = cadcam::qdTPoint3d<double>;

struct Nearest
{
    // Infinite until something is found, so that the first real candidate wins and a result
    // without one loses every comparison.
    double distance = std::numeric_limits<double>::infinity();
    Vector place;
};

/// What the parts of a tool that cut or add material pass in one move.
class Sweep
{
public:
    Sweep(const qdvListedMove& listed, const qdvWorkpiece& stock, const qdvAdditionalToolData& data,
        const EccentricSettings& settings)
        : m_trace(&listed.move.GetTrace())
    {
        const auto& [move, tool, behavior, tracked, number] = listed;
        const auto& parameters = move.GetParameters();
        // Moves of another mode leave the profiles empty, and FindNearest then answers with an
        // infinite distance.
        if (FindMoveSpindle(*m_trace, parameters, tool, behavior, stock, {}, settings).mode != qdvMoveMode::Milling)
            return;
        for (const qdvToolElement& element : tool.GetElements())
        {
            const auto mode = GetToolElementBehavior(behavior, element.GetType()).GetMode(parameters.isRapid);
            if (mode == VerifierUtil::qdvMaterialMode::None || !data.HasToolElementProfileData(element.GetId()))
                continue;
            m_adds = mode == VerifierUtil::qdvMaterialMode::Add;
            m_profiles.push_back(&data.GetToolElementProfileData(element.GetId()));
        }
    }

    bool AddsMaterial() const { return m_adds; }

    /// From a place outside.
    Nearest FindNearest(const Vector& from) const
    {
        if (m_profiles.empty())
            return {};
        // The distance over time can have several low points, so a coarse walk finds them and
        // Search refines each. With distances 5, 3, 3, 4 the first 3 starts a search between its
        // two neighbours; the second doesn't, as it isn't lower than the one before by more than
        // this.
        constexpr double kSame = 1e-4; // where a flat tool passes, it's as near for a while
        const int count = CountSteps();
        Nearest nearest;
        const auto visit = [&](double time)
        {
            const Nearest here = FindNearest(from, time);
            if (here.distance < nearest.distance)
                nearest = here;
            return here.distance;
        };
        // The infinite values before the start and after the end let the first and the last time
        // count as low points too.
        double last = std::numeric_limits<double>::infinity();
        double middle = visit(0);
        for (int i = 0; i <= count; ++i)
        {
            const double next = i < count ? visit((i + 1.0) / count) : std::numeric_limits<double>::infinity();
            // The searched span reaches one step to both sides, cut off at the move's ends: with
            // 10 steps, i = 3 gives the times from 0.2 to 0.4.
            if (middle < last - kSame && middle <= next + kSame)
                Search(std::max(i - 1.0, 0.0) / count, std::min(i + 1.0, 1.0 * count) / count, visit);
            last = std::exchange(middle, next);
        }
        return nearest;
    }

private:
    /// So many that the tool doesn't get past a place between two of them.
    int CountSteps() const
    {
        constexpr double kLeast = 10;
        constexpr double kMost = 1000;
        float diameter = 0;
        for (const auto* profile : m_profiles)
            diameter = std::max(diameter, profile->GetDiameter());
        const double length = ToolTraceUtil::ComputeTipTranslationLength(*m_trace);
        // Steps of about one radius: a path of 300 with a diameter of 12 gives 50. The limits keep
        // short moves from being sampled too coarsely and long ones from taking too much time.
        return static_cast<int>(std::clamp(2 * length / diameter, kLeast, kMost));
    }

    /// Narrows the time down to the one where the distance is smallest.
    template <class Visit>
    static void Search(double start, double end, const Visit& visit)
    {
        constexpr double kAccuracy = 1e-6;
        // With the golden ratio, one of the two inner times can be used again after each cut, so a
        // step costs a single visit. From 0 to 1 they are 0.382 and 0.618; if the early one is
        // nearer, the span becomes 0 to 0.618 and 0.382 is its new late time. Nothing is returned,
        // since visit remembers the best place.
        constexpr double kShare = 1 / std::numbers::phi;
        double early = end - kShare * (end - start);
        double late = start + kShare * (end - start);
        double distanceEarly = visit(early);
        double distanceLate = visit(late);
        while (end - start > kAccuracy)
            if (distanceEarly < distanceLate)
            {
                end = std::exchange(late, early);
                distanceLate = distanceEarly;
                early = end - kShare * (end - start);
                distanceEarly = visit(early);
            }
            else
            {
                start = std::exchange(early, late);
                distanceEarly = distanceLate;
                late = start + kShare * (end - start);
                distanceLate = visit(late);
            }
    }

    Nearest FindNearest(const Vector& from, double time) const
    {
        const auto frame = m_trace->GetPositionAt(static_cast<float>(time));
        const Vector tip(frame.position);
        const Vector axis = Normalized(Vector(frame.GetAxis()));
        // The tool is round, so the search is done in the half plane through its axis and the
        // place, with the distance from the axis as x and the height above the tip as y.
        const double height = Dot(from - tip, axis);
        const Vector side = from - tip - axis * height;
        const double radius = Length(side);
        Nearest nearest;
        for (const auto* profile : m_profiles)
            for (const auto& piece : profile->GetElements())
            {
                const auto foot = cadcam::qdMinSquaredDistance::CalculateFoot<double>({radius, height}, *piece);
                // Distances stay squared within the loops, and the root is taken once at the end.
                if (foot.squaredDistance < nearest.distance)
                    nearest = {foot.squaredDistance,
                        tip + axis * foot.point.y + (radius > 0 ? side * (foot.point.x / radius) : Vector())};
            }
        nearest.distance = std::sqrt(nearest.distance);
        return nearest;
    }

    const qdvToolTrace* m_trace;
    bool m_adds = false;
    std::vector<const qdvRevolvedToolElementProfileData*> m_profiles;
};

// Holds a view of the surface's vertices and pointers to its triangles, so neither array may grow
// or shrink while it exists.
class Placer
{
public:
    Placer(Dual::Surface& surface, const qdvWorkpiece& stock, const qdvSimulationList& simulation)
        : m_vertices(surface.vertices),
          m_triangles(GetPointers(surface.triangles)),
          m_fans(m_vertices, 0, static_cast<std::uint32_t>(m_vertices.size()), m_triangles),
          m_moves(m_triangles.size()),
          m_reach(stock.GetPrecision() / 2)
    {
        // Each call writes its own element, so the threads don't disturb each other. AddSweeps
        // needs the finished list and must come after.
        misc::ParallelForMany(
            m_moves.size(),
            [&](std::size_t i)
            {
                const auto& [corners, normal, kind] = *m_triangles[i];
                const Dual::Vector middle =
                    (m_vertices[corners[0]] + m_vertices[corners[1]] + m_vertices[corners[2]]) / 3;
                m_moves[i] = FindSurfaceData(stock, middle, normal).GetMove();
            },
            qdvTriangulator::GetThreadCount());
        AddSweeps(stock, simulation);
    }

    void Run()
    {
        std::vector<Dual::Vector> places(m_vertices.begin(), m_vertices.end());
        // The new places go into a copy, so that every vertex is computed from the old surface,
        // whatever the order of the threads. They are taken over afterwards, one by one.
        misc::ParallelForMany(
            places.size(), [&](std::uint32_t i) { places[i] = FindPlace(i); }, qdvTriangulator::GetThreadCount());
        for (std::uint32_t i = 0; i < places.size(); ++i)
            if (HasRoom(i, places[i]))
                m_vertices[i] = places[i];
    }

private:
    static std::vector<Dual::Triangle*> GetPointers(std::vector<Dual::Triangle>& triangles)
    {
        std::vector<Dual::Triangle*> pointers;
        pointers.reserve(triangles.size());
        for (Dual::Triangle& triangle : triangles)
            pointers.push_back(&triangle);
        return pointers;
    }

    /// In thin parts a vertex must not fall together with others.
    bool HasRoom(std::uint32_t vertex, const Dual::Vector& place) const
    {
        constexpr float kThin = 0.02f; // triangle, which gets no thinner than half of what it was
        constexpr float kThinnest = 0.001f;
        Dual::Fan fan;
        m_fans.Get(vertex, fan);
        const auto getShape = [](const Dual::Leaf& leaf, const Dual::Vector& corner)
        {
            const Dual::Vector a = leaf.nextPlace - corner;
            const Dual::Vector b = leaf.lastPlace - corner;
            const Dual::Vector c = b - a;
            // Twice the area divided by the square of the longest side: about 0.87 for equal
            // sides, near 0 for a sliver, and negative if the triangle has turned over against its
            // old normal.
            return Dot(Cross(a, b), leaf.normal) / std::max({Dot(a, a), Dot(b, b), Dot(c, c)});
        };
        return std::ranges::all_of(fan,
            [&](const Dual::Leaf& leaf)
            {
                const float before = getShape(leaf, m_vertices[vertex]);
                // A triangle of shape 0.5 may sink to 0.02 and one of 0.03 to 0.015. One that was
                // flat or turned over before must reach 0.001, or the vertex stays where it is.
                return getShape(leaf, place) >= std::clamp(before / 2, kThinnest, kThin);
            });
    }

    /// Of all moves that made the surface, and of some before and after each.
    void AddSweeps(const qdvWorkpiece& stock, const qdvSimulationList& simulation)
    {
        const EccentricSettings settings;
        const qdvMoveList& moves = simulation.GetMoveList();
        const auto last = static_cast<std::int64_t>(moves.GetCount()) - 1;
        // The upper limit is the number of moves, which stays valid for clamp even if the list is
        // empty and last is -1.
        m_range = std::clamp<std::int64_t>(qdDebugSettings::GetSweepDistMoveRange(), 0, last + 1);
        // The set visits a move once, however many triangles it made. Windows of nearby moves
        // overlap, hence the check before a sweep is built.
        for (const std::int64_t move : std::set(m_moves.begin(), m_moves.end()))
            if (moves.FindMove(move))
                for (std::int64_t i = std::max<std::int64_t>(move - m_range, 0); i <= std::min(move + m_range, last);
                     ++i)
                    if (!m_sweeps.contains(i))
                        m_sweeps.emplace(
                            i, Sweep(simulation.GetMove(i), stock, simulation.GetAdditionalToolData(), settings));
    }

    /// One of the smooth parts of the surface that meet at a vertex.
    struct Face
    {
        Dual::Vector normal;
        std::set<std::int64_t> moves;
    };

    std::vector<Face> FindFaces(std::uint32_t vertex) const
    {
        Dual::Fan fan;
        m_fans.Get(vertex, fan);
        std::vector<Face> faces;
        for (const Dual::Leaf& leaf : fan)
        {
            // Compares with the normal of the leaf that opened the face, not with an average.
            // Leaves at 0, 20 and 40 degrees therefore give two faces: 20 joins 0, but 40 is too
            // far from it and opens its own.
            const auto isAlike = [&](const Face& face) { return Dot(face.normal, leaf.normal) > kSmooth; };
            auto face = std::ranges::find_if(faces, isAlike);
            if (face == faces.end())
                face = faces.insert(face, Face{leaf.normal, {}});
            // Corners are numbered three to a triangle, so corner 7 belongs to triangle 2.
            if (const std::int64_t move = m_moves[leaf.corner / 3]; m_sweeps.contains(move))
                face->moves.insert(move);
        }
        return faces;
    }

    /// Edges and corners are where the sweeps of their faces meet. The second time their planes touch nearer to there.
    Dual::Vector FindPlace(std::uint32_t vertex) const
    {
        const Dual::Vector& first = m_vertices[vertex];
        const std::vector<Face> faces = FindFaces(vertex);
        const Dual::Vector reach(m_reach, m_reach, m_reach);
        Dual::Vector place = first;
        for (const float depth : {m_reach, m_reach / 8})
        {
            Dual::PlaneSum planes;
            for (const Face& face : faces)
                AddPlane(face, place, depth, planes);
            // The box stays around the first place in both rounds, so the second can't add its own
            // reach to that of the first. With a precision of 0.1 it extends 0.05 each way, and
            // the depths are 0.05 and 0.00625.
            place = planes.FindMeetingPoint({first - reach, first + reach});
        }
        return place;
    }

    /// Where nothing was swept, the plane stays as it is. Sweeps are seen from outside: from a bit inside the material
    /// that they left, or outside of what they added.
    void AddPlane(const Face& face, const Dual::Vector& place, float depth, Dual::PlaneSum& planes) const
    {
        double least = std::numeric_limits<double>::infinity();
        Dual::Vector point = place;
        Dual::Vector normal = face.normal;
        for (const std::int64_t move : face.moves)
            for (auto sweep = m_sweeps.lower_bound(move - m_range);
                 sweep != m_sweeps.end() && sweep->first <= move + m_range; ++sweep)
            {
                const Vector towards(sweep->second.AddsMaterial() ? -face.normal : face.normal);
                const Vector from = Vector(place) - towards * depth;
                const auto [distance, nearest] = sweep->second.FindNearest(from);
                // Skips surfaces that are farther than the best one or whose direction is more
                // than about 26 degrees off the face. A distance of 0 is skipped here as well,
                // which keeps it out of the division below.
                if (distance >= least || Dot(nearest - from, towards) <= kSmooth * distance)
                    continue;
                least = distance;
                point = Dual::Vector(nearest);
                normal = Dual::Vector((nearest - from) / distance);
            }
        planes.Add(point, normal);
    }

    static constexpr float kSmooth = 0.9f; ///< the cosine of the angle between normals of one face

    std::span<Dual::Vector> m_vertices;
    std::vector<Dual::Triangle*> m_triangles;
    Dual::SurfaceFans m_fans;
    std::vector<std::int64_t> m_moves; ///< that made each triangle
    // By the number of the move; AddPlane relies on this order.
    std::map<std::int64_t, Sweep> m_sweeps;
    std::int64_t m_range;
    float m_reach; ///< how far a vertex may move
};
} // namespace

void PutOnSweeps(Dual::Surface& surface, const qdvWorkpiece& stock, const qdvSimulationList& simulation)
{
    Placer(surface, stock, simulation).Run();
}
} // namespace Verifier
