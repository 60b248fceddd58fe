#pragma once

#include "qdVerifierCore/src/rendering/SurfaceKinds.h"

namespace Verifier
{
struct qdvVertexData;

/// One of five colours for the value that a place has of an attribute, a bit of
/// `VerifierUtil::RenderOptions::Attributes`. Where there is no deviation, the place keeps its colour.
qdvColorData GetAttributeColor(std::uint32_t attribute, const qdvVertexData& data, const SurfaceLook& look);
} // namespace Verifier
