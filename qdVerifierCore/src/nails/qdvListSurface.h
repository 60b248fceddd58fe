#pragma once

#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/NailFieldRestore.h"
#include "qdVerifierCore/src/nails/NailOps.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/nails/qdvNail.h"
#include "qdVerifierCore/src/nails/qdvTNailGroupField2d.h"

#include <algorithm>
#include <atomic>
#include <cstdint>
#include <limits>
#include <optional>
#include <vector>

namespace Verifier
{
struct qdvNailSetParameters;

/// A board whose nails hold any number of intervals of material, so there may be overhangs and cavities.
///
/// In a box stock all nails begin alike: until a nail is cut, it refers to the points of one shared nail, the full
/// nail. It gets points of its own when something is about to change it. Threads may work on different nails.
class qdvListSurface : public qdvBoard
{
public:
    /// The nails run along X (0), Y (1) or Z (2).
    explicit qdvListSurface(std::uint32_t direction);

    /// Creates a grid of empty nails. If that is impossible, it throws and leaves a board without nails.
    void Initialize(const Scaling& first, const Scaling& second, float base, float length);

    const std::vector<qdvNail>& GetNails() const { return m_nails; }

    /// The nail whose points all uncut nails of a box stock share.
    const qdvNail& GetFullNail() const { return m_fullNail; }

    /// Replaces all nails of the grid. Some may share the points of `fullNail`.
    void SetNails(qdvNail fullNail, std::vector<qdvNail> nails);

    const qdvNail& GetNail(std::size_t index) const { return m_nails[index]; }
    const qdvNail& GetNail(std::int32_t i, std::int32_t j) const { return m_nails[GetIndex(i, j)]; }

    /// The nail (i, j); an empty one beyond the grid.
    const qdvNail& FindNail(std::int32_t i, std::int32_t j) const
    {
        static const qdvNail kNone;
        return Contains(i, j) ? GetNail(i, j) : kNone;
    }

    /// The lowest and the highest point of each nail in a row, in arrays: a scan looks at many nails and changes few.
    /// For empty nails the bottom is above the top.
    struct RowExtents
    {
        const float* bottoms;
        const float* tops;
    };
    RowExtents GetRowExtents(std::int32_t j) const
    {
        const std::size_t index = GetIndex(0, j);
        return {&m_bottoms[index], &m_tops[index]};
    }

    /// For each nail of a row a range without material, or null if the row has none: the last gap that was cut, as the
    /// next cuts are mostly near it. Only for the thread that cuts this row.
    const SI::Range<float>* GetGaps(std::int32_t j);

    /// The highest point of the nail; never below it.
    float GetTop(std::int32_t i, std::int32_t j) const { return m_tops[GetIndex(i, j)]; }

    /// The nail (with points of its own), to be changed by the caller. Its old state is saved for restore points.
    qdvNail& GetNailForChange(std::size_t index);

    /// A counter that increases whenever nails may have got material.
    std::uint64_t GetGrowthCount() const { return m_growthCount.load(std::memory_order_relaxed); }

    /// The same for changes of surface data that restore points don't keep, such as chunks and gouges.
    qdvNail& GetNailForMarks(std::size_t index)
    {
        m_nails[index].OwnPoints();
        return m_nails[index];
    }

    /// The shared points of all uncut nails. Changing their surface data changes it for all these nails.
    qdvNail& GetFullNail() { return m_fullNail; }

    // Changes of the nail (i, j) by a cut, as in `NailOps`. They tell the callbacks which nail it is, and don't touch
    // nails where nothing changes. All return whether something has changed, or would have.
    bool Subtract(std::int32_t i, std::int32_t j, float low, float high, qdvVertexData& lowData,
        qdvVertexData& highData, qdvNailSetParameters& parameters);

