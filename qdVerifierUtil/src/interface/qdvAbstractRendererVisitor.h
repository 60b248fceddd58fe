#pragma once

#include "foundation/Visitor.h"

namespace VerifierUtil
{
class qdvAbstractRenderer;
class qdvAbstractRendererBase;
class qdvIndexedAbstractRenderer;

/// Tells apart in which form a renderer takes the stock; a plain base takes it in neither.
using qdvAbstractRendererVisitor =
    misc::Visitor<qdvIndexedAbstractRenderer, qdvAbstractRenderer, qdvAbstractRendererBase>;
} // namespace VerifierUtil
