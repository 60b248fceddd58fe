/*
 * Collects lines and triangles for the engine's picture and draws them with OpenGL: the lines
 * first, then the surface once for each placement.
 */
#include "diagnostics/PictureShapes.h"

#include "qdVerifierCore/src/intersection/ToolTraceConversion.h"
#include "qdVerifierCore/src/rendering/OpenGLDebugDrawing.h"
#include "qdVerifierCore/src/rendering/OpenGLOutput.h"
#include "qdVerifierCore/src/rendering/OpenGLStateGuard.h"
#include "qdVerifierCore/src/tooltraces/ToolTraceUtil.h"
#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"

#include <GL/gl.h>

namespace Verifier
{
void PictureShapes::Clear()
{
    // The placements stay as they were.
    lines.Clear();
    surface.clear();
}

void PictureShapes::AddWay(
    const qdvToolTrace& trace, const qdvWorkpiece& stock, const VerifierUtil::Color& color, float width)
{
    // Each linear piece becomes one line, so a trace that splits into three pieces shows as three.
    std::vector<qdvGeneralLinearToolTrace> pieces;
    ToolTraceUtil::ConvertToGeneralLinearToolTrace(trace, pieces, stock);
    for (const qdvGeneralLinearToolTrace& piece : pieces)
        lines.AddLine(piece.GetStartPosition().position, piece.GetEndPosition().position, color, width);
}

void PictureShapes::Draw() const
{
    const OpenGLStateGuard state;
    lines.Visit(OpenGLOutput::DrawShapes);
    if (surface.empty())
        return;
    // The corner in front decides for the whole surface, and front() needs an element, hence the
    // return above.
    OpenGLOutput::BeginPass(surface.front().front().color.IsOpaque());
    glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
    for (const Frame& placement : placements)
        OpenGLOutput::Draw(surface, placement);
}
} // namespace Verifier
