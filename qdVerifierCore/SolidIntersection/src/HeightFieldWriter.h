#pragma once

#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorInterface.h"
#include "qdVerifierCore/src/workpiece/qdvHeightField2d.h"

#include <algorithm>

namespace Verifier::SI
{
/// Lowers the nails of a height field during one pass, or only reports those that would be lowered.
class HeightFieldWriter
{
public:
    /// Without a context nobody asks for the nails.
    HeightFieldWriter(
        qdvHeightField2d& field, const qdvMoveConstantVertexData& stamp, const IntersectorCallContext* context);

    const float* GetRow(std::int32_t row) const { return &m_field.GetHeights()[m_field.GetIndex(0, row)]; }

    /// The nail is higher than the surface that has this height and normal. Below the base there is nothing to take.
    void Lower(std::int32_t column, std::int32_t row, float height, const qdvHeightField2d::Vector& normal)
    {
        const std::size_t index = m_field.GetIndex(column, row);
        if (!m_field.IsFilled(index))
            return;
        m_changed = true;
        if (m_caller)
            Report(column, row, std::max(height, 0.0f));
        if (m_cuts)
            m_field.Lower(index, height, normal, m_stamp);
    }

    bool HasChanged() const { return m_changed; }

private:
    void Report(std::int32_t column, std::int32_t row, float height) const;

    qdvHeightField2d& m_field;
    qdvHeightField2d::Stamp m_stamp;
    const qdvNailCallbackCaller* m_caller = nullptr;
    bool m_cuts;
    bool m_changed = false;
};
} // namespace Verifier::SI
