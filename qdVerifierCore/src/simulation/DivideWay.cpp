#include "qdVerifierCore/src/simulation/DivideWay.h"

#include <cmath>

namespace Verifier::qdvMoveSimulation
{
std::vector<float> DivideWay(const std::vector<qdvGeneralLinearToolTrace>& pieces)
{
    constexpr float kLevel = 1e-5f;
    std::vector<float> ends{0};
    float lastRise = 0; ///< the last that wasn't level
    for (std::size_t i = 0; i < pieces.size(); ++i)
    {
        const float rise = Dot(pieces[i].GetMoveVector(), pieces[i].GetStartPosition().GetAxis());
        if (std::abs(rise) <= kLevel)
            continue;
        if (rise * lastRise < 0)
            ends.push_back(static_cast<float>(i) / static_cast<float>(pieces.size()));
        lastRise = rise;
    }
    if (ends.size() == 1)
        return {};
    ends.push_back(1);
    return ends;
}
} // namespace Verifier::qdvMoveSimulation
