#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/RowStretches.h"
#include "qdVerifierCore/SolidIntersection/src/swept/StraightSteps.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvTiltedSolid.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvUprightSweep.h"

#include <algorithm>
#include <cstdint>
#include <vector>

namespace Verifier::SI
{
class qdvSolidSweep;

/// Finds which interval each nail loses while a convex solid does one step of a move (see `StraightStep`). The nails
/// run along Z, in rows along X.
///
/// A caller first asks `GetRows` for the range of rows, then `FindStretches` for the part of each row that the solid
/// can reach, and then `ScanRow` for the nails in it. There is one derived class for each kind of step, as simpler ones
/// allow for faster formulas; `qdvSolidSweep` chooses it.
class StepScanner
{
public:
    using Vector = qdvTiltedSolid::Vector;
    using Range = SI::Range<double>;

    /// The parts of a step that can be scanned separately. A nail belongs to the part in which the solid reaches the
    /// lower end of what the nail loses: while it is at the start of its path, between both ends, or at the end. Nails
    /// whose upper end is reached elsewhere also belong to the middle.
    enum Parts : std::uint32_t
    {
        Start = 1,
        Middle = 2,
        End = 4,
        All = Start | Middle | End
    };

    /// Where the solid is on its path when it reaches one end of what a nail loses.
    enum class Place : std::uint8_t
    {
        Start,
        Between,
        End
    };

    /// The interval that a nail loses.
    struct Hit
    {
        std::int32_t column = 0;
        Place lowPlace = Place::Between;
        Place highPlace = Place::Between;
        float lowest = 0;
        float highest = 0;

        // When the solid reaches these heights, from 0 at the start of the path to 1 at its end. Only set by scanners
        // that need it for the surface normal.
        float lowTime = 0;
        float highTime = 0;

        std::int32_t followers = 0; ///< this many of the next columns lose the same interval
        /// Nails with no material above this height are skipped: a later scan of the path's end removes all of it.
        float above = -kFarthest;

        // The slopes of the surfaces that remain at both ends, if the scanner knows them.
        qdvUprightSweep::Rise lowRise{};
        qdvUprightSweep::Rise highRise{};
    };

    /// What a scan looks for, and what it knows about the material. All per-column arrays start at column 0 and belong
    /// to the row that is scanned.
    struct Scan
    {
        std::uint32_t parts = All;
        /// The next step, if it continues from this one's end: it removes most nails there, and they are skipped.
        const qdvSolidSweep* next = nullptr;
        Range columns{-qdvNailInterval::kFar, qdvNailInterval::kFar}; ///< X of all nails that have material
        Range heights{-qdvNailInterval::kFar, qdvNailInterval::kFar}; ///< Z of all material

        double ceiling = qdvNailInterval::kFar; ///< no nail ever has material above it, now or later

        // The lowest and highest material of each nail, if known.
        const float* bottoms = nullptr;
        const float* tops = nullptr;

        /// An interval of each nail without material, if known: a gap, or what other steps of the move already remove.
        const SI::Range<float>* taken = nullptr;
        /// The step is one of many that pass the same nails. Most of these are cut already, so a quick check of each
        /// nail pays before its interval is computed.
        bool isOneOfMany = false;

        /// Columns that all lose the same interval. Only the first one is computed.
        SI::Range<std::int32_t> alike{-1, -1};

        std::int32_t CountFollowers(std::int32_t column) const
        {
            return column == alike.first ? alike.last - alike.first : 0;
        }
        double GetTop(std::int32_t column) const
        {
            return column == alike.first ? qdvNailInterval::kFar : tops ? tops[column] : heights.last;
        }
        bool IsTaken(std::int32_t column, double low, double high) const
        {
            return taken && low >= taken[column].first && high <= taken[column].last;
        }

        /// Whether a nail has material between two heights that isn't in its `taken` interval.
        bool HasMaterial(std::int32_t column, double low, double high) const
        {
            if (column == alike.first)
                return low < high && !IsTaken(column, low, high);
            const double first = std::max<double>(low, bottoms ? bottoms[column] : heights.first);
            const double last = std::min(high, GetTop(column));
            return first < last && !IsTaken(column, first, last);
        }

        /// Some of up to `kPadding` neighbouring nails, by their index among these.
        struct Lanes
        {
            std::array<std::int32_t, GridColumns::kPadding> lanes;
            std::int32_t count = 0;

            const std::int32_t* begin() const { return lanes.data(); }
            const std::int32_t* end() const { return lanes.data() + count; }
        };

        /// One interval for each of these nails.
        struct Stretches
        {
            std::array<float, GridColumns::kPadding> lows;
            std::array<float, GridColumns::kPadding> highs;

            void Fill(double low, double high)
            {
                lows.fill(static_cast<float>(low));
                highs.fill(static_cast<float>(high));
            }
        };

        /// `HasMaterial` for `count` nails from a column on: those with material in their interval.
        Lanes FindMaterial(std::int32_t column, std::int32_t count, const Stretches& stretches) const;
    };

