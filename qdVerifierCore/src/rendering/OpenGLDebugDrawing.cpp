/*
 * Draws debug shapes with OpenGL's immediate mode, from triangles through lines and points to
 * texts. Opaque triangles come first and write depths; transparent ones are then blended over
 * them. Lighting goes off only after the triangles, so that the rest keeps its plain colours.
 */
#include "qdVerifierCore/src/rendering/OpenGLDebugDrawing.h"

#include "qdVerifierCore/src/rendering/BitmapFont.h"
#include "qdVerifierCore/src/rendering/OpenGLStateGuard.h"

#include <GL/gl.h>

namespace Verifier::OpenGLOutput
{
namespace
{
void SetColor(const VerifierUtil::Color& color)
{
    glColor4f(color.red, color.green, color.blue, color.alpha);
}

void AddVertex(const cadcam::qdTPoint3d<float>& place)
{
    glVertex3f(place.x, place.y, place.z);
}

/// Shapes of one size go together; OpenGL can't change it between a beginning and its end.
template <class Shape, class SetSize, class AddVertices>
void DrawBySize(const std::vector<Shape>& shapes, float Shape::*size, GLenum kind, const SetSize& setSize,
    const AddVertices& addVertices)
{
    // Only neighbours of equal size share a block, and the order of the shapes is kept: widths 1,
    // 1, 2, 1 make three blocks.
    for (auto shape = shapes.begin(); shape != shapes.end();)
    {
        const float current = (*shape).*size;
        setSize(current);
        glBegin(kind);
        for (; shape != shapes.end() && (*shape).*size == current; ++shape)
        {
            SetColor(shape->color);
            addVertices(*shape);
        }
        glEnd();
    }
}

void DrawTriangles(const std::vector<qdvDebugDrawGroup::Triangle>& triangles, bool areOpaque)
{
    glDepthMask(areOpaque ? GL_TRUE : GL_FALSE); // what lies behind others can be seen
    glBegin(GL_TRIANGLES);
    for (const auto& [corners, color] : triangles)
    {
        // Both passes go through the whole list, and each skips what belongs to the other. Only an
        // alpha of exactly 1 counts as opaque.
        if ((color.alpha == 1) != areOpaque)
            continue;
        // The order of the corners decides which way the normal points: they run anticlockwise
        // when seen from its tip.
        const auto normal = Normalized(Cross(corners[1] - corners[0], corners[2] - corners[0]));
        glNormal3f(normal.x, normal.y, normal.z);
        SetColor(color);
        for (const auto& corner : corners)
            AddVertex(corner);
    }
    glEnd();
}
} // namespace

void DrawShapes(const qdvDebugDrawGroup::Shapes& shapes)
{
    using Group = qdvDebugDrawGroup;
    // These groups cover the states changed below, including blending, depth function and sizes.
    // Whoever changes another state here must add its group.
    const AttributeGuard attributes(
        GL_ENABLE_BIT | GL_CURRENT_BIT | GL_LINE_BIT | GL_POINT_BIT | GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    glDepthFunc(HasReversedDepths() ? GL_GREATER : GL_LESS); // the first of equal places is seen
    DrawTriangles(shapes.triangles, true);
    glEnable(GL_BLEND);
    glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
    DrawTriangles(shapes.triangles, false);
    glDisable(GL_BLEND);
    // The transparent pass has turned off the writing of depths; lines, points and texts need it
    // again to hide one another.
    glDepthMask(GL_TRUE);
    glDisable(GL_LIGHTING);
    DrawBySize(shapes.lines, &Group::Line::width, GL_LINES, glLineWidth,
        [](const Group::Line& line)
        {
            AddVertex(line.from);
            AddVertex(line.to);
        });
    DrawBySize(shapes.points, &Group::Point::size, GL_POINTS, glPointSize,
        [](const Group::Point& point) { AddVertex(point.place); });
    for (const Group::Text& text : shapes.texts)
    {
        // The colour must be set before the raster position, because OpenGL stores the current
        // colour with that position and draws bitmaps in it.
        SetColor(text.color);
        glRasterPos3f(text.place.x, text.place.y, text.place.z);
        BitmapFont::Draw(text.text);
    }
}
} // namespace Verifier::OpenGLOutput
