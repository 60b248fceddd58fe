#pragma once

#include "qdVerifierCore/src/rendering/CutMaterialTextures.h"
#include "qdVerifierCore/src/rendering/OpenGLLabels.h"
#include "qdVerifierCore/src/rendering/PictureSender.h"
#include "qdVerifierCore/src/rendering/ZoomBox.h"
#include "qdVerifierCore/src/rendering/qdvMeasurements.h"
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

    /// Big meshes take too long to prepare for every picture.
    struct TargetPicture
    {
        misc::qdAutoPointer<cadcam::qdTMesh<float>> mesh;
        qdvColorData color;
        Picture picture;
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

    explicit qdvView(const std::function<void()>& onChange) : visualizer(onChange) {}

    qdvVertexDataVisualizer visualizer;
    OpenGLOutput::Section section{{{{{0, -1, 0}}, {{0, 0, -1}}}}};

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

    std::vector<TargetPicture> targetPictures;
    std::optional<StockPicture> stockPicture;             ///< of the last drawing
    geom::TAlignedBox3<float> shownSpace;                 ///< which that picture was cut to
    geom::TAlignedBox3<float> turningSection;             ///< which it leaves out
    std::optional<qdvSurfacePieces::Reduction> reduction; ///< that it went through
    bool showsOnlyRefined = false;                        ///< parts of the stock
    std::optional<CutMaterialTextures> textures;          ///< that the host has set
    std::uint64_t targetVersion = 0;                      ///< whose deviations it shows
    PictureSender pictureSender;                          ///< to hosts that draw it themselves
};
} // namespace Verifier
