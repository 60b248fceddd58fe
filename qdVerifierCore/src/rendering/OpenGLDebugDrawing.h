#pragma once

#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"

namespace Verifier::OpenGLOutput
{
/// In their own colours, whatever the light; only triangles are lit.
void DrawShapes(const qdvDebugDrawGroup::Shapes& shapes);
} // namespace Verifier::OpenGLOutput
