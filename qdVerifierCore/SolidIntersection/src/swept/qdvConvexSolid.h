#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/Overlap.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdverifiermath/qdTPoint2d.h"

#include <cstddef>
#include <optional>
#include <vector>

namespace Verifier::SI
{
/// A convex part of a tool of revolution: discs, and between them walls that are straight or bulge outwards.
///
/// A wall's normals lean upwards the more the higher it stands, so every direction of a normal belongs to one disc's
/// rim or to one wall. That is all that is needed to find where the moving solid touches what it leaves.
class qdvConvexSolid
{
public:
    struct Disc
    {
        double radius;
        double height;
    };

    /// The sines tell how far its normals lean upwards at the lower and the upper disc.
    struct Wall
    {
        double lowerSine;
        double upperSine;
        double arcRadius = 0; ///< 0 for a straight wall
        double centerDistance = 0;
        double centerHeight = 0;

        bool IsArc() const { return arcRadius > 0; }
    };

    /// Discs from the bottom to the top, and one wall fewer.
    qdvConvexSolid(std::vector<Disc> discs, std::vector<Wall> walls);

    const std::vector<Disc>& GetDiscs() const { return m_discs; }
    const std::vector<Wall>& GetWalls() const { return m_walls; }

    /// Above the tip of the tool. All other heights count from there.
    double GetMiddle() const { return m_middle; }
    double GetHalfHeight() const { return m_discs.back().height; }
    double GetLargestRadius() const { return m_largestRadius; }

    /// Above the middle: the centre of the tip's rounding, about which the solid turns between two places of a move. So
    /// balls stay on their way, and rims nearly. What has grown around a solid turns about the same place.
    double GetPivot() const { return m_pivot; }
    void TurnAboutTip() { m_pivot = -m_middle; }

    /// Of a sphere about the middle.
    double GetBoundingRadius() const { return m_boundingRadius; }

    /// How far it may reach too far on nails with that distance.
    double GetOverlap() const { return m_overlap; }
    void SetSpacing(double spacing) { m_overlap = kOverlap * spacing; }

    /// So near to its sides, the floor that its tip leaves on a slope looks as it does farther away.
    double GetFoot() const { return m_foot; }
    void SetFoot(double spacing) { m_foot = spacing / 2; }

    /// Where its wall is upright and as wide as any; upside down when it has none.
    const Range<double>& GetShaft() const { return m_shaft; }

    /// About all of it: the one along its longest straight wall.
    struct Cone
    {
        double radius; ///< at the middle
        double widening;
    };
    const Cone& GetCone() const { return m_cone; }

    /// Of the wall at a height, and of the disc below it.
    std::size_t FindWall(double height) const;

    /// The nearest edge that is so near to a place: the sum of the normals beside it, as parts outwards and upwards.
    std::optional<cadcam::qdTPoint2d<double>> FindRim(double height, double radius, double near) const;

    /// Whether it is a ball with a shaft as wide above it. The ball belongs to the lowest wall.
    bool IsBallMill() const;

private:
    std::vector<Disc> m_discs;
    std::vector<Wall> m_walls;
    double m_middle;
    double m_pivot;
    double m_largestRadius = 0;
    double m_boundingRadius = 0;
    double m_overlap = kOverlap / 10; ///< as for nails 0.1 apart
    double m_foot = 0;
    Range<double> m_shaft{1, -1};
    Cone m_cone{};
};
} // namespace Verifier::SI
