#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/qdvBallSweep.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvConvexSolid.h"

#include <array>
#include <optional>
#include <vector>

namespace Verifier::SI
{
/// What a convex solid sweeps on a straight way while its axis lies along the rows or the columns of the grid: an
/// upright mill, seen from nails across it.
///
/// They meet a disc at their height, which goes along in a plane. On a level way it keeps its radius, and so it does
/// wherever the nail meets the shaft. On other ways the radius changes while the nail passes a rounding or a cone, and
/// the place where the disc is lowest has to be searched for.
class qdvCrosswiseSweep
{
public:
    using Vector = qdvBallSweep::Vector;
    using Passages = qdvBallSweep::Passages;

    static bool Suits(const Vector& axis, const Vector& way);

    /// The middle of the solid goes from one point to the other. The solid must outlive the sweep.
    void SetWay(const qdvConvexSolid& solid, const Vector& axis, const Vector& from, const Vector& to);

    /// As for ball mills. On a way along the axis it assumes that nails meet the widest disc that passes them, which
    /// takes most.
    void Compute(const double* columns, double y, std::int32_t count, Passages& passages) const;

    /// Puts the time and the height of an end right, if that nail doesn't meet the shaft.
    void Correct(double x, double y, bool isUpper, double& time, double& end) const;

    bool IsLowestAtStart(double x, double y) const;
    double GetLength() const { return m_length; }

    // Where neighbours lose the same, since the whole way passes them with its shaft; nowhere when the first comes
    // last.
    Range<double> GetAlikeRows() const { return GetAlike(Direction::Row, m_start.y); }
    Range<double> GetAlikeColumns() const { return GetAlike(Direction::Column, m_start.x); }

    /// Points out of the solid where a nail is lowest or highest at that time, if that is on a straight wall.
    std::optional<Vector> FindWallNormal(const Vector& point, double time, bool isUpper) const;

    /// Where such a nail touches the solid, counted from its middle. Along the way that never changes, not even by
    /// rounding, so that flat surfaces stay flat.
    Vector GetContact(const Vector& point, double time, bool isUpper) const;

    /// Keeps at least the nails with such times.
    void KeepTimes(Range<double>& columns, double y, const Range<double>& times) const;

private:
    enum class Direction
    {
        Column,
        Row
    };

    /// How far along the way, from its start, and how far up the solid that stands there.
    double GetAlong(double x, double y) const { return (x - m_start.x) * m_alongX + (y - m_start.y) * m_alongY; }
    double GetHeight(double x, double y) const; ///< at the start

    Range<double> GetAlike(Direction axis, double middle) const;

    /// What a nail meets: the radius at the start of the way, and how much that grows until its end.
    struct Disc
    {
        double radius;
        double growth;
        std::array<double, 2> sines; ///< of the angles, along the way, at which the nail is lowest and highest
    };
    struct Discs
    {
        Passages::Lane radii;
        Passages::Lane growths;
        Passages::Lane lowSines;
        Passages::Lane highSines;

        void Set(std::int32_t i, const Disc& disc)
        {
            radii[i] = disc.radius;
            growths[i] = disc.growth;
            lowSines[i] = disc.sines[0];
            highSines[i] = disc.sines[1];
        }
    };

    /// A straight wall.
    struct Wall
    {
        Range<double> heights; ///< of the nails that pass nothing else
        Disc disc;             ///< at the height 0, if the wall went on so far
        double widening;
        double sine; ///< of its lean, and the cosine
        double cosine;
    };
    void SetWalls();
    const Wall* FindWall(double height) const;

    /// The widest one where the nail doesn't pass a straight wall alone.
    Disc GetDisc(double height) const;

    /// Of the solid at a height; below 0 where it has none.
    double GetRadius(double height) const;

    /// The largest radius with which the way passes nails at that height.
    double GetWidest(double height) const;

    /// When a nail across the axis is lowest, with -1, or highest, with 1. It is at that place along the way, and at
    /// that height of the solid at the start. It may be off by some share of the way, but not beyond its ends.
    double FindTime(double along, double height, double upwards, double accuracy) const;
    double SearchTime(double along, double height, double upwards, Range<double> times, double accuracy) const;
    void ComputeAcrossAxis(
        const double* columns, double y, std::int32_t count, const Discs& discs, Passages& passages) const;

    /// The largest lead that contacts can have with nails at a height.
    double GetLead(double height) const;
    void KeepReached(Range<double>& columns, double y) const;

    const qdvConvexSolid* m_solid = nullptr;
    Direction m_axis = Direction::Column;
    double m_side = 1; ///< -1 for a solid that is upside down
    Vector m_start;
    double m_length = 0; ///< of the way square to the axis
    double m_climb = 0;  ///< along the axis
    double m_alongX = 1; ///< of the way over the grid, whose length is 1 unless there is hardly any
    double m_alongY = 0;
    double m_distance = 0; ///< over the grid
    double m_rise = 0;     ///< along the nails
    double m_steepness = 0;
    std::vector<Wall> m_walls;
};
} // namespace Verifier::SI
