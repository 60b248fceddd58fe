/*
 * Checks how a move list is shortened, extended, copied and restored. Where order matters, moves
 * are told apart by the number that AppendStep puts into their parameters; where sharing matters,
 * by their address and reference count.
 */
#include "qdVerifierCore/src/state/qdvMoveList.h"

#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"

#include <gtest/gtest.h>

namespace Verifier
{
namespace
{
/// A step in x; the move's number tells how many moves were made before it.
void AppendStep(qdvMoveList& list, std::int32_t number)
{
    const float x = number;
    qdvAdditionalMoveParameters parameters;
    parameters.moveNumber = number;
    list.AppendMove(new qdvToolMove(qdvGeneralLinearToolTrace({{x, 0, 0}, {}}, {{x + 1, 0, 0}, {}}), parameters));
}

std::vector<std::int32_t> GetNumbers(const qdvMoveList& list)
{
    std::vector<std::int32_t> numbers;
    for (std::uint64_t i = 0; i < list.GetCount(); ++i)
        numbers.push_back(list.GetMoveUnsafe(i).GetParameters().moveNumber);
    return numbers;
}
} // namespace

TEST(qdvMoveList, KeepsTheFirstMovesAndGoesOn)
{
    qdvMoveList list;
    for (int number = 0; number < 5; ++number)
        AppendStep(list, number);
    // The argument is the number of moves to keep, not the number to drop: moves 0, 1 and 2 stay.
    list.DiscardMoves(3);
    list.DiscardMoves(4); // more than there are
    AppendStep(list, 5);
    EXPECT_EQ(GetNumbers(list), (std::vector<std::int32_t>{0, 1, 2, 5}));
    EXPECT_EQ(list.GetMoveUnsafe(3).GetTrace().GetEndPosition().position.x, 6);
}

TEST(qdvMoveList, SharesMovesWithItsCopiesAndRestorePoints)
{
    qdvMoveList list;
    AppendStep(list, 0);
    list.CreateRestorePoint(0);
    AppendStep(list, 1);
    // This reference of the test's own keeps the move alive after both lists are cleared, so that
    // its count can still be read.
    const boost::intrusive_ptr<qdvToolMove> move(&list.GetMoveUnsafe(1));
    list.CreateRestorePoint(1);

    qdvMoveList copy = list;
    list.Restore(0);
    EXPECT_EQ(list.GetCount(), 1u);
    list.Restore(1);
    // The same address shows that restoring brings back the move itself and not an equal one.
    EXPECT_EQ(&list.GetMoveUnsafe(1), move.get());
    copy.Restore(0);
    copy.Restore(1);
    EXPECT_EQ(&copy.GetMoveUnsafe(1), move.get());

    list.Clear();
    copy.Clear();
    // Clearing must also release what the restore points hold, in the list and in its copy.
    // Otherwise the count would stay above the one reference held here.
    EXPECT_EQ(move->GetRefCount(), 1u);
}
} // namespace Verifier
