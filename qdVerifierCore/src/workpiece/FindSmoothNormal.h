#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <cstdint>
#include <optional>

namespace Verifier
{
constexpr std::int32_t kReachOfLight = 4; ///< how many nails away others can change a normal that is found here

/// Returns the normal of the surface at a place where it is known roughly, if it turns evenly from one nail to the
/// next. It doesn't where a tool has left scallops, nor near an edge.
std::optional<cadcam::qdTPoint3d<float>> FindEvenNormal(
    const qdvWorkpiece& workpiece, const cadcam::qdTPoint3d<float>& place, const cadcam::qdTPoint3d<float>& normal);

/// Returns the exact normal of the surface at a place where it is known roughly. Single nails only know the scallop
/// that they end in, so a quadratic surface is fitted to the ends of the nails around, up to `kReachOfLight` away.
/// Ends that don't belong to the same smooth surface are left out.
///
/// - `beyond`: the normal on the other side of a nearby edge, or 0. Ends whose normal is more similar to it are left
///   out.
/// - `radius`: of the smallest fillet that the place may lie on, in nail distances, negative in a hollow, or 0. On
///   fillets, normals may change much from nail to nail.
/// - `isOnSlope`: the place lies on a slope of a height field, away from edges, where scallops may be large.
cadcam::qdTPoint3d<float> FindSmoothNormal(const qdvWorkpiece& workpiece, const cadcam::qdTPoint3d<float>& place,
    const cadcam::qdTPoint3d<float>& normal, const cadcam::qdTPoint3d<float>& beyond, float radius, bool isOnSlope);
} // namespace Verifier
