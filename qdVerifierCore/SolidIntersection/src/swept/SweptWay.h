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

/// Finds what nails lose on one way of a solid. Each kind of solid and way has a class that knows it best.
class SweptWay
{
public:
    using Vector = qdvTiltedSolid::Vector;
    using Range = SI::Range<double>;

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
        Place lowPlace = Place::Between;
        Place highPlace = Place::Between;
        float lowest = 0;
        float highest = 0;

        // When that is, as a share of the way, where the surface follows from it.
        float lowTime = 0;
        float highTime = 0;

        std::int32_t followers = 0; ///< as many columns behind it lose the same
        float waiting = -kFarthest; ///< nails that end below it wait for the end of the way, which takes all of them

        // How the surfaces rise there, if a formula tells that, too.
        qdvUprightSweep::Rise lowRise{};
        qdvUprightSweep::Rise highRise{};
    };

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

        const SI::Range<float>* taken = nullptr; ///< by column: gaps, and what other ways of a chain have had
        bool isOneOfMany = false;                ///< ways that pass the same nails, and mostly find them taken

        SI::Range<std::int32_t> alike{-1, -1}; ///< columns that lose the same: the first one stands for all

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

        /// That isn't taken.
        bool HasMaterial(std::int32_t column, double low, double high) const
        {
            if (column == alike.first)
                return low < high && !IsTaken(column, low, high);
            const double first = std::max<double>(low, bottoms ? bottoms[column] : heights.first);
            const double last = std::min(high, GetTop(column));
            return first < last && !IsTaken(column, first, last);
        }

        /// The same for neighbouring nails: those lanes that have some.
        struct Lanes
        {
            std::array<std::int32_t, GridColumns::kPadding> lanes;
            std::int32_t count = 0;

            const std::int32_t* begin() const { return lanes.data(); }
            const std::int32_t* end() const { return lanes.data() + count; }
        };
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
        Lanes FindMaterial(std::int32_t column, std::int32_t count, const Stretches& stretches) const;
    };

    const Vector& GetAxis() const { return m_solid.GetAxis(); }
    const Vector& GetStart() const { return m_start; }
    const Vector& GetEnd() const { return m_end; }
    bool HasUpperSide() const { return m_hasUpperSide; }
    bool IsTurning() const { return m_isTurning; }

    /// What the solid has in common with nails of a row as it stands at the end of the way.
    void StandAtEnd(const double* columns, double y, std::int32_t count, NailIntervals& intervals) const;

    /// Where the scan can find any nails.
    virtual Range GetRows(const Scan& scan) const;
    virtual void FindStretches(const Scan& scan, RowStretches& stretches) const;

    /// Appends the nails in such a stretch of a row that the way cuts.
    virtual void ScanRow(double y, const RowStretch& stretch, const GridColumns& columns, const Scan& scan,
        std::vector<Hit>& hits) const = 0;

    /// Between which places neighbouring columns (0) or rows (1) lose the same, since the whole way passes them with
    /// the solid's shaft; nowhere when the first comes last.
    Range GetAlike(int axis) const;

    /// Of the surface at either end of what a hit loses, if that doesn't tell how it rises; points out of the solid.
    virtual Vector GetNormal(const Hit&, double /*x*/, double /*y*/, bool /*isUpper*/) const { return {0, 0, 1}; }

    /// Whether a nail is lowest at the start of the way.
    virtual bool IsLowestAtStart(double /*x*/, double /*y*/) const { return true; }

    /// Keeps at least such nails, for the way that ends there.
    virtual void KeepStart(RowStretches&) const {}

protected:
    static constexpr double kFar = qdvNailInterval::kFar;

    explicit SweptWay(const qdvConvexSolid& solid) : m_solid(solid, {0, 0, 1}), m_solidAtEnd(m_solid) {}

    void SetStep(const StraightStep& step, bool hasUpperSide, double bulge = 0);
    double GetOverlap() const { return m_solid.GetSolid().GetOverlap(); }

    /// When the nails of some parts are lowest, as shares of the way.
    static Range GetTimes(std::uint32_t parts);
    static bool IsWanted(Place low, Place high, std::uint32_t parts)
    {
        return (low == Place::Start && (parts & Start)) || (low == Place::End && (parts & End)) ||
               ((parts & Middle) && (low == Place::Between || high != low));
    }

    /// Whether the following way takes all of a nail anyway.
    static bool IsLeftToNext(const Scan& scan, double x, double y) { return scan.next && IsLater(*scan.next, x, y); }
    static bool IsLater(const qdvSolidSweep& next, double x, double y);

    /// The nails of a stretch, without the outermost ones where the way meets nothing. The tool has mostly cut those on
    /// one side before.
    SI::Range<std::int32_t> FindMaterial(const RowStretch& stretch, const GridColumns& columns, const Scan& scan) const;

    /// Calls `use(first, count)` for nails that are looked at together, without those that follow others.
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

    qdvTiltedSolid m_solid;
    qdvTiltedSolid m_solidAtEnd;
    Vector m_start;
    Vector m_end;
    bool m_hasUpperSide = true;
    bool m_isTurning = false;
    double m_overlap = 0; ///< with how far a turn or a bend may move any place of the solid
    double m_lowest = 0;
    double m_highest = 0;
};
} // namespace Verifier::SI
