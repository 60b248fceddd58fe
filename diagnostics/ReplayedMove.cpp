/*
 * Looks up which step of a replayed log brought a move and prepares its text for display. Without
 * a profile the answer holds a hint instead, and with neither profile nor playback there is none.
 */
#include "diagnostics/ReplayedMove.h"

#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/recording/qdvReplayProfile.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
namespace
{
/// Texts of moves tell from where to where, and how far.
std::string BreakIntoLines(std::string text)
{
    for (const char* const word : {"from ", "to ", "length="})
    {
        // A missing word ends the search, so the words after it get no line of their own.
        const std::size_t position = text.find(word);
        if (position == std::string::npos)
            break;
        text.insert(position, "\n\t");
    }
    return text;
}
} // namespace

std::optional<ReplayedMove> FindReplayedMove(qdvRecordedEngine& engine, std::int64_t move)
{
    const auto profile = engine.GetReplayProfile();
    if (!profile && !engine.IsPlaying())
        return std::nullopt;
    // What isn't found keeps the defaults: a move of -1 turns into a huge unsigned number and
    // fails the range check.
    ReplayedMove replayed;
    if (!profile)
        replayed.whyNot = qdDebugSettings::GetZrbProfiling() ? "Please restart current ZRB playback."
                                                             : "You need to enable Profiling (ZrbProfiling = 1).";
    else if (const auto& steps = profile->GetStepsOfMoves();
             static_cast<std::uint64_t>(move) < steps.size() && steps[move] != qdvReplayProfile::kNoStep)
    {
        replayed.step = std::to_string(steps[move] + 1);
        replayed.text = BreakIntoLines(profile->GetSteps()[steps[move]].text);
    }
    return replayed;
}
} // namespace Verifier
