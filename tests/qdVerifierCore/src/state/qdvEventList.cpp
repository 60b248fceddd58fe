/*
 * Checks that events stay attached to the right moves while moves are discarded and restored.
 * Events that write a letter are added at given move indices, and Replay walks the list as a
 * player would, writing each index before the letters applied there. One string such as "0a3bc7d"
 * thus shows position, grouping and order together. The events hold a reference to the fixture's
 * text, so list and text must belong to the same test.
 */
#include "qdVerifierCore/src/state/qdvEventList.h"

#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "tests/GetError.h"

#include <gtest/gtest.h>

#include <string>

namespace Verifier
{
namespace
{
/// Writes its letter when it is applied.
class LetterEvent : public SimulationEvent
{
public:
    LetterEvent(char letter, std::string& text) : m_letter(letter), m_text(text) {}

    void Apply(const SimulationEventContext& context) const override { m_text += m_letter; }

private:
    char m_letter;
    std::string& m_text;
};

class EventListTest : public testing::Test
{
protected:
    /// One event for each index, with the letters a, b, c...
    void AddAt(std::initializer_list<std::uint64_t> moveIndices)
    {
        for (const std::uint64_t moveIndex : moveIndices)
            m_list.AddEvent(misc::MakeAutoPointer<LetterEvent>(m_nextLetter++, m_text), moveIndex);
    }

    /// All events by the moves before which they happen.
    std::string Replay()
    {
        const qdvSimulationList simulationList;
        qdvFieldWorkpiece workpiece;
        m_text.clear();
        // GetNextEventIndex(i) gives the first index from i on that has events, i itself included.
        // The ++i is therefore needed to get past the group just applied, or the loop would find
        // it again forever.
        for (std::uint64_t i = 0; (i = m_list.GetNextEventIndex(i)) != qdvEventList::kNoEvent; ++i)
        {
            m_text += std::to_string(i);
            m_list.ApplyEventsAt({i, simulationList, workpiece, false});
        }
        return m_text;
    }

    qdvEventList m_list;
    std::string m_text;
    char m_nextLetter = 'a';
};
} // namespace

TEST_F(EventListTest, AppliesEventsBeforeTheirMove)
{
    EXPECT_EQ(Replay(), "");
    AddAt({0, 3, 3, 7});
    // b and c share index 3, so the number appears once and the two keep the order in which they
    // were added.
    EXPECT_EQ(Replay(), "0a3bc7d");
    EXPECT_EQ(m_list.GetNextEventIndex(4), 7u);
    EXPECT_EQ(m_list.GetNextEventIndex(8), qdvEventList::kNoEvent);
    EXPECT_EQ(
        GetError([&] { m_list.AddEvent(nullptr, 8); }), "Verifier::qdvEventList::AddEvent: Cannot attach null event!");
    EXPECT_EQ(m_list.GetItems().size(), 4u);
}

TEST_F(EventListTest, KeepsTheEventsOfDiscardedMoves)
{
    AddAt({3, 10, 10, 12, 13});
    // Events behind the cut move to it instead of vanishing: DiscardFrom(12) brings e from 13 to
    // 12, where it follows d. The cases work on one list in turn, so the indices have to fall.
    const std::pair<std::uint64_t, const char*> expected[] = {
        {13, "3a10bc12d13e"}, {12, "3a10bc12de"}, {10, "3a10bcde"}, {5, "3a5bcde"}, {2, "2abcde"}};
    for (const auto& [moveIndex, replay] : expected)
    {
        m_list.DiscardFrom(moveIndex);
        EXPECT_EQ(Replay(), replay);
    }
}

TEST_F(EventListTest, RestoresEventsWithTheirMoves)
{
    AddAt({3, 5});
    m_list.CreateRestorePoint(0);
    AddAt({7});
    // Moves b from 5 and c from 7 to 4. Restore(0) must undo both this and the adding of c.
    m_list.DiscardFrom(4);
    EXPECT_EQ(Replay(), "3a4bc");
    m_list.CreateRestorePoint(1);
    m_list.Restore(0);
    EXPECT_EQ(Replay(), "3a5b");
    // Going back to point 0 did not delete point 1, so the list can also go forward again.
    m_list.Restore(1);
    EXPECT_EQ(Replay(), "3a4bc");
}
} // namespace Verifier
