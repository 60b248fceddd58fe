/*
 * Zooms into a box of the stock, which shows a part on a finer grid, and compares volumes and
 * bounding boxes of the mesh with figures worked out by hand. Most tests use a block of 80 x 40 x
 * 20 with a slot along x, whose cross-section makes the expected volumes easy to derive. The mesh
 * follows the zoom, while volume, chunks, gouges and collisions must go on describing the whole
 * stock. Cutting ends the zoom unless a switch prevents it, and other changes to the stock end it
 * too.
 */
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "platform/qdMemoryStatus.h"
#include "tests/GetError.h"
#include "tests/api/MillingHost.h"
#include "tests/api/Switched.h"
#include "tests/meshes/MeshTesting.h"
#include "tools/mills/qdChamferMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

#include <numbers>

/// A closer look at a part of the stock.
namespace
{
class ZoomHost : public MillingHost
{
public:
    explicit ZoomHost(VerifierUtil::WorkpieceRepresentations model) : MillingHost({0, 0, 0}, {80, 40, 20}, 1, model)
    {
        engine->SetTool(MakeEndMill(4, 40), 0);
        // The slot is 4 wide and 8 deep and runs out at both ends, so it takes 80 * 4 * 8 = 2560
        // from the block.
        engine->Cut({{-5, 20, 12}, {}}, {{85, 20, 12}, {}});
    }

    /// Measured on the surface, which follows the grid.
    double GetVolume() const { return cadcam::GetVolume(*engine->GetMesh(nullptr, 0, false)); }
};

TEST(Zoom, ShowsAPartWithAFinerGridUntilTheStockChanges)
{
    for (const auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        SCOPED_TRACE(model);
        ZoomHost host(model);
        const double whole = host.GetVolume();
        host.engine->IncreaseZoomToBB({10, 15, 0}, {30, 25, 20});
        EXPECT_EQ(host.engine->GetCurrentStockPrecision(), 1);
        // The part reaches one and a half fine cells beyond the box at either side, 0.75 in all.
        // In z the box spans the whole stock, so nothing is added there.
        const double margin = 2 * 1.5 * 0.25; // the grid is four times as fine
        // Length times cross-section: 20.75 * (10.75 * 20 - 32), about 3797.
        const double part = (20 + margin) * ((10 + margin) * 20 - 4 * 8);
        EXPECT_NEAR(host.GetVolume() / part, 1, 0.02);

        host.engine->IncreaseZoomToBB({40, 15, 0}, {60, 25, 20}); // from one part to another
        EXPECT_NEAR(host.GetVolume() / part, 1, 0.02);
        host.engine->DecreaseZoom();
        EXPECT_EQ(host.GetVolume(), whole);
        // Zooms don't pile up: one step back after two zooms shows the whole stock, and another
        // changes nothing.
        host.engine->DecreaseZoom();
        EXPECT_EQ(host.GetVolume(), whole);

        host.engine->IncreaseZoomToBB({10, 15, 0}, {30, 25, 20});
        host.engine->Cut({{-5, 10, 12}, {}}, {{85, 10, 12}, {}});
        // The part holds only about 3800 of some 61,000, so even with this tolerance the test
        // fails if the zoom stays.
        EXPECT_NEAR(host.GetVolume(), whole - 80 * 4 * 8, 700);
    }
}

TEST(Zoom, ShowsAFinishedPartInItsBlank)
{
    MillingHost host({0, 0, 0}, {80, 40, 20}, 2, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeEndMill(60, 40), 0);
    // The mill, 60 wide, clears everything from x = 20 to 80 and leaves a finished part of 20 x 40
    // x 20 at one end.
    host.engine->Cut(host.At(50, -40, -1), host.At(50, 80, -1));
    host.engine->SetTool(MillingHost::MakeEndMill(1, 40), 0);
    host.engine->Cut(host.At(-5, 21, 12), host.At(25, 21, 12)); // between the nails
    host.engine->IncreaseZoomToBB({-1, -1, -1}, {21, 41, 21});
    // The slot is 1 wide and 8 deep and takes 20 * 8 = 160. The tolerance of 40 is smaller, so a
    // part that misses the slot fails.
    EXPECT_NEAR(cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false)), 20 * (40 * 20 - 8), 40);
}

