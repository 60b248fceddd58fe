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

constexpr std::int32_t kReach = 2; ///< how many nails are looked at to each side; fillets may end beyond the next nail
constexpr std::int32_t kLongReach = 4; ///< the same on height fields, where few nails end near each other
constexpr float kUpright = 0.02f;      ///< if Z of the normal is smaller, vertical nails hardly meet the wall
constexpr float kSteep = 0.2f;         ///< if Z of the normal is smaller, the ends of neighbouring nails are far apart

/// Fits a quadratic surface z(x, y) to given heights and slopes by weighted least squares: it collects the normal
/// equations and solves them by elimination.
class Quadric
{
public:
    void AddHeight(double x, double y, double height, double weight)
    {
        Add<0, 1, 2, 3, 4, 5, 6>({1, x * x, x * y, y * y, x, y, height}, weight);
    }

    void AddSlopes(double x, double y, double alongX, double alongY, double weight)
    {
        Add<1, 2, 4, 6>({2 * x, y, 1, alongX}, weight);
        Add<2, 3, 5, 6>({x, 2 * y, 1, alongY}, weight);
    }

    /// The slopes along x and y at the origin; 0 where nothing is known.
    std::array<double, 2> FindSlopes()
    {
        constexpr double kNothing = 1e-9;
        for (int i = 0; i < kCount; ++i)
        {
            m_rows[i][i] += kNothing;
            for (int j = i + 1; j < kCount; ++j)
                for (int k = j; k <= kCount; ++k)
                    m_rows[j][k] -= m_rows[i][j] / m_rows[i][i] * m_rows[i][k];
        }
        const double alongY = m_rows[5][6] / m_rows[5][5];
        return {(m_rows[4][6] - m_rows[4][5] * alongY) / m_rows[4][4], alongY};
    }

private:
    static constexpr int kCount = 6;
    using Row = std::array<double, kCount + 1>; ///< the last element is the right-hand side

    /// Adds a weighted equation, given by its terms that aren't 0 and their columns.
    template <int... columns>
    void Add(const std::array<double, sizeof...(columns)>& terms, double weight)
    {
        constexpr std::array kColumns{columns...};
#pragma GCC unroll 7
        for (std::size_t i = 0; i + 1 < terms.size(); ++i)
#pragma GCC unroll 7
            for (std::size_t j = i; j < terms.size(); ++j)
                m_rows[kColumns[i]][kColumns[j]] += weight * terms[i] * terms[j];
    }

    std::array<Row, kCount> m_rows{}; ///< a symmetric matrix, of which only the part right of the diagonal is used
};

class SurfaceAround
{
public:
    SurfaceAround(
        const Point& place, const Point& normal, const Point& beyond, float radius, bool isOnSlope, bool hasOneBoard)
        : m_hasOneBoard(hasOneBoard),
          m_radius(radius),
          m_isOnSlope(isOnSlope || (hasOneBoard && normal.z > kUpright && normal.z < kRim)),
          m_reach(hasOneBoard ? GetReach(m_isOnSlope ? normal.z : 1) : kReach),
          m_frame{place, normal, beyond, normal.GetUnitOrthogonal(), Cross(normal, normal.GetUnitOrthogonal())}
    {
        Add(m_frame, {}, normal);
    }

    /// Whether to look at the next ring of nails around the place.
    bool Needs(std::int32_t ring) const { return ring == 1 || (ring < m_reach + 0.5f && m_radius == 0 && !IsPlane()); }

    /// Adds the ends of the nails in a ring around the place. Ring 1 includes the nail in the middle.
    void LookAt(const qdvBoard& board, std::int32_t ring)
    {
        const float least = m_isOnSlope ? 1e-3f : 0.1f; // nails of other boards show steep walls better
        const std::uint32_t axis = board.GetDirection();
        if (!(std::abs(m_frame.normal[static_cast<int>(axis)]) > least))
            return;
        const Frame frame{util::ToNewZ(axis, m_frame.place) - Point{0, 0, board.GetBase()},
            util::ToNewZ(axis, m_frame.normal), util::ToNewZ(axis, m_frame.beyond), util::ToNewZ(axis, m_frame.x),
            util::ToNewZ(axis, m_frame.y)};
        const auto& [place, normal, beyond, x, y] = frame;
        const auto& first = board.GetFirstAxis();
        const auto& second = board.GetSecondAxis();
        const std::int32_t column = SI::FindNearestLine(first, place.x);
        const std::int32_t row = SI::FindNearestLine(second, place.y);
        qdvBoard::Room room;
        for (std::int32_t j = row - ring; j <= row + ring; ++j)
            for (std::int32_t i = column - ring; i <= column + ring; ++i)
            {
                const bool isInside = std::max(std::abs(i - column), std::abs(j - row)) < ring;
                if (!board.Contains(i, j) || (isInside && ring > 1))
                    continue;
                Point way = (Point{first.GetCoordinate(i), second.GetCoordinate(j), place.z} - place) / first.spacing;
                const float height = place.z - Dot(way, normal) / normal.z * first.spacing;
                const auto* const end =
                    qdvBoard::FindEnd(board.ReadNail(board.GetIndex(i, j), room), height, normal.z < 0);
                if (!end)
                    continue;
                way.z = (end->height - place.z) / first.spacing;
                Add(frame, way, Normalized(end->data.GetShownNormal()));
            }
    }

