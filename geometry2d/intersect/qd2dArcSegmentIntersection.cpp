/*
 * Solves quadratic equations with a tolerance for inexact coefficients, and lists the points that
 * an arc and a segment share. The points come from IntersectLineArc, which itself calls
 * SolveQuadratic for the parameters along the line; here only the repeated point is dropped.
 */
#include "geometry2d/intersect/qd2dArcSegmentIntersection.h"

#include "geometry2d/intersect/qd2dIntersectionKernels.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
namespace
{
/// How far the discriminant may be off.
template <class T>
T GetDiscriminantError(const QuadraticEquation<T>& equation)
{
    const auto& [a, b, c, absolute, relative] = equation;
    // With every coefficient off by e, b² moves by up to 2|b|e + e² and 4ac by up to 4|a|e + 4|c|e
    // + 4e², which adds up to this.
    const T fromAbsolute = (2 * std::abs(b) + 4 * std::abs(a) + 4 * std::abs(c)) * absolute + 5 * absolute * absolute;
    const T fromRelative = (b * b + std::abs(4 * a * c)) * (relative * relative + 2 * relative);
    return std::max(fromAbsolute, fromRelative);
}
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

    // The cases with a zero coefficient come first, as the formulas below divide by a and q, which
    // need a, b and c to differ from 0.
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
    // With both errors left at 0, only a discriminant of exactly 0 gives the double root.
    if (std::abs(discriminant) <= GetDiscriminantError(equation))
        return setRoots(-b / (2 * a), -b / (2 * a));
    if (discriminant < 0)
        return QuadraticSolution::NoRealRoot;

    // Adds numbers of one sign only, so that no digits cancel out.
    const T q = -(b + std::copysign(std::sqrt(discriminant), b)) / 2;
    // The product of the roots is c / a, which gives the second one. For t² - 3t + 2 the
    // discriminant is 1 and q is 2, so the roots are 2 and 1. They aren't sorted by value.
    return setRoots(q / a, c / q);
}

template <class T>
std::vector<qdTPoint2d<T>> IntersectArcWithSegment(const qd2dArc<T>& arc, const qd2dLine<T>& segment)
{
    std::vector<qdTPoint2d<T>> points;
    for (const auto& crossing : IntersectLineArc(segment, arc))
        if (points.empty() || !IsSamePoint(points.front(), crossing.m_point)) // a touching line has it twice
            points.push_back(crossing.m_point);
    return points;
}

template QuadraticSolution SolveQuadratic(const QuadraticEquation<float>&, float&, float&);
template QuadraticSolution SolveQuadratic(const QuadraticEquation<double>&, double&, double&);
template std::vector<qdTPoint2d<float>> IntersectArcWithSegment(const qd2dArc<float>&, const qd2dLine<float>&);
template std::vector<qdTPoint2d<double>> IntersectArcWithSegment(const qd2dArc<double>&, const qd2dLine<double>&);
} // namespace cadcam
