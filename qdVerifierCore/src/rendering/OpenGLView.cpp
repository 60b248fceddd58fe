/*
 * Records how the host's window is seen, and converts between places in the model and pixels.
 * GetCurrentView reads the OpenGL state once; ReturnTo, UnProject and FindDepth then work from
 * that record. FindScreen condenses the current view into an eye and a matrix to pixels, and
 * Narrow shrinks this to the part around a box. Depths are turned around where needed, so that
 * callers see them grow away from the eye.
 */
#include "qdVerifierCore/src/rendering/OpenGLView.h"

#include "qdVerifierCore/src/rendering/OpenGLStateGuard.h"

#include <GL/gl.h>
#include <GL/glu.h>

#include <algorithm>

namespace Verifier::OpenGLOutput
{
namespace
{
/// The least width and height of a view in which lines can be found: a pixel with others all around.
constexpr int kLeastPixels = 3;
} // namespace

View GetCurrentView()
{
    View view;
    glGetDoublev(GL_MODELVIEW_MATRIX, view.model.data());
    view.projection = GetProjection();
    glGetIntegerv(GL_VIEWPORT, view.viewport.data());
    glGetFloatv(GL_DEPTH_RANGE, view.depthRange.data());
    view.isReversed = HasReversedProjection();
    view.context = platform::OpenGLContext::GetCurrent();
    return view;
}

void ReturnTo(const View& view)
{
    const auto& [left, bottom, width, height] = view.viewport;
    // Undoes the comparison made in HasReversedProjection. A range from 1 to 0 with an unreversed
    // projection, for example, gives reversed depths, so larger values win and the buffer is
    // cleared to 0, the farthest one.
    const bool areReversed = view.isReversed != (view.depthRange[0] > view.depthRange[1]);
    glViewport(left, bottom, width, height);
    glDepthRange(view.depthRange[0], view.depthRange[1]);
    glDepthFunc(areReversed ? GL_GEQUAL : GL_LEQUAL);
    glClearDepth(areReversed ? 0 : 1);
}

cadcam::qdTPoint3d<double> UnProject(const View& view, double x, double y, double depth)
{
    cadcam::qdTPoint3d<double> place;
    // GLU gets no depth range and so assumes 0 to 1, whatever range the view has recorded.
    gluUnProject(x, y, view.isReversed ? 1 - depth : depth, view.model.data(), view.projection.data(),
        view.viewport.data(), &place.x, &place.y, &place.z);
    return place;
}

double FindDepth(const View& view, const cadcam::qdTPoint3d<double>& place)
{
    cadcam::qdTPoint3d<double> screen;
    gluProject(place.x, place.y, place.z, view.model.data(), view.projection.data(), view.viewport.data(), &screen.x,
        &screen.y, &screen.z);
    return view.isReversed ? 1 - screen.z : screen.z;
}

Screen FindScreen()
{
    using Matrix = cadcam::qdMatrix<double, 4, 4>;
    constexpr double kParallel = 1e-9; // instead of 0: without perspective the eye is just far away
    const View view = GetCurrentView();
    const auto& [left, bottom, width, height] = view.viewport;
    cadcam::qdTPoint3d<double> eye;
    double nearness = 0;
    // The eye is the point whose clip coordinate w is 0. The result stays homogeneous: its
    // position is eye / nearness, and without perspective nearness is almost 0, so that eye is in
    // effect a direction.
    gluUnProject4(left + width / 2.0, bottom + height / 2.0, view.isReversed, kParallel, view.model.data(),
        view.projection.data(), view.viewport.data(), 0, 1, &eye.x, &eye.y, &eye.z, &nearness);
    const double x = width / 2.0;
    const double y = height / 2.0;
    Screen screen{Screen::Point(eye), static_cast<float>(nearness), 0,
        Matrix(view.model) * Matrix(view.projection) *
            Matrix({x, 0, 0, 0, 0, y, 0, 0, 0, 0, view.isReversed ? -0.5 : 0.5, 0, x, y, 0.5, 1}),
        std::max(width, kLeastPixels), std::max(height, kLeastPixels), {}, left, bottom};
    const auto center = UnProject(view, left + x, bottom + y);
    const double diagonal = Length(UnProject(view, left + x + 1, bottom + y + 1) - center);
    // Stores the pixel's diagonal relative to the distance from the eye. If it measures 0.1 at
    // distance 100 and nearness is 1, this gives 0.001, and so 0.2 at distance 200. Without
    // perspective the divisor hardly depends on the place.
    screen.pixel = static_cast<float>(diagonal / Length(eye - center * nearness));
    return screen;
}

void Narrow(Screen& screen, const geom::TAlignedBox3<float>& box)
{
    constexpr int kMargin = 2; // pixels beside lines
    using Corner = math::TVector3<float>;
    std::array<Corner, 8> corners;
    box.GetCorners(corners, geom::CornerOrder::TwoQuads);
    geom::TAlignedBox3<double> pixels;
    for (const Corner& corner : corners)
    {
        const auto [x, y, z, w] =
            (cadcam::qdMatrix<double, 1, 4>({corner.x, corner.y, corner.z, 1}) * screen.toPixels).GetValues();
        // Dividing by such a w would give meaningless pixels, so the screen keeps its full size.
        if (w <= 0)
            return; // it reaches behind the eye
        pixels.Extend(geom::TAlignedBox3<double>::Vector(x / w, y / w, 0));
    }
    const auto narrow = [](int& start, int& size, double low, double high)
    {
        // With size 100 and pixels from 20.4 to 50.7, first becomes 18 and the size 34. A box
        // outside the window still leaves kLeastPixels at the edge. The size must not be below
        // that on entry, which FindScreen ensures.
        const int first = static_cast<int>(std::clamp<double>(low - kMargin, 0, size - kLeastPixels));
        size = static_cast<int>(std::clamp<double>(high + kMargin, first + kLeastPixels, size)) - first;
        start += first;
        return -static_cast<double>(first);
    };
    const double x = narrow(screen.left, screen.width, pixels.min.x, pixels.max.x);
    const double y = narrow(screen.bottom, screen.height, pixels.min.y, pixels.max.y);
    // Pixels are counted from the new corner now, so the matrix has to move along with left and
    // bottom.
    screen.toPixels =
        screen.toPixels * cadcam::qdMatrix<double, 4, 4>({1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, x, y, 0, 1});
}
} // namespace Verifier::OpenGLOutput
