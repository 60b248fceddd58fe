#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/RoundUp.h"
#include "qdVerifierCore/src/nails/GridRows.h"

#include <array>
#include <cstdint>

namespace Verifier::SI
{
/// Whether any of some neighbouring nails has material above a height.
inline bool IsAnyHigher(const float* tops, std::int32_t count, float height)
{
    std::int32_t higher = 0;
#pragma omp simd reduction(+ : higher)
    for (std::int32_t i = 0; i < count; ++i)
        higher += tops[i] > height;
    return higher > 0;
}

/// The range of X in which a scan looks for nails in a row. Empty if `first > last`.
struct RowStretch : Range<double>
{
    double lowest; ///< no nail in the stretch loses anything below this Z
};

/// The stretches of up to `kMost` rows, which are computed together. All values are coordinates, not indices.
struct RowStretches
{
    static constexpr std::int32_t kMost = 16;
    using Lane = std::array<double, kMost>;

    std::int32_t count = 0;
    Lane rows{}; ///< Y of each row
    Lane first{};
    Lane last{};
    Lane lowest{};

    RowStretch Get(std::int32_t i) const { return {{first[i], last[i]}, lowest[i]}; }

    /// Replaces each stretch by what `find(stretch, row)` returns. Inside `find`, all coordinates are relative to the
    /// start. The compiler vectorizes the loop if `find` has no branches.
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
