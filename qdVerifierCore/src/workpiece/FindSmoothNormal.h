#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdverifiermath/qdTPoint3d.h"

namespace Verifier
{
/// How the surface lies at a place of it, of which the normal is known roughly. The nails around tell that together, as
/// far as their ends belong to the same smooth surface: single ones know only the scallop that they have met. Where
/// none does, it is as before. What looks more to beyond an edge there belongs to the other side. Fillets may turn much
/// from nail to nail: the radius is that of the smallest one that the place may lie on, in nail distances, and less
/// than 0 in a hollow. What is farther away than five nail distances tells nothing. On slopes of height fields, away
/// from edges, scallops may be large.
cadcam::qdTPoint3d<float> FindSmoothNormal(const qdvWorkpiece& workpiece, const cadcam::qdTPoint3d<float>& place,
    const cadcam::qdTPoint3d<float>& normal, const cadcam::qdTPoint3d<float>& beyond, float radius, bool isOnSlope);
} // namespace Verifier
