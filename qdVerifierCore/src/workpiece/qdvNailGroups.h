#pragma once

#include "qdVerifierCore/src/simulation/qdvFieldInterleaving.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <cstdint>
#include <vector>

namespace Verifier
{
class qdvHeightField2d;

/// Squares of neighbouring nails, of one slice of a height field, each with its highest nail: questions about a region
/// are answered without a look at every nail. Each thread asks and refreshes the groups of its own slice.
class qdvNailGroups
{
public:
    using Box = geom::TAlignedBox3<float>;

    qdvNailGroups(const qdvHeightField2d& field, const qdvFieldInterleaving& slice);

    /// The nails under the box may have changed. Its heights don't count.
    void MarkChanged(const Box& box);

    /// The highest nail that a group under the box holds; below 0 when there is no material.
    float GetHighest(const Box& box);

    /// What the box and the material of the groups under it have in common, heights from the base; not valid when
    /// nothing.
    Box GetMaterialBox(const Box& box);

private:
    struct Group
    {
        float highest = 0;
        bool isChanged = true;
    };

    struct Range
    {
        std::int32_t first;
        std::int32_t last;
    };

    /// The groups that hold the grid lines of a stretch.
    Range FindGroups(float from, float to, float start, float spacing, std::int32_t count) const;
    const Group& Refresh(std::int32_t a, std::int32_t b);

    template <class Use>
    void ForGroups(const Box& box, const Use& use);

    const qdvHeightField2d* m_field;
    qdvFieldInterleaving m_slice;
    std::int32_t m_columnsPerGroup;
    std::int32_t m_rowsPerGroup; ///< rows of the slice
    std::int32_t m_countX;
    std::int32_t m_countY;
    std::vector<Group> m_groups;
};
} // namespace Verifier
