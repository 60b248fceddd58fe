#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/Overlap.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdverifiermath/qdTPoint2d.h"

#include <cstddef>
#include <optional>
#include <vector>

namespace Verifier::SI
{
/// A convex solid of revolution, as a part of a tool: discs one above the other, and between each two of them a wall. A
/// wall is a cone or a cylinder, or it is round and bulges outwards. In half of the section through the axis:
///
///          |
///          |_______  disc 2
///          |       |
///          |       |  wall 1, straight
///          |       |
///          |-------|  disc 1
///          |      /
///          |___.-'    wall 0, an arc
///          |     disc 0
///
/// As the solid is convex, its normals turn upwards from disc to disc. So each direction of a normal belongs to one
/// wall or to the rim of one disc, and this is how the points are found at which the moving solid touches a surface.
class qdvConvexSolid
{
public:
    struct Disc
    {
        double radius;
        double height;
    };

    /// The sines belong to the angles by which the wall's normals at its lower and upper disc point up from the
    /// horizontal. They are equal for a straight wall.
    struct Wall
    {
        double lowerSine;
        double upperSine;
        double arcRadius = 0;      ///< 0 for a straight wall
        double centerDistance = 0; ///< of the arc's centre from the axis; 0 for a part of a ball
        double centerHeight = 0;

        bool IsArc() const { return arcRadius > 0; }
    };

    /// The discs from the bottom to the top, and the walls between them. Heights are measured from the tip of the tool.
    qdvConvexSolid(std::vector<Disc> discs, std::vector<Wall> walls);

    const std::vector<Disc>& GetDiscs() const { return m_discs; }
    const std::vector<Wall>& GetWalls() const { return m_walls; }

    /// The height of the solid's middle above the tip of the tool. All other heights that the solid returns are
    /// measured from its middle.
    double GetMiddle() const { return m_middle; }
    double GetHalfHeight() const { return m_discs.back().height; }
    double GetLargestRadius() const { return m_largestRadius; }

    /// The height of the point that goes straight while the axis turns: the centre of the lowest wall's arc, or else
    /// the middle of the lowest disc. So the centre of a ball follows its path exactly. A solid that has grown by an
    /// offset keeps its pivot.
    double GetPivot() const { return m_pivot; }
    void TurnAboutTip() { m_pivot = -m_middle; } ///< moves the pivot to the tip of the tool

    /// The solid stands for one that goes on beyond its outer discs, so their edges never leave a surface.
    void SetEndless() { m_isEndless = true; }

    /// The radius of a sphere about the middle that contains the solid.
    double GetBoundingRadius() const { return m_boundingRadius; }

    /// The rounding margin, `kOverlap`, for nails with the distance `spacing`.
    double GetOverlap() const { return m_overlap; }
    void SetSpacing(double spacing) { m_overlap = kOverlap * spacing; }

    /// A flat tip on a slope leaves a floor that gets vertical towards its sides. Nearer to a side than this, the floor
    /// keeps the slope that it has here, so that a surface shows the edge between floor and wall. 0 for no limit.
    double GetFoot() const { return m_foot; }
    void SetFoot(double spacing) { m_foot = spacing / 2; }

    /// The heights between which the solid is a cylinder with the largest radius. Empty (`first > last`) if there is
    /// none.
    const Range<double>& GetShaft() const { return m_shaft; }

    /// The cone or cylinder that continues the longest straight wall. It encloses the whole solid.
    struct Cone
    {
        double radius;   ///< at the solid's middle
        double widening; ///< how much the radius grows with the height
    };
    const Cone& GetCone() const { return m_cone; }

    /// The index of the wall at a height, which is also the index of the disc below the wall.
    std::size_t FindWall(double height) const;

    /// Looks for the edge that is nearest to a point, and nearer than `near`. Returns the sum of the two unit normals
    /// beside the edge: x points away from the axis, and y along it.
    std::optional<cadcam::qdTPoint2d<double>> FindRim(double height, double radius, double near) const;

    /// Whether the solid consists of a half ball and a cylinder of the same radius above it.
    bool IsBallMill() const;

private:
    std::vector<Disc> m_discs;
    std::vector<Wall> m_walls;
    double m_middle;
    double m_pivot;
    double m_largestRadius = 0;
    double m_boundingRadius = 0;
    double m_overlap = kOverlap / 10; ///< for nails with a distance of 0.1
    double m_foot = 0;
    bool m_isEndless = false;
    Range<double> m_shaft{1, -1};
    Cone m_cone{};
};
} // namespace Verifier::SI
