#pragma once

#include <string_view>

/// Texts of pixels, all characters 7 pixels wide. An `OpenGLStateGuard` must live.
namespace Verifier::BitmapFont
{
constexpr int kLineHeight = 13;

/// Draws at the current raster position, which is the left end of the base line, in its colour.
void Draw(std::wstring_view text);
} // namespace Verifier::BitmapFont
