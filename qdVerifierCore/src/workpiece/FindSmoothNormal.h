#pragma once

#include "qdVerifierCore/src/nails/GridPoint.h"
#include "qdverifiermath/qdTPoint3d.h"

namespace Verifier
{
class qdvHeightField2d;
class qdvWorkpiece;

/// How the surface lies at a place of it, of which the normal is known roughly. The nails around tell that together, as
/// far as their ends belong to the same smooth surface: single ones know only the scallop that they have met. Where
/// none does, it is as before. Fillets may turn much from nail to nail. What is farther away than five nail distances
/// tells nothing.
cadcam::qdTPoint3d<float> FindSmoothNormal(const qdvWorkpiece& workpiece, const cadcam::qdTPoint3d<float>& place,
    const cadcam::qdTPoint3d<float>& normal, bool isOfFillet);

/// The same at the end of a nail, which may lie in a steep wall.
cadcam::qdTPoint3d<float> FindSmoothNormal(
    const qdvHeightField2d& field, GridPoint nail, const cadcam::qdTPoint3d<float>& normal);
} // namespace Verifier
