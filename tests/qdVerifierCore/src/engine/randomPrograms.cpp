/*
 * Runs programs that are drawn from a number through the engine and expects its judges to find no
 * fault. The judges, FindFault for nails, FindFaultInSurface for surfaces and FindFaultInChange
 * for two programs that differ slightly, answer with a text that is empty when all is well. The
 * random tests take a block of consecutive numbers from GetFirstNumber, shorten a program whose
 * fault they can repeat, and print it beside its number. The chosen tests draw fixed numbers by
 * the same calls, so a number that a random test reports can be added to their lists as it is.
 */
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/JudgeProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/JudgeSurface.h"

#include <gtest/gtest.h>

#include <functional>
#include <utility>

namespace
{
using namespace Verifier::Programs;

/// Leaves out all moves that a fault doesn't need.
void Shorten(Program& program, const std::function<std::string(const Program&)>& findFault = FindFault)
{
    // Goes from the end, so that erasing a move doesn't shift those still to be tried. With three
    // moves i is 2, 1 and 0, and with none the loop body isn't entered. One pass is made: a move
    // that was needed at its turn isn't tried again after earlier ones are gone.
    for (std::size_t i = program.moves.size(); i-- > 0;)
    {
        const Move move = program.moves[i];
        program.moves.erase(program.moves.begin() + i);
        // No fault without this move means that it is needed, so it returns to its old place, as
        // the order of moves matters. The texts aren't compared: a different fault that shows up
        // on the way keeps the move out as well.
        if (findFault(program).empty())
            program.moves.insert(program.moves.begin() + i, move);
    }
}

/// The first number of this run's programs, another one each time when the tests are shuffled.
unsigned GetFirstNumber(unsigned count)
{
    const int seedOfRun = testing::UnitTest::GetInstance()->random_seed();
    // GoogleTest gives a run its own seed when it shuffles, and a new one at each repetition;
    // otherwise the flag counts, which is 0 unless someone sets it. The factor keeps the blocks of
    // neighbouring seeds apart: with a count of 25, seed 7 covers 175 to 199 and seed 8 begins at
    // 200.
    return (GTEST_FLAG_GET(shuffle) ? seedOfRun : GTEST_FLAG_GET(random_seed)) * count;
}

/// A short time of this runs with the other tests. To look for more, let it go on with new numbers:
///     engine_tests --gtest_filter='RandomPrograms.*' --gtest_shuffle --gtest_repeat=-1
TEST(RandomPrograms, LeaveTheStockWhereNoToolWas)
{
    constexpr unsigned kCount = 25;
    const unsigned first = GetFirstNumber(kCount);
    for (unsigned seed = first; seed < first + kCount; ++seed)
    {
        Program program = DrawProgram(seed);
        if (FindFault(program).empty())
            continue;
        // The fault is looked for again afterwards, since the shorter program may have another
        // text than the full one. The number still draws the full program.
        Shorten(program);
        ADD_FAILURE() << FindFault(program) << " after " << seed << "\n" << program.GetText();
    }
}

/// Faults that need a nail at just the wrong place.
TEST(ChosenPrograms, LeaveTheStockWhereNoToolWas)
{
    constexpr std::pair<unsigned, const char*> kPrograms[] = {
        {6110015, "an endless wire that turns over"},
        {9010834, "threads whose flanks run along a nail"},
        {41001774, "a cone that leaves a nail after a long way along it"},
        {9021951, "a bull-nose mill that turns on a way nearly along its nails"},
        {82500546, "a mill that follows a turning stock and whose rim runs along a nail"},
        {70000434, "a cone that turns faster than it goes, on one thread and on four"},
        {98410418, "a mill that swings, whose tip goes another way than its upper part"},
        {140013267, "arcs whose steps leave nails to each other"},
        {514001246, "an arc whose steps pass some of the nails that lose the same"},
        {102000503, "a mesh that goes along its nails, and whose shaft is at some of them first"},
        {2442001927, "a mill on a thread, whose long shaft ends its way nearly along a nail"},
        {2986101317, "an endless wire that turns on a long way, and follows it as closely as the host wants"},
        {2520001814, "a ball mill that swings, and meets nails with its ball or its shaft along the way"},
    };
    for (const auto& [number, what] : kPrograms)
        EXPECT_EQ(FindFault(DrawProgram(number)), "") << what;
    constexpr unsigned kDisturbed = 97506233; // an upright mill whose ends may wait in all rows but one
    // One number draws both the program and its disturbance, as in ChangeAsLittleAsTheirPlaces.
    // Both calls are needed to repeat a number from there.
    EXPECT_EQ(FindFault(DrawRoundProgram(kDisturbed, DrawDisturbance(kDisturbed))), "");
}

/// Places are never quite where they should be, and that must not matter.
TEST(RandomPrograms, ChangeAsLittleAsTheirPlaces)
{
    constexpr unsigned kCount = 12;
    const unsigned first = GetFirstNumber(kCount);
    for (unsigned seed = first; seed < first + kCount; ++seed)
    {
        const Disturbance disturbance = DrawDisturbance(seed);
        Program program = DrawRoundProgram(seed, disturbance);
        const double reach = disturbance.GetReach();
        // The same number without a disturbance is the measure. This check doesn't end the round,
        // so the disturbed program is also judged alone below. Shorten serves that second check; a
        // fault in the change is printed with the whole program.
        EXPECT_EQ(FindFaultInChange(DrawRoundProgram(seed, {}), program, reach), "")
            << "after " << seed << ", off by " << reach << '\n'
            << program.GetText();
        if (FindFault(program).empty())
            continue;
        Shorten(program);
        ADD_FAILURE() << FindFault(program) << " after " << seed << '\n' << program.GetText();
    }
}

/// Whoever changes surfaces lets this go on with new numbers, as above.
TEST(RandomPrograms, ShowOneSurfaceWhoeverAsks)
{
    constexpr unsigned kCount = 12;
    const unsigned first = GetFirstNumber(kCount);
    for (unsigned seed = first; seed < first + kCount; ++seed)
    {
        // The judge of surfaces takes the number besides the program. Binding it here lets Shorten
        // judge every shorter program with the same number.
        const auto findFault = [seed](const Program& program) { return FindFaultInSurface(program, seed); };
        Program program = DrawProgram(seed);
        if (findFault(program).empty())
            continue;
        // The judge must be passed on. With the default one, a program whose nails are right would
        // get back every move, and nothing would be shortened.
        Shorten(program, findFault);
        ADD_FAILURE() << findFault(program) << " after " << seed << "\n" << program.GetText();
    }
}

TEST(ChosenPrograms, ShowOneSurfaceWhoeverAsks)
{
    // The numbers go beyond the range of a signed 32-bit integer, so they have to stay unsigned.
    constexpr std::pair<unsigned, const char*> kPrograms[] = {
        {371300463, "a corner beside its cell, of a stock that turns"},
        {730000078, "a height field that is cut through, without kinds"},
        {730000261, "a mesh in a box beside a refined part"},
        {710000125, "chunks that hang together in a refined part"},
        {771000085, "chunks that hang together along a sheet"},
        {840001768, "chunks whose border lies elsewhere in a refined part"},
        {500700036, "a corner of walls with a fillet, of a height field"},
        {3500000045, "a border between colours on a steep wall, where finer nails show it"},
        {800206336, "a wall of a height field that ends beside an edge"},
        {2846731085, "a wall of a height field that ends at the stock's side"},
        {931001919, "chunks that hang together deep in a refined part"},
        {960300416, "chunks that hang together all along a refined part"},
        {2230220185, "chunks that touch beside a narrow gap in a refined part"},
        {2400001476, "chunks that touch where a refined part ends"},
        {2441011096, "chunks that hang together up to where a refined part ends"},
        {2560000347, "chunks between others all along a refined part"},
        {2710001231, "three chunks that hang together in a refined part"},
        {3501900101, "chunks that hang together in a bent sheet beside a refined part"},
        {3502101510, "chunks that touch where they hang together in a refined part"},
        {2501000004, "a sheet that hangs together with another chunk all around in a refined part"},
        {959000157, "pieces that only a refined part knows, far from all chunks"},
        {2620000891, "a piece that only a refined part knows, far above a chunk"},
        {2431000280, "a rod whose radius is one and a half nail distances"},
        {2796001744, "a narrow rim above a wide hollow, both turned"},
        {956002015, "a film that ends beside a refined part"},
        {840000506, "a tip that a reduced mesh would lose"},
        {2433060335, "the top of a thin wall that a reduced mesh would lose between its ends"},
        {840002817, "the mouth of a hole that a reduced mesh would span"},
        {2212000331, "an edge above a hollow of a reduced mesh"},
        {2203000003, "a fold that a reduced mesh would deepen"},
        {2203000536, "a tip between upright nails, where a slope meets a wall that none of them knows"},
        {2780003003, "a film between an added body and a cut, beside a floor"},
        {861000125, "a splinter that a reduced mesh would cut"},
        {840001499, "a barrel mill that reaches below a height field"},
        {957000246, "the walls of two holes that touch"},
        {1180000546, "a height field that knows its tools, not their moves"},
        {1230000315, "finer cells of a height field beside one whose edge is straight"},
        {2225100452, "finer cells of a height field that know other nails across their edge"},
        {2431020261, "cells of a height field that are divided twice beside its side"},
        {2620000146, "places of finer cells of a height field that fall together with a nail's top"},
    };
    for (const auto& [number, what] : kPrograms)
        EXPECT_EQ(FindFaultInSurface(DrawProgram(number), number), "") << what;
}
} // namespace
