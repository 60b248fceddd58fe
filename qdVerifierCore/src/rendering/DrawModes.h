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
/// All that the colour of a point can depend on, apart from the point itself.
struct ColorSources
{
    const qdvSimulationList& simulation;
    std::uint32_t firstMove; ///< those before it came with a loaded stock and colour nothing
    const std::vector<VerifierUtil::TargetData>& targets;

    /// Measures the deviation from the targets at places where no nail ends that knows it. Several threads may call it.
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

/// A way to colour the stock, for instance by tool or by deviation, and all that depends on it.
struct DrawMode
{
    using Mode = VerifierUtil::WorkpieceDrawModes;

    Mode mode;
    const wchar_t* name = nullptr; ///< none for those that the interface doesn't name
    bool hidesCollisions = false;  ///< since its colours tell a value
    bool needsCutHistory = false;
    bool showsDeviation = false;
    bool showsFaces = false; ///< its colours only tell which tool has finished a face

    /// Returns the colour of a point, or nothing where there is nothing to tell. Modes without this function colour by
    /// what `measure` returns.
    std::optional<qdvColorData> (*findColor)(const PointToColor& point) = nullptr;

    /// The colours of the mode and the values from which they hold. Modes without any share the colours of the tools.
    std::vector<qdvColorScheme::Stop> stops = {};

    /// Returns the value of a move that the colours tell.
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
