#include "qdVerifierCore/src/workpiece/FindSmoothNormal.h"

#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <span>
#include <tuple>

namespace Verifier
{
namespace
{
using Point = cadcam::qdTPoint3d<float>;

/// How many nails are looked at to each side: fillets may end beyond the next nail. On height fields it is up to
/// `kReachOfLight`, as few nails end near each other there.
constexpr std::int32_t kReach = 2;
constexpr float kUpright = 0.02f; ///< if Z of the normal is smaller, vertical nails hardly meet the wall
constexpr float kSteep = 0.2f;    ///< if Z of the normal is smaller, the ends of neighbouring nails are far apart

/// A place and the surface there.
struct Frame
{
    Point place;
    Point normal;
    Point beyond;
    Point x; ///< along the surface
    Point y;
};

/// The ends of nails around a place, relative to it and in nail distances. Each value has an array of its own, so that
/// the compiler can compute several ends at once.
struct Ends
{
    static constexpr std::size_t kMost = (2 * kReachOfLight + 1) * (2 * kReachOfLight + 1);
    static_assert(3 * (2 * kReach + 1) * (2 * kReach + 1) <= kMost); // of three boards

    using Values = std::array<float, kMost>;
    struct Points
    {
        Values x;
        Values y;
        Values z;

        Point operator[](std::size_t i) const { return {x[i], y[i], z[i]}; }
        void Set(std::size_t i, const Point& point)
        {
            x[i] = point.x;
            y[i] = point.y;
            z[i] = point.z;
        }
    };

    std::size_t count = 0;
    Points ways;    ///< from the place, in the coordinates of the board, of any unit
    Points normals; ///< the same

    // Height and slopes are corrected so that a quadratic function fits a round surface.
    Values x;
    Values y;
    Values height;
    Values alongX; ///< slope of the surface at this end
    Values alongY;
    Values weight; ///< 0 if the end belongs to another surface
    Values bend;   ///< how far the surface turns up to there

    void Add(const Point& way, const Point& normal)
    {
        ways.Set(count, way);
        normals.Set(count++, normal);
    }
};

/// Fits a quadratic surface z(x, y) to the heights and slopes of ends by weighted least squares. All terms are products
/// of powers of x and y. So it sums up these for all ends, and makes the normal equations from the sums. The origin is
/// the place to which the ends are relative.
class Quadric
{
public:
    void Add(const Ends& ends);

    /// The slopes along x and y at the origin; 0 where nothing is known.
    std::array<double, 2> FindSlopes() const
    {
        constexpr double kNothing = 1e-9;
        constexpr double s = kShareOfSlope;
        constexpr int kCount = 6;
        const auto& [e, h, ax, ay] = std::tie(m_ends, m_heights, m_alongX, m_alongY);
        // Of a symmetric matrix only the part right of the diagonal is used. The terms are 1, xx, xy, yy, x and y.
        std::array<std::array<double, kCount + 1>, kCount> rows{{
            {e[0][0], e[0][2], e[1][1], e[2][0], e[0][1], e[1][0], h[0][0]},
            {0, m_fourth + 4 * s * e[0][2], e[1][3] + 2 * s * e[1][1], e[2][2], e[0][3] + 2 * s * e[0][1], e[1][2],
                h[0][2] + 2 * ax[0][1]},
            {0, 0, e[2][2] + s * (e[0][2] + e[2][0]), e[3][1] + 2 * s * e[1][1], e[1][2] + s * e[1][0],
                e[2][1] + s * e[0][1], h[1][1] + ax[1][0] + ay[0][1]},
            {0, 0, 0, e[4][0] + 4 * s * e[2][0], e[2][1], e[3][0] + 2 * s * e[1][0], h[2][0] + 2 * ay[1][0]},
            {0, 0, 0, 0, e[0][2] + s * e[0][0], e[1][1], h[0][1] + ax[0][0]},
            {0, 0, 0, 0, 0, e[2][0] + s * e[0][0], h[1][0] + ay[0][0]},
        }};
        for (int i = 0; i < kCount; ++i)
        {
            rows[i][i] += kNothing;
            for (int j = i + 1; j < kCount; ++j)
            {
                const double factor = rows[i][j] / rows[i][i];
                for (int k = j; k <= kCount; ++k)
                    rows[j][k] -= factor * rows[i][k];
            }
        }
        const double alongY = rows[5][6] / rows[5][5];
        return {(rows[4][6] - rows[4][5] * alongY) / rows[4][4], alongY};
    }

private:
    /// Weight of slopes: on surfaces with scallops, heights tell the direction better.
    static constexpr double kShareOfSlope = 0.1;

