#pragma once

#include "qdverifiermath/qdTPoint2d.h"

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
} // namespace cadcam
