/*
 * Declares the primary template without a body, so that the profile builder for spherical mills
 * exists here for double alone.
 */
#pragma once

#include "tools/approximation/qdRevolvedKindApproximation.h"
#include "tools/mills/qdSpherMill.h"

namespace cadcam
{
template <class T>
class qdSpherMillApproximation;

/// A quarter circle.
template <>
class QD_API qdSpherMillApproximation<double> : public qdRevolvedKindApproximation<qdSpherMill>
{
public:
    qdSpherMillApproximation(const qdSpherMill& tool, double chordTolerance, double profileTolerance);

protected:
    void ApproximateProfile() override;
};
} // namespace cadcam
