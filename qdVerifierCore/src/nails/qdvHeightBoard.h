#pragma once

#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/nails/qdvHeightField2d.h"
#include "qdVerifierCore/src/nails/qdvTNailGroupField2d.h"

#include <optional>

namespace Verifier
{
/// A board of upright nails that are solid from its base up to their heights.
class qdvHeightBoard final : public qdvBoard
{
public:
    qdvHeightBoard();

    /// Lays a grid of empty nails. Throws when it can't be built.
    void Initialize(const Scaling& x, const Scaling& y, float base, float length);

    qdvHeightField2d& GetField() { return m_field; }
    const qdvHeightField2d& GetField() const { return m_field; }

    using qdvBoard::ToBoard;
    qdvRegion ToBoard(qdvRegion region) const override;
    Points ReadNail(std::size_t index, Room& room) const override;
    qdvVertexData GetLastCut(std::size_t index) const override { return m_field.GetVertexData(index); }
    void Clear() override { m_field.SetAllHeights(qdvHeightField2d::kNoMaterial); }
    void FillBox(const AlignedBox& box) override;
    void Unite(std::vector<qdvNail> nails) override; ///< up to their highest points
    void SetChunkId(std::size_t index, std::size_t, std::int32_t id) override { m_field.SetChunkId(index, id); }
    void RemoveMaterial(std::size_t index, std::size_t entry) override;
    void ChangeAllPoints(const std::function<void(qdvVertexData&)>& change) override;
    qdvHeightFieldNailGroups& GetNailGroups(const qdvFieldInterleaving& = {}) override { return *m_nailGroups; }
    void RebuildNailGroups() override;
    void MarkChanged(const AlignedBox& box, bool wholeGrid = true, bool slices = true) override;
    void PrepareForMarks() override { m_field.PrepareForMarks(); }

private:
    qdvHeightField2d m_field;
    std::optional<qdvHeightFieldNailGroups> m_nailGroups; ///< for all slices, which are strips
};
} // namespace Verifier
