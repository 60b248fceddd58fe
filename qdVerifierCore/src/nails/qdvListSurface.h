#pragma once

#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/NailFieldRestore.h"
#include "qdVerifierCore/src/nails/NailOps.h"
#include "qdVerifierCore/src/nails/NailVolumes.h"
#include "qdVerifierCore/src/nails/qdvListSurfaceIntersectionStructures.h"
#include "qdVerifierCore/src/nails/qdvNail.h"
#include "qdVerifierCore/src/nails/qdvNailCallbackCaller.h"
#include "qdVerifierCore/src/nails/qdvSlices.h"
#include "qdVerifierCore/src/nails/qdvTNailGroupField2d.h"
#include "qdVerifierCore/src/nails/qdvVolumeComputation.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"

#include <atomic>
#include <cstdint>
#include <limits>
#include <vector>

namespace Verifier
{
struct qdvNailSetParameters;

/// A board of nails that all run along one axis of the stock, over a grid of the other two. A nail holds any number of
/// intervals of material, so there may be overhangs and cavities.
///
/// Everything on a board is told in its own frame: the grid's first axis, its second one, and the height along the
/// nails, which counts from the board's base. X, Y and Z follow each other in it, whatever the nails' direction; see
/// `util::ToNewZ`.
///
/// Nails that nothing has cut yet show the points of one full nail. A nail gets points of its own when something is
/// about to change it. Threads may work on different nails.
class qdvListSurface
{
public:
    using Scaling = VerifierUtil::qdFieldCoordinateScaling;
    using AlignedBox = geom::TAlignedBox3<float>;
    using Vector = cadcam::qdTPoint3d<float>;

    /// The nails run along X (0), Y (1) or Z (2).
    explicit qdvListSurface(std::uint32_t direction);

    /// Lays a grid of empty nails. Throws when it can't be built, and leaves a board without nails then.
    void Initialize(const Scaling& first, const Scaling& second, float base, float length);

    std::uint32_t GetDirection() const { return m_direction; }
    const Scaling& GetFirstAxis() const { return m_firstAxis; }
    const Scaling& GetSecondAxis() const { return m_secondAxis; }
    float GetBase() const { return m_base; }     ///< where the heights count from
    float GetLength() const { return m_length; } ///< of the board's space along the nails

    // Between the coordinates of the stock and the board's frame.
    AlignedBox ToBoard(const AlignedBox& box) const;
    qdvRegion ToBoard(qdvRegion region) const;
    AlignedBox ToStock(const AlignedBox& box) const;

    /// For the callbacks of a cut.
    NailDirection GetNailDirection() const { return {m_direction, m_base}; }

    std::size_t GetNailCount() const { return m_nails.size(); }

    /// Whether a look at all nails takes longer than the start of several threads.

    std::size_t GetIndex(std::int32_t i, std::int32_t j) const
    {
        return static_cast<std::size_t>(m_firstAxis.count) * j + i;
    }
    const std::vector<qdvNail>& GetNails() const { return m_nails; }

    /// The one that uncut nails of a box stock show.
    const qdvNail& GetFullNail() const { return m_fullNail; }

    /// Replaces all nails of the grid; some may show the full one.
    void SetNails(qdvNail fullNail, std::vector<qdvNail> nails);

    const qdvNail& GetNail(std::size_t index) const { return m_nails[index]; }
    const qdvNail& GetNail(std::int32_t i, std::int32_t j) const { return m_nails[GetIndex(i, j)]; }

    /// Between which heights the nails of a row can have material: side by side, for whoever looks at many nails and
    /// changes few. A nail without any ends below where it begins.
    struct RowExtents
    {
        const float* bottoms;
        const float* tops;
    };
    RowExtents GetRowExtents(std::int32_t j) const { return {&m_bottoms[GetIndex(0, j)], &m_tops[GetIndex(0, j)]}; }

