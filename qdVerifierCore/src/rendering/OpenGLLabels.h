#pragma once

#include "qdVerifierCore/src/rendering/OpenGLOutput.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"

#include <span>
#include <string>

/// Labels and measures over a picture. Their sizes are in pixels, whatever the view.
namespace Verifier::OpenGLOutput
{
struct LabelStyle
{
    qdvColorData background{255, 255, 255, 51}; ///< the alpha of both colours is how much one sees through them
    qdvColorData text{0, 0, 0, 51};
    VerifierUtil::qdLabelAppearance appearance;
};

using Lines = std::span<const std::wstring>;
using Place = cadcam::qdTPoint3d<float>;

/// A label at the end of a short line from the place in that direction. Nothing without a direction on the screen.
void DrawPointLabel(const View& view, const Place& place, const Place& direction, Lines lines, const LabelStyle& style);

/// Like a dimension in a drawing, moved away from both places in the direction.
void DrawDistance(
    const View& view, const Place& from, const Place& to, const Place& direction, Lines lines, const LabelStyle& style);

void DrawWireBox(const View& view, const Place& low, const Place& high, Lines lines);
} // namespace Verifier::OpenGLOutput
