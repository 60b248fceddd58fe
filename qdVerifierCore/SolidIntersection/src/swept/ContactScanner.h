#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/ContactPassages.h"
#include "qdVerifierCore/SolidIntersection/src/swept/MovingSolid.h"
#include "qdVerifierCore/SolidIntersection/src/swept/StepScanner.h"
#include "qdVerifierCore/SolidIntersection/src/swept/SweptBounds.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvContactCurves.h"

#include <array>
#include <span>

namespace Verifier::SI
{
/// Scans a step of any convex solid on a straight path across the nails. Its axis can have any direction, and may turn.
///
/// 1. `qdvContactCurves` knows the points at which the solid touches the surfaces that it leaves below and above. They
///    tell where on the path each nail is passed, and at which heights.
/// 2. Nails that would be passed before the start or after the end of the path lose what the solid covers there:
///    `MovingSolid` intersects them with it.
/// 3. While the solid turns, its contacts are only near the true ones. Then all nails are intersected with the solid,
///    at the time at which their contact passes, and `FindExtremes` searches better times from there.
class ContactScanner final : public StepScanner
{
public:
    explicit ContactScanner(const qdvConvexSolid& solid) : StepScanner(solid) {}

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
    using Passages = ContactPassages;

    /// A nail that the scan wants.
    struct Nail
    {
        std::int32_t lane; ///< its index in the block
        Place lowPlace;
        Place highPlace;
        float above; ///< see `Hit`

        // The samples for the ends of its interval, or -1 where the contact tells the height.
        std::int32_t lowSample;
        std::int32_t highSample;
    };
    struct Block;

    /// Whether the solid travels at least 4 times as far across its axis as the turn shifts it. Only then its contact
    /// curves tell when it passes a nail.
    bool AreTimesKnown() const { return m_across >= 4 * m_overlap; }

    /// Whether the axis turns so fast, compared with the movement, that the nails can't be chosen by the contact
    /// curves.
    bool TurnsFast() const { return !AreTimesKnown() || 2 * m_overlap > 0.9 * m_path.length; }

    // Searches for nails in rows.
    Range GetAlongs(std::uint32_t parts) const;
    void KeepPassed(Range& columns, double y, const Piece& piece, double place, bool isBehind) const;
    void KeepPlace(RowStretches& stretches, Place place) const;

    // Where contacts pass nails.
    bool ComputePassages(double y, const GridColumns& columns, const SI::Range<std::int32_t>& nails, const Scan& scan,
        Passages& passages) const;
    void Pass(const Passages& passages, std::int32_t count, bool isUpper, Passages::Side& side) const;
    void PassTurning(const NailLane& alongs, const NailLane& besides, std::int32_t count, bool isUpper,
        const qdvContactCurves::Contacts& contacts, NailLane& places) const;
    Place FindPlace(double passage) const;
    double KeepOnPath(double height, double passage) const;
    double GetHeightBetweenContacts(const Passages& passages, std::int32_t lane, Place end) const;

    // The steps of a scan.
    void ScanBlock(Block& block, std::vector<Hit>& hits) const;
    bool DropMissed(Block& block, Scan::Stretches& bounds) const;
    std::int32_t FindNails(const Block& block, const Passages& passages, Scan::Stretches& bounds,
        std::array<Nail, GridColumns::kPadding>& nails) const;
    double GetSkippedHeight(const Passages& passages, std::int32_t lane, Place lowPlace, std::uint32_t parts) const;
    void SampleNails(const Block& block, const Passages& passages, std::span<Nail> nails, NailSamples& samples) const;
    qdvNailInterval Measure(const Passages& passages, const NailSamples& samples, const Nail& nail) const;

    double GetAlong(double x, double y) const { return x * m_directionX + y * m_directionY; }
    double GetBeside(double x, double y) const { return y * m_directionX - x * m_directionY; }

    qdvContactCurves m_curves;
    MovingSolid m_moving;
    SweptBounds m_bounds;

    qdvContactCurves::Path m_path{};
    double m_directionX = 1; ///< the horizontal direction of the path
    double m_directionY = 0;
    Band m_along; ///< how far a point is along the path and beside it
    Band m_beside;
    double m_reach = 0;  ///< how far the solid extends from its middle along the path
    Range m_leads{};     ///< the smallest and the largest lead of all contacts
    double m_across = 0; ///< how far the path leads across the axis

    // How the turn changes where contacts pass nails, see `PassTurning`. These vectors have the path's coordinates.
    Vector m_axisHalfWay;
    Vector m_turn;
    double m_shiftOnWall = 0;
    double m_largestShift = 0;
    double m_passageError = 0; ///< by how much contacts may pass nails earlier or later on the path than computed

    // For the normals.
    TurningAxis m_turningAxis;
    double m_room = 0; ///< how far the turn may get the solid off its true path, with the rounding margin
};
} // namespace Verifier::SI
