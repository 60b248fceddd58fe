#pragma once

#include "foundation/qdvDsu.h"
#include "qdVerifierCore/src/triangulation/crossings/PlaceSet.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <functional>

namespace Verifier
{
/// What `FindMaterial` tells, besides the numbers of material.
constexpr std::uint32_t kNoMaterial = ~0u;
constexpr std::uint32_t kUnknownMaterial = ~0u - 1;

/// Gives the number of the material at a height on a nail, which runs along an axis through a grid point.
using FindMaterial = std::function<std::uint32_t(int axis, const Dual::Place& point, float height)>;

/// Where the slit of a wire ends in material, that may only be a tab, narrower than the distance of the nails. Unites
/// what hangs together around such places in a space, though no nail tells that.
void JoinOverTabs(
    const qdvExtFieldWorkpiece& stock, const qdvWorkpiece::Box& space, const FindMaterial& findMaterial, qdvDsu& sets);
} // namespace Verifier
