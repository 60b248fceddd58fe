#pragma once

#include "qdverifiermath/qdcadcamError.h"
#include "tools/revolved/qdCornerTool.h"

namespace cadcam
{
/// What the two taps have in common. They leave a plain hole: threads that one sees come from `ThreadCut`. Their shaft
/// is as wide as they are: the diameter of the shoulder has no effect, nor has the number of threads.
class QD_API qdTap : public qdCornerTool
{
public:
    double GetTipAngle() const { return m_tipAngle; } ///< of the whole point, in degrees
    std::int32_t GetThreadsNumber() const { return m_threadsNumber; }

protected:
    qdTap();

    /// `error` is the `qdcadcamException` that wraps what is wrong with the last four values.
    qdTap(Error error, double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength,
        const Arbor& arbor, double cornerRadius, qdCornerRadiusType cornerRadiusType, double tipAngle,
        std::int32_t threadsNumber, const Shoulder& shoulder, Units units);

private:
    double m_tipAngle = 45;
    std::int32_t m_threadsNumber = 0;
};

/// A tap for threads of one hand.
template <class Kind, Error kError>
class qdTapOfOneHand : public qdToolKind<Kind, qdTap>
{
public:
    qdTapOfOneHand() = default;
    qdTapOfOneHand(double toolDiameter, const qdTap::Holder& holder, double shoulderLength, double fluteLength,
        const qdTap::Arbor& arbor, double cornerRadius, qdCornerRadiusType cornerRadiusType, double tipAngle,
        std::int32_t threadsNumber, const qdTap::Shoulder& shoulder, qdTap::Units units)
        : qdToolKind<Kind, qdTap>(kError, toolDiameter, holder, shoulderLength, fluteLength, arbor, cornerRadius,
              cornerRadiusType, tipAngle, threadsNumber, shoulder, units)
    {
    }
};

class QD_API qdTapLH : public qdTapOfOneHand<qdTapLH, Error::InvalidLeftHandTap>
{
public:
    using qdTapOfOneHand::qdTapOfOneHand;
};

class QD_API qdTapRH : public qdTapOfOneHand<qdTapRH, Error::InvalidRightHandTap>
{
public:
    using qdTapOfOneHand::qdTapOfOneHand;
};
} // namespace cadcam