    /// Gives the nail points of its own, if it has none yet. Restore points bring back what it was.
    qdvNail& GetNailForChange(std::size_t index);

    /// Grows whenever nails may have got material.
    std::uint64_t GetGrowthCount() const { return m_growthCount.load(std::memory_order_relaxed); }

    /// The same, for changes of what is known of the surface, which restore points don't keep.
    qdvNail& GetNailForMarks(std::size_t index)
    {
        qdvNail& nail = m_nails[index];
        if (nail.IsView())
            nail = qdvNail(nail);
        return nail;
    }

    /// The nail whose points all uncut ones show. What is known of its surface may be changed, for all of them at once.
    qdvNail& GetFullNail() { return m_fullNail; }

    void ClearNail(std::size_t index) { SetNail(index, {}); }

    // Changes of the nail (i, j) by a cut, as in `NailOps`. They name the nail to the callbacks of the parameters, and
    // leave nails that show the full one alone when there is nothing to change. All return whether there is.
    bool Subtract(std::int32_t i, std::int32_t j, float low, float high, qdvVertexData& lowData,
        qdvVertexData& highData, qdvNailSetParameters& parameters);

    /// The same for neighbours. `align` completes the data of the surface that stays under the cut, or above it when it
    /// gets true, and returns whether that looks out of the material.
    template <class Align>
    __attribute__((always_inline)) bool Subtract(const SI::NailBlock& nails, float low, float high,
        qdvVertexData& lowData, qdvVertexData& highData, qdvNailSetParameters& parameters, const Align& align)
    {
        const auto& [columns, rows] = nails;
        bool changed = false;
        for (std::int32_t row = rows.first; row <= rows.last; row += rows.step)
        {
            std::size_t index = GetIndex(columns.first, row);
            for (std::int32_t column = columns.first; column <= columns.last; ++column, ++index)
            {
                if (!(low < m_tops[index] && high > m_bottoms[index]))
                    continue;
                const NailOps::Removal removal = NailOps::FindRemoval(m_nails[index], low, high, parameters.tolerance);
                if (removal.IsNothing() || (removal.LeavesLowerSurface() && !align(false)) ||
                    (removal.LeavesUpperSurface() && !align(true)))
                    continue;
                parameters.caller.SetNail(column, row);
                if (parameters.removed && !Count(column, row, removal, lowData, highData, *parameters.removed))
                    continue;
                NailOps::Remove(GetNailToCut(index), removal, lowData, highData, parameters);
                MeasureNail(index);
                changed = true;
            }
        }
        return changed;
    }
    bool ReportSubtract(std::int32_t i, std::int32_t j, float low, float high, qdvVertexData& lowData,
        qdvVertexData& highData, qdvNailSetParameters& parameters);
    bool Add(std::int32_t i, std::int32_t j, float low, float high, qdvVertexData& lowData, qdvVertexData& highData,
        qdvNailSetParameters& parameters);

    /// How near a cut may end to a point to take it with it. The stock says so, or else the board's own room.
    float GetNailTolerance() const { return m_nailTolerance; }
    void SetNailTolerance(float tolerance) { m_nailTolerance = tolerance; }

    // The restore points of the nails.
    NailFieldRestore& GetRestore() { return m_restore; }
    const NailFieldRestore& GetRestore() const { return m_restore; }
    void CreateRestorePoint(std::int64_t time)
    {
        m_restore.CreateRestorePoint(time, m_nails.size(), m_firstAxis.count);
    }

    void SetRestoreHistory(std::vector<NailFieldRestore::Interval> history)
    {
        m_restore.SetHistory(std::move(history), m_nails.size(), m_firstAxis.count);
    }

    /// Returns the box of what has changed. Mark it afterwards.
    AlignedBox Restore(std::int64_t time);

    // Changes of the whole board, which end its restore points. Mark them afterwards.
    void Clear();
    void FillBox(const AlignedBox& box); ///< and empties the rest
    void ClipToBox(const AlignedBox& box);