    /// The same for a block of nails. `align(isUpper)` is called when the cut leaves a surface at its lower or upper
    /// end. It completes `lowData` or `highData`, and returns whether the normal points out of the material.
    template <class Align>
    bool Subtract(const SI::NailBlock& nails, float low, float high, qdvVertexData& lowData, qdvVertexData& highData,
        qdvNailSetParameters& parameters, const Align& align)
    {
        const auto& [columns, rows, above] = nails;
        bool changed = false;
        for (std::int32_t row = rows.first; row <= rows.last; row += rows.step)
        {
            bool isCut = false;
            for (std::int32_t column = columns.first; column <= columns.last; ++column)
                if (GetTop(column, row) > above)
                    isCut |= Subtract<false>(column, row, low, high, lowData, highData, parameters, align);
            if (isCut)
                ForgetGaps(row, columns);
            changed |= isCut;
        }
        return changed;
    }

    /// The same for one nail. With `kKeepsGap` the gap that the cut leaves is stored. Otherwise the caller must forget
    /// the old one.
    template <bool kKeepsGap, class Align>
    __attribute__((always_inline)) bool Subtract(std::int32_t column, std::int32_t row, float low, float high,
        qdvVertexData& lowData, qdvVertexData& highData, qdvNailSetParameters& parameters, const Align& align)
    {
        const std::size_t index = GetIndex(column, row);
        if (!(low < m_tops[index] && high > m_bottoms[index]))
            return false;
        NailOps::Removal removal = NailOps::FindRemoval(m_nails[index], low, high, parameters.tolerance);
        if (removal.IsNothing() || (removal.LeavesLowerSurface() && !align(false)) ||
            (removal.LeavesUpperSurface() && !align(true)))
            return false;
        if (parameters.deviation > 0)
            NailOps::TakeFilms(m_nails[index], lowData, highData, parameters.deviation + parameters.tolerance, removal);
        parameters.caller.SetNail(column, row);
        if (parameters.removed)
            Count(column, row, removal, lowData, highData, *parameters.removed);
        if (parameters.cutBox)
            parameters.cutBox->Extend(GetBox(column, row, index, removal.heights));
        qdvNail& nail = GetNailToCut(index, removal.IsSplit());
        NailOps::Remove(nail, removal, lowData, highData, parameters);
        MeasureEnds(index);
        if (const std::size_t exit = removal.first - !removal.LeavesLowerSurface();
            kKeepsGap && removal.first > 0 && exit + 1 < nail.size())
            KeepGap(nail, column, row, exit);
        return true;
    }
    bool ReportSubtract(std::int32_t i, std::int32_t j, float low, float high, qdvVertexData& lowData,
        qdvVertexData& highData, qdvNailSetParameters& parameters);
    bool Add(std::int32_t i, std::int32_t j, float low, float high, qdvVertexData& lowData, qdvVertexData& highData,
        qdvNailSetParameters& parameters);

    /// Lets scans know no more of the nails than in a loaded board. They leave what they would hardly cut.
    void MeasureNails();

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

    /// Returns to a restore point, and returns the box in which nails have changed. Call `MarkChanged` with it.
    AlignedBox Restore(std::int64_t time);

    // Changes of the whole board. They delete its restore points. Call `MarkChanged` afterwards.
    void Clear() override;
    void FillBox(const AlignedBox& box) override;
    void ClipToBox(const AlignedBox& box);

    /// Copies all nails of a board with the same grid.
    void CopyNails(const qdvListSurface& source);

    bool Unite(std::vector<qdvNail> nails) override; ///< keeps restore points

    /// Exchanges material and air within a box that contains all material. Keeps restore points.
    void Invert(const AlignedBox& box);

    Points ReadNail(std::size_t index, Room&) const override { return {m_nails[index].begin(), m_nails[index].end()}; }
    qdvVertexData GetLastCut(std::size_t index) const override { return m_nails[index].GetLastCut(); }
    std::span<qdvSurfaceElement> GetSharedPoints() override { return {m_fullNail.begin(), m_fullNail.end()}; }
    bool HasUncutNails() const override { return std::ranges::any_of(m_nails, &qdvNail::IsView); }
    void SetChunkId(std::size_t index, std::size_t point, std::int32_t id) override
    {
        GetNailForMarks(index)[point].data.chunkId = id;
    }
    void SetGougeExcess(std::size_t index, std::size_t point, std::int32_t packed) override
    {
        GetNailForMarks(index)[point].data.gougeExcess = packed;
    }
    void RemoveMaterial(std::size_t index, std::size_t entry) override;
    void ChangeAllPoints(const std::function<void(qdvVertexData&)>& change) override;
    qdvDexelNailGroups& GetNailGroups() override { return *m_nailGroups; }
    void RebuildNailGroups() override;
    void MarkChanged(const AlignedBox& box) override;

