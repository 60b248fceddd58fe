#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/StraightSteps.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvContactCurves.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvCrosswiseSweep.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvUprightSweep.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace Verifier::SI
{
/// What a convex solid sweeps on a straight way while its axis keeps its direction, seen from a board whose nails run
/// along Z.
///
/// Every nail loses one stretch. Its lower end is where the solid passes lowest: at the start of the way, at its end,
/// or where the solid touches the nail in between; its upper end likewise. A nail that is lowest at the end of one way
/// and at the start of the next one is cut at their joint; nails that a way passes lower are not, since that way cuts
/// them. So a chain of short ways cuts each nail about once, instead of once for every way that covers it.
class qdvSolidSweep
{
public:
    using Vector = qdvTiltedSolid::Vector;

    enum Parts : std::uint32_t
    {
        Start = 1,
        Middle = 2,
        End = 4,
        All = Start | Middle | End
    };

    enum class Place : std::uint8_t
    {
        Start,
        Between,
        End
    };

    /// What a nail loses.
    struct Hit
    {
        std::int32_t column = 0;
        std::int32_t span = 0; ///< of the contact curves
        Place lowPlace = Place::Between;
        Place highPlace = Place::Between;
        float lowest = 0;
        float highest = 0;

        // When that is, as a share of the way, if a formula tells it.
        float lowTime = 0;
        float highTime = 0;

        std::int32_t followers = 0; ///< as many columns behind it lose the same

        // How the surfaces of an upright solid rise there.
        qdvUprightSweep::Rise lowRise{};
        qdvUprightSweep::Rise highRise{};
    };

    using Range = SI::Range<double>;

    /// The solid must outlive the sweep.
    explicit qdvSolidSweep(const qdvConvexSolid& solid) : m_solid(solid, {0, 0, 1}), m_isBallMill(solid.IsBallMill()) {}

    /// The solid's middle goes from one point to the other. Without its upper side nails lose all up to the highest
    /// place that it reaches on the way.
    /// Without an upper end there must never be material above it.
    void SetWay(const StraightStep& step, bool hasUpperSide, bool hasUpperEnd = true);

    /// Where rows can be hit.
    Range GetRows() const;

    // Between these places neighbouring rows, or columns, lose the same; nowhere when the first comes last.
    Range GetAlikeRows() const;
    Range GetAlikeColumns() const;

    /// Of those parts. Where the axis turns, the solid stands at the ends in steps of its own, which only begin.
    std::uint32_t GetOwnParts(std::uint32_t parts) const
    {
        return parts & (m_turn != Vector{} ? Middle : m_start == m_end ? Start : All);
    }

    const Vector& GetAxis() const { return m_solid.GetAxis(); }
    const Vector& GetStart() const { return m_start; }
    const Vector& GetEnd() const { return m_end; }

    /// What one scan looks for.
    struct Scan
    {
        std::uint32_t parts = All;
        const qdvSolidSweep* next = nullptr; ///< goes on at the end of the way and takes most of the nails there
        Range columns{-qdvNailInterval::kFar, qdvNailInterval::kFar}; ///< places outside hold no material
        Range heights{-qdvNailInterval::kFar, qdvNailInterval::kFar}; ///< neither

        double ceiling = qdvNailInterval::kFar; ///< no nail ever holds material above it

        // Between these heights the row's nails have their material, if they are known.
        const float* bottoms = nullptr;
        const float* tops = nullptr;

        SI::Range<std::int32_t> alike{-1, -1}; ///< columns that lose the same: the first one stands for all

        double GetTop(std::int32_t column) const { return tops ? tops[column] : heights.last; }
        bool HasMaterial(std::int32_t column, double low, double high) const
        {
            return low < GetTop(column) && high > (bottoms ? bottoms[column] : heights.first);
        }
    };

    Range GetRows(const Scan& scan) const; ///< where the scan can find any

    /// Finds the stretches of the rows where the scan has to look.
    void FindStretches(const Scan& scan, RowStretches& stretches) const;

    /// Appends the nails in such a stretch of a row that the way cuts.
    void ScanRow(
        double y, const Range& stretch, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const;

    /// The same for all of the row.
    void ScanRow(double y, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const;

    /// Of the surface that the solid leaves at either end of what a hit loses.
    cadcam::qdTPoint3d<float> GetSurfaceNormal(const Hit& hit, double x, double y, bool isUpper) const
    {
        return m_formula == Formula::Upright ? (isUpper ? hit.highRise : hit.lowRise).GetNormal(isUpper)
                                             : FindSurfaceNormal(hit, x, y, isUpper);
    }

private:
    using Span = qdvContactCurves::Span;
    using Piece = qdvContactCurves::Piece;

    /// What finds the contacts. Mills whose sweep is simple need no curves.
    enum class Formula
    {
        Curves,
        Ball,
        Upright,
        Crosswise
    };

    /// Where the way passes contacts, measured from its start, for several columns at once.
    struct Passages;
    struct Standing;
    using Standings = std::array<Standing, 2>; ///< at the start and at the end

    /// A nail that a scan wants.
    struct Found
    {
        std::int32_t lane;
        Place lowPlace;
        Place highPlace;
    };

    using Lane = qdvBallSweep::Passages::Lane;
    using Side = qdvBallSweep::Side;

    Plane FindBottom() const;

    // What a scan looks for.
    static Range GetTimes(std::uint32_t parts);
    Side GetSide(std::uint32_t parts) const { return (parts & Middle) && m_hasUpperSide ? Side::Both : Side::Low; }

    void KeepTimes(RowStretches& stretches, const Range& times, Side side) const;
    Range GetAlongs(const Range& leads, std::uint32_t parts) const;
    void KeepColumns(Range& columns, const Span& span, double y, const Scan& scan) const;

    /// Columns of a row, by where on the way a contact passes them.
    struct Passed
    {
        Range notBefore;
        Range notBehind;
    };
    Passed FindPassed(const Range& columns, double y, const Piece& piece, const Range& passages) const;
    void KeepStart(Range& columns, double y) const;
    void ComputePassages(double y, const double* columns, std::int32_t count, Passages& passages) const;
    void ComputePassages(const Span& span, const Piece& piece, double y, const double* columns,
        const SI::Range<std::int32_t>& lanes, Lane& passages, Lane& heights) const;
    template <bool kTurns>
    void FollowPiece(const Span& span, const Piece& piece, double y, const double* columns,
        const SI::Range<std::int32_t>& lanes, Lane& passages, Lane& heights) const;
    SI::Range<std::int32_t> FindMaterial(
        double y, const Range& stretch, const GridColumns& columns, const Scan& scan) const;
    void ScanColumns(
        double y, const Range& places, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const;
    bool CanWait(const Passages& passages, std::int32_t lane, Place lowPlace, std::uint32_t parts, double top) const;
    qdvNailInterval Measure(
        const Passages& passages, const Standings& standings, std::int32_t lane, Place lowPlace, Place highPlace) const;
    void Stand(Place end, const double* columns, double y, Standings& standings) const;
    qdvNailInterval GetStanding(const Standings& standings, std::int32_t lane, Place end) const;
    qdvNailInterval GetStandingBetweenContacts(
        const Passages& passages, const Standings& standings, std::int32_t lane, Place end) const;

    /// Whether the following way takes all of a nail anyway.
    bool IsLeftToNext(const Scan& scan, double x, double y) const;
    void ScanWithFormula(
        double y, const Range& stretch, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const;
    void ScanUpright(
        double y, const Range& stretch, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const;
    void ScanUprightWay(
        double y, const Range& stretch, const GridColumns& columns, const Scan& scan, std::vector<Hit>& hits) const;

    cadcam::qdTPoint3d<float> FindSurfaceNormal(const Hit& hit, double x, double y, bool isUpper) const;

    // They point out of the solid.
    Vector GetNormal(const Hit& hit, double x, double y, bool isUpper) const;
    Vector GetNormalOfCrosswise(const Vector& point, double time, bool isUpper) const;
    Vector GetNormalOfCurves(const Hit& hit, double x, double y, bool isUpper) const;

    Place FindPlace(double passage) const;
    static bool IsWanted(Place low, Place high, std::uint32_t parts);
    double KeepOnWay(double height, double passage) const;
    double GetHeightBetweenContacts(const Passages& passages, std::int32_t lane, Place end) const;

    /// Whether a nail is lowest at the start of the way.
    bool IsLowestAtStart(double x, double y) const;

    double GetAlong(double x, double y) const { return x * m_directionX + y * m_directionY; }
    double GetBeside(double x, double y) const { return y * m_directionX - x * m_directionY; }

    qdvTiltedSolid m_solid;
    bool m_isBallMill;
    Formula m_formula = Formula::Curves;
    qdvBallSweep m_ball;
    qdvUprightSweep m_upright;
    qdvCrosswiseSweep m_crosswise;
    qdvContactCurves m_curves;
    Vector m_start;
    Vector m_end;
    bool m_hasUpperSide = true;
    qdvContactCurves::Way m_way{};
    double m_directionX = 1;
    double m_directionY = 0;
    Band m_along; ///< the way over the grid
    Band m_beside;
    double m_reach = 0; ///< of the standing solid along the way
    Range m_leads{};    ///< of all contacts
    double m_lowest = 0;
    double m_highest = 0;
    Plane m_bottom; ///< nowhere on the way the solid gets below it

    // How the axis turns, in the directions of the way, and how far that moves contacts along it.
    Vector m_turn;
    Vector m_turningAxis;
    double m_overlap = 0;
};
} // namespace Verifier::SI
