#pragma once

#include "qdverifiermath/qdTPoint2d.h"

#include <utility>
#include <vector>

namespace cadcam
{
/// A point that two curves share. Parameters run from 0 at the start of a curve to 1 at its end.
template <class T>
struct qd2dIntersectionResult
{
    T m_firstParam;
    T m_secondParam;
    qdTPoint2d<T> m_point;
};

/// The same as the second curve sees it.
template <class T>
std::vector<qd2dIntersectionResult<T>> Swapped(std::vector<qd2dIntersectionResult<T>> results)
{
    for (auto& result : results)
        std::swap(result.m_firstParam, result.m_secondParam);
    return results;
}
} // namespace cadcam