    const Vector& GetAxis() const { return m_solid.GetAxis(); }
    const Vector& GetStart() const { return m_start; }
    const Vector& GetEnd() const { return m_end; }
    bool HasUpperSide() const { return m_hasUpperSide; }
    bool IsTurning() const { return m_isTurning; }

    /// The intervals that the solid covers of some nails of a row while it is at the end of its path. Only for steps on
    /// which the axis turns.
    void IntersectAtEnd(const double* columns, double y, std::int32_t count, NailIntervals& intervals) const;

    /// The range of Y in which the scan can find nails.
    virtual Range GetRows(const Scan& scan) const;

    /// Sets the range of X in which the scan can find nails, for each row of `stretches`.
    virtual void FindStretches(const Scan& scan, RowStretches& stretches) const;

    /// Appends the nails in a stretch of a row that the step cuts.
    virtual void ScanRow(double y, const RowStretch& stretch, const GridColumns& columns, const Scan& scan,
        std::vector<Hit>& hits) const = 0;

    /// The range along X (0) or Y (1) in which all nails lose the same interval, because the solid passes them with a
    /// cylindrical part whose axis runs in this direction. Empty (`first > last`) if there is none.
    Range GetAlike(int axis) const;

    /// The normal, away from the solid, of the surface that it leaves at one end of a hit. Only needed where the hit
    /// has no slope for this end.
    virtual Vector GetNormal(const Hit&, double /*x*/, double /*y*/, bool /*isUpper*/) const { return {0, 0, 1}; }

    /// Whether the solid covers the lowest point of the nail at (x, y) when it is at the start of its path.
    virtual bool IsLowestAtStart(double /*x*/, double /*y*/) const { return true; }

    /// Narrows the stretches to nails for which `IsLowestAtStart` holds; a few more may stay. The scan of the previous
    /// step's end calls it, since it leaves all other nails to this step.
    virtual void KeepStart(RowStretches&) const {}

protected:
    static constexpr double kFar = qdvNailInterval::kFar;

    explicit StepScanner(const qdvConvexSolid& solid) : m_solid(solid, {0, 0, 1}), m_solidAtEnd(m_solid) {}

    /// `bulge` is how far an arc leads away from the straight line between its ends.
    void SetStep(const StraightStep& step, bool hasUpperSide, double bulge = 0);
    double GetOverlap() const { return m_solid.GetSolid().GetOverlap(); }

    /// The times at which the solid reaches the lower ends of nails that belong to some parts: beyond 0 or 1 for nails
    /// that it passes lowest at the start or the end.
    static Range GetTimes(std::uint32_t parts);
    static bool IsWanted(Place low, Place high, std::uint32_t parts)
    {
        return (low == Place::Start && (parts & Start)) || (low == Place::End && (parts & End)) ||
               ((parts & Middle) && (low == Place::Between || high != low));
    }

    /// Whether the next step reaches lower on a nail than this one does at its end, and so removes the same from it.
    static bool IsLeftToNext(const Scan& scan, double x, double y) { return scan.next && IsLater(*scan.next, x, y); }
    static bool IsLater(const qdvSolidSweep& next, double x, double y);

    /// Narrows the stretches to nails that meet the solid somewhere on its path between the heights of the material.
    void KeepShadow(const Scan& scan, RowStretches& stretches) const;
    void KeepWithin(const qdvTiltedSolid::Shadow& area, RowStretches& stretches) const;

    /// The columns of a stretch, without those at either end where the step meets no material: mostly the side that the
    /// previous pass of the tool has cut.
    SI::Range<std::int32_t> FindMaterial(const RowStretch& stretch, const GridColumns& columns, const Scan& scan) const;

    /// Calls `use(first, count)` for blocks of up to `kPadding` neighbouring nails, which are computed together. Of the
    /// columns in `alike`, only the first one is included.
    template <class Use>
    static void ForBlocks(SI::Range<std::int32_t> nails, const SI::Range<std::int32_t>& alike, const Use& use)
    {
        if (nails.first > alike.first && nails.first <= alike.last)
            nails.first = alike.first;
        for (std::int32_t block = nails.first, next; block <= nails.last; block = next)
        {
            const std::int32_t last = block <= alike.first ? std::min(nails.last, alike.first) : nails.last;
            const std::int32_t count = std::min(last - block + 1, GridColumns::kPadding);
            next = block + count == alike.first + 1 ? alike.last + 1 : block + count;
            use(block, count);
        }
    }

    qdvTiltedSolid m_solid;      ///< with the axis that it has half way
    qdvTiltedSolid m_solidAtEnd; ///< with the axis that it has at the end of a turn; not set otherwise
    Vector m_start;              ///< of the solid's middle
    Vector m_end;
    bool m_hasUpperSide = true; ///< otherwise nails lose all material above the solid, too
    bool m_isTurning = false;
    /// The rounding margin, plus the farthest that the turning axis or the arc moves any point of the solid off the
    /// straight path.
    double m_overlap = 0;

    // Z of the lowest and highest point that the solid can reach.
    double m_lowest = 0;
    double m_highest = 0;
};
} // namespace Verifier::SI