    typedef double Row __attribute__((vector_size(32))); ///< by the powers of x, up to x³

    template <std::size_t count>
    __attribute__((always_inline)) static void AddPowers(const Row& ofX, double y, std::array<Row, count>& sums)
    {
        Row product = ofX;
#pragma GCC unroll 5
        for (Row& sum : sums)
        {
            sum += product;
            product *= y;
        }
    }

    std::array<Row, 5> m_ends{{{1}}}; ///< by the powers of y; with the place itself
    double m_fourth = 0;              ///< the sum of x⁴
    std::array<Row, 3> m_heights{};
    std::array<Row, 2> m_alongX{};
    std::array<Row, 2> m_alongY{};
};

__attribute__((target_clones("avx2", "default"))) void Quadric::Add(const Ends& ends)
{
    for (std::size_t i = 0; i < ends.count; ++i)
    {
        const double weight = ends.weight[i];
        if (!(weight > 0))
            continue;
        const double x = ends.x[i];
        const double y = ends.y[i];
        const Row ofX{1, x, x * x, x * x * x};
        AddPowers(ofX * weight, y, m_ends);
        AddPowers(ofX * (weight * ends.height[i]), y, m_heights);
        AddPowers(ofX * (kShareOfSlope * weight * ends.alongX[i]), y, m_alongX);
        AddPowers(ofX * (kShareOfSlope * weight * ends.alongY[i]), y, m_alongY);
        m_fourth += weight * (x * x * x * x);
    }
}

/// Tells which ends belong to the same smooth surface as a place.
struct Measure
{
    float radius;   ///< of the smallest fillet that the place may lie on, in nail distances; 0 if none
    bool isOnSlope; ///< scallops are larger on steeper surfaces
    bool isUpright; ///< there are only vertical nails, whose ends are far apart on steep walls
    float reach;    ///< how many nails are looked at to each side
};

/// Computes ends from their ways and normals. They weigh more the nearer they are and the less their normal differs.
__attribute__((target_clones("avx2", "default"))) void Compare(
    const Frame& givenFrame, const Measure& givenMeasure, float scale, std::size_t first, Ends& ends)
{
    constexpr float kOther = 0.1f;    // squared difference of normals from which on an end belongs to another surface
    constexpr float kFarthest = 0.3f; // in nail distances: ends this far above or below belong to another surface
    constexpr float kStep = 0.02f;    // the same for horizontal surfaces
    constexpr float kSame = 0.9999f;  // cosine of the angle up to which a surface counts as horizontal
    const Frame frame = givenFrame;   // copies let the compiler vectorize the loop
    const Measure measure = givenMeasure;
    const float perRadius = measure.radius != 0 ? 1 / measure.radius : 0;
    const float other = (measure.isOnSlope ? 1.25f : 1) * kOther;
    const float steepest = measure.isOnSlope ? 5 : 1;
    const float perReach = 1 / ((measure.radius != 0 ? 1 : measure.reach) + 0.5f);
    const float perHeight = measure.isUpright ? 0 : perReach / 2;
    const auto getNearness = [](float share) { return std::max(0.0f, 1 - share * share); };
    for (std::size_t i = first; i < ends.count; ++i)
    {
        const Point way = ends.ways[i] * scale;
        const Point normal = Normalized(ends.normals[i]);
        const Point turn = normal - frame.normal;
        const float cosine = Dot(normal, frame.normal);
        const float ofFillet = std::max(0.0f, Dot(turn, way) * perRadius);
        const float likeness = 1 - Dot(turn, turn) / (other + ofFillet);
        const float x = Dot(way, frame.x);
        const float y = Dot(way, frame.y);
        const float height = Dot(way, frame.normal) * (1 + cosine) / 2;
        const float alongX = -Dot(normal, frame.x);
        const float alongY = -Dot(normal, frame.y);
        const float rise = height - (x * alongX + y * alongY) / 2; // a parabola rises by half of its slope at the end
        const float level = cosine > kSame ? kStep : kFarthest;    // horizontal surfaces have no scallops
        const float highest =
            (std::abs(normal.z) == 1 ? level : kFarthest) * std::min(std::max(std::abs(way.z), 1.0f), steepest);
        const float nearness =
            getNearness(way.x * perReach) * getNearness(way.y * perReach) * getNearness(way.z * perHeight);
        const float weight = Dot(normal, frame.beyond) <= cosine ? nearness * std::max(likeness, 0.0f) : 0;
        ends.x[i] = x;
        ends.y[i] = y;
        ends.height[i] = height;
        ends.alongX[i] = alongX;
        ends.alongY[i] = alongY;
        ends.weight[i] = std::abs(rise) <= highest ? weight : 0;
        const float bend = std::max(std::max(std::abs(alongX), std::abs(alongY)), std::abs(height));
        ends.bend[i] = ends.weight[i] > 0 ? bend : 0;
    }
}

class SurfaceAround
{
public:
    SurfaceAround(
        const Point& place, const Point& normal, const Point& beyond, float radius, bool isOnSlope, bool hasOneBoard)
        : m_frame{place, normal, beyond, normal.GetUnitOrthogonal(), {}}
    {
        m_frame.y = Cross(normal, m_frame.x);
        isOnSlope |= hasOneBoard && normal.z > kUpright && normal.z < kRim;
        m_measure = {radius, isOnSlope, hasOneBoard, hasOneBoard ? GetReach(isOnSlope ? normal.z : 1) : kReach};
    }

