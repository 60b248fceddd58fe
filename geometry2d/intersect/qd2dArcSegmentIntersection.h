#pragma once

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"

#include <cstdint>
#include <vector>

namespace cadcam
{
/// a·t² + b·t + c = 0, with how far the coefficients may be off.
template <class T>
struct QuadraticEquation
{
    T a;
    T b;
    T c;
    T absoluteError = 0;
    T relativeError = 0;
};

enum class QuadraticSolution : std::int32_t
{
    TwoRoots,
    NoRealRoot,
    OneRoot, ///< both roots are set to it
    Everything,
    Nothing
};

/// A discriminant within its error counts as 0. Without roots the outputs stay as they are.
template <class T>
QuadraticSolution SolveQuadratic(const QuadraticEquation<T>& equation, T& root1, T& root2);

/// None, one or two points, sorted along neither curve.
template <class T>
std::vector<qdTPoint2d<T>> IntersectArcWithSegment(const qd2dArc<T>& arc, const qd2dLine<T>& segment);
} // namespace cadcam
