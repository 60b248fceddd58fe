#include "qdVerifierCore/src/nails/RemovedNails.h"

#include <algorithm>

namespace Verifier
{
/// Each direction measures the same body, its own extent exactly and the other two in whole cells. A thin layer can so
/// count threefold or not at all. But along the longest extent, which the fewest nails follow, a cell hardly matters:
/// what the other directions have too much or too little by the thin extents, the nails along it have by both.
float RemovedNails::EstimateVolume(const Scalings& scalings) const
{
    std::array<double, 3> volumes{};
    double sum = 0;
    int count = 0;
    for (std::size_t i = 0; i < 3; ++i)
    {
        volumes[i] = m_lengths[i] * scalings[(i + 1) % 3].spacing * scalings[(i + 2) % 3].spacing;
        sum += volumes[i];
        count += volumes[i] > 0;
    }
    if (count < 3)
        return count > 0 ? static_cast<float>(sum / count) : 0;

    const std::size_t along = std::ranges::min_element(m_cells) - m_cells.begin();
    const double volume = volumes[(along + 1) % 3] * volumes[(along + 2) % 3] / volumes[along];
    const auto [least, most] = std::ranges::minmax(volumes); // few nails may also be there by chance
    return static_cast<float>(std::clamp(volume, least, most));
}
} // namespace Verifier
