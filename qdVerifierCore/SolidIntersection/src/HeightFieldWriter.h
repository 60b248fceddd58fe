#pragma once

#include "qdVerifierCore/src/nails/RemovedVolumes.h"
#include "qdVerifierCore/src/nails/qdvHeightField2d.h"
#include "qdVerifierCore/src/nails/qdvSolidIntersectorInterface.h"

#include <algorithm>

namespace Verifier::SI
{
/// Changes the nails of a height field during one pass, or only reports those that would be lowered.
class HeightFieldWriter
{
public:
    HeightFieldWriter(
        qdvHeightField2d& board, const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context);

    const float* GetRow(std::int32_t row) const { return &m_field.GetHeights()[m_field.GetIndex(0, row)]; }

    /// Lowers a nail to the height at which a tool leaves it, with the tool's surface normal there, unless it is lower
    /// already. Returns whether the nail loses material.
    bool Lower(std::int32_t column, std::int32_t row, float height, const qdvHeightField2d::Vector& normal)
    {
        const std::size_t index = m_field.GetIndex(column, row);
        if (!(m_field.GetHeight(index) > height + m_play) || (m_isFollowed && !Follow(column, row, height)))
            return false;
        // Empty nails are lowered further, too: triangles to their neighbours then end at the right place on the
        // bottom.
        const bool isFilled = m_field.IsFilled(index);
        m_changed |= isFilled;
        if (m_cuts)
            m_field.SetTop(index, height, normal, m_stamp);
        return isFilled;
    }

    /// Whether the pass adds material, so that it matters how high the tool reaches.
    bool NeedsUpperSide() const { return m_adds; }

    /// Adds material up to the height `high`, if the tool covers the nail from `low` to `high`. `getNormal` returns the
    /// normal of the new surface.
    template <class GetNormal>
    void Fill(std::int32_t column, std::int32_t row, float low, float high, const GetNormal& getNormal)
    {
        const std::size_t index = m_field.GetIndex(column, row);
        const float top = std::min(high, m_ceiling);
        if (!m_growing.Contains(column, row) || !(low < m_ceiling) || !(top > std::max(m_field.GetHeight(index), 0.0f)))
            return;
        m_field.Fill(index, top, high > m_ceiling ? qdvHeightField2d::Vector{0, 0, 1} : getNormal(), m_stamp);
        m_changed = true;
    }

    bool HasChanged() const { return m_changed; }

private:
    /// Whether a nail may be lowered. If so, it reports the change to callbacks and adds the volume.
    bool Follow(std::int32_t column, std::int32_t row, float height);
    bool IsCutEarlier(std::int32_t column, std::int32_t row, float height) const;

    qdvHeightField2d& m_field;
    qdvHeightField2d::Stamp m_stamp;
    RemovedVolume m_removed;
    const qdvNailCallbackCaller* m_caller;
    const EarlierCuts* m_earlierCuts;
    const Leftovers* m_leftovers;
    const qdvIntersectorCache* m_waiting;
    qdvNailRect m_growing; ///< only nails in the workspace get new material
    float m_ceiling;       ///< added material ends here
    float m_play;          ///< how far a part that is checked for collisions may reach into the material
    bool m_adds;
    bool m_cuts;
    bool m_isFollowed; ///< whether `Follow` must see each nail before it is lowered
    bool m_changed = false;
};
} // namespace Verifier::SI