    std::uint64_t GetMemorySize() const; ///< in bytes

private:
    static constexpr float kFar = std::numeric_limits<float>::infinity();
    static constexpr SI::Range<float> kNoGap{kFar, -kFar};

    /// The last gap that was cut into each nail of a row.
    struct RowGaps
    {
        std::vector<SI::Range<float>> gaps; ///< empty if there are none
        SI::Range<std::int32_t> unknown;    ///< columns whose gaps must be found before somebody uses them
    };

    double MeasureVolume(const qdvNailRect& nails, const NailVolumes& volumes) const override;

    /// Adds the volume of a removal on the nail (i, j) to `removed`.
    void Count(std::int32_t i, std::int32_t j, const NailOps::Removal& removal, const qdvVertexData& lowData,
        const qdvVertexData& highData, RemovedVolume& removed) const;

    /// The box around a cut on a nail; x and y are column and row numbers.
    AlignedBox GetBox(std::int32_t i, std::int32_t j, std::size_t index, const std::pair<float, float>& heights) const
    {
        const auto x = static_cast<float>(i);
        const auto y = static_cast<float>(j);
        return {{x, y, std::max(heights.first, m_bottoms[index])}, {x, y, std::min(heights.second, m_tops[index])}};
    }

    void SetNail(std::size_t index, qdvNail nail);
    /// The nail, ready to be cut. If points are only added (`onlyGrows`), it gets points of its own when that happens.
    qdvNail& GetNailToCut(std::size_t index, bool onlyGrows = false)
    {
        if (m_restore.IsRecording())
            m_restore.Remember(index, m_nails[index]);
        return onlyGrows ? m_nails[index] : GetNailForMarks(index);
    }
    void MeasureEnds(std::size_t index)
    {
        const qdvNail& nail = m_nails[index];
        m_bottoms[index] = nail.empty() ? kFar : nail.front().height;
        m_tops[index] = nail.empty() ? -kFar : nail.back().height;
    }

    /// Must be called for nails that didn't just lose material.
    void MeasureNail(std::size_t index)
    {
        MeasureEnds(index);
        ForgetGap(index);
    }

    /// Stores the gap above the point `exit`.
    void KeepGap(const qdvNail& nail, std::int32_t column, std::int32_t row, std::size_t exit);
    /// Lets `GetGaps` find the gaps in some nails anew. Cuts through many nails are faster if they don't store each
    /// gap.
    void ForgetGaps(std::int32_t row, const SI::Range<std::int32_t>& columns)
    {
        SI::Range<std::int32_t>& unknown = m_gaps[row].unknown;
        unknown = {std::min(unknown.first, columns.first), std::max(unknown.last, columns.last)};
    }
    void ForgetGap(std::size_t index)
    {
        const auto column = static_cast<std::int32_t>(index % m_firstAxis.count);
        ForgetGaps(static_cast<std::int32_t>(index / m_firstAxis.count), {column, column});
    }

    void NoticeGrowth() { m_growthCount.fetch_add(1, std::memory_order_relaxed); }

    qdvNail m_fullNail; ///< the shared points of all uncut nails in a box stock
    std::vector<qdvNail> m_nails;
    std::vector<float> m_bottoms; ///< for each nail a height that isn't above its lowest point
    std::vector<float> m_tops;    ///< for each nail a height that isn't below its highest point
    std::vector<RowGaps> m_gaps;
    float m_gapMargin = 0; ///< gaps are stored smaller by this margin, so that they never change what a scan cuts
    std::atomic<std::uint64_t> m_growthCount = 1;
    NailFieldRestore m_restore;
    std::optional<qdvDexelNailGroups> m_nailGroups;
};
} // namespace Verifier
