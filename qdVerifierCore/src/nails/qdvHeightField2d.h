#pragma once

#include "qdVerifierCore/src/nails/NailOps.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/nails/qdvMoveConstantVertexData.h"
#include "qdVerifierCore/src/nails/qdvTNailGroupField2d.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockGeometry.h"

#include <atomic>
#include <optional>
#include <span>
#include <vector>

namespace Verifier
{
/// A board of vertical nails, each with material from the base up to one height. There are no overhangs.
///
/// Cuts read all heights under the tool and change only some nails. For speed, the heights therefore have an array of
/// their own. Data that few stocks need (chunks, deviations, marks) is only allocated when something sets it.
class qdvHeightField2d final : public qdvBoard
{
public:
    /// The height of a nail that never held material.
    static constexpr float kNoMaterial = -2147483648.0f;

    qdvHeightField2d() : qdvBoard(2, "qdvInterleavedFieldIntersectionStructures") { RebuildNailGroups(); }

    /// Creates a grid of empty nails. Throws if that is impossible.
    void Initialize(const Scaling& x, const Scaling& y, float base, float length);

    const Scaling& GetAxisX() const { return m_firstAxis; }
    const Scaling& GetAxisY() const { return m_secondAxis; }

    /// The greatest height that material has ever had, also between the nails.
    float GetFullHeight() const { return m_fullHeight; }

    float GetHeight(std::size_t index) const { return m_heights[index]; }

    /// Where a nail ended before moves cut it.
    struct UncutEnd
    {
        float height;
        Vector normal;
    };

    /// If the field doesn't know the uncut stock, this is the end that is left.
    UncutEnd GetUncut(std::size_t index) const
    {
        return KnowsUncut() && IsCut(index) ? m_uncut[index] : UncutEnd{m_heights[index], m_surfaces[index].normal};
    }
    bool KnowsUncut() const { return !m_uncut.empty(); }

    /// Notes where all nails end that no move has cut. Those that were cut before the first call get the ends of
    /// `uncut`, a field with the same grid.
    void NoteUncut(const qdvHeightField2d* uncut = nullptr);

    /// For material that is removed without a move, maybe above a nail that was cut.
    void LowerUncut(std::size_t index, const UncutEnd& end)
    {
        if (KnowsUncut() && end.height < m_uncut[index].height)
            m_uncut[index] = end;
    }

    bool IsFilled(std::size_t index) const { return m_heights[index] > 0; }
    std::span<const float> GetHeights() const { return m_heights; }

    /// The upper end of a nail, in the form of the other boards' points.
    qdvSurfaceElement GetNail(std::size_t index) const;
    qdvVertexData GetVertexData(std::size_t index) const;
    const Vector& GetNormal(std::size_t index) const { return m_surfaces[index].normal; }
    bool HasSameData(std::size_t a, std::size_t b) const
    {
        return m_surfaces[a] == m_surfaces[b] && (m_details.empty() || m_details[a] == m_details[b]);
    }
    void SetNail(std::size_t index, float height, const qdvVertexData& data);
    void SetVertexData(std::size_t index, const qdvVertexData& data);
    std::int32_t GetChunkId(std::size_t index) const
    {
        return m_details.empty() ? qdvVertexData::kNone : m_details[index].chunkId;
    }

    /// Gives every nail the same height, and changes nothing else.
    void SetAllHeights(float height);

    /// Must be called for new material, which may be higher than any before. Several threads may do so at once.
    void Raise(float height)
    {
        const std::atomic_ref full(m_fullHeight);
        for (float known = full; known < height && !full.compare_exchange_weak(known, height);)
            ;
    }

    /// The shape that the stock was created from, if that is known.
    using GeometryPointer = misc::qdAutoPointer<VerifierUtil::qdvInitStockGeometry>;
    const GeometryPointer& GetInitialGeometry() const { return m_initialGeometry; }
    void SetInitialGeometry(const GeometryPointer& geometry) { m_initialGeometry = geometry; }

    /// The data that a move writes to all nails that it lowers, packed once.
    class Stamp
    {
    public:
        /// Nails that are lowered by `keepDistance` at most still belong to their old move.
        Stamp(const qdvMoveConstantVertexData& data, float keepDistance);

    private:
        friend class qdvHeightField2d;

        std::uint32_t m_moveWord;
        float m_keepDistance;
        qdvMoveConstantVertexData m_data;
    };

    using qdvBoard::ToBoard;
    qdvRegion ToBoard(qdvRegion region) const override;
    Points ReadNail(std::size_t index, Room& room) const override;
    std::optional<ShownEnd> FindShownEnd(std::size_t index, float height, bool isEntry) const override;
    qdvVertexData GetLastCut(std::size_t index) const override { return GetVertexData(index); }
    void Clear() override { SetAllHeights(kNoMaterial); }
    void FillBox(const AlignedBox& box) override;
    bool Unite(std::vector<qdvNail> nails) override; ///< fills each nail up to the highest point of the given one
    void SetChunkId(std::size_t index, std::size_t, std::int32_t id) override;
    void SetGougeExcess(std::size_t index, std::size_t, std::int32_t packed) override
    {
        m_details[index].gougeExcess = packed;
    }
    void RemoveMaterial(std::size_t index, std::size_t entry) override;
    void ChangeAllPoints(const std::function<void(qdvVertexData&)>& change) override;
    qdvHeightFieldNailGroups& GetNailGroups() override { return *m_nailGroups; }
    void RebuildNailGroups() override;
    void MarkChanged(const AlignedBox& box) override;
    void PrepareForMarks() override;

