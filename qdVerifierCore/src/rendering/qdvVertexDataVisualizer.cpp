/*
 * Chooses the colour of a surface point from the draw mode, the move that made it and the
 * collision settings. The constructor makes the colour schemes once, and `GetVertexColor` reads
 * them for each point. A marked move overrides the colour found before, and the alpha comes last.
 */
#include "qdVerifierCore/src/rendering/qdvVertexDataVisualizer.h"

#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/rendering/ShowsCollision.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
qdvVertexDataVisualizer::qdvVertexDataVisualizer(const qdvColorScheme::Changer& change)
{
    // Modes without stops get no entry; `GetSchemeMode` sends them to the scheme of `WDM_TOOL`,
    // which therefore must have stops, or `at` throws.
    for (const DrawMode& mode : GetDrawModes())
        if (!mode.stops.empty())
            m_schemes.emplace(mode.mode, qdvColorScheme(mode.stops, change));
}

qdvColorData qdvVertexDataVisualizer::GetShownEdgeColor() const
{
    return qdDebugSettings::GetUseEdgesDbgColor() ? qdvColorData::FromFloats(1, 1, 1, 1) : edgeColor;
}

const qdvToolMove* qdvVertexDataVisualizer::FindMove(const qdvVertexData& data, const Sources& sources)
{
    const std::int64_t move = data.GetMove();
    // Points from before `firstMove` give null, so callers have to be ready for it.
    return move < sources.firstMove ? nullptr : sources.simulation.FindMoveOfNail(data.GetMove());
}

qdvVertexDataVisualizer::VertexColor qdvVertexDataVisualizer::GetVertexColor(
    const qdvVertexData& data, const cadcam::qdTPoint3d<float>& place, const Sources& sources) const
{
    const DrawMode& mode = FindDrawMode(drawMode);
    const qdvToolMove* const move = FindMove(data, sources);
    const bool isCollision = sources.collisionColors.m_collisionColoring && !mode.hidesCollisions &&
                             ShowsCollision(data, move, sources.collisionColors);
    // A collision goes before the mode's own colour, and `findColor` before `measure`. Where these
    // find nothing, the default stays.
    qdvColorData color = defaultColor;
    if (isCollision)
        color = collisionColor;
    else if (mode.findColor)
        color = mode.findColor({data, place, move, sources, GetColorScheme(drawMode)}).value_or(defaultColor);
    else if (mode.measure && move)
        color = GetColorScheme(drawMode).FindColor(mode.measure(*move)).value_or(defaultColor);
    constexpr int kOff = -2; // and anything below
    const bool marksMoves = sources.markedMove > kOff;
    // `markedMove` counts from `firstMove`: with 10 and 3, points of move 13 are marked.
    if (marksMoves && data.GetMove() - static_cast<std::int64_t>(sources.firstMove) == sources.markedMove)
        color = qdvColorData::FromFloats(0.5f, 0.5f, 0, 1);
    color.alpha = defaultColor.alpha;
    // While a move is marked, no colour counts as that of a face, not even on points of other
    // moves.
    return {color, mode.showsFaces && !isCollision && !marksMoves};
}
} // namespace Verifier