    /// How many rings of nails around the place have a say, unless the first one shows a plane.
    std::int32_t GetRingCount() const
    {
        return m_measure.radius != 0 ? 1 : static_cast<std::int32_t>(std::ceil(m_measure.reach - 0.5f));
    }

    /// Adds the ends of the nails in the rings from one to another. Ring 0 is the nearest nail itself.
    void LookAt(const qdvBoard& board, std::int32_t from, std::int32_t to)
    {
        const float least = m_measure.isOnSlope ? 1e-3f : 0.1f; // nails of other boards show steep walls better
        const std::uint32_t axis = board.GetDirection();
        if (!(std::abs(m_frame.normal[static_cast<int>(axis)]) > least))
            return;
        const Frame frame{util::ToNewZ(axis, m_frame.place) - Point{0, 0, board.GetBase()},
            util::ToNewZ(axis, m_frame.normal), util::ToNewZ(axis, m_frame.beyond), util::ToNewZ(axis, m_frame.x),
            util::ToNewZ(axis, m_frame.y)};
        const auto& [place, normal, beyond, x, y] = frame;
        const float riseX = normal.x / normal.z;
        const float riseY = normal.y / normal.z;
        const auto& first = board.GetFirstAxis();
        const auto& second = board.GetSecondAxis();
        const std::int32_t column = SI::FindNearestLine(first, place.x);
        const std::int32_t row = SI::FindNearestLine(second, place.y);
        const std::int32_t start = std::max(column - to, 0);
        const std::int32_t end = std::min(column + to, first.count - 1);
        const std::size_t firstEnd = m_ends.count;
        std::array<float, 2 * kReachOfLight + 1> waysX;
        for (std::int32_t i = start; i <= end; ++i)
            waysX[i - start] = first.GetCoordinate(i) - place.x;
        for (std::int32_t j = std::max(row - to, 0); j <= std::min(row + to, second.count - 1); ++j)
        {
            const float wayY = second.GetCoordinate(j) - place.y;
            const std::size_t index = board.GetIndex(0, j);
            for (std::int32_t i = start; i <= end; ++i)
            {
                if (std::max(std::abs(i - column), std::abs(j - row)) < from)
                    continue;
                const float wayX = waysX[i - start];
                const float height = place.z - wayX * riseX - wayY * riseY;
                if (const auto found = board.FindShownEnd(index + i, height, normal.z < 0))
                    m_ends.Add({wayX, wayY, found->height - place.z}, found->normal);
            }
        }
        Compare(frame, m_measure, 1 / first.spacing, firstEnd, m_ends);
    }

    /// Most surfaces are flat, so this saves most fits.
    bool IsPlane() const
    {
        constexpr float kFlat = 1e-4f;
        return std::ranges::all_of(
            std::span(m_ends.bend).first(m_ends.count), [](float bend) { return bend <= kFlat; });
    }

    Point FindNormal() const
    {
        if (IsPlane())
            return m_frame.normal;
        Quadric surface;
        surface.Add(m_ends);
        const auto [alongX, alongY] = surface.FindSlopes();
        const double steepness = std::min(1.0, std::hypot(alongX, alongY));
        return Normalized(m_frame.normal * static_cast<float>(std::sqrt(1 - steepness * steepness)) -
                          m_frame.x * static_cast<float>(alongX) - m_frame.y * static_cast<float>(alongY));
    }

private:
    /// Surfaces with a smaller Z of the normal count as walls, also close to an edge.
    static constexpr float kRim = 0.5f;

