#include "geometry2d/intersect/qd2dArcSegmentIntersection.h"

#include "qdverifiermath/qdvReal.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
namespace
{
using Verifier::Math::Epsilon;

/// How far the discriminant may be off.
template <class T>
T GetDiscriminantError(const QuadraticEquation<T>& equation)
{
    const auto& [a, b, c, absolute, relative] = equation;
    const T fromAbsolute = (2 * std::abs(b) + 4 * std::abs(a) + 4 * std::abs(c)) * absolute + 5 * absolute * absolute;
    const T fromRelative = (b * b + std::abs(4 * a * c)) * (relative * relative + 2 * relative);
    return std::max(fromAbsolute, fromRelative);
}

/// A few Newton steps, as long as they bring the root closer.
template <class T>
T PolishRoot(const QuadraticEquation<T>& equation, T root)
{
    constexpr int kMostSteps = 10;
    constexpr double kCloseEnough = 1e-24;
    const auto value = [&equation](T t) { return (equation.a * t + equation.b) * t + equation.c; };

    T rest = value(root);
    for (int step = 0; step < kMostSteps && std::abs(rest) >= kCloseEnough; ++step)
    {
        const T slope = 2 * equation.a * root + equation.b;
        if (slope == 0)
            break;
        const T better = root - rest / slope;
        const T betterRest = value(better);
        if (!(std::abs(betterRest) < std::abs(rest)))
            break;
        root = better;
        rest = betterRest;
    }
    return root;
}

/// The angles that an arc covers, counter-clockwise; the second may exceed 360.
template <class T>
class AngleRange
{
public:
    explicit AngleRange(const qd2dArc<T>& arc) : m_center(arc.GetCenter())
    {
        const T sweep = arc.GetSweepAngle();
        m_from = sweep > 0 ? arc.GetStartAngle() : std::fmod(sweep + (arc.GetStartAngle() + 360), T(360));
        m_to = m_from + std::abs(sweep);
    }

    bool Holds(const qdTPoint2d<T>& point) const
    {
        constexpr T kDegreesPerRadian = T(57.29577951308232);
        const qdTPoint2d<T> v = point - m_center;
        T angle = std::fmod(std::atan2(v.y, v.x) * kDegreesPerRadian + 360, T(360));
        if (angle < m_from && m_to > 360)
            angle += 360;
        return m_from <= angle && angle <= m_to;
    }

private:
    qdTPoint2d<T> m_center;
    T m_from;
    T m_to;
};
} // namespace

template <class T>
QuadraticSolution SolveQuadratic(const QuadraticEquation<T>& equation, T& root1, T& root2)
{
    const T a = equation.a;
    const T b = equation.b;
    const T c = equation.c;
    const auto setRoots = [&](T first, T second)
    {
        root1 = first;
        root2 = second;
        return first == second ? QuadraticSolution::OneRoot : QuadraticSolution::TwoRoots;
    };

    if (a == 0 && b == 0)
        return c == 0 ? QuadraticSolution::Everything : QuadraticSolution::Nothing;
    if (a == 0)
        return setRoots(-c / b, -c / b);
    if (b == 0 && -c / a < 0)
        return QuadraticSolution::NoRealRoot;
    if (b == 0)
        return setRoots(std::sqrt(-c / a), -std::sqrt(-c / a));
    if (c == 0)
        return setRoots(-b / a, 0);

    const T discriminant = b * b - 4 * a * c;
    if (std::abs(discriminant) <= GetDiscriminantError(equation))
        return setRoots(-b / (2 * a), -b / (2 * a));
    if (discriminant < 0)
        return QuadraticSolution::NoRealRoot;

    // Adds numbers of one sign only, so that no digits cancel out.
    const T q = -(b + std::copysign(std::sqrt(discriminant), b)) / 2;
    return setRoots(q / a, c / q);
}

template <class T>
std::vector<qdTPoint2d<T>> IntersectArcWithSegment(const qd2dArc<T>& arc, const qd2dLine<T>& segment)
{
    const AngleRange<T> angles(arc);
    const T radius = arc.GetRadius();
    const qdTPoint2d<T> start = segment.GetStartPoint();
    const qdTPoint2d<T> direction = segment.GetEndPoint() - start;
    const qdTPoint2d<T> fromCenter = start - arc.GetCenter();
    const T squaredLength = Dot(direction, direction);

    std::vector<qdTPoint2d<T>> points;
    const auto add = [&](const qdTPoint2d<T>& point)
    {
        if (angles.Holds(point))
            points.push_back(point);
    };

    if (squaredLength <= Epsilon<T>())
    {
        if (std::abs(Length(fromCenter) - radius) <= Epsilon<T>())
            add(start);
        return points;
    }

    const QuadraticEquation<T> equation{.a = squaredLength,
        .b = 2 * Dot(fromCenter, direction),
        .c = Dot(fromCenter, fromCenter) - radius * radius,
        .relativeError = Epsilon<T>()};
    const qdTPoint2d<T> nearest = fromCenter + direction * (-equation.b / (2 * equation.a));
    if (Dot(nearest, nearest) > radius * radius + Epsilon<T>())
        return points;

    T root1;
    T root2;
    const QuadraticSolution solution = SolveQuadratic(equation, root1, root2);
    if (solution == QuadraticSolution::TwoRoots)
    {
        root1 = PolishRoot(equation, root1);
        root2 = PolishRoot(equation, root2);
    }
    else if (solution != QuadraticSolution::OneRoot)
        return points;

    const auto isOnSegment = [](T root) { return -Epsilon<T>() <= root && root <= 1 + Epsilon<T>(); };
    if (isOnSegment(root1))
        add(start + direction * root1);
    if (isOnSegment(root2) && std::abs(root1 - root2) > Epsilon<T>())
        add(start + direction * root2);
    return points;
}

template QuadraticSolution SolveQuadratic(const QuadraticEquation<float>&, float&, float&);
template QuadraticSolution SolveQuadratic(const QuadraticEquation<double>&, double&, double&);
template std::vector<qdTPoint2d<float>> IntersectArcWithSegment(const qd2dArc<float>&, const qd2dLine<float>&);
template std::vector<qdTPoint2d<double>> IntersectArcWithSegment(const qd2dArc<double>&, const qd2dLine<double>&);
} // namespace cadcam
