#pragma once

#include "geometry2d/qd2dPolyLine.h"
#include "meshes/qd3dPolyLine.h"

#include <cstdint>
#include <vector>

namespace cadcam
{
enum class qdRevolutionAxis : std::int32_t
{
    X,
    Y,
    Z
};

/// Turns a profile into copies of it all round an axis, from which meshes of revolved bodies are stitched.
template <class T>
class qdRevolveProfileSrv
{
public:
    /// How far the chords between the copies may stray from the round surface.
    explicit qdRevolveProfileSrv(T tolerance) : m_tolerance(tolerance) {}

    /// The copies of the whole turn, evenly spaced and starting with the profile itself. Each has the same points, as
    /// many as the profile without those that lie on the one before. About x the profile's y is the radius, about the
    /// other axes its x; the other coordinate runs along the axis.
    ///
    /// Throws for a profile without a radius and for a tolerance of 0.
    std::vector<qd3dPolyLine<T>> Revolve(const qd2dPolyLine<T>& profile, qdRevolutionAxis axis) const;

    /// The same with as many copies as the caller wants.
    static std::vector<qd3dPolyLine<T>> Revolve(const qd2dPolyLine<T>& profile, qdRevolutionAxis axis, int count);

    /// Between 10 and 360.
    int CalculateStepCount(const qd2dPolyLine<T>& profile, qdRevolutionAxis axis) const;

private:
    T m_tolerance;
};
} // namespace cadcam
