#pragma once

#include "qdverifiermath/Frame.h"

namespace VerifierUtil
{
/// Where the tool is on the way of one move.
class qdvCutInterpolator
{
public:
    using Frame = MATH::Frame<float>;
    using Point = cadcam::qdTPoint3d<float>;

    virtual ~qdvCutInterpolator() = default;

    /// From the start at t = 0 to the end at t = 1.
    virtual Frame GetFrame(float t) const = 0;

    /// How far the tip goes.
    virtual float GetLength() const = 0;
};
} // namespace VerifierUtil
