/*
 * Answers how high the material under a box reaches from one stored maximum per group of nails,
 * for the rows of one slice. MarkChanged only sets flags; the nails are read again when a query
 * next comes to a marked group. Since a maximum covers its whole group, answers may include nails
 * somewhat outside the box.
 */
#include "qdVerifierCore/src/workpiece/qdvNailGroups.h"

#include "qdVerifierCore/src/workpiece/qdvHeightField2d.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Verifier
{
namespace
{
// For a count a of at least 0 and a positive b: 10 nails in groups of 4 give 13 / 4 = 3 groups.
std::int32_t DivideUp(std::int32_t a, std::int32_t b)
{
    return (a + b - 1) / b;
}
} // namespace

// A slice holds only some of the grid's rows, so a group gets fewer rows than columns and still
// covers a square: size 16 with 4 divisions gives 16 columns by 4 rows, which spread over 16 grid
// rows. The outer max keeps at least one row when there are more divisions than the group size.
// The counts use members initialized before them, so the order of declaration matters, and the
// field must outlive the groups.
qdvNailGroups::qdvNailGroups(const qdvHeightField2d& field, const qdvFieldInterleaving& slice)
    : m_field(&field),
      m_slice(slice),
      m_columnsPerGroup(std::max(1, qdDebugSettings::GetGroupSize())),
      m_rowsPerGroup(std::max(1, qdDebugSettings::GetGroupSize() / slice.GetDivisionCount())),
      m_countX(DivideUp(field.GetAxisX().count, m_columnsPerGroup)),
      m_countY(DivideUp(slice.GetRowCount(field.GetAxisY().count), m_rowsPerGroup)),
      m_groups(static_cast<std::size_t>(m_countX) * m_countY)
{
}

qdvNailGroups::Range qdvNailGroups::FindGroups(
    float from, float to, float start, float spacing, std::int32_t count) const
{
    const auto find = [&](float x) {
        // Clamped while still a float, because converting a value that doesn't fit into an integer
        // is undefined.
        return static_cast<std::int32_t>(
            std::clamp(std::floor((x - start) / spacing), -1.0f, static_cast<float>(count)));
    };
    // A stretch beside the grid gives an empty range. With 5 groups, one beyond the end gives 5 to
    // 4 and one before the start 0 to -1, so loops over it do nothing.
    return {std::max(find(from), 0), std::min(find(to), count - 1)};
}

template <class Use>
void qdvNailGroups::ForGroups(const Box& box, const Use& use)
{
    const auto& x = m_field->GetAxisX();
    const auto& y = m_field->GetAxisY();
    const Range columns =
        FindGroups(box.min.x, box.max.x, x.start, x.spacing * static_cast<float>(m_columnsPerGroup), m_countX);
    // Neighbouring rows of a slice lie as many grid rows apart as there are divisions: with 4
    // divisions and a spacing of 0.5, they are 2 apart.
    const float rowSpacing = y.spacing * static_cast<float>(m_slice.GetDivisionCount());
    const float firstRow = y.GetCoordinate(m_slice.GetDivisionNumber());
    const Range rows =
        FindGroups(box.min.y, box.max.y, firstRow, rowSpacing * static_cast<float>(m_rowsPerGroup), m_countY);
    for (std::int32_t b = rows.first; b <= rows.last; ++b)
        for (std::int32_t a = columns.first; a <= columns.last; ++a)
            use(a, b);
}

void qdvNailGroups::MarkChanged(const Box& box)
{
    ForGroups(box, [this](std::int32_t a, std::int32_t b) { m_groups[b * m_countX + a].isChanged = true; });
}

const qdvNailGroups::Group& qdvNailGroups::Refresh(std::int32_t a, std::int32_t b)
{
    Group& group = m_groups[b * m_countX + a];
    if (!group.isChanged)
        return group;

    const std::int32_t firstColumn = a * m_columnsPerGroup;
    // The last group may be narrower: of 10 columns in groups of 4, the third group starts at
    // column 8 and has 2.
    const std::int32_t columns = std::min(m_columnsPerGroup, m_field->GetAxisX().count - firstColumn);
    const std::int32_t rowCount = m_slice.GetRowCount(m_field->GetAxisY().count);
    // Starting from the lowest float instead of 0 lets a group whose nails are all below the base
    // keep a negative height.
    group.highest = std::numeric_limits<float>::lowest();
    for (std::int32_t row = b * m_rowsPerGroup; row < std::min((b + 1) * m_rowsPerGroup, rowCount); ++row)
    {
        const float* const heights = &m_field->GetHeights()[m_field->GetIndex(firstColumn, m_slice.GetGridRow(row))];
        group.highest = std::max(group.highest, *std::max_element(heights, heights + columns));
    }
    group.isChanged = false;
    return group;
}

float qdvNailGroups::GetHighest(const Box& box)
{
    float highest = std::numeric_limits<float>::lowest();
    ForGroups(box, [&](std::int32_t a, std::int32_t b) { highest = std::max(highest, Refresh(a, b).highest); });
    return highest;
}

qdvNailGroups::Box qdvNailGroups::GetMaterialBox(const Box& box)
{
    const auto& x = m_field->GetAxisX();
    const auto& y = m_field->GetAxisY();
    Box material;
    ForGroups(box,
        [&](std::int32_t a, std::int32_t b)
        {
            const float highest = Refresh(a, b).highest;
            // A group that doesn't rise above the base has no material to add.
            if (highest <= 0)
                return;
            const std::int32_t lastColumn = std::min((a + 1) * m_columnsPerGroup, x.count) - 1;
            const std::int32_t lastRow = std::min((b + 1) * m_rowsPerGroup, m_slice.GetRowCount(y.count)) - 1;
            material.Extend(Box{
                {x.GetCoordinate(a * m_columnsPerGroup), y.GetCoordinate(m_slice.GetGridRow(b * m_rowsPerGroup)), 0},
                {x.GetCoordinate(lastColumn), y.GetCoordinate(m_slice.GetGridRow(lastRow)), highest}});
        });
    // Groups reach past the box, so what they added is cut back to it, in height too.
    material.Intersect(box);
    return material;
}
} // namespace Verifier
