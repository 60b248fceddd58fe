#pragma once

#include "qdVerifierCore/src/triangulation/Surface.h"
#include "qdVerifierCore/src/triangulation/colors/qdvColorData.h"
#include "qdverifiermath/Frame.h"

#include <array>
#include <vector>

namespace Verifier
{
/// A corner of a triangle as it is drawn.
struct PictureVertex
{
    cadcam::qdTPoint3d<float> position;
    cadcam::qdTPoint3d<float> normal;
    qdvColorData color;
    Dual::SurfaceKind kind = Dual::kAnyKind; ///< of surfaces of the stock, see `SurfaceKinds`

    friend bool operator==(const PictureVertex&, const PictureVertex&) = default;
};
using Picture = std::vector<std::array<PictureVertex, 3>>;

/// Makes the picture of a mesh in one colour, with flat triangles. The corners of all triangles must exist.
Picture MakePicture(const cadcam::qdTMesh<float>& mesh, const qdvColorData& color);
} // namespace Verifier
