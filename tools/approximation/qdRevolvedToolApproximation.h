#pragma once

#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dPolyLine.h"
#include "tools/qdTool.h"

#include <array>
#include <cstdint>

namespace cadcam
{
class qdRevolvedTool;

template <class T>
class qdRevolvedToolApproximation;

/// The outline of a revolved tool in the half plane right of its axis: x is the radius, y the height above the tip.
///
/// Everything is drawn by the constructor, `profileTolerance` inside the true outline or, when it is negative, outside.
/// Arcs stay arcs; only profiles that are offset become lines, within the chord tolerance.
template <>
class QD_API qdRevolvedToolApproximation<double>
{
public:
    using Contour = qd2dContour<double>;

    /// Throws `misc::qdException` when the tolerance leaves nothing of the tool.
    qdRevolvedToolApproximation(const qdRevolvedTool& tool, double chordTolerance, double profileTolerance);

    const Contour& GetFirstProfileDefinition() const { return m_parts[0]; }  ///< the cutting part
    const Contour& GetSecondProfileDefinition() const { return m_parts[1]; } ///< the shaft

    /// The outline of the parts in the mask (`qdToolPartMask`) together, in its normed form. Arbor and holder show only
    /// when they are revolved solids.
    Contour GetProfile(std::uint32_t partMask) const;
    qd2dPolyLine<double> GetProfilePolyline(std::uint32_t partMask, double chordTolerance) const;

    /// The same parts, each lowered by the top of the part below it.
    Contour GetProfileOfLoweredParts(std::uint32_t partMask) const;

    /// Joins the parts in the mask to the profile.
    void BuildProfile(Contour& profile, std::uint32_t partMask) const;

private:
    std::array<Contour, 4> m_parts; ///< in the order of `qdToolPartMask`
};
} // namespace cadcam
