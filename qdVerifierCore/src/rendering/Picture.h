#pragma once

#include "qdVerifierCore/src/triangulation/Surface.h"
#include "qdVerifierCore/src/triangulation/colors/qdvColorData.h"
#include "qdverifiermath/Frame.h"

#include <array>
#include <vector>

namespace Verifier
{
/// Triangles as they appear on the screen.
struct PictureVertex
{
    cadcam::qdTPoint3d<float> position;
    cadcam::qdTPoint3d<float> normal;
    qdvColorData color;
    Dual::SurfaceKind kind = Dual::kAnyKind; ///< tells more of places on the stock

    friend bool operator==(const PictureVertex&, const PictureVertex&) = default;
};
using Picture = std::vector<std::array<PictureVertex, 3>>;

/// A mesh of one colour with flat triangles. It must be sound.
Picture MakePicture(const cadcam::qdTMesh<float>& mesh, const qdvColorData& color);
} // namespace Verifier
