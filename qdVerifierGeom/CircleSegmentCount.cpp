/*
 * Finds the number of chords from half the chord length, which follows from radius and deviation
 * by Pythagoras.
 */
#include "qdVerifierGeom/CircleSegmentCount.h"

#include "qdverifiermath/MATH.h"
#include "qdverifiermath/qdvReal.h"

#include <algorithm>
#include <cmath>

namespace Verifier::math
{
int CircleSegmentCount(float radius, float deviation, float minSegmentLength, float maxSegmentLength)
{
    Check(deviation > Math::Epsilon(), "deviation > Math::Epsilon()");
    Check(minSegmentLength >= Math::Epsilon() && maxSegmentLength >= minSegmentLength,
        "(minSegmentLength >= Math::Epsilon()) && (maxSegmentLength >= minSegmentLength)");
    constexpr int kFewest = 2;
    const float shortest = minSegmentLength / 2;
    // Past this check the root below is positive and shortest / radius is below 1. A radius that
    // isn't a number also returns here.
    if (!(radius > deviation && radius > shortest))
        return kFewest;

    float half = shortest;
    const float wanted = Math::Sqrt((2 * radius - deviation) * deviation);
    if (wanted > half)
        half = std::min(wanted, maxSegmentLength / 2);

    constexpr float kFullTurn = 6.2831855f;
    constexpr float kMost = 1e9f;
    // Radius 10 and deviation 0.1 give half = 1.41, unless limited, and 22.2 chords, rounded up to
    // 23.
    const float count = std::ceil(kFullTurn / (2 * MATH::AsinClamped(half / radius)));
    return count > kFewest ? static_cast<int>(std::min(count, kMost)) : kFewest;
}
} // namespace Verifier::math
