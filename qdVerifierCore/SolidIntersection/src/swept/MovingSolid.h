#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/PierceSolid.h"
#include "qdVerifierCore/SolidIntersection/src/swept/TurningAxis.h"

#include <array>
#include <cstdint>

namespace Verifier::SI
{
/// Nails, each together with a time at which the solid is intersected with it. A nail can occur twice: once for the
/// lower end of its interval, and once for the upper end.
struct NailSamples
{
    std::int32_t count = 0;
    std::array<std::int32_t, GridColumns::kPadding> lanes; ///< the index of each nail among its neighbours
    NailLane sides;                                        ///< -1 for the lower end, 1 for the upper one
    NailLane times;                                        ///< from 0 at the start of the step to 1 at its end

    // The results of `MovingSolid::Intersect`.
    NailIntervals intervals;
    NailLane speeds; ///< how fast this end of the interval rises at that time, if the solid turns

    bool IsUpper(std::int32_t i) const { return sides[i] > 0; }
    std::int32_t Add(std::int32_t lane, bool isUpper, double time)
    {
        lanes[count] = lane;
        sides[count] = isUpper ? 1 : -1;
        times[count] = time;
        return count++;
    }
};

/// A convex solid whose pivot goes straight while its axis may turn. Intersects it with nails at any time of this step.
///
/// The coordinates are those of the path: X runs along its horizontal direction, Y to the left, and Z up.
class MovingSolid
{
public:
    using Vector = TurningAxis::Vector;

    struct Path
    {
        double length; ///< along X
        double rise;
        double startZ;
    };

    /// `room` is how far the solid may get off its true path because of the turn, including the rounding margin.
    void Set(
        const qdvConvexSolid& solid, const Path& path, const Vector& axisHalfWay, const TurningAxis& axis, double room);

    /// Computes the results of the samples. The nails are given by X and Y, relative to the middle of the solid at the
    /// start of its path.
    void Intersect(const NailLane& alongs, const NailLane& besides, NailSamples& samples) const;

    const qdvConvexSolid& GetSolid() const { return *m_solid; }

private:
    struct View;

    template <class GetAxis>
    void Look(const NailLane& alongs, const NailLane& besides, const NailSamples& samples, const GetAxis& getAxis,
        View& view) const;
    void FindSpeeds(const View& view, NailSamples& samples) const;

    const qdvConvexSolid* m_solid = nullptr;
    Path m_path{};
    Vector m_axisHalfWay;
    TurningAxis m_axis;
    double m_room = 0;
};
} // namespace Verifier::SI
