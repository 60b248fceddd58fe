#pragma once

#include "qdVerifierCore/src/rendering/OpenGLSection.h"
#include "qdVerifierCore/src/rendering/VisibleLines.h"

namespace Verifier::OpenGLOutput
{
/// Draws the lines on surfaces, cut off by the same planes. Faces are drawn a little deeper than they are, so that the
/// lines on them are seen, and none behind. What the host has drawn before hides them, too. Keeps its memory for the
/// next picture.
class EdgeDrawer
{
public:
    /// `isSolid`: see `VisibleLines::Find`.
    void Draw(const StockPicture& picture, qdvColorData color, const Section& section, bool isSolid);

private:
    void Look(const StockPicture& picture);
    void FindCorners(const StockPicture& picture, const qdvColorData& color, bool isSolid, float lineWidth);

    Screen m_screen{}; ///< of all edges
    VisibleLines m_lines;
    std::array<std::vector<PictureVertex>, 2>
        m_corners; ///< of lines whose depths are tested, and of those that are surely seen
};
} // namespace Verifier::OpenGLOutput
