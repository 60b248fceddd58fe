/*
 * Prepares the tables that `Nail::GetPlace` and `GetNail` read; the borders come first, because
 * widths and middles are taken from them.
 */
#include "qdVerifierCore/src/nails/NailVolumes.h"

#include "qdVerifierCore/src/nails/GridRows.h"

namespace Verifier
{
namespace
{
std::vector<float> FindBorders(const NailVolumes::Scaling& axis, float low, float high)
{
    low = std::max(low, axis.start);
    high = std::min(high, axis.start + axis.length);
    const auto [first, last] = SI::FindLines(axis, {low, high});
    std::vector<float> borders(axis.count + 1, low);
    // Lines outside the stock get two equal borders and so no width. With 4 lines, of which 1 and
    // 2 are inside, the borders are low, low, a middle, high, high.
    for (std::int32_t line = first + 1; line <= axis.count; ++line)
        borders[line] = line > last ? high : axis.GetLine(line) - axis.spacing / 2;
    return borders;
}
} // namespace

NailVolumes::NailVolumes(const std::array<Scaling, 3>& axes, const geom::TAlignedBox3<float>& space)
    : m_isThreefold(std::ranges::all_of(axes, [](const Scaling& axis) { return axis.count > 0; }))
{
    for (int i = 0; i < 3; ++i)
    {
        const Scaling& axis = axes[i];
        // Starting one line early lets `GetPlace` count the lines up to a place by truncating:
        // with start 0, aside 0.5 and spacing 2, place 4 gives (4 + 1) / 2 = 2.5, so 2.
        m_lines[i] = {
            axis.start - (1.0 - axis.aside) * axis.spacing, 1.0 / axis.spacing, static_cast<double>(axis.count)};
        m_borders[i] = FindBorders(axis, space.min[i], space.max[i]);
        for (std::int32_t line = 0; line < axis.count; ++line)
        {
            m_widths[i].push_back(static_cast<double>(m_borders[i][line + 1]) - m_borders[i][line]);
            m_toMiddles[i].push_back((m_borders[i][line] + m_borders[i][line + 1]) / 2 - axis.GetCoordinate(line));
        }
    }
}
} // namespace Verifier