    /// Whether a move may change a nail. If it completes an earlier cut of its own, only nails of that cut may change.
    bool CanChange(std::size_t index, const Stamp& stamp) const
    {
        return !stamp.m_data.completes || m_surfaces[index].moveWord == stamp.m_moveWord;
    }

    /// How far a cut may lower a nail at most and leave practically the same surface, in tolerances.
    static constexpr float kSameFace = 400;

    /// Whether a cut that lowers a nail by `fall` leaves practically the same surface, given its normals before and
    /// after the cut. Then the nail still belongs to its old move. Positions in NC programs are rounded to three
    /// decimals, so where a tool passes a steep wall a second time, heights differ more than on floors.
    static bool IsSameFace(float fall, const Vector& before, const Vector& after, float tolerance)
    {
        // in tolerances: the greatest distance at right angles to steep walls
        constexpr float kOfWalls = 20;
        constexpr float kSteep = 0.1f;                  // walls whose normal has a smaller Z count as steep
        if (!(std::abs(fall) <= kSameFace * tolerance)) // true for most cuts
            return false;
        const float length = Length(after);
        const float thickest = (after.z < kSteep * length ? kOfWalls : 1) * tolerance;
        return std::abs(fall) * after.z <= thickest * length &&
               Dot(before, after) >= NailOps::GetLeastCosine(after.z / length, 0.999f) * Length(before) * length;
    }

    /// Gives a nail a new height and surface normal. If the nail is already empty, it still belongs to the move that
    /// emptied it.
    void SetTop(std::size_t index, float height, const Vector& normal, const Stamp& stamp)
    {
        const bool isSame =
            std::max(m_heights[index], height) <= 0 ||
            (IsSameFace(m_heights[index] - height, m_surfaces[index].normal, normal, stamp.m_keepDistance) &&
                m_surfaces[index].moveWord >> 2 != 0);
        m_heights[index] = height;
        m_surfaces[index] = {normal, isSame ? m_surfaces[index].moveWord : stamp.m_moveWord};
        if (!m_details.empty())
            StampDetails(index, isSame ? nullptr : &stamp);
    }

    /// The same for a nail that grows. `PrepareForMarks` must have been called.
    void Fill(std::size_t index, float height, const Vector& normal, const Stamp& stamp)
    {
        const float bottom = std::max(m_heights[index], 0.0f) - GetVertexData(index).GetAddedLength();
        SetTop(index, height, normal, stamp);
        Raise(height);
        qdvVertexData data = GetVertexData(index);
        data.SetAddedLength(height - bottom);
        SetVertexData(index, data);
    }

    std::span<float> GetHeights() { return m_heights; }

    static constexpr std::size_t GetBytesPerNail() { return sizeof(float) + sizeof(Surface) + sizeof(Details); }

private:
    struct Surface
    {
        Vector normal{0, 0, 1};
        std::uint32_t moveWord = 0;

        friend bool operator==(const Surface&, const Surface&) = default;
    };

    struct Details
    {
        std::int32_t chunkId = qdvVertexData::kNone;
        std::int32_t gougeExcess = qdvVertexData::kNone;
        std::uint32_t extraValue = 0;
        std::uint32_t flags = qdvVertexData::FlagInitial;

        friend bool operator==(const Details&, const Details&) = default;
    };

    bool IsCut(std::size_t index) const { return m_surfaces[index].moveWord >> 2 != 0; }
    double MeasureVolume(const qdvNailRect& nails, const NailVolumes& volumes) const override;

    /// Without a stamp the nail keeps its collision marks.
    void StampDetails(std::size_t index, const Stamp* stamp);

    GeometryPointer m_initialGeometry;
    float m_fullHeight = 0;
    std::vector<float> m_heights;
    std::vector<Surface> m_surfaces;
    std::vector<Details> m_details;                       ///< empty, or one for every nail
    std::vector<UncutEnd> m_uncut;                        ///< the same
    std::optional<qdvHeightFieldNailGroups> m_nailGroups; ///< shared by all threads, as each cuts its own strip
};

inline qdvSurfaceElement qdvHeightField2d::GetNail(std::size_t index) const
{
    return {m_heights[index], GetVertexData(index)};
}

inline qdvVertexData qdvHeightField2d::GetVertexData(std::size_t index) const
{
    const Surface& surface = m_surfaces[index];
    const Details details = m_details.empty() ? Details() : m_details[index];
    return {surface.normal, surface.moveWord, details.chunkId, details.gougeExcess, details.extraValue, details.flags};
}
} // namespace Verifier
