#pragma once

#include "platform/qdOpenGLContext.h"
#include "qdVerifierCore/src/rendering/Screen.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <array>

namespace Verifier::OpenGLOutput
{
/// From where a picture was seen, and in which window.
struct View
{
    std::array<double, 16> model{};
    std::array<double, 16> projection{};
    std::array<int, 4> viewport{};
    std::array<float, 2> depthRange{0, 1};
    bool isReversed = false;         ///< see `HasReversedProjection`
    platform::OpenGLContext context; ///< the window's; calls that ask for a view make it current
};
View GetCurrentView();

/// Draws and reads in the window as the view did, whatever the host has set up since. Its matrices are left out.
void ReturnTo(const View& view);

/// The place that is seen at a point of the window, counted in pixels from the left bottom corner, if it lies at this
/// depth. Depths go from 0 at the eye to 1.
cadcam::qdTPoint3d<double> UnProject(const View& view, double x, double y, double depth = 0.5);

/// The depth of a place in front of the eye.
double FindDepth(const View& view, const cadcam::qdTPoint3d<double>& place);

/// Finds from where the current view looks. The depths are missing.
Screen FindScreen();

/// Narrows the screen to the part of the window that shows a box.
void Narrow(Screen& screen, const geom::TAlignedBox3<float>& box);
} // namespace Verifier::OpenGLOutput