/// Moves tell how walls run between the nails, but not above the part.
TEST(Zoom, ShowsRoundHolesBelowTheTopOfAHeightField)
{
    const MillingHost host({0, 0, 0}, {16, 16, 16}, 0.5f, VerifierUtil::QDV_FM_FIELD);
    host.engine->SetTool(MillingHost::MakeEndMill(6, 40), 0);
    host.engine->Cut(host.At(8, 8, 20), host.At(8, 8, 4));
    host.engine->IncreaseZoomToBB({4, 4, 1}, {12, 12, 14});
    const auto mesh = host.engine->GetMesh(nullptr, 0, false);
    const auto& box = mesh->GetBoundingBox();
    const auto [x, y, z] = box.GetMaximum() - box.GetMinimum();
    // The box ends below the top of the stock, so the hole is open at the top of the part and its
    // depth counts from there down to 4. Measuring from the mesh's own box takes in the margin,
    // whatever it is.
    const double hole = std::numbers::pi * 3 * 3 * (box.GetMaximum().z - 4);
    EXPECT_NEAR(cadcam::GetVolume(*mesh), x * y * z - hole, 0.005 * hole);
}

TEST(Zoom, LeavesWhatTheHostIsToldOfTheStock)
{
    for (const auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        SCOPED_TRACE(model);
        ZoomHost host(model);
        const auto getBox = [&]
        {
            std::pair<MillingHost::Point, MillingHost::Point> box;
            host.engine->GetCurrentStockBoundingBox(box.first, box.second);
            return box;
        };
        std::vector<VerifierUtil::qdCuttingResultEntry> taken;
        VerifierUtil::CuttingResult_TransformationInfo grid;
        host.engine->SetCuttingResultCallback_And_GetTransformationInfo(
            grid, {true, true, true, true}, &taken, nullptr, nullptr);
        // The target is the uncut block, so the slot counts as one gouge. The box zoomed into lies
        // beside it, and finding it shows that the whole stock is compared.
        host.engine->SetTarget(
            misc::MakeAutoPointer<cadcam::FloatMesh>(cadcam::MakeBox({0, 0, 0}, {80, 40, 20})), false);
        const float volume = host.engine->GetCurrentStockVolume();
        const auto box = getBox();

        host.engine->IncreaseZoomToBB({10, 5, 0}, {30, 12, 20}); // beside the slot
        host.engine->CalculateGougeExcess();
        EXPECT_EQ(host.engine->GetGougeList().size(), 1u);
        EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume);
        EXPECT_EQ(getBox(), box);
        EXPECT_EQ(host.engine->GetNumberOfChunks(), 1u);
        if (model == VerifierUtil::QDV_FM_DEXELBLOCK)
        {
            // This box overlaps the stock at x = 60 to 70, far from the part shown, and must be
            // hit all the same.
            host.engine->AddCollisionMesh(
                misc::MakeAutoPointer<cadcam::FloatMesh>(cadcam::MakeBox({60, 25, 10}, {70, 35, 30})), 0, {});
            EXPECT_TRUE(host.engine->CheckCollisionMeshes());
        }
        host.engine->DecreaseZoom();
        host.engine->Cut({{-5, 30, 12}, {}}, {{85, 30, 12}, {}});
        // The cut comes after the zoom has ended, so entries here show that the callback is still
        // connected.
        EXPECT_FALSE(taken.empty());
    }
}

