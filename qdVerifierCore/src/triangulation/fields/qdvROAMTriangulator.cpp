/*
 * Turns the patches of a terrain into triangles, handed out in batches or joined into one mesh
 * with shared points. Both ways take the triangles of a patch from the same function, which
 * divides sides where finer nails of a neighbour stand on them, so that no gaps open between
 * patches. For a mesh, corners first get provisional places, patch by patch in parallel. One
 * thread then numbers the points, and a second parallel run turns places into indices. That order
 * is fixed, as each step reads what the one before it has left.
 */
#include "qdVerifierCore/src/triangulation/fields/qdvROAMTriangulator.h"

#include "foundation/ParallelFor.h"
#include "meshes/PointWelding.h"

#include <algorithm>
#include <atomic>
#include <numeric>
#include <tuple>
#include <unordered_map>

namespace Verifier
{
namespace
{
using Mesh = cadcam::qdTMesh<float>;
using Point = qdvTriangulator::Point;

/// The points that the triangles of a mesh share. Until all are known, they have places: first the ends of all nails,
/// in the order of x, y and z, as meshes have it, and behind them each patch's own points between nails.
class SharedPoints
{
public:
    // The members are set in the order of their declaration, and the size of m_indices needs
    // m_first and m_countY. Each nail of the rectangle, with both of its borders, takes two
    // entries: 2 nails along X and 3 along Y make 12.
    SharedPoints(const Roam::qdvROAMTerrain& terrain, std::size_t patchCount)
        : m_borders(terrain.GetBorders()),
          m_first(terrain.GetFirstNail()),
          m_countY(terrain.GetLastNail().y - m_first.y + 1),
          m_indices(2 * static_cast<std::size_t>(m_countY) * (terrain.GetLastNail().x - m_first.x + 1)),
          m_between(patchCount)
    {
    }

    /// Returns the place of a corner. Threads may call it at the same time for different patches.
    std::uint32_t Add(const FieldCorner& corner, std::int32_t patch)
    {
        // Such a corner goes on below and gets the place of that top. Otherwise the mesh would
        // hold the same point twice, once for the nail and once between nails.
        if (corner.place == FieldCorner::Place::Between &&
            corner.position != m_borders.GetTop(corner.nail)) // one between finer nails may fall together with a top
        {
            // Only the thread of this patch touches this list, so it needs no lock. The place
            // counts on from the nails' ends, and means something only together with its patch:
            // two patches use the same numbers for different points.
            m_between[patch].push_back(corner.position);
            return static_cast<std::uint32_t>(m_indices.size() + m_between[patch].size() - 1);
        }
        const GridPoint nail = corner.nail - m_first;
        const std::size_t number = static_cast<std::size_t>(m_countY) * nail.x + nail.y;
        // Bases get even places and tops odd ones. With 3 nails along Y, the nail at (1, 2) from
        // the first has number 5, so its base has place 10 and its top 11.
        const std::size_t place = 2 * number + (corner.place != FieldCorner::Place::Base);
        // Patches can share nails, so several threads may mark the same entry. They store the same
        // value, and it is read only after the parallel run, so no stricter order is needed.
        std::atomic_ref(m_indices[place]).store(kUsed, std::memory_order_relaxed);
        return static_cast<std::uint32_t>(place);
    }

    /// Joins equal points of a patch, once all its corners were added. They have the given places.
    void Join(std::int32_t patch, std::vector<std::uint32_t>& places)
    {
        std::vector<Point>& points = m_between[patch];
        // Places of nails stay as they are, and those behind them follow their group. With 12
        // places for nails, if the third point between them equals the first, place 14 becomes the
        // same as place 12.
        const auto [groups, groupOfPoint] = cadcam::GroupEqualPoints<float>(points);
        points.resize(groups.size());
        std::ranges::transform(groups, points.begin(), [](const auto& group) { return group.position; });
        const auto first = static_cast<std::uint32_t>(m_indices.size());
        for (std::uint32_t& place : places)
            if (place >= first)
                place = first + groupOfPoint[place - first];
    }

