#pragma once

#include "qdVerifierCore/src/rendering/StockPicture.h"

#include <source_location>
#include <span>

/// Drawing into the host's current OpenGL context, with its view and its lights, while an `OpenGLStateGuard` lives.
namespace Verifier::OpenGLOutput
{
/// Throws when the current context has a core profile, where hosts can set neither a view nor lights. Takes errors like
/// `CheckErrors`.
void RequireView();

/// Takes the errors that the context has gathered, and logs the first one. With the setting ThrowGlError it throws.
void CheckErrors(const std::source_location& place = std::source_location::current());

/// Whether the host mixes what it draws with what lies behind.
bool IsBlending();

/// Opaque things come first and hide what lies behind; then translucent ones, which hide nothing.
void BeginPass(bool isOpaque);

/// Whether each triangle has one colour, or light runs smoothly over all of them.
void SetShading(bool isFlat);

/// Draws only the sides of the next triangles, without light.
void SetWires();

/// Where faces of several bodies coincide, that of the first layer is seen. Tools have a layer for each of their parts.
enum class Layer : std::uint8_t
{
    Flute,
    Shaft,
    Arbor,
    Holder,
    Stock,
    Others
};

/// Sets how deep the next faces are drawn. The stock and what follows lie a little deeper, to make room for lines on
/// them. Layers are only as far apart as depths are rounded: else what lies behind round bodies would stand out beside
/// them.
void SetLayer(Layer layer);

/// Draws a body of one colour. Translucent ones are seen through even if the host doesn't blend.
void Draw(const Picture& picture, const MATH::Frame<float>& placement = {}, Layer layer = Layer::Others);

/// Draws shapes of a kind that OpenGL knows, such as GL_LINES.
void DrawCorners(std::uint32_t shape, std::span<const PictureVertex> corners);

void DrawTriangles(const Picture& triangles);
void DrawSurface(const StockPicture& picture);

/// Draws the triangles from back to front, as a translucent surface needs it.
void DrawFromBackToFront(const StockPicture& picture);
} // namespace Verifier::OpenGLOutput
