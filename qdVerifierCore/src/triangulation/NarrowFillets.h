#pragma once

#include "qdVerifierCore/src/nails/GridPoint.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <optional>

namespace Verifier::Dual
{
/// A surface at a nail, in the frame of its board.
struct FloorAtNail
{
    cadcam::qdTPoint3d<float> normal;
    float height;
};

/// Fillets that are narrower than the nails' distance are met by some nails and missed by others, so pictures show them
/// as the corners that they round. Returns where the nail would end in the floor beside, if it ends in such a fillet.
std::optional<FloorAtNail> FindFloorUnderFillet(const qdvExtFieldWorkpiece& stock, const qdvListSurface& board,
    GridPoint nail, const qdvSurfaceElement& end, bool isExit);
} // namespace Verifier::Dual
