#pragma once

#include "tests/qdVerifierCore/src/engine/programs/Move.h"

#include <algorithm>
#include <vector>

namespace Verifier::Programs
{
struct Nail
{
    Vector foot;
    int direction;
    std::vector<double> points; ///< at rising heights, entry and exit in turn

    bool HasMaterial(double height) const
    {
        return (std::ranges::upper_bound(points, height) - points.begin()) % 2 == 1;
    }
};

/// Those of the engine's stock, with places that count from an origin.
std::vector<Nail> ReadNails(const qdvEngine& engine, const Vector& origin);
} // namespace Verifier::Programs
