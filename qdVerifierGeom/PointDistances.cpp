#include "qdVerifierGeom/PointDistances.h"

#include <algorithm>

namespace Verifier::geom
{
namespace
{
using Vector = math::TVector3<double>;

/// A point of a triangle and how far it is from the point asked for.
struct Candidate
{
    std::array<double, 3> weights;
    Vector point;
    double squaredDistance;
};

/// In double: of a thin triangle, floats would lose the height.
class TriangleSearch
{
public:
    explicit TriangleSearch(const PointTriangle3Query& query)
        : m_point(query.point),
          m_corners{Vector(query.triangle[0]), Vector(query.triangle[1]), Vector(query.triangle[2])}
    {
    }

    Candidate Find() const
    {
        const Vector e0 = m_corners[1] - m_corners[0];
        const Vector e1 = m_corners[2] - m_corners[0];
        const Vector way = m_corners[0] - m_point;
        const double a = Dot(e0, e0);
        const double b = Dot(e0, e1);
        const double c = Dot(e1, e1);
        const double d = Dot(e0, way);
        const double e = Dot(e1, way);
        const double determinant = a * c - b * b;
        const double s = b * e - c * d;
        const double t = b * d - a * e;

        constexpr double kNoArea = 1e-14;
        if (determinant > kNoArea * a * c && s >= 0 && t >= 0 && s + t <= determinant)
            return MakeCandidate({1 - (s + t) / determinant, s / determinant, t / determinant});
        return std::min({FindOnEdge(0, 1), FindOnEdge(1, 2), FindOnEdge(2, 0)},
            [](const Candidate& x, const Candidate& y) { return x.squaredDistance < y.squaredDistance; });
    }

private:
    Candidate FindOnEdge(int from, int to) const
    {
        const Vector edge = m_corners[to] - m_corners[from];
        const double square = Dot(edge, edge);
        const double u = square > 0 ? std::clamp(Dot(m_point - m_corners[from], edge) / square, 0.0, 1.0) : 0;
        std::array<double, 3> weights{};
        weights[from] = 1 - u;
        weights[to] = u;
        return MakeCandidate(weights);
    }

    Candidate MakeCandidate(const std::array<double, 3>& weights) const
    {
        const Vector point = m_corners[0] * weights[0] + m_corners[1] * weights[1] + m_corners[2] * weights[2];
        const Vector way = point - m_point;
        return {weights, point, Dot(way, way)};
    }

    Vector m_point;
    std::array<Vector, 3> m_corners;
};
} // namespace

double SquaredDistancePointAlignedBox2(PointAlignedBox2Query& query)
{
    const math::TVector2<double>& p = query.point;
    query.closest = {std::min(std::max(p.x, query.box.min.x), query.box.max.x),
        std::min(std::max(p.y, query.box.min.y), query.box.max.y)};
    const math::TVector2<double> way = p - query.closest;
    return Dot(way, way);
}

float SquaredDistancePointTriangle3(PointTriangle3Query& query)
{
    const Candidate nearest = TriangleSearch(query).Find();
    query.closest = math::TVector3<float>(nearest.point);
    for (int i = 0; i < 3; ++i)
        query.barycentric[i] = static_cast<float>(nearest.weights[i]);
    return static_cast<float>(nearest.squaredDistance);
}
} // namespace Verifier::geom
