#pragma once

#include "qdVerifierCore/src/rendering/qdvColorData.h"
#include "qdverifiermath/Frame.h"

#include <array>
#include <vector>

namespace cadcam
{
template <class T>
class qdTMesh;
}

namespace Verifier
{
/// Triangles as they appear on the screen.
struct PictureVertex
{
    cadcam::qdTPoint3d<float> position;
    cadcam::qdTPoint3d<float> normal;
    qdvColorData color;
};
using Picture = std::vector<std::array<PictureVertex, 3>>;

/// A mesh of one colour with flat triangles. It must be sound.
Picture MakePicture(const cadcam::qdTMesh<float>& mesh, const qdvColorData& color);
} // namespace Verifier