TEST(Zoom, StaysWhileTheStockIsCutIfTheUserWantsIt)
{
    for (const auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        SCOPED_TRACE(model);
        ZoomHost host(model);
        const Switched stays(*host.engine, "SuppressUnzoomByCutting");
        // The slot from the constructor must not count in the fall measured below.
        host.TakeFall();
        host.engine->IncreaseZoomToBB({10, 5, 0}, {30, 15, 20});
        const double part = host.GetVolume();
        host.engine->Cut({{-5, 10, 12}, {}}, {{85, 10, 12}, {}});
        // The part loses only its own length of the new slot, 20.75 * 32 = 664.
        EXPECT_NEAR(part - host.GetVolume(), (20 + 2 * 1.5 * 0.25) * 4 * 8, 40);
        // The stock loses 2560 at the same time. The tolerance keeps this apart from the 664 of
        // the part, so both must have been cut.
        EXPECT_NEAR(host.TakeFall(), 80 * 4 * 8, 700);
        EXPECT_NEAR(host.GetRemovedVolume(), 80 * 4 * 8, 700);
    }
}

TEST(Zoom, EndsBeforeTheHostChangesTheStock)
{
    ZoomHost host(VerifierUtil::QDV_FM_DEXELBLOCK);
    const double whole = host.GetVolume();
    host.engine->IncreaseZoomToBB({10, 15, 0}, {30, 25, 20});
    host.engine->BooleanSubtract(
        misc::MakeAutoPointer<cadcam::FloatMesh>(cadcam::MakeBox({60.2f, -5, -5}, {90, 50, 25})));
    // The slot runs along x, so the cross-section is the same everywhere and the volume shrinks
    // just as the length does, to about 0.75. A part still shown would give about 0.06.
    EXPECT_NEAR(host.GetVolume() / whole, 60.2 / 80, 0.01);
    host.engine->DecreaseZoom();
    EXPECT_NEAR(host.GetVolume() / whole, 60.2 / 80, 0.01);
}

