#pragma once

#include "qdVerifierCore/src/rendering/DrawModes.h"

#include <map>

namespace Verifier
{
/// Gives every point of the stock's surface its colour, which tells what the draw mode is about.
class qdvVertexDataVisualizer
{
public:
    using Mode = DrawMode::Mode;
    using Sources = ColorSources;

    /// Calls `change` when a colour of a scheme changes.
    explicit qdvVertexDataVisualizer(const qdvColorScheme::Changer& change);

    Mode drawMode = VerifierUtil::WDM_TOOL;
    qdvColorData defaultColor; ///< of surfaces about which there is nothing to tell
    qdvColorData collisionColor = qdvColorData::FromFloats(1, 0.2f, 0.2f, 1);
    qdvColorData edgeColor = qdvColorData::FromFloats(0, 0, 0, 1);

    qdvColorData GetShownEdgeColor() const; ///< a setting may want another one

    /// Whether the colours tell how far the stock lies from the targets.
    bool ShowsDeviation() const { return FindDrawMode(drawMode).showsDeviation; }

    /// Whether colours only tell cut from uncut material.
    bool ShowsTextures() const
    {
        return drawMode == VerifierUtil::WDM_TEXTURE || drawMode == VerifierUtil::WDM_WDM_TEXTURE_PLUS_COLLISIONS;
    }

    /// Draw modes without a scheme of their own share one.
    qdvColorScheme& GetColorScheme(Mode mode) { return m_schemes.at(GetSchemeMode(mode)); }
    const qdvColorScheme& GetColorScheme(Mode mode) const { return m_schemes.at(GetSchemeMode(mode)); }

    /// The move that has made a point, if it may colour it.
    static const qdvToolMove* FindMove(const qdvVertexData& data, const Sources& sources);

    struct VertexColor
    {
        qdvColorData color; ///< as opaque as the default colour
        bool isOfFace;      ///< whether the colour only tells which tool has finished the face
    };

    /// The place and the normal are in the frame of the stock.
    VertexColor GetVertexColor(
        const qdvVertexData& data, const cadcam::qdTPoint3d<float>& place, const Sources& sources) const;

private:
    static Mode GetSchemeMode(Mode mode) { return FindDrawMode(mode).stops.empty() ? VerifierUtil::WDM_TOOL : mode; }

    std::map<Mode, qdvColorScheme> m_schemes;
};
} // namespace Verifier
