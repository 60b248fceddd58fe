#pragma once

#include "qdVerifierCore/src/rendering/OpenGLLabels.h"
#include "qdVerifierCore/src/rendering/OpenGLSection.h"
#include "qdVerifierCore/src/rendering/qdvMeasurements.h"
#include "qdVerifierCore/src/rendering/qdvVertexDataVisualizer.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <optional>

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

    struct LabelStyles
    {
        OpenGLOutput::LabelStyle gouge;
        OpenGLOutput::LabelStyle excess;
        OpenGLOutput::LabelStyle point;
        OpenGLOutput::LabelStyle distance;

        template <class Change>
        void ChangeAll(const Change& change)
        {
            for (OpenGLOutput::LabelStyle* const style : {&gouge, &excess, &point, &distance})
                change(*style);
        }
    };

    explicit qdvView(const qdvColorScheme::Changer& change) : visualizer(change) {}

    qdvVertexDataVisualizer visualizer;
    OpenGLOutput::Section section; ///< until another stock comes, or the host draws it himself

    std::optional<OpenGLOutput::View> lastView; ///< of the last picture
    VerifierUtil::SelectionMode selectionMode = VerifierUtil::SelectionMode::MeasurementPoint;

    LabelTexts labelTexts;
    LabelStyles labelStyles;
    bool showsGougeLabels = false;
    bool showsExcessLabels = false;
    std::vector<MeasuredPoint> partPoints;
    qdvMeasurements measurements;
    ZoomBox zoomBox;

    bool waitsForScreen = false; ///< before each picture

    bool drawsCustomTools = false;
    MATH::Frame<float> customToolPosition;
    misc::qdAutoPointer<qdvTool> customTool; ///< comes before the others
    std::vector<CustomTool> customTools;
};
} // namespace Verifier
