#pragma once

#include "qdVerifierCore/src/rendering/DefaultColorSchemes.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"

#include <functional>
#include <limits>
#include <map>
#include <set>

namespace Verifier
{
class qdvSimulationList;
class qdvToolMove;
struct qdvVertexData;

/// Gives every point of the stock's surface its colour, which tells what the draw mode is about.
class qdvVertexDataVisualizer
{
public:
    using Mode = VerifierUtil::WorkpieceDrawModes;

    /// What colours are made of besides the point itself.
    struct Sources
    {
        const qdvSimulationList& simulation;
        std::uint32_t firstMove; ///< those before it came with a loaded stock and colour nothing
        const std::vector<VerifierUtil::TargetData>& targets;

        /// Compares places with the targets where no nail ends that knows it. Several threads may ask.
        std::function<void(const cadcam::qdTPoint3d<float>& place, qdvVertexData& data)> measure;
        float deviationOffset;
        VerifierUtil::qdvCollisionColorMode collisionColors;
        const std::set<std::int32_t>& hiddenChunks;
        float
            climbAndConventionalThreshold; ///< largest angle between the ways of the tool and of its edges, in degrees
    };

    /// Tells the function when a colour of a scheme changes.
    explicit qdvVertexDataVisualizer(const std::function<void()>& onChange);

    Mode drawMode = VerifierUtil::WDM_TOOL;
    qdvColorData defaultColor; ///< of surfaces about which there is nothing to tell
    qdvColorData collisionColor = qdvColorData::FromFloats(1, 0.2f, 0.2f, 1);
    qdvColorData edgeColor = qdvColorData::FromFloats(0, 0, 0, 1);

    qdvColorData GetShownEdgeColor() const; ///< a setting may want another one

    /// Whether the colours tell how far the stock lies from the targets.
    bool ShowsDeviation() const;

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

    /// As opaque as the default colour. The place and the normal are in the frame of the stock.
    qdvColorData GetVertexColor(
        const qdvVertexData& data, const cadcam::qdTPoint3d<float>& place, const Sources& sources) const;

private:
    std::optional<qdvColorData> FindColor(const qdvVertexData& data, const qdvToolMove* move,
        const cadcam::qdTPoint3d<float>& place, const Sources& sources) const;
    std::optional<qdvColorData> FindScaledColor(float value) const;
    std::optional<qdvColorData> FindStateColor(std::uint32_t state) const;
    std::optional<qdvColorData> FindToolColor(std::int32_t toolNumber) const;
    std::optional<qdvColorData> FindSideColor(float edgeDirection, float threshold) const;

    std::map<Mode, qdvColorScheme> m_schemes;
};

/// What the draw modes of moves tell. The slope and the change of the tool's angle, per unit of length, are in degrees.
/// Moves that stand still have no slope.
constexpr float kNotMeasured = -std::numeric_limits<float>::infinity(); ///< has the first colour
float GetLengthOfMove(const qdvToolMove& move);
float GetSlopeOfMove(const qdvToolMove& move);
float GetOrientationChangeOfMove(const qdvToolMove& move);
} // namespace Verifier
