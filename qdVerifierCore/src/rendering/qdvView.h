#pragma once

#include "qdVerifierCore/src/rendering/OpenGLOutput.h"
#include "qdVerifierCore/src/rendering/qdvVertexDataVisualizer.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"

#include <optional>

namespace VerifierUtil
{
class qdvAbstractRendererBase;
}

namespace Verifier
{
/// How the host has the simulation drawn.
struct qdvView
{
    /// A tool that is drawn where the host says, instead of those that cut.
    struct CustomTool
    {
        misc::qdAutoPointer<qdvTool> tool;
        MATH::Frame<float> position;
    };

    /// Big meshes take too long to prepare for every picture.
    struct TargetPicture
    {
        misc::qdAutoPointer<cadcam::qdTMesh<float>> mesh;
        qdvColorData color;
        Picture picture;
    };

    explicit qdvView(const std::function<void()>& onChange) : visualizer(onChange) {}

    qdvVertexDataVisualizer visualizer;
    OpenGLOutput::Section section{{{{{0, -1, 0}}, {{0, 0, -1}}}}};

    std::optional<OpenGLOutput::View> lastView; ///< of the last picture
    VerifierUtil::SelectionMode selectionMode = VerifierUtil::SelectionMode::PickOnly;

    bool drawsCustomTools = false;
    MATH::Frame<float> customToolPosition;
    misc::qdAutoPointer<qdvTool> customTool; ///< comes before the others
    std::vector<CustomTool> customTools;

    std::vector<TargetPicture> targetPictures;
    std::optional<Picture> stockPicture;                                     ///< until something about it changes
    const VerifierUtil::qdvAbstractRendererBase* informedRenderer = nullptr; ///< the host's, which has that picture
};
} // namespace Verifier
