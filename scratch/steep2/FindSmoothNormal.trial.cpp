#include "qdVerifierCore/src/workpiece/FindSmoothNormal.h"

#include "qdVerifierCore/src/nails/FollowWall.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

namespace Verifier
{
thread_local bool QNEAR = true;
namespace
{
using Point = cadcam::qdTPoint3d<float>;

constexpr std::int32_t kReach = 2; ///< nails to each side; fillets may end beyond the next one

/// A surface over a plane whose height is a quadratic function of the place, so that it fits heights and slopes best.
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

    /// The factors of 1, x², xy, y², x and y. What nothing tells is 0.
    std::array<double, 6> Solve()
    {
        constexpr double kNothing = 1e-9;
        for (int i = 0; i < kCount; ++i)
        {
            m_rows[i][i] += kNothing;
            for (int j = i + 1; j < kCount; ++j)
                for (int k = j; k <= kCount; ++k)
                    m_rows[j][k] -= m_rows[i][j] / m_rows[i][i] * m_rows[i][k];
        }
        std::array<double, 6> f{};
        for (int i = kCount; i-- > 0;)
        {
            f[i] = m_rows[i][kCount];
            for (int k = i + 1; k < kCount; ++k)
                f[i] -= m_rows[i][k] * f[k];
            f[i] /= m_rows[i][i];
        }
        return f;
    }

private:
    static constexpr int kCount = 6;
    using Row = std::array<double, kCount + 1>; ///< the last one is the right side

    /// An equation, whose other terms are 0.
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

    std::array<Row, kCount> m_rows{}; ///< of a symmetric matrix, from the diagonal on
};

class SurfaceAround
{
public:
    SurfaceAround(const Point& place, const Point& normal, bool isOfFillet, bool hasOneBoard)
        : m_hasOneBoard(hasOneBoard),
          m_isOfFillet(isOfFillet),
          m_reach(isOfFillet ? 1 : kReach),
          m_frame{place, normal, normal.GetUnitOrthogonal(), Cross(normal, normal.GetUnitOrthogonal())}
    {
        Add(m_frame, {}, normal);
    }

    /// At the nails that stand in a ring around the place; the first one is full.
    void LookAt(const qdvBoard& board, std::int32_t ring)
    {
        constexpr float kLeast = 0.1f; // other nails know steep walls better
        const std::uint32_t axis = board.GetDirection();
        if (!(std::abs(m_frame.normal[static_cast<int>(axis)]) > (m_hasOneBoard ? kUprightWall : kLeast)))
            return;
        const Frame frame{util::ToNewZ(axis, m_frame.place) - Point{0, 0, board.GetBase()},
            util::ToNewZ(axis, m_frame.normal), util::ToNewZ(axis, m_frame.x), util::ToNewZ(axis, m_frame.y)};
        const auto& [place, normal, x, y] = frame;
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

    /// As most surfaces are, so that it pays to look first.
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
        constexpr double kShareOfSlope = 0.1; // heights know better how surfaces with scallops lie
        static const float S = std::getenv("S") ? std::atof(std::getenv("S")) : 0;
        static const int R = std::getenv("R") ? std::atoi(std::getenv("R")) : 0;
        static const double Q = std::getenv("Q") ? std::atof(std::getenv("Q")) : .1;
        std::array<double, 6> f{};
        for (int r = 0; r <= R; ++r)
        {
        Quadric surface;                      // over the place, in nail distances
        for (const End& end : std::span(m_ends).first(m_count))
        {
            double w = end.weight;
            if (r > 0) { const double d = (f[0] + f[1] * end.x * end.x + f[2] * end.x * end.y + f[3] * end.y * end.y + f[4] * end.x + f[5] * end.y - end.height) / Q; w /= 1 + d * d * d * d; }
            surface.AddHeight(end.x, end.y, end.height, w);
            surface.AddSlopes(end.x, end.y, end.alongX, end.alongY, (S ? std::pow(std::abs(m_frame.normal.z), -S) : 1) * kShareOfSlope * w);
        }
        f = surface.Solve();
        }
        const double alongX = f[4], alongY = f[5];
        const double steepness = std::min(1.0, std::hypot(alongX, alongY));
        return Normalized(m_frame.normal * static_cast<float>(std::sqrt(1 - steepness * steepness)) -
                          m_frame.x * static_cast<float>(alongX) - m_frame.y * static_cast<float>(alongY));
    }

private:
    struct Frame
    {
        Point place;
        Point normal;
        Point x; ///< along the surface
        Point y;
    };

