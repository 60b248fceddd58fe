/*
 * Declares a tap with a corner, a tip angle and a thread count, built directly on the typed
 * revolved tool.
 */
#pragma once

#include "tools/revolved/qdTypedRevolvedTool.h"

namespace cadcam
{
/// A tap for right-hand threads.
class QD_API qdTapRH : public qdToolKind<qdTapRH, qdTypedRevolvedTool>
{
public:
    qdTapRH();
    qdTapRH(double toolDiameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
        double cornerRadius, qdCornerRadiusType cornerRadiusType, double tipAngle, std::int32_t threadsNumber,
        const Shoulder& shoulder, Units units);

    double GetCornerRadius() const { return m_cornerRadius; }
    qdCornerRadiusType GetCornerRadiusType() const { return m_cornerRadiusType; }
    double GetTipAngle() const { return m_tipAngle; } ///< of the whole point, in degrees
    std::int32_t GetThreadsNumber() const { return m_threadsNumber; }

protected:
    // Of the four fields below only the corner radius is a length, so it is the one whose number
    // depends on the units.
    void Scale(Units newUnits, const double& factor) override;

private:
    // Takes the four values that the base constructor has no parameters for.
    void SetParameters(
        double cornerRadius, qdCornerRadiusType cornerRadiusType, double tipAngle, std::int32_t threadsNumber);

    // Radius 0 and type None agree: a sharp corner.
    double m_cornerRadius = 0;
    qdCornerRadiusType m_cornerRadiusType = qdCornerRadiusType::None;
    double m_tipAngle = 0;
    std::int32_t m_threadsNumber = 0;
};
} // namespace cadcam
