/*
 * Checks that passes, slices and sections show their moves as one row, whatever the nesting, and
 * that adding or inserting a move puts it into the right container. Moves are told apart by their
 * codes, which GetCodes joins into a string. The last test covers the fits themselves and their
 * deep copies.
 */
#include "cadio/toolpath/qdTPHelixFit.h"
#include "cadio/toolpath/qdTPPass.h"
#include "qdVerifierGeom/qdTijkCoordSystem3d.h"
#include "tests/GetError.h"
#include "tests/cadio/toolpath/MoveTesting.h"

#include <gtest/gtest.h>

namespace cadcam
{
namespace
{
misc::qdAutoPointer<qdTPHelixFit> MakeHelixFit(std::initializer_list<int> codes)
{
    qdTPSectionFit::Moves moves;
    for (const int code : codes)
        moves.push_back(MakeMove(code));
    // The helix is the same for any codes and does not pass through the moves, which all lie at
    // the origin. The start move with code 0 is not part of the row.
    const qdTPHelixFit::Helix helix(
        {1, 0, 1}, misc::MakeAutoPointer<geoDef::qdTijkCoordSystem3d<double>>(qdTPoint3d<double>{},
                       qdTPoint3d<double>{1, 0, 0}, qdTPoint3d<double>{0, 1, 0}, qdTPoint3d<double>{0, 0, 1}));
    return misc::MakeAutoPointer<qdTPHelixFit>(MakeMove(0), helix, qdTPHelixFit::Tolerance{0.1, 1}, moves);
}

TEST(ToolpathContainers, BringWhatAMoveNeeds)
{
    qdTPPass pass;
    EXPECT_EQ(pass.begin(), pass.end());
    // The first move makes the pass create a slice, a contour and a fit. The next two must go into
    // the same ones, so each level has one child afterwards.
    pass.AddMoveAtEnd(MakeMove(2));
    pass.AddMoveAtEnd(MakeMove(3));
    pass.AddMoveAtBeginning(MakeMove(1));
    EXPECT_EQ(GetCodes(pass), "1 2 3 ");

    ASSERT_EQ(pass.GetChildren().size(), 1u);
    const qdTPSlice& slice = *pass.GetChildren().front();
    ASSERT_EQ(slice.GetChildren().size(), 1u);
    const qdTPSection& section = *slice.GetChildren().front();
    EXPECT_TRUE(dynamic_cast<const qdTPContour*>(&section));
    EXPECT_EQ(section.GetChildren().size(), 1u);
}

TEST(ToolpathContainers, AreOneRowOfMoves)
{
    qdTPPass pass;
    for (int slice = 0; slice < 4; ++slice)
    {
        pass.AddChild(misc::MakeAutoPointer<qdTPSlice>());
        for (int section = 0; section < slice; ++section) // the first slice is empty
        {
            const auto contour = misc::MakeAutoPointer<qdTPContour>();
            contour->AddChild(misc::MakeAutoPointer<qdTPPolyLineFit>());
            // The second section of a slice keeps an empty fit, so walking has to skip empty fits
            // as well as the empty slice. Slice 2 gives only 20, slice 3 gives 30 and 32.
            if (section != 1)
                contour->AddMoveAtEnd(MakeMove(10 * slice + section));
            pass.GetChildren().back()->AddChild(contour);
        }
    }
    EXPECT_EQ(GetCodes(pass), "10 20 30 32 ");

    const auto third = std::next(pass.begin(), 2);
    // Inserting before 30 puts the move into the slice of 30, not at the end of the slice of 20.
    // The iterator third stays valid and still points at 30.
    const auto inserted = pass.InsertMove(third, MakeMove(25));
    EXPECT_EQ((*inserted)->code, 25);
    EXPECT_EQ(std::next(inserted), third);
    EXPECT_EQ(GetCodes(pass), "10 20 25 30 32 ");
    EXPECT_EQ(GetCodes(*pass.GetChildren().back()), "25 30 32 ");
}

TEST(ToolpathContainers, KeepAddedMovesOffAHelix)
{
    qdTPContour section;
    section.AddChild(misc::MakeAutoPointer<qdTPPolyLineFit>());
    section.AddChild(MakeHelixFit({1, 2}));
    // The last fit is a helix, so the move gets a new fit behind it, the third child.
    section.AddMoveAtEnd(MakeMove(3));
    EXPECT_EQ(GetCodes(section), "1 2 3 ");
    ASSERT_EQ(section.GetChildren().size(), 3u);
    EXPECT_EQ(GetCodes(*section.GetChildren().back()), "3 ");

    section.AddMoveAtBeginning(MakeMove(0)); // into the container of the first move, whatever it is
    EXPECT_EQ(GetCodes(**std::next(section.GetChildren().begin())), "0 1 2 ");
}

TEST(ToolpathContainers, RefuseToWalkThroughNothing)
{
    qdTPSlice slice;
    // A null child is accepted here; the exception comes only when the slice is walked or has to
    // find a place for a move.
    slice.AddChild({});
    EXPECT_EQ(GetError([&] { slice.begin(); }), "Accessing QD_NULL pointer");
    EXPECT_EQ(GetError([&] { slice.AddMoveAtEnd(MakeMove(1)); }), "Accessing QD_NULL pointer");
}

TEST(SectionFits, CanHaveMovesOfTheirOwn)
{
    const auto polyLine = misc::MakeAutoPointer<qdTPPolyLineFit>();
    polyLine->AddMoveAtEnd(MakeMove(1));
    polyLine->AddMoveAtBeginning(MakeMove(0));
    const misc::qdAutoPointer<qdTPSectionFit> fits[] = {polyLine, MakeHelixFit({1, 2})};
    for (const auto& fit : fits)
    {
        const auto copy = fit->DeepCopy();
        EXPECT_EQ(typeid(*copy), typeid(*fit));
        // Taken before the copy is changed. Setting a code shows whether the moves are shared, and
        // erasing shows whether the list is.
        const std::string codes = GetCodes(*fit);
        EXPECT_EQ(GetCodes(*copy), codes);
        (*copy->begin())->code = 7;
        copy->EraseMoves(std::next(copy->begin()), copy->end());
        EXPECT_EQ(GetCodes(*copy), "7 ");
        EXPECT_EQ(GetCodes(*fit), codes);
    }
}
} // namespace
} // namespace cadcam
