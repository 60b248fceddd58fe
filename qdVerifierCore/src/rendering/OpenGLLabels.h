#pragma once

#include "qdVerifierCore/src/rendering/OpenGLView.h"
#include "qdVerifierCore/src/triangulation/colors/qdvColorData.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"

#include <span>
#include <string>
#include <vector>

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

/// A box of the screen, in pixels.
struct LabelBox
{
    float left;
    float bottom;
    float right;
    float top;
};

/// The labels of one picture, which make room for each other.
class Labels
{
public:
    /// The view must outlive them.
    explicit Labels(const View& view) : m_view(view) {}

    /// Draws a label at the end of a short line that leads from the place in the direction.
    void DrawPoint(const Place& place, const Place& direction, Lines lines, const LabelStyle& style);

    /// Draws the distance between two places like a dimension in a drawing, moved away from both in the direction.
    void DrawDistance(const Place& from, const Place& to, const Place& direction, Lines lines, const LabelStyle& style);

private:
    LabelBox FindRoom(const LabelBox& wanted, const LabelStyle& style);
    LabelBox Slide(LabelBox box, bool isUp) const;

    const View& m_view;
    std::vector<LabelBox> m_taken;
};

void DrawWireBox(const View& view, const Place& low, const Place& high);
} // namespace Verifier::OpenGLOutput
