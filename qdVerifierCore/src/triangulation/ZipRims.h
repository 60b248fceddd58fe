#pragma once

#include <cstddef>

namespace Verifier::Dual
{
/// Fills the gap between two lines that run beside each other, with a triangle for each step along one of them. The
/// steps are taken so that the triangles stay slim. `getDistance(i, k)` is that of a place here from one there;
/// `goOnHere(i, k)` and `goOnThere(i, k)` take the step that begins at a place.
template <class GetDistance, class GoOnHere, class GoOnThere>
void ZipRims(std::size_t stepsHere, std::size_t stepsThere, const GetDistance& getDistance, const GoOnHere& goOnHere,
    const GoOnThere& goOnThere)
{
    std::size_t i = 0;
    std::size_t k = 0;
    while (i < stepsHere || k < stepsThere)
        if (k == stepsThere || (i < stepsHere && getDistance(i + 1, k) <= getDistance(i, k + 1)))
            goOnHere(i++, k);
        else
            goOnThere(i, k++);
}
} // namespace Verifier::Dual