    /// Gives each point its index, once all patches were joined.
    void Number(std::size_t expectedCount)
    {
        // The count is only a guess that saves reallocations. More or fewer points do no harm.
        m_points.reserve(expectedCount);
        for (std::size_t place = 0; place < m_indices.size(); ++place)
        {
            // An entry changes here from a mark to an index. As the loop visits it once, an index
            // that happens to equal kUsed is not mistaken for a mark. Unused entries stay zero,
            // which no corner ever reads.
            if (m_indices[place] != kUsed)
                continue;
            // Undoes the sum in Add: place 11 is number 5, which with 3 nails along Y is the nail
            // at (1, 2), and being odd it is the top.
            const auto number = static_cast<std::int32_t>(place / 2);
            const GridPoint nail = m_first + GridPoint{number / m_countY, number % m_countY};
            m_indices[place] = static_cast<std::uint32_t>(m_points.size());
            m_points.push_back(place % 2 != 0 ? m_borders.GetTop(nail) : m_borders.GetBase(nail));
        }
        m_firstBetween = static_cast<std::ptrdiff_t>(m_points.size());
        for (const std::vector<Point>& points : m_between)
            m_points.insert(m_points.end(), points.begin(), points.end());
        // Join has merged points only within a patch, but patches side by side both hold those on
        // their common border. Sorting brings equal ones together so that one remains. The nails'
        // points before them must not move, since their indices have just been given.
        std::sort(m_points.begin() + m_firstBetween, m_points.end(), IsBefore);
        m_points.erase(std::unique(m_points.begin() + m_firstBetween, m_points.end()), m_points.end());
    }

    /// Turns places of a patch into indices.
    void FindIndices(std::int32_t patch, std::vector<std::uint32_t>& places) const
    {
        // Each different point is searched once, however many corners use it.
        std::vector<std::uint32_t> between(m_between[patch].size());
        const auto find = [this](const Point& point)
        {
            // The point is surely found, because Number has put those of each patch into this
            // sorted range. The order must be the one used for sorting.
            const auto found = std::lower_bound(m_points.begin() + m_firstBetween, m_points.end(), point, IsBefore);
            return static_cast<std::uint32_t>(found - m_points.begin());
        };
        std::ranges::transform(m_between[patch], between.begin(), find);
        for (std::uint32_t& place : places)
            place = place < m_indices.size() ? m_indices[place] : between[place - m_indices.size()];
    }

    const Point& operator[](std::uint32_t index) const { return m_points[index]; }
    // Leaves no points behind, so indices can't be looked up afterwards.
    Mesh::Points Take() { return std::move(m_points); }

private:
    static constexpr std::uint32_t kUsed = 1;

    static bool IsBefore(const Point& a, const Point& b) { return std::tie(a.x, a.y, a.z) < std::tie(b.x, b.y, b.z); }

    const FieldBorders& m_borders;
    GridPoint m_first;
    std::int32_t m_countY;
    // Zero where no corner is, kUsed once one was added, and the index of the point after Number.
    std::vector<std::uint32_t> m_indices;      ///< of the nails' ends
    std::vector<std::vector<Point>> m_between; ///< nails
    Mesh::Points m_points;
    std::ptrdiff_t m_firstBetween = 0; ///< where points between nails begin
};

/// The sides of triangles that are divided because finer nails of the next cell stand on them. Seams tell them.
class DividedSides
{
public:
    void Add(const FieldTriangle& seam)
    {
        const auto& [from, to, middle] = seam;
        // The triangle beside a seam runs along the common side the other way, so the ends are
        // swapped in the key. A seam whose middle is one of its ends divides nothing, and would
        // let Divide call itself for the same triangle without end.
        if (middle.position != from.position && middle.position != to.position)
            m_middles[{to.position, from.position}] = middle;
    }

    /// Hands out the parts of a triangle.
    template <class Handler>
    void Divide(const FieldTriangle& triangle, const Handler& handle) const
    {
        for (int i = 0; i < 3 && !m_middles.empty(); ++i)
        {
            const FieldCorner& from = triangle[i];
            const FieldCorner& to = triangle[(i + 1) % 3];
            const FieldCorner& apex = triangle[(i + 2) % 3];
            if (const auto middle = m_middles.find({from.position, to.position}); middle != m_middles.end())
            {
                // Both parts keep the sense of rotation: A, B, C with M on the side from A to B
                // becomes A, M, C and M, B, C. They are looked at again, as their halves or the
                // other two sides may be divided too.
                Divide({from, middle->second, apex}, handle);
                return Divide({middle->second, to, apex}, handle);
            }
        }
        handle(triangle);
    }

private:
    using Side = std::pair<Point, Point>;

    struct HashSide
    {
        std::size_t operator()(const Side& side) const
        {
            // Unequal weights tell apart points whose coordinates are swapped, and doubling the
            // second end tells a side from its reverse. From (1, 0, 0) to (0, 1, 0) the sum is
            // 1.446, and back it is 1.65. Sides with equal hashes are still told apart by their
            // points.
            constexpr Point kUneven{0.618f, 0.414f, 0.732f};
            return std::hash<float>()(Dot(side.first, kUneven) + 2 * Dot(side.second, kUneven));
        }
    };

