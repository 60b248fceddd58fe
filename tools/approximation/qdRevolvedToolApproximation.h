#pragma once

#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dPolyLine.h"
#include "tools/qdTool.h"

#include <cstdint>

namespace cadcam
{
template <class T>
class qdToolPartDefinition;

template <class T>
class qdRevolvedToolApproximation;

/// The outline of a revolved tool in the half plane right of its axis: x is the radius, y the height above the tip.
///
/// The constructor of each kind draws everything, `profileTolerance` inside the true outline or, when it is negative,
/// outside. Arcs stay arcs; only profiles that are offset become lines, within the chord tolerance. The tool must live
/// as long as its approximation.
template <>
class QD_API qdRevolvedToolApproximation<double>
{
public:
    using Contour = qd2dContour<double>;
    using Point = qdTPoint2d<double>;

    virtual ~qdRevolvedToolApproximation() = default;
    qdRevolvedToolApproximation(const qdRevolvedToolApproximation&) = delete;
    qdRevolvedToolApproximation& operator=(const qdRevolvedToolApproximation&) = delete;

    virtual const Contour& GetFirstProfileDefinition() const = 0;  ///< the cutting part
    virtual const Contour& GetSecondProfileDefinition() const = 0; ///< the shaft
    virtual const qdTool& GetTool() const = 0;

    /// The outline of the parts in the mask (`qdToolPartMask`) together, in its normed form. Arbor and holder show only
    /// when they are revolved solids.
    Contour GetProfile(std::uint32_t partMask) const;
    qd2dPolyLine<double> GetProfilePolyline(std::uint32_t partMask, double chordTolerance) const;

    /// The same parts, each lowered by the top of the part below it.
    Contour GetProfileOfLoweredParts(std::uint32_t partMask) const;

    /// Joins the parts in the mask to the profile.
    virtual void BuildProfile(Contour& profile, std::uint32_t partMask) const;

protected:
    qdRevolvedToolApproximation(const qdTool& tool, double chordTolerance, double profileTolerance);

    /// Draws the cutting part and the shaft. The constructor of each kind calls it.
    virtual void ApproximateProfile() = 0;

    double GetProfileTolerance() const { return m_profileTolerance; }

    /// Half the diameter less the profile tolerance; throws the text when nothing is left.
    double GetReducedRadius(double diameter, const char* errorText) const;

    /// Empty for points that coincide.
    static Contour::Element MakeLine(const Point& start, const Point& end);
    static void AddIfNotEmpty(Contour& contour, const Contour::Element& element);

    /// Draws on from the last point up to the flute length, if that is higher, and returns the new last point.
    virtual Point ExtendToFluteLength(Contour& contour, const Point& last) const;

    /// The outline from the last point of the cutting end to the top of the shaft, which may be thinner or thicker.
    /// Throws for tools that aren't typed.
    Contour BuildShank(const Point& last) const;

    /// Shares an outline out at the flute length. What lies along that height belongs to the cutting part.
    void SplitProfile(const Contour& outline, Contour& cutting, Contour& nonCutting) const;

    /// The profile of a revolved part that starts at the height.
    Contour ApproximatePartContour(const qdToolPartDefinition<double>& part, double height) const;

    static void AddToProfile(Contour& profile, const Contour& part);

    /// Adds a full turn to a negative angle, as arcs want it.
    static double NormalizeAngle(double degrees) { return degrees < 0 ? degrees + 360 : degrees; }

private:
    const qdTool& m_tool;
    double m_chordTolerance;
    double m_profileTolerance;
    Contour m_arborContour;
    Contour m_holderContour;
};
} // namespace cadcam
