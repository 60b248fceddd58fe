/*
 * Carries out a program on an engine, prints it as source code, and works out without the engine
 * where material must be left. Simulate and GetText hand their own callbacks to the same walk over
 * the moves, so the printed tools, behaviors and cuts come in the order in which they are made.
 * The third way follows the moves in order too, but uses only the distances of the tools, which
 * makes it a measure for the engine's stock.
 */
#include "tests/qdVerifierCore/src/engine/programs/Program.h"

#include "foundation/streams/qdMemoryIOStream.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <span>
#include <sstream>
#include <utility>

namespace Verifier::Programs
{
namespace
{
void AddReport(const VerifierUtil::VerificationResult& result, VerifierUtil::VerificationResult& sum)
{
    // Only these two add up over the steps of a move; the other members of the sum keep what they
    // had.
    sum.collisionFlags |= result.collisionFlags;
    sum.maybeCollision |= result.maybeCollision;
}

void Reload(qdvEngine& engine)
{
    misc::qdMemoryIOStream stream;
    engine.SaveSimulation(stream, nullptr);
    // Writing has left the position at the end, where there is nothing to load.
    stream.SetPosition(0);
    engine.LoadSimulation(stream, nullptr);
}

void Rest(const Program& program, qdvEngine& engine)
{
    using Point = cadcam::qdTPoint3d<float>;
    switch (program.pause)
    {
    case Pause::Reload:
        return Reload(engine);
    case Pause::Repeat:
        // Changes over each time: 0.5 becomes 1, and 1 becomes 0.5 at the next pause.
        engine.SetPrecision(static_cast<float>(Program::GetOtherPrecision(engine.GetPrecision())));
        return engine.ResimulateStock();
    case Pause::Zoom:
        // The box goes from 4 to 8 on each axis, counted from the origin, and is the same at each
        // pause.
        engine.DecreaseZoom();
        return engine.IncreaseZoomToBB(Point(program.GetCorner(kSize / 4)), Point(program.GetCorner(kSize / 2)));
    default:
        return;
    }
}

/// Calls what each move needs.
template <class SetTool, class SetBehavior, class Cut, class Simulate>
void Run(const Program& program, const SetTool& setTool, const SetBehavior& setBehavior, const Cut& cut,
    const Simulate& simulate)
{
    const Setup* last = nullptr;
    for (const Move& move : program.moves)
    {
        const Setup* const setup = move.setup.get();
        // Must come before a new tool or behavior is set, as the buffered moves belong to the old
        // ones. With setups A, A, B, a buffered program simulates after the second and third move,
        // any other after each. Setups are compared by address, so two equal ones still make two
        // groups.
        if (last && (!program.isBuffered || last != setup))
            simulate();
        // A new setup with the same tool sets just the behavior.
        if (!last || last->tool != setup->tool)
            setTool(*setup);
        if (last != setup)
            setBehavior(*setup);
        cut(move);
        last = setup;
    }
    // The loop simulates only what came before a move, so the last group is left for here; a
    // program without moves never simulates.
    if (last)
        simulate();
}
} // namespace

Program::Reports Program::Simulate(qdvEngine& engine, const wchar_t* threads) const
{
    // Belongs to no engine, so it outlasts this one unless it is set back at the end, and
    // simulations that run at the same time would share it.
    qdDebugSettings::SetValue(L"ParallelSolidThreadCount", threads);
    engine.ForceDataModel(model);
    engine.SetPrecision(static_cast<float>(precision));
    engine.SetCuttingTolerance(static_cast<float>(kTolerance / 2));
    engine.SetSafetyDistance(static_cast<float>(kSafetyDistance));
    const cadcam::qdTPoint3d<float> corner(GetCorner(border));
    const cadcam::qdTPoint3d<float> oppositeCorner(GetCorner(kSize - border));
    // A blank needs setBlank as well, because calling an empty function throws.
    if (blank)
        setBlank(engine, corner, oppositeCorner);
    else
        engine.SetStockCube(corner, oppositeCorner, corner, oppositeCorner);
    engine.SetTurningRotaryAxis(static_cast<VerifierUtil::TurningRotaryAxis>(stockAxis));
    for (const Switch* option : switches)
        option->set(engine);
    std::vector<const Mill*> magazine;
    std::vector<VerifierUtil::qdSetToolParameters> tools;
    // Both lists grow together, so a tool's place in the magazine is also its index among the
    // tools and the number that SetCurrentCutTool gets. Moves that share a tool add it once.
    for (const Move& move : moves)
        if (const Mill* const tool = move.setup->tool.get(); std::ranges::find(magazine, tool) == magazine.end())
        {
            magazine.push_back(tool);
            tools.push_back({tool->Make()});
        }
    if (hasMagazine)
        engine.SetTools(tools);
    std::ptrdiff_t selected = 0;
    std::size_t steps = 0;
    double lastPrecision = precision;
    std::ostringstream text;
    VerifierUtil::VerificationResult last;
    Run(
        *this,
        [&](const Setup& setup)
        {
            selected = std::ranges::find(magazine, setup.tool.get()) - magazine.begin();
            hasMagazine ? engine.SetCurrentCutTool(selected) : engine.SetTool(tools[selected].tool, 0);
        },
        [&](const Setup& setup)
        {
            engine.SetToolBehavior(setup.GetBehavior(origin), hasMagazine);
            engine.SetTurningSpindleMode(
                setup.turnsStock ? VerifierUtil::TURNING_SPINDLE_ON : VerifierUtil::TURNING_SPINDLE_OFF);
        },
        [&](const Move& move)
        {
            engine.SetRapidMode(move.isRapid);
            steps = move.steps.size();
            const auto make = [&](const Move& made)
            {
                // Forgets the move before, so that in the end only the last move is reported.
                last = {};
                if (made.change)
                    made.change(engine);
                for (const auto& step : made.steps)
                    if (isBuffered)
                        engine.BufferMove(*step);
                    else
                    {
                        engine.SimulateMove(*step);
                        VerifierUtil::VerificationResult result;
                        engine.GetVerificationResult(result);
                        AddReport(result, last);
                    }
            };
            // The restore point takes back this move and the program's first one. The real move is
            // made after that, so its report is the one that stays.
            if (pause == Pause::Undo)
            {
                const misc::qdstring before = engine.CreateRestorePoint();
                make(move);
                make(moves.front());
                engine.Restore(before);
            }
            make(move);
        },
        [&]
        {
            if (isBuffered)
            {
                std::vector<VerifierUtil::VerificationResult> results;
                engine.SimulateBufferedCuts(results);
                for (const VerifierUtil::VerificationResult& result : results)
                    text << result.collisionFlags << (result.addedMaterial ? " adds" : "")
                         << (result.maybeCollision ? " may collide" : "") << '\n';
                // Picks the results of the last move from the end: after moves of 1 and 3 steps,
                // the last 3 of 4. There must be at least as many results as steps. A move that
                // has a change in place of steps takes none.
                for (const auto& result : std::span(results).last(steps))
                    AddReport(result, last);
            }
            // Read before the pause, which may set another precision than the one these moves were
            // cut with.
            lastPrecision = engine.GetPrecision();
            Rest(*this, engine);
            if (hasMagazine)
                engine.SetCurrentCutTool(selected); // a saved simulation begins with the first one
        });
    engine.OnSimulationEnded();
    qdDebugSettings::SetValue(L"ParallelSolidThreadCount", L"0");
    // Without buffering this is the only line of the text; collisions then show in the last report
    // alone.
    text << Print(engine.GetCurrentStockVolume()) << " are left\n";
    return {text.str(), last, lastPrecision};
}

std::optional<bool> Program::FindMaterial(const Vector& place, double tolerance) const
{
    // How deep the place is below the nearest face of the cube: with a border of 0.5, {1, 8, 15}
    // is 1 from two faces of the full size, so 0.5 deep. Outside it is negative.
    const auto [low, high] = std::minmax({place.x, place.y, place.z});
    const double depth = std::min(low, kSize - high) - border;
    // Near a face the answer stays open. Clearly outside there is nothing, but with a blank that
    // stays open too.
    if (depth < tolerance)
        return depth > -tolerance || blank ? std::nullopt : std::optional(false);
    // Without a blank, a place that got here is well inside the cube, for which any large depth
    // will do.
    const double outside = blank ? blank->GetDistance(blankPose.Locate(place), kFlute) : -kSize;
    std::optional<bool> isThere;
    if (std::abs(outside) >= tolerance)
        isThere = outside < 0;
    for (const Move& move : moves)
    {
        // An open answer equals neither true nor false, so such a place still goes through the
        // moves. One that already has what the move would leave is skipped, which saves the
        // search.
        if (isThere == move.setup->adds || !move.ComesNearer(place, tolerance))
            continue;
        // With a tolerance of 0.1, a tool that passes at 0.05 leaves the answer open, and a later
        // one that goes 0.2 deep settles it again.
        if (move.ComesNearer(place, -tolerance))
            isThere = move.setup->adds;
        else
            isThere.reset();
    }
    return isThere;
}

// Indexed by Pause, so the order must be the same and each value before Count needs a text.
constexpr const char* kPauses[] = {"", "each undone with another one and made again", "then saved and loaded",
    "then simulated again with another precision", "then zoomed to a part"};

std::string Program::GetText() const
{
    constexpr const char* kModels[] = {"", "FIELD", "EXTFIELD", "DEXELBLOCK"};
    // The cube's call takes the corners twice. A blankText therefore has to end where just the two
    // corners and the closing bracket are still to come.
    const std::string corners = Print(GetCorner(border)) + ", " + Print(GetCorner(kSize - border));
    std::ostringstream text;
    text << "engine.ForceDataModel(VerifierUtil::QDV_FM_" << kModels[model] << ");\n"
         << "engine.SetPrecision(" << precision << ");\n"
         << "engine.SetCuttingTolerance(" << kTolerance / 2 << ");\n"
         << "engine.SetSafetyDistance(" << kSafetyDistance << ");\n"
         << "engine." << (blank ? blankText : "SetStockCube(" + corners + ", ") << corners << ");\n";
    for (const Switch* option : switches)
        text << "engine." << option->text << ";\n";
    if (stockAxis > 0)
        text << "engine.SetTurningRotaryAxis(VerifierUtil::"
             << "XYZ"[stockAxis] << "_AXIS);\n";
    if (hasMagazine)
        text << "// SetTools with all tools, then SetCurrentCutTool in place of SetTool\n";
    // What the text has said so far, so that the mode is printed only when it changes, while
    // Simulate sets it with each setup.
    bool turnsStock = false;
    Run(
        *this, [&](const Setup& setup) { text << "engine.SetTool(" << setup.tool->GetText() << ".Make(), 0);\n"; },
        [&](const Setup& setup)
        {
            text << "engine.SetToolBehavior(" << setup.GetText(origin) << ", false);\n";
            if (std::exchange(turnsStock, setup.turnsStock) != setup.turnsStock)
                text << "engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_O"
                     << (setup.turnsStock ? "N" : "FF") << ");\n";
        },
        [&](const Move& move)
        {
            // The move's text has to begin with the name of the call, so that "Cut(" can become
            // "BufferedCut(".
            text << (move.isRapid ? "rapid: " : "") << "engine." << (isBuffered && !move.change ? "Buffered" : "")
                 << move.text << ";\n";
        },
        [&]
        {
            text << (isBuffered ? "engine.SimulateBufferedCuts(results);" : "") << " // "
                 << kPauses[static_cast<int>(pause)] << '\n';
        });
    return text.str();
}
} // namespace Verifier::Programs