    std::unordered_map<Side, FieldCorner, HashSide> m_middles;
};

/// Hands out the triangles of a patch, which meet those of the patches around it side by side.
template <class Handler>
void ForEachTriangle(const Roam::qdvROAMTerrain& terrain, std::int32_t patch, const Handler& handle)
{
    // Triangles wait here until the seams of this patch and those beside it are known, since a
    // seam may come after the triangle that it divides.
    std::vector<FieldTriangle> triangles;
    DividedSides sides;
    FieldLines lines = terrain.GetLines();
    const auto add = [&](const FieldTriangle& triangle)
    {
        if (triangle[0].isOfSeam)
            sides.Add(triangle);
        else
            triangles.push_back(triangle);
    };
    terrain.ForEachTriangle(patch, lines, add);
    terrain.ForEachSeamBeside(patch, lines, add);
    for (const FieldTriangle& triangle : triangles)
        sides.Divide(triangle, handle);
}
} // namespace

qdvROAMTriangulator::qdvROAMTriangulator(const qdvHeightField2d& field, float tolerance, std::int32_t threadCount,
    const geom::TAlignedBox3<float>& part, const ToolWays* toolWays)
    : m_threadCount(threadCount), m_terrain(field, tolerance / 2, threadCount, part, {}, toolWays)
{
    m_terrain.LeaveOutBorders();
}

void qdvROAMTriangulator::Triangulate(const TriangleHandler& handler) const
{
    // Limits how many triangles are held at a time. 600 patches are done in rounds of 256, 256 and
    // 88.
    constexpr std::int32_t kPatchesAtOnce = 256;
    const std::vector<std::int32_t> patches = m_terrain.FindPatches();
    const auto patchCount = static_cast<std::int32_t>(patches.size());
    std::vector<std::vector<Triangle>> triangles(kPatchesAtOnce);
    for (std::int32_t first = 0; first < patchCount; first += kPatchesAtOnce)
    {
        const std::int32_t count = std::min(kPatchesAtOnce, patchCount - first);
        const auto triangulate = [&](std::int32_t i)
        {
            std::vector<Triangle> own = std::move(triangles[i]); // in place, threads would share cache lines
            own.clear();
            ForEachTriangle(m_terrain, patches[first + i],
                [&](const FieldTriangle& t) {
                    own.push_back({{t[0].position, t[1].position, t[2].position}});
                });
            triangles[i] = std::move(own);
        };
        misc::ParallelFor(count, triangulate, m_threadCount);
        // The handler runs on the calling thread, between the parallel runs and in the order of
        // the patches, so it needs no lock. It also gets the empty lists of patches without
        // triangles.
        for (std::int32_t i = 0; i < count; ++i)
            handler(triangles[i]);
    }
}

qdvTriangulator::MeshPointer qdvROAMTriangulator::CreateMesh() const
{
    const std::vector<std::int32_t> patches = m_terrain.FindPatches();
    const auto patchCount = static_cast<std::int32_t>(patches.size());
    SharedPoints points(m_terrain, patches.size());
    std::vector<std::vector<std::uint32_t>> corners(patches.size()); // as places
    // Entry i + 1 first takes the count of patch i, and the sum below makes starts of them: counts
    // of 4, 0 and 3 become 0, 4, 4 and 7. The last entry is the total.
    std::vector<std::size_t> firstOfPatch(patches.size() + 1);
    misc::ParallelFor(
        patchCount,
        [&](std::int32_t i)
        {
            std::vector<std::uint32_t> places;
            ForEachTriangle(m_terrain, patches[i],
                [&](const FieldTriangle& triangle)
                {
                    for (const FieldCorner& corner : triangle)
                        places.push_back(points.Add(corner, i));
                });
            points.Join(i, places);
            firstOfPatch[i + 1] = places.size() / 3;
            corners[i] = std::move(places);
        },
        m_threadCount);
    std::partial_sum(firstOfPatch.begin(), firstOfPatch.end(), firstOfPatch.begin());

    Mesh::Triangles triangles(firstOfPatch.back());
    // A cube of 12 triangles has 12 / 2 + 2 = 8 points.
    points.Number(triangles.size() / 2 + 2); // as many as closed surfaces have
    misc::ParallelFor(
        patchCount,
        [&](std::int32_t i)
        {
            points.FindIndices(i, corners[i]);
            auto corner = corners[i].begin();
            // Each patch writes only its own range of triangles, and the points no longer change,
            // so threads don't disturb each other.
            for (std::size_t k = firstOfPatch[i]; k < firstOfPatch[i + 1]; ++k, corner += 3)
            {
                const auto& [a, b, c] = triangles[k].vertexIndices = {corner[0], corner[1], corner[2]};
                triangles[k].normal = Normalized(cadcam::GetFaceNormal(points[a], points[b], points[c]));
            }
        },
        m_threadCount);
    // The points can be taken only now, as the normals were computed from them.
    return misc::MakeAutoPointer<Mesh>(misc::MakeAutoPointer<Mesh::Points>(points.Take()),
        misc::MakeAutoPointer<Mesh::Triangles>(std::move(triangles)), measures::qdMeasurable::Units::Metric);
}
} // namespace Verifier