    /// Of a nail, in nail distances from the place along the surface. Heights and slopes are those of the quadratic
    /// function that turns as a round surface does.
    struct End
    {
        float x;
        float y;
        float height;
        float alongX; ///< the slope there
        float alongY;
        double weight;
    };

    /// The end of a nail, in the frame of its board. The nearer it is and the more it looks the same way, the more it
    /// counts.
    void Add(const Frame& frame, const Point& way, const Point& normal)
    {
        constexpr float kOther = 0.1f;    // the squared turn to what doesn't belong to a flat surface
        constexpr float kRadius = 1.2f;   // of the smallest fillet that is shown as round, which turns more
        constexpr float kFarthest = 0.2f; // of another surface above or below, in nail distances
        static const float kScallop = std::getenv("K") ? std::atof(std::getenv("K")) : 0.04f; // the slope of its sides, which normals go on with
        const Point turn = normal - frame.normal;
        const float ofFillet = m_isOfFillet ? std::max(0.0f, -Dot(turn, way) / kRadius) : 0;
        const float likeness = 1 - Dot(turn, turn) / (kOther + ofFillet);
        if (likeness <= 0)
            return;
        const float x = Dot(way, frame.x);
        const float y = Dot(way, frame.y);
        const float height = Dot(way, frame.normal) * (1 + Dot(normal, frame.normal)) / 2;
        const float alongX = -Dot(normal, frame.x);
        const float alongY = -Dot(normal, frame.y);
        const float stray = std::abs(height - (x * alongX + y * alongY) / 2); // even curves rise by half of their slope
        if (stray > kFarthest && stray > kScallop * Length(way))
            return;
        const auto getNearness = [this](float distance)
        {
            const float share = distance / (m_reach + 0.5f);
            return std::max(0.0f, 1 - share * share);
        };
        const float besides = getNearness(way.x) * getNearness(way.y);
        static const float w = std::getenv("W") ? std::atof(std::getenv("W")) : 0;
        static const float P = std::getenv("P") ? std::atof(std::getenv("P")) : 0;
        const double weight = besides * (m_hasOneBoard ? (w == 0 || !QNEAR ? 1 : P == 0 ? getNearness(way.z / w) : 1 / (1 + std::pow(std::abs(way.z) / w, P))) : getNearness(way.z / 2)) * likeness;
        if (weight > 0)
            m_ends[m_count++] = {x, y, height, alongX, alongY, weight};
    }

    bool m_hasOneBoard; ///< whose nails end far above each other on steep walls
    bool m_isOfFillet;
    std::int32_t m_reach;
    Frame m_frame; ///< of the stock
    std::array<End, 1 + 3 * (2 * kReach + 1) * (2 * kReach + 1)> m_ends;
    std::size_t m_count = 0;
};
} // namespace

Point FindSmoothNormal(const qdvWorkpiece& workpiece, const Point& place, const Point& normal, bool isOfFillet)
{
    const std::span boards = workpiece.GetBoards();
    static const int v = std::getenv("V") ? std::atoi(std::getenv("V")) : 0;
    if (v == 1 && boards.size() == 1) return normal;
    SurfaceAround surface(place, normal, isOfFillet, boards.size() == 1);
    for (std::int32_t ring = 1; ring == 1 || (ring <= kReach && !isOfFillet && !surface.IsPlane()); ++ring)
        for (const qdvBoard* const board : boards)
            surface.LookAt(*board, ring);
    static const bool dump = std::getenv("DUMP");
    if (dump) { const Point n = surface.FindNormal(); std::fprintf(stderr, "SN %.5f %.5f %.5f  %.5f %.5f %.5f  %.5f %.5f %.5f\n", place.x, place.y, place.z, normal.x, normal.y, normal.z, n.x, n.y, n.z); }
    return surface.FindNormal();
}
} // namespace Verifier
