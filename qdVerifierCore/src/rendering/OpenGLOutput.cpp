/*
 * Draws triangles with the host's matrices and lights, and sets the state for that. Bodies and
 * surfaces end up in `DrawCorners`, which hands interleaved vertices to OpenGL but doesn't enable
 * the vertex arrays, so these must be on already. `Draw` restores what it changes, whereas setters
 * such as `SetLayer` and `BeginPass` leave their state to whatever is drawn next. Opaque surfaces
 * go through `DrawSurface`, which draws their outlines a second time with corrected light;
 * translucent ones need `DrawFromBackToFront`.
 */
#include "qdVerifierCore/src/rendering/OpenGLOutput.h"

#include "foundation/ParallelFor.h"
#include "foundation/Require.h"
#include "foundation/qdException.h"
#include "qdVerifierCore/src/rendering/OpenGLStateGuard.h"
#include "qdVerifierCore/src/rendering/OpenGLView.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdverifiermath/qdvTransform3d.h"
#include "settings/qdDebugSettings.h"

#include <GL/gl.h>
#include <GL/glu.h>

#include <algorithm>
#include <cmath>

namespace Verifier::OpenGLOutput
{
namespace
{
/// Saves where things are placed, and puts that back at the end.
class PlacementGuard
{
public:
    // Push and pop use the current stack, so the matrix mode must be the same at both ends.
    PlacementGuard() { glPushMatrix(); }
    ~PlacementGuard() { glPopMatrix(); }
    PlacementGuard& operator=(PlacementGuard&&) = delete;
};

/// Returns the triangles at which a surface turns away from the eye within a pixel. They are lit as the surface is half
/// a pixel before: few samples meet them, so their own light would show as dots.
Picture FindHorizon(std::span<const Picture::value_type> triangles, const Screen& screen)
{
    constexpr float kWidth = 0.7f;  // of a pixel, in its diagonals
    constexpr float kMost = 0.5f;   // however small the rounding is
    constexpr float kLeast = 0.15f; // to be seen
    Picture horizon;
    for (const auto& triangle : triangles)
    {
        const auto& [a, b, c] = triangle;
        const Screen::Point toEye = screen.FindWay(a.position);
        const float distance = Length(toEye);
        // 1 where the surface faces the eye, 0 at its outline and negative beyond, given normals
        // of length 1.
        const auto findCosine = [&](const PictureVertex& corner) { return Dot(corner.normal, toEye) / distance; };
        const std::array cosines{findCosine(a), findCosine(b), findCosine(c)};
        const float lowest = std::ranges::min(cosines);
        const Screen::Point toB = b.position - a.position;
        const Screen::Point toC = c.position - a.position;
        const Screen::Point plane = Cross(toB, toC);
        // Leaves out triangles well turned to the eye and those seen from behind. Triangles
        // without area go, too, which keeps the division by the plane's length from being one by
        // 0.
        if (lowest >= kMost || Dot(plane, toEye) <= 0)
            continue;
        // How fast the cosine changes along the triangle. With sides of 2 along x and y and
        // cosines 0.1, 0.3 and 0.1 it is 0.4 / 4 = 0.1 for each unit of length.
        const float bend = Length(toB * (cosines[2] - cosines[0]) - toC * (cosines[1] - cosines[0])) / Length(plane);
        // Near an outline the cosine grows with the root of the distance from it. If `pixel *
        // distance` is 0.1 and the bend 1, this gives about 0.26; a triangle whose lowest cosine
        // is 0.1 is then kept, as 0.25 is less.
        const float before = std::min(kMost, std::sqrt(kWidth * screen.pixel * distance * bend));
        if (lowest + kLeast < before)
            for (PictureVertex& corner : horizon.emplace_back(triangle))
                corner.normal =
                    Normalized(corner.normal + toEye * (std::max(0.0f, before - findCosine(corner)) / distance));
    }
    return horizon;
}
} // namespace

void RequireView()
{
    // Takes older errors first, so that they aren't mistaken for a missing matrix mode.
    CheckErrors();
    // Sets the mode that is already there, so nothing changes where matrices exist.
    glMatrixMode(GetOpenGLInteger(GL_MATRIX_MODE)); // an error where there are no matrices
    misc::Require(glGetError() == GL_NO_ERROR,
        "Drawing needs an OpenGL context with the compatibility profile, as the host's view and lights are taken from "
        "there. With a core profile, hand a renderer of your own to Render.");
}

void CheckErrors(const std::source_location& place)
{
    const GLenum error = glGetError();
    if (error == GL_NO_ERROR)
        return;
    constexpr int kMostKinds = 16; // a lost context has no end of them
    for (int i = 0; i < kMostKinds && glGetError() != GL_NO_ERROR; ++i)
        ;
    // Null for codes that GLU doesn't know, hence the test below.
    const auto* const explanation = reinterpret_cast<const char*>(gluErrorString(error));
    // Without a slash, the search gives npos, and adding 1 makes it 0: the whole name is kept.
    const std::string_view path = place.file_name();
    const std::string text = "glError at " + std::string(path.substr(path.find_last_of('/') + 1)) + " " +
                             std::to_string(place.line()) + ": " + std::to_string(error) + " " +
                             (explanation ? explanation : "");
    LogLine(place) << text.c_str();
    if (qdDebugSettings::GetThrowGlError())
        misc::ThrowException(text.c_str());
}

bool IsBlending()
{
    return glIsEnabled(GL_BLEND);
}

void BeginPass(bool isOpaque)
{
    // Depths are still tested in the translucent pass, so opaque things in front go on hiding what
    // is drawn.
    glDepthMask(isOpaque);
    (isOpaque ? glDisable : glEnable)(GL_BLEND);
}

void SetShading(bool isFlat)
{
    glShadeModel(isFlat ? GL_FLAT : GL_SMOOTH);
}

void SetWires()
{
    glDisable(GL_LIGHTING);
    glPolygonMode(GL_FRONT_AND_BACK, GL_LINE);
}

void SetLayer(Layer layer)
{
    constexpr float kStep = 8;
    const bool hasLines = layer >= Layer::Stock;
    const auto factor = static_cast<float>(hasLines ? qdDebugSettings::GetPolygonOffsetFactor() : 0);
    const auto units = static_cast<float>(hasLines ? qdDebugSettings::GetPolygonOffsetUnits() : 0);
    // With reversed depths, nearer means larger, so moving back needs the other sign.
    const float back = HasReversedDepths() ? -1.0f : 1.0f;
    glEnable(GL_POLYGON_OFFSET_FILL);
    // The holder, layer 3, gets 24 units and the stock 32 plus the setting. This offset applies to
    // filled polygons, not to GL_LINES, which therefore come out in front.
    glPolygonOffset(back * factor, back * (units + kStep * static_cast<float>(layer)));
}

void Draw(const Picture& picture, const MATH::Frame<float>& placement, Layer layer)
{
    const AttributeGuard attributes(GL_ENABLE_BIT | GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_POLYGON_BIT);
    const PlacementGuard place;
    SetLayer(layer);
    // Takes the matrix by rows and applies it before the host's view, so placements are in the
    // host's coordinates.
    glMultTransposeMatrixf(math::FrameToMatrix4(placement).GetData());
    // The first corner speaks for the whole body, as it has one colour.
    if (!picture.empty() && !picture.front().front().color.IsOpaque())
    {
        glEnable(GL_BLEND);
        glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
        glDepthMask(GL_FALSE);
        glEnable(GL_CULL_FACE);
        glCullFace(GL_FRONT); // first the sides that one sees through the others
        DrawTriangles(picture);
        glCullFace(GL_BACK);
    }
    DrawTriangles(picture);
}

void DrawCorners(std::uint32_t shape, std::span<const PictureVertex> corners)
{
    // There is no first corner to take addresses from in an empty span.
    if (corners.empty())
        return;
    // These are addresses in our own memory, read during glDrawArrays; a buffer bound to
    // GL_ARRAY_BUFFER would turn them into offsets.
    glVertexPointer(3, GL_FLOAT, sizeof(PictureVertex), &corners.front().position);
    glNormalPointer(GL_FLOAT, sizeof(PictureVertex), &corners.front().normal);
    glColorPointer(4, GL_UNSIGNED_BYTE, sizeof(PictureVertex), &corners.front().color);
    glDrawArrays(shape, 0, static_cast<GLsizei>(corners.size()));
}

void DrawTriangles(const Picture& picture)
{
    // Reads the triangles as one run of corners, two triangles as six, so they must lie in memory
    // without gaps.
    if (!picture.empty())
        DrawCorners(GL_TRIANGLES, {picture.front().data(), 3 * picture.size()});
}

void DrawSurface(const StockPicture& picture)
{
    for (const StockPicture::Piece& piece : picture.pieces)
        DrawTriangles(*piece.triangles);
    if (glIsEnabled(GL_CULL_FACE) == GL_FALSE || GetOpenGLInteger(GL_DEPTH_BITS) == 0)
        return; // its inside may be visible
    const Screen screen = FindScreen();
    // Each piece writes to its own element, so the threads need no lock. Calls of OpenGL stay
    // outside of the loop, as the context is current in this thread.
    std::vector<Picture> horizons(picture.pieces.size());
    misc::ParallelFor(static_cast<std::int32_t>(horizons.size()),
        [&](std::int32_t i)
        {
            const StockPicture::Piece& piece = picture.pieces[i];
            // Triangles of rounded faces have to come first in a piece, for the count to cover
            // them.
            horizons[i] = FindHorizon(std::span(*piece.triangles).first(piece.roundedCount), screen);
        });
    // These lie exactly where the same triangles were drawn before, so the depth function must let
    // equal depths pass, as GL_LEQUAL does.
    for (const Picture& horizon : horizons)
        DrawTriangles(horizon);
}

void DrawFromBackToFront(const StockPicture& picture)
{
    std::array<float, 16> model{};
    glGetFloatv(GL_MODELVIEW_MATRIX, model.data());
    // Matrices come by columns, so this is the third row: the share of each axis that points to
    // the viewer. The shift is left out, as it is the same for every triangle.
    const cadcam::qdTPoint3d<float> towardsViewer{model[2], model[6], model[10]};
    std::vector<std::pair<float, const Picture::value_type*>> order;
    for (const StockPicture::Piece& piece : picture.pieces)
        for (const auto& triangle : *piece.triangles)
            order.emplace_back(
                Dot(triangle[0].position + triangle[1].position + triangle[2].position, towardsViewer), &triangle);
    // The sum of three corners orders triangles like their centres. Smaller values are farther
    // away and come first.
    std::ranges::sort(order);
    Picture sorted;
    sorted.reserve(order.size());
    for (const auto& [place, triangle] : order)
        sorted.push_back(*triangle);
    DrawTriangles(sorted);
}
} // namespace Verifier::OpenGLOutput
