#pragma once

#include "qdverifiermath/Frame.h"

#include <cstdint>

namespace VerifierUtil
{
/// An interpolator that also hands out the move in equal steps, one after the other.
template <class Interpolator>
class qdvCutStepInterpolator : public Interpolator
{
public:
    using Frame = MATH::Frame<float>;

    std::int32_t GetStepCount() const { return m_stepCount; }

    /// False, and the frames stay as they are, after the last step, which ends at the end of the move.
    bool GetNextStep(Frame& from, Frame& to);

protected:
    explicit qdvCutStepInterpolator(const Interpolator& interpolator)
        : Interpolator(interpolator), m_current(interpolator.GetFrame(0))
    {
    }

    void SetStepCount(double count); ///< rounded up; throws when that is no sound number

private:
    std::int32_t m_stepCount = 0;
    std::int32_t m_step = 0;
    Frame m_current;
};
} // namespace VerifierUtil
