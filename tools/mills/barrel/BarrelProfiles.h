#pragma once

#include "tools/mills/barrel/qdBarrelAdvancedMill.h"

#include <algorithm>
#include <cmath>

/// Where the arcs of barrel mills lie. In a profile x is the radius and y the height above the tip. What can't be drawn
/// throws a `qdcadcamException`.
namespace cadcam
{
/// Of a right triangle, where the tool's checks leave nothing but rounding below 0.
inline double GetOtherLeg(double hypotenuse, double leg)
{
    return std::sqrt(std::max(0.0, hypotenuse * hypotenuse - leg * leg));
}

struct BarrelProfilePositions
{
    double fluteLength;
    double upperDiameter;
    double maximumDiameter;
    double referenceDiameter;
    double axialDistance;  ///< height of the profile arc's centre
    double radialDistance; ///< its distance from the axis, negative beyond it
};

QD_API BarrelProfilePositions ComputeBarrelProfilePositions(const qdBarrelAdvancedMill::FluteHeightDefinition&,
    const qdBarrelAdvancedMill::AxialPositionDefinition&, const qdBarrelAdvancedMill::RadialPositionDefinition&,
    double profileRadius);

/// A corner arc that touches the end face and, from inside, the profile arc.
struct BarrelFilletParameters
{
    qdTPoint2d<double> cornerCenter;
    qdTPoint2d<double> profileCenter;
    qdTPoint2d<double> bottomTangentPoint;
    qdTPoint2d<double> profileTangentPoint;
};

QD_API BarrelFilletParameters ComputeBarrelMillFillet(
    double maximumRadius, double profileRadius, double cornerRadius, double axialDistance);
QD_API BarrelFilletParameters ComputeBarrelAdvancedFillet(
    double profileRadius, double cornerRadius, double axialDistance, double radialDistance);

/// How high the profile arc lies when it touches an arc about the axis.
QD_API double ComputeTangentAxialDistance(double upperDiameter, double profileRadius, double lowerRadius);

/// The three arcs of a conical barrel mill.
struct BarrelTaperProfileParameters
{
    qdTPoint2d<double> lowerCenter;
    qdTPoint2d<double> profileCenter;
    qdTPoint2d<double> referencePoint; ///< where the profile arc's circle meets the end face
    qdTPoint2d<double> lowerTangentPoint;
    qdTPoint2d<double> upperTangentPoint;
    qdTPoint2d<double> upperCenter;
};

/// Places the arcs so that the chord of the large one leans by the taper angle, in degrees.
QD_API BarrelTaperProfileParameters ComputeBarrelTaperProfile(double upperDiameter, double taperAngle,
    double lowerRadius, double profileRadius, double upperRadius, double flatDiameter);
} // namespace cadcam
