/*
 * Keeps sets of numbers as sorted, separate intervals and solves quadratic and linear inequalities
 * into such sets. Everything is built through Add, which fuses whatever overlaps or touches.
 */
#include "geometry2d/fitting/qdIntervalSet.h"

#include "geometry2d/intersect/qd2dArcSegmentIntersection.h"
#include "qdverifiermath/Rounding.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
namespace
{
// Finite, so that sums and widths of intervals stay finite too: the widest is 1e308, and the
// middle of everything is 0 rather than NaN.
constexpr double kInfinity = 5e307;
} // namespace

qdIntervalSet qdIntervalSet::MakeEverything()
{
    return {-kInfinity, kInfinity};
}

void qdIntervalSet::Add(const Interval& interval)
{
    // Negated so that NaN is dropped as well.
    if (!(interval.lower <= interval.upper))
        return;
    const auto isBefore = [](const Interval& a, const Interval& b) { return a.upper < b.lower; };
    // Finds the intervals that overlap or touch the new one. With [0, 1], [2, 3] and [5, 6],
    // adding [1, 2] finds the first two and leaves [0, 3] and [5, 6].
    const auto [first, last] = std::ranges::equal_range(m_intervals, interval, isBefore);
    if (first == last)
    {
        m_intervals.insert(first, interval);
        return;
    }
    *first = {std::min(interval.lower, first->lower), std::max(interval.upper, std::prev(last)->upper)};
    m_intervals.erase(first + 1, last);
}

void qdIntervalSet::Unite(const qdIntervalSet& other)
{
    for (const Interval& interval : other.m_intervals)
        Add(interval);
}

void qdIntervalSet::Intersect(const qdIntervalSet& other)
{
    qdIntervalSet common;
    // Pairs without overlap give a lower end above the upper one, which Add ignores. Pairs that
    // touch leave a single number.
    for (const Interval& a : m_intervals)
        for (const Interval& b : other.m_intervals)
            common.Add({std::max(a.lower, b.lower), std::min(a.upper, b.upper)});
    *this = std::move(common);
}

qdIntervalSet SolveSquareInequality(double a, double b, double c)
{
    double root1 = 0;
    double root2 = 0;
    switch (SolveQuadratic<double>({.a = a, .b = b, .c = c, .relativeError = kRounding}, root1, root2))
    {
    case QuadraticSolution::TwoRoots:
    {
        const auto [low, high] = std::minmax(root1, root2);
        // A parabola that opens downwards is positive between its roots, one that opens upwards
        // outside them: x² - 1 gives everything up to -1 and from 1.
        if (a <= 0)
            return {low, high};
        qdIntervalSet outside(-kInfinity, low);
        outside.Add({high, kInfinity});
        return outside;
    }
    case QuadraticSolution::OneRoot:
        // A double root: the parabola only touches zero there. Otherwise `a` is negligible and the
        // sign of `b` decides: -2x + 6 holds up to 3.
        if (std::abs(a) > kRounding)
            return a <= 0 ? qdIntervalSet(root1, root1) : qdIntervalSet::MakeEverything();
        return b <= 0 ? qdIntervalSet(-kInfinity, root1) : qdIntervalSet(root1, kInfinity);
    default:
        // Without roots the sign never changes, so the value at 0, which is `c`, decides for all
        // numbers.
        return c >= 0 ? qdIntervalSet::MakeEverything() : qdIntervalSet();
    }
}

qdIntervalSet SolveLinearInequality(double a, double b)
{
    // A negligible slope counts as none, which also avoids dividing by almost zero.
    if (std::abs(a) <= kRounding)
        return b >= 0 ? qdIntervalSet::MakeEverything() : qdIntervalSet();
    return a > 0 ? qdIntervalSet(-b / a, kInfinity) : qdIntervalSet(-kInfinity, -b / a);
}
} // namespace cadcam
