/*
 * Works out the centres and tangent points of the arcs in a barrel mill's profile from the
 * measures that define the tool. The work rests on right triangles between arc centres: where one
 * arc touches another from inside, the centres are as far apart as the radii differ, and the
 * tangent point lies on the line through both. The functions share no state and return their
 * results by value. Measures for which no such triangle exists end in a numbered error.
 */
#include "tools/mills/barrel/BarrelProfiles.h"

#include "qdverifiermath/MATH.h"
#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/qdToolChecks.h"

#include <numbers>

namespace cadcam
{
namespace
{
using AdvancedMill = qdBarrelAdvancedMill;
using Point = qdTPoint2d<double>;

/// The other leg of a right triangle. Throws the numbered error when the first one is too long.
double GetOtherLeg(double hypotenuse, double leg, Error error)
{
    // There is no tolerance here: a leg that is too long by mere rounding throws as well, whereas
    // the version with two arguments returns 0 for it.
    const double square = hypotenuse * hypotenuse - leg * leg;
    CheckToolValue(square >= 0, error);
    return std::sqrt(square);
}

/// Throws the numbered error when no corner fits.
BarrelFilletParameters ComputeFillet(const Point& profileCenter, double profileRadius, double cornerRadius, Error error)
{
    // With a profile radius of 12 about (-2, 8) and a corner radius of 2, the distance is 10 and
    // the height 6. The width is then 8, the corner's centre (6, 2) and the tangent point (-2, 8)
    // + (8, -6) * 1.2 = (7.6, 0.8).
    const double distance = profileRadius - cornerRadius; // between the centres of the two arcs
    const double height = profileCenter.y - cornerRadius;
    CheckToolValue(std::abs(distance) > kRounding && std::abs(height) <= std::abs(distance) + kRounding, error);
    // The qualified name is needed, since plain lookup would stop at the throwing version in this
    // unnamed namespace. The check above lets the height exceed the distance by rounding, which
    // the clamping version turns into a width of 0.
    const double width = cadcam::GetOtherLeg(distance, height);
    const double cornerX = profileCenter.x + width;
    return {{cornerX, cornerRadius}, profileCenter, {cornerX, 0},
        profileCenter + Point{width, -height} * (profileRadius / distance)};
}

/// Half of the large arc's angle, such that its chord leans by the taper angle.
double SolveBarrelTaperAngle(
    double taperAngle, double upperRadius, double lowerRadius, double profileRadius, double flatRadius)
{
    constexpr int kMaxSteps = 1000;

    // The first term boils down to the chord's horizontal span divided by its length, 2 *
    // profileRadius * sin(halfAngle), which is the sine of its lean. The span starts at the
    // tangent point with the lower arc, so it changes with the angle too.
    const auto getMiss = [&](double halfAngle)
    {
        const double width = upperRadius - flatRadius - lowerRadius * MATH::CosDeg(halfAngle + taperAngle);
        return width / (profileRadius * MATH::SinDeg(2 * halfAngle)) * MATH::SinDeg(90 - halfAngle) -
               MATH::SinDeg(taperAngle);
    };

    // The miss falls with the angle. Whole degrees first, so that the search stays on the right branch.
    double high = 0;
    do
    {
        ++high;
        // The limit keeps halfAngle + taperAngle below 90 degrees. For radii 10, 2 and 20, a taper
        // of 30 and no flat, the miss is about 0.0065 at 26 degrees and negative at 27, so the
        // loop stops at 27.
        CheckToolValue(high <= 89 - taperAngle, Error::BarrelTaperNotSolvable);
    } while (getMiss(high) > kRounding);

    // Not 0, where the chord has no length and the miss would divide by zero.
    double low = kRounding;
    for (int step = 0; step < kMaxSteps; ++step)
    {
        const double middle = (low + high) / 2;
        const double miss = getMiss(middle);
        if (std::abs(miss) <= kRounding)
            return middle;
        (miss > 0 ? low : high) = middle;
    }
    throw qdcadcamException(Error::BarrelTaperNotSolvable);
}
} // namespace

// The order of the three blocks matters: the axial block needs the radial distance, and the flute
// block needs both. With the default definitions and a profile radius of 12, the radial distance
// -2 gives a maximum diameter of 20, the axial distance a reference diameter of about 13.42, and
// the upper diameter 10 a flute length of sqrt(144 - 49) + 8.253 = 18.
BarrelProfilePositions ComputeBarrelProfilePositions(const AdvancedMill::FluteHeightDefinition& fluteHeight,
    const AdvancedMill::AxialPositionDefinition& axialPosition,
    const AdvancedMill::RadialPositionDefinition& radialPosition, double profileRadius)
{
    BarrelProfilePositions positions;
    double& radialDistance = positions.radialDistance;
    double& axialDistance = positions.axialDistance;

    if (radialPosition.GetType() == AdvancedMill::RadialPositionDefinition::kRadialDistance)
    {
        radialDistance = radialPosition.GetValue();
        CheckToolValue(profileRadius + radialDistance > kRounding, Error::BarrelRadialDistanceTooFar);
        positions.maximumDiameter = 2 * (profileRadius + radialDistance);
    }
    else
    {
        positions.maximumDiameter = radialPosition.GetValue();
        radialDistance = positions.maximumDiameter / 2 - profileRadius;
        // A maximum diameter of twice the profile radius puts the centre on the axis; rounding
        // must not leave it slightly to one side.
        if (std::abs(radialDistance) <= kRounding)
            radialDistance = 0;
    }

    if (axialPosition.GetType() == AdvancedMill::AxialPositionDefinition::kAxialDistance)
    {
        axialDistance = axialPosition.GetValue();
        positions.referenceDiameter =
            2 * (GetOtherLeg(profileRadius, axialDistance, Error::BarrelAxialDistanceTooFar) + radialDistance);
    }
    else
    {
        positions.referenceDiameter = axialPosition.GetValue();
        axialDistance =
            GetOtherLeg(profileRadius, positions.referenceDiameter / 2 - radialDistance, Error::BarrelReferenceTooFar);
    }

    if (fluteHeight.GetType() == AdvancedMill::FluteHeightDefinition::kUpperDiameter)
    {
        positions.upperDiameter = fluteHeight.GetValue();
        // Adding the leg picks the upper of the two heights at which the circle has this diameter,
        // so the flutes end at or above the arc's centre.
        positions.fluteLength =
            GetOtherLeg(profileRadius, positions.upperDiameter / 2 - radialDistance, Error::BarrelUpperDiameterTooFar) +
            axialDistance;
    }
    else
    {
        positions.fluteLength = fluteHeight.GetValue();
        positions.upperDiameter =
            2 * (GetOtherLeg(profileRadius, positions.fluteLength - axialDistance, Error::BarrelFluteTooLong) +
                    radialDistance);
    }
    return positions;
}

BarrelFilletParameters ComputeBarrelMillFillet(
    double maximumRadius, double profileRadius, double cornerRadius, double axialDistance)
{
    return ComputeFillet(
        {maximumRadius - profileRadius, axialDistance}, profileRadius, cornerRadius, Error::BarrelFilletFailed);
}

BarrelFilletParameters ComputeBarrelAdvancedFillet(
    double profileRadius, double cornerRadius, double axialDistance, double radialDistance)
{
    // A centre higher than the profile radius would leave the whole circle above the end face.
    CheckToolValue(
        cornerRadius >= -kRounding && axialDistance <= profileRadius + kRounding, Error::BarrelAdvancedFilletFailed);
    return ComputeFillet(
        {radialDistance, axialDistance}, profileRadius, cornerRadius, Error::BarrelAdvancedFilletFailed);
}

double ComputeTangentAxialDistance(double upperDiameter, double profileRadius, double lowerRadius)
{
    // The arc's widest point lies at the upper radius, so its centre is this far on the other side
    // of the axis. For 20, 12 and 0.1 that is 2, the centres are 11.9 apart, and the result is
    // sqrt(141.61 - 4) + 0.1, about 11.83.
    const double beyondAxis = profileRadius - upperDiameter / 2;
    CheckToolValue(beyondAxis > kRounding, Error::BarrelWiderThanProfile);
    const double distance = profileRadius - lowerRadius;
    CheckToolValue(distance * distance - beyondAxis * beyondAxis >= -kRounding, Error::BarrelLowerRadiusTooLarge);
    return GetOtherLeg(distance, beyondAxis) + lowerRadius;
}

BarrelTaperProfileParameters ComputeBarrelTaperProfile(double upperDiameter, double taperAngle, double lowerRadius,
    double profileRadius, double upperRadius, double flatDiameter)
{
    const double width = upperDiameter / 2;
    const double flatRadius = flatDiameter / 2;
    const double halfAngle = SolveBarrelTaperAngle(taperAngle, width, lowerRadius, profileRadius, flatRadius);

    // The direction from the profile arc's centre, which lies beyond the axis, to the lower one is this steep.
    const Point direction{MATH::CosDeg(halfAngle + taperAngle), -MATH::SinDeg(halfAngle + taperAngle)};
    const Point lowerCenter{flatRadius, lowerRadius};
    const Point profileCenter = lowerCenter - direction * (profileRadius - lowerRadius);
    const Point lowerTangentPoint = lowerCenter + direction * lowerRadius;

    // The subtraction takes the point where the circle reaches the upper radius below its own
    // centre. If the half angle exceeds the taper angle, the solved chord ends above the centre
    // instead, and the check of the chord's angle rejects the tool.
    const double chordHeight =
        profileCenter.y - GetOtherLeg(profileRadius, width - profileCenter.x) - lowerTangentPoint.y;
    const double chordAngle = std::atan2(width - lowerTangentPoint.x, chordHeight) * (180 / std::numbers::pi);
    CheckToolValue(std::abs(chordAngle - taperAngle) <= 1e-5, Error::BarrelTaperNotSolvable);

    const double referenceX =
        profileCenter.x + GetOtherLeg(profileRadius, profileCenter.y, Error::BarrelAxialDistanceTooFar);
    const double upperDistance = profileRadius - upperRadius;
    // The upper arc's centre lies its own radius inside the upper radius, so that the arc runs out
    // parallel to the axis there.
    const double upperWidth = width - upperRadius - profileCenter.x;
    const Point toUpperCenter{upperWidth, -GetOtherLeg(upperDistance, upperWidth)};
    const Point upperTangentPoint = profileCenter + toUpperCenter * (profileRadius / upperDistance);
    // Otherwise nothing would be left of the large arc between its two neighbours.
    CheckToolValue(lowerTangentPoint.y + kRounding < upperTangentPoint.y, Error::BarrelTaperNotSolvable);
    return {lowerCenter, profileCenter, {referenceX, 0}, lowerTangentPoint, upperTangentPoint,
        profileCenter + toUpperCenter};
}
} // namespace cadcam
