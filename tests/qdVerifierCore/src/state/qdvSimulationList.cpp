/*
 * Checks that the simulation list keeps its moves, tools, parameters, events and statistics in
 * step, and that the player can follow it back and forth. Parameters and tool changes are bound to
 * the number of moves present when they are set, so discarding moves has to shift them. List and
 * player have separate restore points; the tests create and restore them in pairs with the same
 * number.
 */
#include "qdVerifierCore/src/state/qdvSimulationList.h"

#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "qdVerifierCore/src/state/SimulationEvent.h"
#include "qdVerifierCore/src/state/qdvSimulationPlayer.h"
#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "tests/GetError.h"
#include "tests/qdVerifierCore/src/tooltraces/GenericToolBuilder.h"
#include "tools/mills/qdEndMill.h"

#include <gtest/gtest.h>

namespace Verifier
{
namespace
{
const MATH::Frame<float> kPosition{{1, 2, 3}, {}};

class SimulationListTest : public testing::Test
{
protected:
    // AppendMoves cuts with tool 0, and a move whose tool is not in the list is refused, so each
    // test starts with one tool.
    SimulationListTest() { AppendTool(); }

    void AppendTool()
    {
        // The count before appending is the place that the new tool will take: 0 for the first, 1
        // for the next.
        const auto index = static_cast<std::int32_t>(m_list.GetToolList().GetCount());
        const auto mill = misc::MakeAutoPointer<cadcam::qdEndMill>();
        m_list.AppendTool(misc::MakeAutoPointer<qdvTool>(mill, index), {});
    }

    void AppendMoves(int count)
    {
        qdvAdditionalMoveParameters parameters;
        parameters.cutToolIndex = 0;
        for (int i = 0; i < count; ++i)
            m_list.AppendMove(new qdvToolMove(qdvGeneralLinearToolTrace({}, {{1, 0, 0}, {}}), parameters));
    }

    void SetTolerance(float tolerance)
    {
        qdvTimeTrackedParameters parameters;
        parameters.cuttingTolerance = tolerance;
        m_list.SetParameters(parameters);
    }

    float GetToleranceAt(std::uint64_t moveIndex) const
    {
        return m_list.GetParameterList().GetParametersAt(moveIndex).cuttingTolerance;
    }

