#pragma once

#include "tools/approximation/qdRevolvedKindApproximation.h"
#include "tools/mills/qdEndMill.h"

namespace cadcam
{
template <class T>
class qdEndMillApproximation;

/// A flat bottom with a sharp corner.
template <>
class QD_API qdEndMillApproximation<double> : public qdRevolvedKindApproximation<qdEndMill>
{
public:
    qdEndMillApproximation(const qdEndMill& tool, double chordTolerance, double profileTolerance);

protected:
    void ApproximateProfile() override;
};
} // namespace cadcam
