#pragma once

#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"

namespace Verifier::OpenGLOutput
{
/// Draws shapes for debugging in their own colours, whatever the light is. Only triangles are lit.
void DrawShapes(const qdvDebugDrawGroup::Shapes& shapes);
} // namespace Verifier::OpenGLOutput
