/*
 * Replays the simulation on an otherwise empty copy of the workpiece, so that the last cut known
 * to a nail is the one that took the film there. Holes that share a nail with an earlier one wait
 * for a recursive call, which starts again with fresh films.
 */
#include "qdVerifierCore/src/deviation/FindFirstCuts.h"

#include "qdVerifierCore/src/intersection/CutSettings.h"
#include "qdVerifierCore/src/intersection/qdvSweptBoxFinder.h"
#include "qdVerifierCore/src/simulation/qdvMultipleMoveSimulation.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>
#include <vector>

namespace Verifier::ge
{
/// Repeats the moves that come there, with no more than a film left at each place.
void FindFirstCuts(const qdvWorkpiece& workpiece, const qdvSimulationList& simulation, std::span<Hole> holes)
{
    constexpr float kFilm = 0.02f; // in nail distances
    if (holes.empty())
        return;
    const qdvBoard& upright = *workpiece.GetBoards().back();
    const auto films = qdvExtFieldWorkpiece::MakeEmpty(workpiece);
    qdvListSurface& board = films->GetSurface(2);
    const auto getIndex = [&](const Hole& hole) { return board.GetIndex(hole.i, hole.j); };
    std::vector<qdvNail> nails(board.GetNailCount());
    // With holes at heights 3 and 7 on one nail, the first claims the nail and the second goes to
    // the back. Each round settles at least one hole, so the recursion ends.
    const auto others = std::ranges::partition(holes, // one on each nail, or the last cut wouldn't tell
        [&](const Hole& hole)
        {
            qdvNail& nail = nails[getIndex(hole)];
            if (!nail.empty())
                return false;
            // Heights count from the base of their board: 5 above a base of 10 is 3 above a base
            // of 12.
            const float low = upright.GetBase() + hole.height - board.GetBase();
            nail = {
                MakeInitialPoint(low, {0, 0, -1}), MakeInitialPoint(low + kFilm * workpiece.GetPrecision(), {0, 0, 1})};
            return true;
        });
    board.Unite(std::move(nails));
    films->InvalidateEverything();
    films->FlushChanges();
    const CutSettings settings;
    qdvSweptBoxFinder finder;
    // A move whose swept boxes meet no film can't cut one, so it is skipped.
    for (std::uint64_t i = 0; i < simulation.GetMoveList().GetCount(); ++i)
        if (std::ranges::any_of(finder.Find(simulation, i, workpiece, false, settings.eccentric),
                [&](const auto& swept) { return !films->IsFreeOfMaterial(swept, {}); }))
            qdvMultipleMoveSimulation::RepeatMove(simulation, i, *films, settings);
    for (Hole& hole : holes.first(holes.size() - others.size()))
    {
        hole.cut = board.GetLastCut(getIndex(hole));
        if (!hole.cut.HasMove()) // that move is forgotten
            hole.cut = upright.GetCutOfWall(getIndex(hole), hole.height);
    }
    FindFirstCuts(workpiece, simulation, others);
}
} // namespace Verifier::ge