    /// Takes over the nails of a board with the same grid.
    void CopyNails(const qdvListSurface& source);

    /// Adds the material of other nails, one for each of the board. Restore points stay.
    void Unite(std::vector<qdvNail> nails);

    /// Exchanges material and air within a box that holds all material. Restore points stay.
    void Invert(const AlignedBox& box);

    /// Gives an empty nail its first material.
    void AddInitialMaterial(
        std::size_t index, float low, float high, const Vector& lowNormal, const Vector& highNormal);

    /// Applies a change to what is known of the surface at every point.
    template <class Change>
    void ChangeAllPoints(const Change& change)
    {
        for (qdvSurfaceElement& point : m_fullNail)
            change(point.data);
        for (qdvNail& nail : m_nails)
            if (!nail.IsView())
                for (qdvSurfaceElement& point : nail)
                    change(point.data);
    }

    /// Sums up the nails of a slice. Throws when the board is divided otherwise.
    qdvDexelNailGroups& GetNailGroups(const qdvFieldInterleaving& slice);
    void RebuildNailGroups();
    void PrepareForDivisionCount(std::int32_t count);

    /// To be called after nails under the box have changed; its heights don't count. The groups of the whole grid, or
    /// of the slices, can be left as they are.
    void MarkChanged(const AlignedBox& box, bool wholeGrid = true, bool slices = true);

    /// What these nails add to the volume of the stock; only what was marked is measured again.
    double GetVolume(const NailVolumes& volumes);

    /// The exact bounds of the slice's material; not valid when there is none.
    AlignedBox MeasureBounds(const qdvFieldInterleaving& slice) { return GetNailGroups(slice).GetBounds(); }

    /// The intersectors at work on this board.
    qdvListSurfaceIntersectionStructures& GetIntersectionStructures() { return m_intersectionStructures; }

    std::uint64_t GetMemorySize() const; ///< in bytes

private:
    static constexpr float kFar = std::numeric_limits<float>::infinity();

    double GetPlace(const NailVolumes& volumes, float height, const qdvVertexData& data) const
    {
        return volumes.GetPlace(m_direction, static_cast<double>(m_base) + height, data.normal.z);
    }

    /// Adds what a removal takes from the nail (i, j). Returns whether that is to be done.
    bool Count(std::int32_t i, std::int32_t j, const NailOps::Removal& removal, const qdvVertexData& lowData,
        const qdvVertexData& highData, RemovedVolume& removed) const;

    void SetNail(std::size_t index, qdvNail nail);
    qdvNail& GetNailToCut(std::size_t index)
    {
        if (m_restore.IsRecording())
            m_restore.Remember(index, m_nails[index]);
        return GetNailForMarks(index);
    }
    void MeasureNail(std::size_t index)
    {
        const qdvNail& nail = m_nails[index];
        m_bottoms[index] = nail.empty() ? kFar : nail.front().height;
        m_tops[index] = nail.empty() ? -kFar : nail.back().height;
    }
    void MeasureNails();

    void NoticeGrowth() { m_growthCount.fetch_add(1, std::memory_order_relaxed); }

    std::uint32_t m_direction;
    Scaling m_firstAxis;
    Scaling m_secondAxis;
    float m_base = 0;
    float m_length = 0;
    float m_nailTolerance = 0;
    qdvNail m_fullNail; ///< of a box stock
    std::vector<qdvNail> m_nails;
    std::vector<float> m_bottoms; ///< of the nails' material; surely not above it
    std::vector<float> m_tops;    ///< surely not below it
    std::atomic<std::uint64_t> m_growthCount = 1;
    NailFieldRestore m_restore;
    qdvSlices<qdvDexelNailGroups> m_nailGroups;
    qdvVolumeComputation m_volume;
    qdvListSurfaceIntersectionStructures m_intersectionStructures;
};
} // namespace Verifier
