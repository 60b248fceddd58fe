#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/RoundUp.h"
#include "qdVerifierCore/src/nails/GridRows.h"

#include <array>
#include <cstdint>

namespace Verifier::SI
{
/// Whether any of neighbouring nails ends above a height.
inline bool IsAnyHigher(const float* tops, std::int32_t count, float height)
{
    std::int32_t higher = 0;
#pragma omp simd reduction(+ : higher)
    for (std::int32_t i = 0; i < count; ++i)
        higher += tops[i] > height;
    return higher > 0;
}

/// Between which places a scan looks for nails in a row; nowhere when the first comes last.
struct RowStretch : Range<double>
{
    double lowest; ///< the nails lose nothing below
};

/// Some rows, and between which columns a scan looks for nails in each; nowhere when the first comes last. All are
/// places.
struct RowStretches
{
    static constexpr std::int32_t kMost = 16;
    using Lane = std::array<double, kMost>;

    std::int32_t count = 0;
    Lane rows{};
    Lane first{};
    Lane last{};
    Lane lowest{};

    RowStretch Get(std::int32_t i) const { return {{first[i], last[i]}, lowest[i]}; }

    /// Puts what `find` returns for a stretch and its row in its place. It gets all measured from a start. The compiler
    /// takes several rows at once when no step of it depends on the row.
    template <class Find>
    __attribute__((always_inline)) void Replace(double startX, double startY, const Find& find)
    {
        const std::int32_t rounded = RoundUp(count);
#pragma omp simd
        for (std::int32_t i = 0; i < rounded; ++i)
        {
            const Range<double> found = find(Range<double>{first[i] - startX, last[i] - startX}, rows[i] - startY);
            first[i] = found.first + startX;
            last[i] = found.last + startX;
        }
    }
};
} // namespace Verifier::SI
