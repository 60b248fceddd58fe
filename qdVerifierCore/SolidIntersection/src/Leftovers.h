#pragma once

#include "qdverifiermath/qdTPoint3d.h"

namespace Verifier::SI
{
/// Material that should be gone, and that a check ignores.
class Leftovers
{
public:
    using Vector = cadcam::qdTPoint3d<double>;

    virtual ~Leftovers() = default;

    /// Whether every point between `from` and `to` should be gone.
    virtual bool Contain(const Vector& from, const Vector& to) const = 0;
};
} // namespace Verifier::SI
