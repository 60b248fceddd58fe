#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/rendering/qdvColorScheme.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"
#include "qdverifiermath/qdTPoint3d.h"
#include "settings/qdDebugSettings.h"

#include <limits>
#include <set>
#include <span>

namespace Verifier
{
/// What colours are made of besides the point itself.
struct ColorSources
{
    const qdvSimulationList& simulation;
    std::uint32_t firstMove; ///< those before it came with a loaded stock and colour nothing
    const std::vector<VerifierUtil::TargetData>& targets;

    /// Compares places with the targets where no nail ends that knows it. Several threads may ask.
    std::function<void(const cadcam::qdTPoint3d<float>& place, qdvVertexData& data)> measure;
    float deviationOffset;
    VerifierUtil::qdvCollisionColorMode collisionColors;
    const std::set<std::int32_t>& hiddenChunks;
    float climbAndConventionalThreshold; ///< largest angle between the ways of the tool and of its edges, in degrees
    int markedMove = qdDebugSettings::GetDrawMove();
};

/// A point of the stock's surface, in the frame of the stock.
struct PointToColor
{
    const qdvVertexData& data;
    const cadcam::qdTPoint3d<float>& place;
    const qdvToolMove* move; ///< that has made the point, if it may colour it
    const ColorSources& sources;
    const qdvColorScheme& scheme;
};

/// A way to colour the stock, and all that depends on it.
struct DrawMode
{
    using Mode = VerifierUtil::WorkpieceDrawModes;

    Mode mode;
    const wchar_t* name = nullptr; ///< none for those that the interface doesn't name
    bool hidesCollisions = false;  ///< since colours tell a value
    bool needsCutHistory = false;
    bool showsDeviation = false;
    bool showsFaces = false; ///< colours only tell who has finished them

    /// None where there is nothing to tell. Without it the colours tell what is measured.
    std::optional<qdvColorData> (*findColor)(const PointToColor& point) = nullptr;

    /// Without stops the mode shares the colours of the tools.
    std::vector<qdvColorScheme::Stop> stops = {};

    /// Of a move.
    float (*measure)(const qdvToolMove& move) = nullptr;
};

std::span<const DrawMode> GetDrawModes();

/// Modes that don't exist show the plain stock.
const DrawMode& FindDrawMode(DrawMode::Mode mode);

/// Modes that only some functions know.
inline constexpr auto kToolSides = static_cast<DrawMode::Mode>(15);
inline constexpr auto kMoveColors = static_cast<DrawMode::Mode>(9999); ///< each move's operation number is its colour

constexpr float kNotMeasured = -std::numeric_limits<float>::infinity(); ///< has the first colour
float GetLengthOfMove(const qdvToolMove& move);
} // namespace Verifier