    static float GetReach(float rise)
    {
        return std::lerp(
            float{kReachOfLight}, float{kReach}, std::clamp((rise - kSteep) / (kRim - kSteep), 0.0f, 1.0f));
    }

    Frame m_frame; ///< in stock coordinates
    Measure m_measure;
    Ends m_ends;
};
} // namespace

std::optional<Point> FindEvenNormal(const qdvWorkpiece& workpiece, const Point& place, const Point& normal)
{
    constexpr float kFarthest = 0.1f; // in nail distances: the nearest end may lie so far from the surface at the place
    constexpr float kOther = 0.3f;    // by which the rough normal may be wrong
    constexpr float kEven = 0.005f;   // the same for what one nail tells of the next
    struct End
    {
        Point place;
        Point normal;
    };
    const qdvBoard& board = workpiece.GetSteepestBoard(normal);
    const auto& first = board.GetFirstAxis();
    const auto& second = board.GetSecondAxis();
    const End rough{board.ToBoard(place), util::ToNewZ(board.GetDirection(), normal)};
    const std::int32_t column = SI::FindNearestLine(first, rough.place.x);
    const std::int32_t row = SI::FindNearestLine(second, rough.place.y);
    qdvBoard::Room room;
    const auto find = [&](std::int32_t i, std::int32_t j, const End& from, float stray) -> std::optional<End>
    {
        if (!board.Contains(i, j) || from.normal.z == 0) // no nail goes on along an upright wall
            return std::nullopt;
        Point way = Point{first.GetCoordinate(i), second.GetCoordinate(j), from.place.z} - from.place;
        const float height = from.place.z - Dot(way, from.normal) / from.normal.z;
        const auto* const end =
            qdvBoard::FindEnd(board.ReadNail(board.GetIndex(i, j), room), height, rough.normal.z < 0);
        if (!end)
            return std::nullopt;
        way.z = end->height - from.place.z;
        const Point there = Normalized(end->data.GetShownNormal());
        const bool goesOn = std::abs(Dot(way, there + from.normal)) < 2 * stray * first.spacing; // as an arc does
        return goesOn ? std::optional(End{from.place + way, there}) : std::nullopt;
    };
    const std::optional<End> nearest = find(column, row, rough, kFarthest);
    if (!nearest || Length(nearest->normal - rough.normal) > kOther)
        return std::nullopt;
    Point found = nearest->normal;
    const Point aside = rough.place - nearest->place;
    for (const auto& [i, j, share] : {std::tuple(1, 0, aside.x / first.spacing), {0, 1, aside.y / second.spacing}})
    {
        const std::optional<End> before = find(column - i, row - j, *nearest, kEven);
        const std::optional<End> next = before ? find(column + i, row + j, *nearest, kEven) : std::nullopt;
        if (!next)
            return std::nullopt;
        const Point turn = before->normal + next->normal - nearest->normal * 2; // on arcs, too, none across the nails
        if (std::hypot(turn.x, turn.y) > 2 * kEven)
            return std::nullopt;
        found += (next->normal - before->normal) * (share / 2);
    }
    found.z = std::copysign(std::sqrt(std::max(1 - found.x * found.x - found.y * found.y, 0.0f)), rough.normal.z);
    return Normalized(util::FromNewZ(board.GetDirection(), found));
}

Point FindSmoothNormal(const qdvWorkpiece& workpiece, const Point& place, const Point& normal, const Point& beyond,
    float radius, bool isOnSlope)
{
    const std::span boards = workpiece.GetBoards();
    const qdvBoard& steepest = workpiece.GetSteepestBoard(normal);
    const bool hasFewNails = radius != 0 || beyond != Point(); // of one board, in a small rounding or near an edge
    SurfaceAround surface(place, normal, beyond, radius, isOnSlope, boards.size() == 1);
    const auto lookAt = [&](std::int32_t from, std::int32_t to)
    {
        for (const qdvBoard* const board : boards)
            if (hasFewNails || board == &steepest)
                surface.LookAt(*board, from, to);
    };
    lookAt(0, 1);
    if (surface.GetRingCount() > 1 && !surface.IsPlane())
        lookAt(2, surface.GetRingCount());
    return surface.FindNormal();
}
} // namespace Verifier
