#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/SweptWay.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvContactCurves.h"

namespace Verifier::SI
{
/// Of any convex solid at any angle, which may turn meanwhile: by the curves along which it touches what it leaves.
class CurvedWay final : public SweptWay
{
public:
    explicit CurvedWay(const qdvConvexSolid& solid) : SweptWay(solid) {}

    void Set(const StraightStep& step, bool hasUpperSide);

    void FindStretches(const Scan& scan, RowStretches& stretches) const override;
    void ScanRow(double y, const RowStretch& stretch, const GridColumns& columns, const Scan& scan,
        std::vector<Hit>& hits) const override;
    Vector GetNormal(const Hit& hit, double x, double y, bool isUpper) const override;
    bool IsLowestAtStart(double x, double y) const override;
    void KeepStart(RowStretches& stretches) const override
    {
        if (!m_isTurning)
            KeepPlace(stretches, Place::Start);
    }

private:
    using Span = qdvContactCurves::Span;
    using Piece = qdvContactCurves::Piece;
    using Lane = NailLane;

    /// Where the way passes contacts, measured from its start, for several columns at once.
    struct Passages;
    struct Side; ///< of the solid: its lower surface, or the upper one
    struct Standings;

    /// A nail that a scan wants, and how the solid stands when it is lowest and highest there, if that must be known.
    struct Found
    {
        std::int32_t lane;
        Place lowPlace;
        Place highPlace;
        std::int32_t lowStanding;
        std::int32_t highStanding;
        float waiting;
    };

    /// Whether contacts tell the time: the way clearly goes farther across the axis than the turn.
    bool IsTold() const { return m_across >= 4 * m_overlap; }

    /// So that contacts may hardly get ahead, or be elsewhere: they don't tell which nails are met.
    bool TurnsFast() const { return !IsTold() || 2 * m_overlap > 0.9 * m_way.length; }
    double GetSlight() const; ///< to take so little isn't worth the effort
    void SetBounds();
    void FindBounds(const double* places, double y, std::int32_t count, Scan::Stretches& bounds) const;
    Range GetAlongs(std::uint32_t parts) const;
    void KeepPassed(Range& columns, double y, const Piece& piece, double place, bool isBehind) const;
    void KeepPlace(RowStretches& stretches, Place place) const;
    bool ComputePassages(double y, const GridColumns& columns, const SI::Range<std::int32_t>& nails, const Scan& scan,
        Passages& passages) const;
    void Pass(const Passages& passages, std::int32_t count, bool isUpper, Side& side) const;
    void PassTurning(const Lane& alongs, const Lane& besides, std::int32_t count, bool isUpper,
        const qdvContactCurves::Contacts& contacts, Lane& passages) const;
    double FindWaiting(const Passages& passages, std::int32_t lane, Place lowPlace, std::uint32_t parts) const;
    qdvNailInterval Measure(const Passages& passages, const Standings& standings, const Found& found) const;
    void Stand(const Passages& passages, Standings& standings) const;
    void StandFarthest(const Passages& passages, const Scan& scan, std::int32_t block, Standings& standings) const;

    void ScanUprightWay(double y, const RowStretch& stretch, const GridColumns& columns, const Scan& scan,
        std::vector<Hit>& hits) const;

    double GetTime(const Passages& passages, std::int32_t lane, bool isUpper) const;
    Vector GetTurningNormal(const Vector& place, double time, bool isUpper) const;
    Place FindPlace(double passage) const;
    double KeepOnWay(double height, double passage) const;
    double GetHeightBetweenContacts(const Passages& passages, std::int32_t lane, Place end) const;

    double GetAlong(double x, double y) const { return x * m_directionX + y * m_directionY; }
    double GetBeside(double x, double y) const { return y * m_directionX - x * m_directionY; }

    qdvContactCurves m_curves;
    qdvContactCurves::Way m_way{};
    double m_directionX = 1;
    double m_directionY = 0;
    Band m_along; ///< the way over the grid
    Band m_beside;
    double m_reach = 0; ///< of the standing solid along the way
    Range m_leads{};    ///< of all contacts

    /// How the solid stands at an end of the way. Heights are along the nails.
    struct Pose
    {
        Plane flats;       ///< half way between the planes of its outer discs
        double halfHeight; ///< from there to these
        Plane axis;
        Plane aside; ///< how far nails are beside the axis
        double perRadius;
    };
    Pose m_atStart{};
    Pose m_atEnd{};
    double m_roomOfFlats = 0; ///< that its planes need in between
    double m_roomOfSides = 0;
    Plane m_radius; ///< that a nail may meet, if it isn't beyond the largest

    // How the axis turns, in the directions of the way, and how far that moves contacts along it.
    Vector m_turn;
    Vector m_turningAxis; ///< half way
    Vector m_commonAxis;  ///< what it has in common at both ends of the turn
    double m_roomOfTurn = 0;
    double m_across = 0; ///< how far the way goes across the axis
    // A turn takes what is far up a wall another way than the pivot. So it touches elsewhere around the axis.
    double m_shiftOnWall = 0; ///< of the contact along the way, for how far it goes aside
    double m_shift = 0;       ///< the farthest that counts: beyond it much more would be measured for little

    /// By which contacts may pass nails elsewhere on the way than it tells. How far a turn moves them is known but for
    /// its square, unless it decides where along the axis they are.
    double m_passageOverlap = 0;

    // The same turn over the grid, for normals. A solid that only stands there for a moment also passes by.
    Vector m_gridTurn;
    Vector m_gridCommonAxis;
    Vector m_pivot; ///< at the start of the way
    Vector m_motion;
    Vector m_turning;
    double m_startTime = 0;
};
} // namespace Verifier::SI
