#pragma once

#include "qdVerifierCore/src/rendering/OpenGLOutput.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"

#include <span>
#include <vector>

namespace Verifier
{
/// Draws the targets. Big meshes take too long to prepare for every picture, so what was made of them is kept.
class TargetPictures
{
public:
    /// Draws the targets whose flag is set, and those that have no flag.
    void Draw(std::span<const VerifierUtil::TargetData> targets, std::span<const bool> isVisible);

private:
    struct Shown
    {
        misc::qdAutoPointer<cadcam::qdTMesh<float>> mesh;
        qdvColorData color;
        Picture picture;
    };

    std::vector<Shown> m_shown; ///< by target
};
} // namespace Verifier
