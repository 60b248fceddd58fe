#pragma once

#include "qdVerifierCore/src/persistence/StoredValues.h"

namespace Verifier
{
/// The two axes over which nails stand.
struct StoredGrid
{
    using Scaling = VerifierUtil::qdFieldCoordinateScaling;

    auto GetFields() { return std::tie(first, second); }

    /// Throws for a grid that no stock can have.
    void Check() const { CheckStored(IsSound(first) && IsSound(second)); }
    std::uint64_t GetNailCount() const { return static_cast<std::uint64_t>(first.count) * second.count; }

    Scaling first;
    Scaling second;

private:
    /// Where floats can't tell the ends of an axis apart, it is too far away.
    static bool IsSound(const Scaling& axis)
    {
        const float last = axis.start + axis.spacing * static_cast<float>(axis.count);
        return axis.count >= 2 && axis.spacing > 0 && std::isfinite(1 / axis.spacing) && last > axis.start &&
               std::isfinite(last - axis.start) && std::isfinite(axis.length);
    }
};
} // namespace Verifier
