/*
 * Draws the edges of a stock picture over its faces, which must have been drawn before, as their
 * depths are read back here. `Draw` sets the state and lets `Look` settle the screen and read its
 * depths; `FindCorners` then needs both to turn the seen parts of strokes into corners. These go
 * into two lists, one drawn with the depth function in force, the other on top of whatever is
 * there.
 */
#include "qdVerifierCore/src/rendering/OpenGLEdges.h"

#include "qdVerifierCore/src/rendering/OpenGLDepths.h"
#include "qdVerifierCore/src/rendering/OpenGLOutput.h"
#include "qdVerifierCore/src/rendering/OpenGLStateGuard.h"

#define GL_GLEXT_PROTOTYPES
#include <GL/gl.h>
#include <GL/glext.h>

#include <algorithm>
#include <numbers>

namespace Verifier::OpenGLOutput
{
void EdgeDrawer::Draw(const StockPicture& picture, qdvColorData color, const Section& section, bool isSolid)
{
    constexpr float kSmoothWidth = 1.25; // as they cover parts of pixels
    // Also returns for a picture without pieces, before the slow reading of depths.
    if (std::ranges::all_of(picture.pieces, [](const StockPicture::Piece& piece) { return piece.edges->empty(); }))
        return;
    const AttributeGuard attributes(
        GL_ENABLE_BIT | GL_CURRENT_BIT | GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_POLYGON_BIT);
    glDisable(GL_LIGHTING);
    glDisable(GL_CULL_FACE);
    SetLayer(Layer::Stock); // as the faces, for which drivers have made all that these lines need
    glPolygonMode(GL_FRONT_AND_BACK, GL_FILL);
    // Must ask before blending is switched on below. That happens in any case, since `FindCorners`
    // lowers the alpha of weaker lines.
    if (!IsBlending())
        color.alpha = 255;
    glEnable(GL_BLEND);
    glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
    // Stays 0 without multisampling, which selects plain GL_LINES; otherwise lines become quads of
    // the host's line width.
    float width = 0;
    if (GetOpenGLInteger(GL_SAMPLE_BUFFERS) > 0 &&
        glIsEnabled(GL_MULTISAMPLE) == GL_TRUE) // where lines of drivers come in pieces
        glGetFloatv(GL_LINE_WIDTH, &width);
    Look(picture);
    FindCorners(picture, color, isSolid, kSmoothWidth * width);
    const GLenum shape = width > 0 ? GL_QUADS : GL_LINES;
    DrawInSection(section, [&] { DrawCorners(shape, m_corners[false]); });
    glDepthFunc(GL_ALWAYS);
    DrawInSection(section, [&] { DrawCorners(shape, m_corners[true]); });
}

/// Finds from where the edges are seen, and the depths of what is drawn there.
void EdgeDrawer::Look(const StockPicture& picture)
{
    geom::TAlignedBox3<float> box;
    for (const StockPicture::Piece& piece : picture.pieces)
        for (const PictureEdges::Stroke& stroke : *piece.edges)
            for (const PictureEdges::Point& end : stroke.edge)
                box.Extend(end);
    // Taken out first, as the new screen replaces the old one together with its memory.
    Screen::Depths memory = std::move(m_screen.depths);
    m_screen = FindScreen();
    Narrow(m_screen, box);
    // Pixels are read from the read framebuffer, which may differ from the one the host draws in.
    glBindFramebuffer(GL_READ_FRAMEBUFFER, GetOpenGLInteger(GL_DRAW_FRAMEBUFFER_BINDING));
    m_screen.depths = ReadDepths(m_screen.left, m_screen.bottom, m_screen.width, m_screen.height, std::move(memory));
}

void EdgeDrawer::FindCorners(const StockPicture& picture, const qdvColorData& color, bool isSolid, float lineWidth)
{
    constexpr float kOnwards = 0.25f; // closes joints; at corners, more would stand out beside the next line
    const Screen& screen = m_screen;
    // Half the width for an eye at distance 1; multiplied by the distance below, so lines look
    // equally wide near and far. With a width of 0 it is 0, and corners stay on the edge.
    const float half = lineWidth * screen.pixel / std::numbers::sqrt2_v<float> / 2;
    for (std::vector<PictureVertex>& corners : m_corners)
        corners.clear();
    for (const auto& [stroke, begin, end, isSure, strength] : m_lines.Find(picture, screen, isSolid))
    {
        const Screen::Point whole = stroke->edge[1] - stroke->edge[0];
        // Points from begin to end even when a part runs backwards, as from 0.8 to 0.3.
        const Screen::Point along = Normalized(whole) * (begin < end ? kOnwards : -kOnwards);
        const Screen::Point aside = Normalized(Cross(whole, screen.FindWay(stroke->edge[0])));
        const int count = lineWidth > 0 ? 4 : 2; // a line leaves out the pixel in which it ends and the next one begins
        for (int corner = 0; corner < count; ++corner)
        {
            // Corners go round the quad: begin, end, end, begin, with the first two on one side.
            // The first two alone make a line.
            const bool isEnd = corner == 1 || corner == 2;
            const float share = isEnd ? end : begin;
            const Screen::Point place = stroke->edge[0] + whole * share;
            const Screen::Point toEye = screen.FindWay(place);
            const Screen::Point outwards = aside * (corner < 2 ? 1.0f : -1.0f) + along * (isEnd ? 1.0f : -1.0f);
            qdvColorData shown = stroke->GetColor(color, share > 0.5f);
            shown.alpha = static_cast<std::uint8_t>(shown.alpha * strength);
            // Moves the place along the line of sight, so it comes before its face and still meets
            // the same pixel.
            m_corners[isSure].push_back({place + toEye * screen.pixel + outwards * (half * Length(toEye)), {}, shown});
        }
    }
}
} // namespace Verifier::OpenGLOutput