    qdvSimulationList m_list;
    // Built from the list, so it must be declared after it: members are initialised in the order
    // of their declaration.
    qdvSimulationPlayer m_player{m_list};
};
} // namespace

TEST_F(SimulationListTest, KeepsChangesWhenMovesAreDiscarded)
{
    // A tolerance holds from the next appended move on: 1 for moves 0 and 1, 2 for moves 2 and 3,
    // and 3 from move 4.
    SetTolerance(1);
    AppendMoves(2);
    SetTolerance(2);
    AppendMoves(2);
    m_list.RememberActiveToolBase(0);
    SetTolerance(3);
    AppendMoves(1);
    // Four moves were there when the tool base was remembered, so the change happens before move
    // 4.
    EXPECT_EQ(m_list.GetEventList().GetNextEventIndex(0), 4u);
    EXPECT_EQ(GetToleranceAt(3), 2);

    // Keeps moves 0 to 2. The tool change and tolerance 3, both set at 4, slide to 3 and so apply
    // to the move appended next, while move 2 keeps tolerance 2.
    m_list.DiscardMoves(3);
    AppendMoves(1);
    EXPECT_EQ(m_list.GetMoveList().GetCount(), 4u);
    EXPECT_EQ(m_list.GetEventList().GetNextEventIndex(0), 3u);
    EXPECT_TRUE(misc::DynamicCast<ToolChangeEvent>(m_list.GetEventList().GetItems()[0].event));
    EXPECT_EQ(GetToleranceAt(2), 2);
    EXPECT_EQ(GetToleranceAt(3), 3);

    // Forgetting the moves drops the events too, but the last tolerance stays as the start value
    // for what follows. Clear resets that as well.
    m_list.ForgetMoves();
    EXPECT_TRUE(m_list.GetMoveList().IsEmpty());
    EXPECT_EQ(m_list.GetEventList().GetNextEventIndex(0), qdvEventList::kNoEvent);
    EXPECT_EQ(GetToleranceAt(0), 3);
    m_list.Clear();
    EXPECT_EQ(GetToleranceAt(0), 0);
}

TEST_F(SimulationListTest, GoesBackAsAWhole)
{
    AppendMoves(2);
    m_player.SetActiveToolPos(0, kPosition);
    m_player.CreateRestorePoint(0);
    m_list.CreateRestorePoint(0);
    EXPECT_FALSE(m_list.HasChangesSinceRestorePoint());

    SetTolerance(1);
    // A changed parameter counts as a change even though no move has been added yet.
    EXPECT_TRUE(m_list.HasChangesSinceRestorePoint());
    AppendTool();
    m_player.SetActiveToolBase(1);
    // The player's active base and the list's event are set separately. The event lands at 2,
    // since two moves exist at this time.
    m_list.RememberActiveToolBase(1);
    AppendMoves(3);
    m_player.SetNextMoveToSimulate(5);
    m_player.CreateRestorePoint(1);
    m_list.CreateRestorePoint(1);

    m_list.Restore(0);
    m_player.Restore(0);
    EXPECT_EQ(m_list.GetToolList().GetCount(), 1u);
    EXPECT_EQ(m_player.GetActiveToolBase(), 0u);
    EXPECT_EQ(m_player.GetActiveToolPos(0), kPosition);
    EXPECT_EQ(GetToleranceAt(2), 0);
    EXPECT_EQ(m_list.GetEventList().GetNextEventIndex(0), qdvEventList::kNoEvent);
    EXPECT_TRUE(m_player.IsAtEnd());
    // SetNextMoveToSimulate was not called before point 0, yet after going back the player stands
    // behind both moves of the restored list and not at 0.
    EXPECT_EQ(m_player.GetNextMoveToSimulate(), 2u);

    m_list.Restore(1);
    m_player.Restore(1);
    EXPECT_EQ(m_player.GetActiveToolBase(), 1u);
    // Moving the base to 1 made tool 0 inactive and dropped its position, and point 1 remembers it
    // that way. Reading an inactive tool gives a default frame and does not throw.
    EXPECT_EQ(m_player.GetActiveToolPos(0), MATH::Frame<float>());
    EXPECT_EQ(GetToleranceAt(2), 1);
    EXPECT_EQ(m_list.GetEventList().GetNextEventIndex(0), 2u);
    EXPECT_EQ(m_player.GetNextMoveToSimulate(), 5u);
}

TEST_F(SimulationListTest, KnowsTheToolsThatComeBack)
{
    const auto append = [this](double radius)
    {
        const auto tool = GenericToolBuilder().Add(qdvToolElementType::Flute, radius, 0, 20).Build();
        m_list.AppendTool(misc::MakeAutoPointer<qdvTool>(tool, 1), {});
    };
    // Asks for element 0 of tool 1, the place that is filled twice below.
    const auto getDiameter = [this] {
        return m_list.GetAdditionalToolData().GetToolElementProfileData({1, 0}).GetDiameter();
    };

    m_list.CreateRestorePoint(0);
    append(5);
    m_list.CreateRestorePoint(1);
    // Frees index 1, which then goes to a tool of radius 2. The precomputed data has to change
    // along with the tools, or Restore(1) would still report diameter 4 instead of 10.
    m_list.Restore(0);
    append(2);
    EXPECT_EQ(getDiameter(), 4);
    m_list.Restore(1);
    EXPECT_EQ(getDiameter(), 10);
}

TEST_F(SimulationListTest, ForgetsTheKindOfMovesThatAreTakenBack)
{
    const auto hasOtherMoves = [this] { return m_list.GetWireMoveStatistics().GetFlags().otherMoveSeen; };
    m_list.CreateRestorePoint(0);
    AppendMoves(1);
    EXPECT_TRUE(hasOtherMoves());
    // Going back takes the statistics along, so the kind of move seen after the point is unknown
    // again.
    m_list.Restore(0);
    EXPECT_FALSE(hasOtherMoves());
    AppendMoves(1);
    // Unlike Restore, this keeps the statistics: the moves are gone, but they still count as seen.
    m_list.ForgetMoves();
    EXPECT_TRUE(hasOtherMoves());
}

TEST_F(SimulationListTest, KnowsWhereTheActiveToolsStand)
{
    AppendTool();
    AppendTool();
    // The tools from the base to the end of the list are active, here 1 and 2 of three. That is
    // why setting a position for tool 0 throws below.
    m_player.SetActiveToolBase(1);
    m_player.SetActiveToolPos(2, kPosition);
    // Setting the same base again must not reset the positions, or tool 2 would lose the one it
    // just got.
    m_player.SetActiveToolBase(1); // no change
    EXPECT_EQ(m_player.GetActiveToolPos(1), MATH::Frame<float>());
    EXPECT_EQ(m_player.GetActiveToolPos(2), kPosition);
    EXPECT_THROW(m_player.SetActiveToolPos(0, kPosition), misc::qdException);

    // A base equal to the number of tools is allowed and leaves none active. Positions then read
    // as default frames and can't be set.
    m_player.SetActiveToolBase(3); // no active tools
    EXPECT_EQ(m_player.GetActiveToolPos(2), MATH::Frame<float>());
    EXPECT_THROW(m_player.SetActiveToolPos(2, kPosition), misc::qdException);
}

TEST_F(SimulationListTest, RefusesWhatIsNotThere)
{
    // The default parameters name no tool of the list. The refused move must leave the move list
    // empty.
    EXPECT_EQ(GetError([&] { m_list.AppendMove(new qdvToolMove(qdvGeneralLinearToolTrace({}, {}), {})); }),
        "Could not get tool-entry from tool-list! Index is not valid!");
    EXPECT_TRUE(m_list.GetMoveList().IsEmpty());
    EXPECT_EQ(GetError([&] { m_list.AppendTool(nullptr, {}); }),
        "Verifier::qdvSimulationList::AppendTool: Can't append null-pointer to tool-list!");
    EXPECT_EQ(GetError([&] { m_list.RememberActiveToolBase(2); }),
        "Verifier::qdvSimulationList::RememberActiveToolBase: "
        "Active tool-base-index is out of range and can't be saved!");
    // An index equal to the move count is valid and means the end, as 5 is with five moves in
    // GoesBackAsAWhole. Here there are no moves, so 1 is already too far.
    EXPECT_EQ(GetError([&] { m_player.SetNextMoveToSimulate(1); }),
        "Verifier::qdvSimulationPlayer::SetNextMoveToSimulate: "
        "NextMoveToSimulate-index must not be greater than current vector-size!");
    // With one tool the bases 0 and 1 are in range, so 2 is the first to be refused.
    EXPECT_EQ(GetError([&] { m_player.SetActiveToolBase(2); }),
        "Verifier::qdvSimulationPlayer::SetActiveToolBase: "
        "Active tool-base-index is out of range and can't be set!");
    // An index outside the tool list throws even when reading, in contrast to a tool that is
    // merely inactive.
    EXPECT_EQ(GetError([&] { m_player.GetActiveToolPos(1); }),
        "Verifier::qdvSimulationPlayer::GetActiveToolPos: Could not get last tool-position! Index is not valid!");
    EXPECT_EQ(GetError([&] { m_player.SetActiveToolPos(1, {}); }),
        "Verifier::qdvSimulationPlayer::SetActiveToolPos: Could not update last tool-position! Index is not valid!");
}
} // namespace Verifier
