/*
 * Declares the bull mill's profile, which the constructor draws at once through
 * ApproximateProfile, so that a finished object already has its contours.
 */
#pragma once

#include "tools/approximation/qdRevolvedKindApproximation.h"
#include "tools/mills/qdBullMill.h"

namespace cadcam
{
template <class T>
class qdBullMillApproximation;

/// A flat bottom with a rounded corner.
template <>
class QD_API qdBullMillApproximation<double> : public qdRevolvedKindApproximation<qdBullMill>
{
public:
    qdBullMillApproximation(const qdBullMill& tool, double chordTolerance, double profileTolerance);

protected:
    void ApproximateProfile() override;
};
} // namespace cadcam