TEST(Zoom, ForgetsTheHostsProgressHandler)
{
    class Progress : public qdKinetraVerifierProgressHandler
    {
    public:
        explicit Progress(int& calls) : m_calls(calls) {}
        bool IsAborted() override
        {
            ++m_calls;
            // Going on lets the zoom finish.
            return false;
        }
        void SetCount(std::int32_t) override { ++m_calls; }
        void SetPosition(std::int32_t) override { ++m_calls; }
        void SetOperationKind(std::int32_t) override { ++m_calls; }

    private:
        int& m_calls;
    };
    int calls = 0;
    Progress progress(calls);
    ZoomHost host(VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetProgressHandler(&progress);
    host.engine->IncreaseZoomToBB({10, 15, 0}, {30, 25, 20});
    host.engine->SetProgressHandler(nullptr);
    // Calls during the zoom are allowed. Counting starts anew once the handler is taken away,
    // because the finer part was made while it was set and must not keep hold of it.
    calls = 0;
    host.engine->DecreaseZoom();
    host.GetVolume();
    host.engine->Cut({{-5, 10, 12}, {}}, {{85, 10, 12}, {}});
    EXPECT_EQ(calls, 0);
}

TEST(Zoom, LeavesOutChunksThatAreGone)
{
    for (const auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        SCOPED_TRACE(model);
        ZoomHost host(model);
        // Goes right through the block and parts it at x = 38 to 42. The half at the far end is
        // then deleted.
        host.engine->Cut(host.At(40, -5, 0), host.At(40, 45, 0));
        host.engine->DeleteChunksTouching({{75, 35, 5}}, 0); // outside of the part
        host.engine->IncreaseZoomToBB({20, 24, 0}, {60, 34, 20});
        const auto part = host.engine->GetMesh(nullptr, 0, false);
        EXPECT_NEAR(part->GetBoundingBox().GetMinimum().x, 19.25, 0.3);
        // The box reaches to 60, but the material ends at the slot's wall, 40 less the mill's
        // radius of 2. If the deleted half came back, the part would end beyond 60.
        EXPECT_NEAR(part->GetBoundingBox().GetMaximum().x, 38, 0.3);
    }
}

/// Between the nails of the whole stock there are a loose piece and a pin on a plate, of which the part shows the tip.
TEST(Zoom, LeavesOutLoosePiecesThatTheStockDoesntHave)
{
    for (const auto model : {VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        SCOPED_TRACE(model);
        const auto makeBox = [](const cadcam::FloatPoint& low, const cadcam::FloatPoint& high)
        { return misc::MakeAutoPointer<cadcam::FloatMesh>(cadcam::MakeBox(low, high)); };
        const MillingHost host({0, 0, 0}, {40, 40, 20}, 2, model);
        // A plate, a wall at its edge, a piece that floats between z = 12 and 18, and a pin that
        // stands on the plate.
        host.engine->SetMeshes(
            {makeBox({0, 0, 0}, {40, 40, 5}), makeBox({0, 0, 5}, {2, 40, 20}),
                makeBox({14.5f, 14.5f, 12}, {15.5f, 15.5f, 18}), makeBox({18.5f, 14.5f, 5}, {19.5f, 15.5f, 18})},
            0, {}, {});
        host.engine->IncreaseZoomToBB({10, 10, 10}, {22, 22, 20});
        const auto part = host.engine->GetMesh(nullptr, 0, false);
        // Within the box the pin looks as loose as the floating piece, since its foot at z = 5 is
        // below. Only the pin may remain, from 18.5 to 19.5; the other would move the minimum to
        // 14.5.
        EXPECT_NEAR(part->GetBoundingBox().GetMinimum().x, 18.5, 0.5);
        EXPECT_NEAR(part->GetBoundingBox().GetMaximum().x, 19.5, 0.5);
        int chunk = -1;
        host.engine->SelectSurfaceInfo3d({19, 15, 18}, nullptr, nullptr, nullptr, nullptr, &chunk, nullptr, nullptr,
            nullptr, nullptr, nullptr, nullptr, 1);
        EXPECT_EQ(chunk, 0); // nobody has asked for chunks yet
    }
}

/// The grid of the whole stock is too coarse to see what joins them.
TEST(Zoom, BreaksNeedlesBetweenChunks)
{
    const auto makeBox = [](const cadcam::FloatPoint& low, const cadcam::FloatPoint& high)
    { return misc::MakeAutoPointer<cadcam::FloatMesh>(cadcam::MakeBox(low, high)); };
    MillingHost host({0, 0, 0}, {80, 40, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    // Two blocks with a gap of 4, and a needle 0.4 thick that goes from one into the other.
    host.engine->SetMeshes({makeBox({0, 0, 0}, {40, 40, 20}), makeBox({44, 0, 0}, {80, 40, 20}),
                               makeBox({38, 20.3f, 10.3f}, {46, 20.7f, 10.7f})},
        0, {}, {});
    host.engine->IncreaseZoomToBB({30, 10, 0}, {54, 30, 20});
    // Nothing has been deleted yet, so the part must show the second block as well, up to the end
    // of the box and its margin.
    EXPECT_GT(host.engine->GetMesh(nullptr, 0, false)->GetBoundingBox().GetMaximum().x, 54);
    host.engine->DecreaseZoom();

    // The following steps need two chunks: if the needle joined the blocks, deleting one would
    // take both.
    ASSERT_EQ(host.engine->GetNumberOfChunks(), 2u);
    host.engine->DeleteChunksTouching({{70, 20, 10}}, 0);
    host.engine->IncreaseZoomToBB({30, 10, 0}, {54, 30, 20});
    const auto part = host.engine->GetMesh(nullptr, 0, false);
    EXPECT_LT(part->GetBoundingBox().GetMaximum().x, 44.5f);
    // Only the first block is left, from its face at 40 back to 30 and the margin. A needle's
    // remainder has less than 1 of volume and doesn't matter here.
    EXPECT_NEAR(cadcam::GetVolume(*part) / (10.4 * 20.9 * 20), 1, 0.03);
}

TEST(Zoom, LeavesMaterialAloneThatOtherEnginesHaveCut)
{
    ZoomHost host(VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->Cut(host.At(40, -5, 0), host.At(40, 45, 0));
    MillingHost other;
    host.engine->SplitOffClampedChunks({{60, 30, 5}}, 1, *other.engine);
    other.engine->Cut(other.At(60, -5, 5), other.At(60, 45, 5));
    host.engine->MergeChunksAfterSplit(*other.engine);
    const double whole = host.GetVolume();
    host.engine->IncreaseZoomToBB({50, 10, 0}, {70, 30, 20});
    // The box would hold only a small piece, so an equal volume means that the whole stock is
    // still shown. The chunk there was cut by the other engine before it was merged back.
    EXPECT_EQ(host.GetVolume(), whole);
}

TEST(Zoom, ShowsAPartOfATurnedStock)
{
    ZoomHost host(VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    host.engine->SetStockCylinder(40, 20, {0, 0, 0}, {0, 0, 1}, {}, {});
    const double whole = host.GetVolume();
    host.engine->IncreaseZoomToBB({-30, -30, 10}, {30, 30, 20});
    // The box is wider than the cylinder and takes 10 of its length of 40, hence a quarter. The
    // tolerance leaves room for the margin.
    EXPECT_NEAR(host.GetVolume() / whole, 0.25, 0.08);
    host.engine->DecreaseZoom();
    EXPECT_NEAR(host.GetVolume(), whole, 1);
}

/// Nails of a small part are closer together than coordinates count as equal that are as large as the stock.
TEST(Zoom, ShowsFlanksAsPlanes)
{
    constexpr auto kMetric = MillingHost::kMetric;
    MillingHost host({0, 0, 0}, {1250, 625, 20}, 4, VerifierUtil::QDV_FM_DEXELBLOCK);
    // The last number but two is the width of a cone that starts at a point and opens by 30
    // degrees to either side: 2 * 12 * tan(30°), about 13.9 at a height of 12.
    host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdChamferMill>(0, cadcam::MakeCylinderHolder(40, 30, kMetric),
                             60, 12, cadcam::MakeCylinderArbor(10, 5, kMetric), 0, 30, 2 * 12 * std::numbers::inv_sqrt3,
                             cadcam::qdCornerRadiusType::None, kMetric),
        0);
    host.engine->Cut(host.At(100, 100, 20), host.At(105, 110, 16));
    host.engine->IncreaseZoomToBB({100, 100, 10}, {106, 106, 20});
    // Flanks recognized as planes need few triangles. If they followed the fine grid cell by cell,
    // there would be far more.
    EXPECT_LT(host.engine->GetMesh(nullptr, 0, false)->GetTrianglesCount(), 1000);
}

#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__) // they keep what is free for a while
TEST(Zoom, GivesItsMemoryBack)
{
    MillingHost host({0, 0, 0}, {400, 400, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    const std::uint64_t before = platform::GetPrivateMemory();
    host.engine->IncreaseZoomToBB({10, 10, 0}, {20, 20, 10});
    const std::uint64_t used = platform::GetPrivateMemory() - before;
    host.engine->DecreaseZoom();
    // Half of what the zoom took may remain, as an allocator needn't return everything at once.
    EXPECT_LT(platform::GetPrivateMemory(), before + used / 2) << used;
}
#endif

TEST(Zoom, IgnoresBoxesWithoutStock)
{
    ZoomHost host(VerifierUtil::QDV_FM_DEXELBLOCK);
    const double whole = host.GetVolume();
    // None of these calls leaves a part to show: a box without extent, one beyond the stock, one
    // that holds all of it, and a zoom without a box.
    host.engine->IncreaseZoomToBB({5, 5, 5}, {5, 5, 5});
    host.engine->IncreaseZoomToBB({100, 0, 0}, {120, 40, 20});
    host.engine->IncreaseZoomToBB({0, 0, 0}, {80, 40, 20});
    host.engine->IncreaseZoom();
    EXPECT_EQ(host.GetVolume(), whole);

    host.engine->SetNoCutHistory(true);
    EXPECT_EQ(GetError([&] { host.engine->IncreaseZoom(); }),
        "This feature is not enabled without cut history. Please call SetNoCutHistory(false) or try to avoid this "
        "feature!\n\nProblem occurred while calling: Verifier::qdvEngine::IncreaseZoom");
    // Zooming in is refused without a cut history, but zooming out must still be possible; an
    // exception here would fail the test.
    host.engine->DecreaseZoom();
}
} // namespace