    /// Most surfaces are flat, so this saves most fits.
    bool IsPlane() const
    {
        constexpr float kFlat = 1e-4f;
        return std::ranges::all_of(std::span(m_ends).first(m_count),
            [&](const End& end)
            {
                return std::max({std::abs(end.alongX), std::abs(end.alongY),
                           std::abs(end.height - m_ends.front().height)}) <= kFlat;
            });
    }

    Point FindNormal() const
    {
        if (IsPlane())
            return m_frame.normal;
        // Weight of slopes: on surfaces with scallops, heights tell the direction better.
        constexpr double kShareOfSlope = 0.1;
        Quadric surface; // its origin is the place; the unit is the distance between nails
        for (const End& end : std::span(m_ends).first(m_count))
        {
            surface.AddHeight(end.x, end.y, end.height, end.weight);
            surface.AddSlopes(end.x, end.y, end.alongX, end.alongY, kShareOfSlope * end.weight);
        }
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
        return std::lerp(float{kLongReach}, float{kReach}, std::clamp((rise - kSteep) / (kRim - kSteep), 0.0f, 1.0f));
    }

    struct Frame
    {
        Point place;
        Point normal;
        Point beyond;
        Point x; ///< along the surface
        Point y;
    };

    /// The end of a nail, relative to the place and the surface there, in nail distances. Height and slopes are
    /// corrected so that a quadratic function fits a round surface.
    struct End
    {
        float x;
        float y;
        float height;
        float alongX; ///< slope of the surface at this end
        float alongY;
        double weight;
    };

    /// Adds the end of a nail if it belongs to the same smooth surface. It weighs more the nearer it is and the less
    /// its normal differs. `way` is its position relative to the place, in the board's coordinates.
    void Add(const Frame& frame, const Point& way, const Point& normal)
    {
        constexpr float kOther = 0.1f; // squared difference of normals from which on an end belongs to another surface
        constexpr float kFarthest = 0.3f; // in nail distances: ends this far above or below belong to another surface
        constexpr float kStep = 0.02f;    // the same for horizontal surfaces
        constexpr float kSame = 0.9999f;  // cosine of the angle up to which a surface counts as horizontal
        if (Dot(normal, frame.beyond) > Dot(normal, frame.normal))
            return;
        const Point turn = normal - frame.normal;
        const float ofFillet = m_radius != 0 ? std::max(0.0f, Dot(turn, way) / m_radius) : 0;
        const float likeness = 1 - Dot(turn, turn) / ((m_isOnSlope ? 1.25f : 1) * kOther + ofFillet);
        if (likeness <= 0)
            return;
        const float x = Dot(way, frame.x);
        const float y = Dot(way, frame.y);
        const float height = Dot(way, frame.normal) * (1 + Dot(normal, frame.normal)) / 2;
        const float alongX = -Dot(normal, frame.x);
        const float alongY = -Dot(normal, frame.y);
        const float rise = height - (x * alongX + y * alongY) / 2; // a parabola rises by half of its slope at the end
        // Horizontal surfaces have no scallops.
        const bool isLevel = std::abs(normal.z) == 1 && Dot(normal, frame.normal) > kSame;
        if (std::abs(rise) >
            (isLevel ? kStep : kFarthest) * (m_isOnSlope ? std::clamp(std::abs(way.z), 1.0f, 5.0f) : 1))
            return;
        const auto getNearness = [this](float distance)
        {
            const float share = distance / ((m_radius != 0 ? 1 : m_reach) + 0.5f);
            return std::max(0.0f, 1 - share * share);
        };
        const double besides = getNearness(way.x) * getNearness(way.y);
        const double weight = besides * (m_hasOneBoard ? 1 : getNearness(way.z / 2)) * likeness;
        if (weight > 0)
            m_ends[m_count++] = {x, y, height, alongX, alongY, weight};
    }

    bool m_hasOneBoard; ///< there are only vertical nails, whose ends are far apart on steep walls
    float m_radius;     ///< of the smallest fillet that the place may lie on, in nail distances; 0 if none
    bool m_isOnSlope;   ///< scallops are larger on steeper surfaces
    float m_reach;      ///< how many nails are looked at to each side
    Frame m_frame;      ///< in stock coordinates
    std::array<End, 1 + (2 * kLongReach + 1) * (2 * kLongReach + 1)> m_ends;
    static_assert(3 * (2 * kReach + 1) * (2 * kReach + 1) <= (2 * kLongReach + 1) * (2 * kLongReach + 1));
    std::size_t m_count = 0;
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
    for (std::int32_t ring = 1; surface.Needs(ring); ++ring)
        for (const qdvBoard* const board : boards)
            if (hasFewNails || board == &steepest)
                surface.LookAt(*board, ring);
    return surface.FindNormal();
}
} // namespace Verifier
