#pragma once

#include "qdVerifierCore/src/rendering/OpenGLSection.h"
#include "qdVerifierCore/src/rendering/OpenGLView.h"
#include "qdVerifierCore/src/rendering/StockPicture.h"

#include <optional>

/// What the depths of the host's picture tell.
namespace Verifier::OpenGLOutput
{
/// Reads depths row by row from the bottom. They go from 0 at the eye to `kFarthest`, whatever part of the range the
/// host draws in, which is also where nothing was drawn. Drivers read whole numbers several times as fast as others.
/// Windows with several samples for each pixel can be read directly, framebuffers of the host can't.
Screen::Depths ReadDepths(int left, int bottom, int width, int height, Screen::Depths depths = {});

/// A point that the screen shows, and how far the next pixel is from there.
struct ScreenPoint
{
    cadcam::qdTPoint3d<float> place;
    float pixelSize;
};

/// What the last picture shows at a pixel, counted from the left top corner; nothing where nothing was drawn and
/// outside of the view. The stock's picture, if there is one, makes places on its faces exact, as far as the section
/// shows them.
std::optional<ScreenPoint> FindPoint(
    const View& view, int x, int y, const StockPicture* picture, const Section& section);

/// What can be seen of a picture in a view, as a box; not valid when nothing can. Clears the depth of the host's image.
geom::TAlignedBox3<float> FindVisibleBox(const View& view, const StockPicture& picture);
} // namespace Verifier::OpenGLOutput
