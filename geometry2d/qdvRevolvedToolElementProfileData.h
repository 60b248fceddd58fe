#pragma once

#include "geometry2d/qd2dContour.h"

#include <vector>

namespace Verifier
{
/// How far a tool element reaches at the joints with its neighbours.
struct qdvToolElementJoints
{
    /// How low the element reaches beside a wider flute when it grows by a distance.
    float GetLowestGrowth(float distance) const;

    float m_lowerHeight = 0;
    float m_lowerRadius = 0;
    float m_upperHeight = 0;
    float m_upperRadius = 0;
    float m_ledge = 0; ///< how much wider the flute below is
};

/// The profile of a revolved tool element, radius in x and height in y, with the measures that every move asks for.
class qdvRevolvedToolElementProfileData : public cadcam::qd2dContour<double>
{
public:
    /// Copies the profile, which must consist of lines and arcs.
    qdvRevolvedToolElementProfileData(const cadcam::qd2dContour<double>& profile, const qdvToolElementJoints& joints);

    const qdvToolElementJoints& GetJoints() const { return m_joints; }

    /// These three are 0 for an empty profile.
    float GetDiameter() const { return m_diameter; }
    float GetHeightSpan() const { return m_heightSpan; }
    float GetLowestHeight() const { return m_lowestHeight; }

    /// Where the profile first reaches its largest radius.
    float GetHeightOfLargestRadius() const { return m_heightOfLargestRadius; }

    /// Whether the profile comes down again somewhere.
    bool HasHole() const { return m_hasHole; }
    bool HasArcs() const { return m_hasArcs; }

    /// How low the element reaches when it grows by a distance. Farther down a wider flute has taken everything.
    float GetLowestGrowth(float distance) const;

    /// How much the lowest point rises when the element shrinks by a distance: by more than that if it is pointed.
    float GetRiseOfTip(float distance) const;

    /// The largest radius among the ends of the profile's elements and the extreme points of its arcs, as far as they
    /// lie nearer to height 0 than the given height.
    float GetMaxRadiusBelowHeight(float height) const;

private:
    /// A straight flank of the tip, continued to the axis.
    struct Flank
    {
        double height;    ///< where it meets the axis, above the lowest point
        double steepness; ///< how much it rises there when it moves inwards by 1
    };

    float FindHeightOfLargestRadius() const;
    std::vector<Flank> FindFlanksOfTip() const;

    qdvToolElementJoints m_joints;
    float m_diameter = 0;
    float m_heightSpan = 0;
    float m_lowestHeight = 0;
    float m_heightOfLargestRadius = 0;
    bool m_hasHole = false;
    bool m_hasArcs = false;
    std::vector<Flank> m_flanks;
    std::vector<Point> m_turningPoints; ///< x doesn't turn back between them
};
} // namespace Verifier
