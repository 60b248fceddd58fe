#pragma once

#include "qdVerifierCore/src/persistence/StoredValues.h"

namespace Verifier
{
/// The two axes over which nails stand.
struct StoredGrid
{
    using Scaling = VerifierUtil::qdFieldCoordinateScaling;

    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        SerializeAll(archive, first, second);
    }

    /// Throws for a grid that no stock can have.
    void Check() const
    {
        for (const Scaling& axis : {first, second})
            if (axis.count < 2 || !(axis.spacing > 0) || !std::isfinite(1 / axis.spacing) ||
                !std::isfinite(axis.spacing * static_cast<float>(axis.count)) || !std::isfinite(axis.start) ||
                !std::isfinite(axis.length))
                ThrowUnknownFormat();
    }
    std::uint64_t GetNailCount() const { return static_cast<std::uint64_t>(first.count) * second.count; }

    Scaling first;
    Scaling second;
};
} // namespace Verifier
