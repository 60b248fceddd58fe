/*
 * Tests what engines save and load: stocks, simulations, restore points, lists of moves and
 * parameters. A Road pairs a save with its load, and Save and Load run it through memory.
 * CutFirstHalf and CutSecondHalf are two parts of one job, so that a load can come between them.
 * Engines are then compared by volume, by nails, by whole files, and by what later cuts or
 * ResimulateStock make of the stock. Other tests look at refusals, which must leave the engine as
 * it was, and at progress, aborts and full disks.
 */
#include "foundation/qdAbortedOperationException.h"
#include "foundation/streams/qdMemoryIOStream.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierUtil/src/interface/StaticSimulationData.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"
#include "tests/api/MillingHost.h"
#include "tests/foundation/ImpatientUser.h"
#include "tests/foundation/streams/StreamTesting.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

#include <functional>
#include <limits>
#include <random>

namespace
{
using VerifierUtil::WorkpieceRepresentations;

constexpr WorkpieceRepresentations kModels[] = {
    VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK};

/// A save and the load that belongs to it.
struct Road
{
    const char* name;
    // Plain function pointers, so just lambdas without captures fit. The generic ones below get
    // their parameter types from here.
    void (*save)(qdKinetraVerifier& engine, misc::qdBinOutputStream& stream);
    void (*load)(qdKinetraVerifier& engine, misc::qdBinInputStream& stream);
    // True where the load leaves the choice of a tool to the host. A test that wants to go on
    // cutting must then set one itself.
    bool needsTools; ///< afterwards
};

// No StaticSimulationData is given, so the meshes have to be in the file itself. The same holds
// for kSimulation.
const Road kStock{"stock", [](auto& engine, auto& stream) { engine.SaveStock(stream, nullptr); },
    [](auto& engine, auto& stream) { engine.LoadStock(stream, nullptr); }, true};
const Road kSimulation{"simulation", [](auto& engine, auto& stream) { engine.SaveSimulation(stream, nullptr); },
    [](auto& engine, auto& stream) { engine.LoadSimulation(stream, nullptr); }, false};
const Road kStockAlone{"stock alone", [](auto& engine, auto& stream) { engine.SerializeCurrentStock(stream); },
    [](auto& engine, auto& stream) { engine.DeserializeCurrentStock(stream); }, true};
const Road kRestorePoint{"restore point", [](auto& engine, auto& stream) { engine.SaveRestorePoint(stream); },
    [](auto& engine, auto& stream) { engine.LoadRestorePoint(stream); }, false};
// The restore point is left out, because it is refused by any simulation but its own and would
// need other expectations.
const Road kRoads[] = {kStock, kSimulation, kStockAlone};

std::string Save(const Road& road, MillingHost& host)
{
    misc::qdMemoryIOStream stream;
    road.save(*host.engine, stream);
    return GetContent(stream);
}

// Takes the bytes by value, as Attach wants memory that is not const. The caller's copy can be
// loaded again, and exceptions of the load go through to the caller.
void Load(const Road& road, MillingHost& host, std::string bytes)
{
    misc::qdMemoryIOStream stream;
    stream.Attach(bytes.data(), bytes.size());
    road.load(*host.engine, stream);
}

/// All nails, and what is known of their surface.
std::string GetNails(MillingHost& host)
{
    constexpr std::size_t kIdentifierSize = 8 + 2 * 36; // differs from save to save
    // The stock alone has no moves in it, so engines with different histories can be compared by
    // the material that is left.
    const std::string saved = Save(kStockAlone, host);
    // Relies on the identifiers being the last 80 bytes of the file. Whatever is added behind them
    // would make equal stocks look different.
    return saved.substr(0, saved.size() - kIdentifierSize);
}

// Model first, then precision, the other way round than in the constructor of MillingHost. The box
// of 60 x 40 x 20 is what the positions in the cutting helpers are made for.
MillingHost MakeHost(WorkpieceRepresentations model, float precision = 1)
{
    return MillingHost({0, 0, 0}, {60, 40, 20}, precision, model);
}

// Makes a new tool object on each call, though the shape is the same. To compare two engines after
// a tool change, both must call it.
void SetBullMill(MillingHost& host)
{
    const auto mill =
        misc::MakeAutoPointer<cadcam::qdBullMill>(10, cadcam::MakeCylinderHolder(40, 30, MillingHost::kMetric), 45, 25,
            cadcam::MakeCylinderArbor(10, 10, MillingHost::kMetric), 2,
            cadcam::qdBullMill::Shoulder(10, 25, MillingHost::kMetric), MillingHost::kMetric);
    host.engine->SetTool(mill, 7);
}

void SetBallMill(MillingHost& host)
{
    const auto mill =
        misc::MakeAutoPointer<cadcam::qdSpherMill>(8, cadcam::MakeCylinderHolder(40, 30, MillingHost::kMetric), 45, 25,
            cadcam::MakeCylinderArbor(8, 10, MillingHost::kMetric), MillingHost::kMetric);
    host.engine->SetTool(mill, 8);
}

// The bull mill takes a slot along y 10 down to z 12, then the ball mill comes in from the side at
// x 30. The engine is left with the ball mill at (40, 30, 8), where CutSecondHalf begins.
void CutFirstHalf(MillingHost& host)
{
    SetBullMill(host);
    host.engine->Cut(host.At(-10, 10, 12), host.At(70, 10, 12));
    SetBallMill(host);
    host.engine->Cut(host.At(30, -10, 10), host.At(30, 20, 8));
    // Starts where the cut before it ended. Both ends are 10 away from the centre, and the axis
    // pointing down makes it a quarter turn clockwise seen from above.
    host.engine->CircularCut(host.At(30, 20, 8), host.At(40, 30, 8), {40, 20, 8}, {0, 0, -1});
}

/// Goes on with the ball mill; returns what the moves did.
std::vector<std::uint32_t> CutSecondHalf(MillingHost& host)
{
    std::vector<std::uint32_t> results;
    // Must be called right after each move, since the engine is asked for the result of the last
    // one.
    const auto add = [&] { results.push_back(host.engine->GetVerificationResult()); };
    host.engine->SetRapidMode(true);
    host.engine->Cut(host.At(40, 30, 8), host.At(40, 30, 30));
    add();
    // Falls by 15 over a way of 30, so the tip is below the stock's top at z 20 from x 20 on. This
    // rapid move runs into uncut stock, while the one before just went up.
    host.engine->Cut(host.At(40, 30, 30), host.At(10, 30, 15));
    add();
    host.engine->SetRapidMode(false);
    host.engine->Cut(host.At(10, 30, 15), host.At(50, 25, 5));
    add();
    return results;
}

TEST(Saving, KeepsTheCommonSafetyDistanceBesideThoseOfSingleParts)
{
    const MillingHost host({0, 0, 0}, {10, 10, 10}, 1);
    host.engine->SetTool(MillingHost::MakeEndMill(3, 10), 1);
    // The common distance comes first and the parts then depart from it, the flute with 0.5 and
    // the holder with 0. After loading, the common one must be 1 again and not a value of a part.
    host.engine->SetSafetyDistance(1);
    host.engine->SetFluteSafetyDistance(0.5f);
    host.engine->SetHolderSafetyDistance(0);
    misc::qdMemoryIOStream stream;
    kSimulation.save(*host.engine, stream);
    // The same stream is written and read here, so it has to be rewound. Load needs no such step,
    // as it attaches a new stream.
    stream.SetPosition(0);
    const MillingHost other;
    kSimulation.load(*other.engine, stream);
    EXPECT_EQ(other.engine->GetSafetyDistance(), 1);
}

TEST(Saving, LetsAnotherEngineGoOn)
{
    for (const WorkpieceRepresentations model : kModels)
        for (const Road& road : {kStock, kSimulation})
        {
            SCOPED_TRACE(std::string(road.name) + ", model " + std::to_string(model));
            MillingHost host = MakeHost(model);
            CutFirstHalf(host);
            const std::string saved = Save(road, host);

            // Another model and a precision of 5 instead of 1, so the checks below can only hold
            // if the file has brought both.
            MillingHost other = MakeHost(VerifierUtil::QDV_FM_FIELD, 5);
            // A stock leaves the tool to the host. It gets the one that CutFirstHalf ended with,
            // because the second half begins with no tool change.
            if (road.needsTools)
                SetBallMill(other);
            Load(road, other, saved);
            EXPECT_EQ(other.engine->GetCurrentStockDataModel(), model);
            // Right after loading, the volumes must be equal to the last bit. After further cuts
            // the check below allows for rounding.
            EXPECT_EQ(other.engine->GetCurrentStockVolume(), host.engine->GetCurrentStockVolume());
            EXPECT_EQ(other.engine->GetInitialStockVolume(), host.engine->GetInitialStockVolume());
            EXPECT_EQ(other.engine->GetCurrentStockPrecision(), 1);
            EXPECT_TRUE(GetNails(other) == GetNails(host));

            if (road.needsTools)
                SetBallMill(host); // the other engine's tool is a new one too
            const auto expected = CutSecondHalf(host);
            EXPECT_EQ(CutSecondHalf(other), expected);
            EXPECT_TRUE(GetNails(other) == GetNails(host));
            EXPECT_FLOAT_EQ(other.engine->GetCurrentStockVolume(), host.engine->GetCurrentStockVolume());

            // The moves are there as well: the stock can be made anew from them.
            host.engine->ResimulateStock();
            // The engine's own settings may still be 5 and QDV_FM_FIELD after a stock was loaded.
            // Both are set, so that the two resimulations run under the same conditions.
            other.engine->SetPrecision(1);
            other.engine->ForceDataModel(model);
            other.engine->ResimulateStock();
            EXPECT_TRUE(GetNails(other) == GetNails(host));
        }
}

/// What a checked flute takes last waits until it has left. Nobody else can leave.
TEST(Saving, HasWholeCutsForWhoeverGoesOnWithAStock)
{
    for (const WorkpieceRepresentations model : kModels)
    {
        MillingHost host({0, 0, 0}, {40, 30, 20}, 1, model);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Flute.IsCollisionChecked = true;
        host.engine->SetCollisionTolerance(1);
        host.engine->SetTool(MillingHost::MakeEndMill(6, 25), 0);
        host.engine->SetToolBehavior(behavior, false);
        // Ends inside the stock, at x 20 of 40, so the flute has not left and its last bite is
        // still waiting.
        host.engine->Cut(host.At(-5, 15, 10), host.At(20, 15, 10));
        // Saved while the bite waits. OnSimulationEnded then takes it from the host, which the
        // smaller volume shows.
        const std::string saved = Save(kStock, host);
        const float volume = host.engine->GetCurrentStockVolume();
        host.engine->OnSimulationEnded();
        EXPECT_LT(host.engine->GetCurrentStockVolume(), volume);

        MillingHost other;
        Load(kStock, other, saved);
        // The loaded stock has to match the finished volume, not the one at the time of saving. A
        // simulation does it differently and keeps the cut waiting, as LetsCutsWaitAsTheyDid
        // shows.
        EXPECT_EQ(other.engine->GetCurrentStockVolume(), host.engine->GetCurrentStockVolume()) << model;
    }
}

/// What a checked flute takes last is done when the tool goes on beside the stock, or the simulation ends. No move of
/// the list tells it. Stocks that are made anew have the whole cut all the same, also when the tool goes on from there.
TEST(Saving, KnowsThatNoCutWaits)
{
    for (const WorkpieceRepresentations model : kModels)
        for (const bool isEnded : {false, true})
            for (const bool goesOn : {false, true})
            {
                SCOPED_TRACE(testing::Message() << "model " << model << ", ended " << isEnded << ", on " << goesOn);
                MillingHost host({0, 0, 0}, {40, 30, 20}, 1, model);
                VerifierUtil::qdvToolBehavior behavior;
                behavior.Flute.IsCollisionChecked = true;
                host.engine->SetCollisionTolerance(1);
                host.engine->SetTool(MillingHost::MakeEndMill(6, 25), 0);
                host.engine->SetToolBehavior(behavior, false);
                host.engine->Cut(host.At(-5, 15, 10), host.At(20, 15, 10));
                const float waiting = host.engine->GetCurrentStockVolume();
                // Two ways to finish the waiting bite: the simulation ends, or the tool moves on
                // at z 60, far above the stock that ends at z 20.
                if (isEnded)
                    host.engine->OnSimulationEnded();
                else
                    host.engine->Cut(host.At(20, 15, 60), host.At(60, 15, 60));
                const float done = host.engine->GetCurrentStockVolume();
                EXPECT_LT(done, waiting);

                MillingHost other;
                Load(kSimulation, other, Save(kSimulation, host));
                // Both engines cut one further along the same slot, from x 20 to 21. The loaded
                // one must not take the finished bite for one that still waits.
                if (goesOn)
                    for (const MillingHost* each : {&host, &other})
                        each->engine->Cut(host.At(20, 15, 10), host.At(21, 15, 10));
                // Read after the optional cut. From here on it is the measure for all three
                // engines, before and after their stocks are made anew.
                const float volume = host.engine->GetCurrentStockVolume();
                for (MillingHost* const each : {&host, &other})
                {
                    EXPECT_EQ(each->engine->GetCurrentStockVolume(), volume);
                    each->engine->ResimulateStock();
                    EXPECT_EQ(each->engine->GetCurrentStockVolume(), volume);
                }
                // A file from an engine that was itself loaded and resimulated has to tell as much
                // as the first file did.
                MillingHost third;
                Load(kSimulation, third, Save(kSimulation, other));
                third.engine->ResimulateStock();
                EXPECT_EQ(third.engine->GetCurrentStockVolume(), volume);
            }
}

/// Neither splinters that went after the last move nor a stock that was made anew let a cut be forgotten or come early.
TEST(Saving, LetsCutsWaitAsTheyDid)
{
    for (const auto model : {VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
        for (const bool hasSplinter : {false, true})
        {
            SCOPED_TRACE(testing::Message() << "model " << model << ", splinter " << hasSplinter);
            MillingHost host({0, 0, 0}, {30, 20, 10}, 1, model);
            host.engine->SetTool(MillingHost::MakeEndMill(50, 60), 0);
            // The mill is 50 wide on a stock of 20, so it takes the whole top off, from z 10 down
            // to 5. The box added next lies from z 7.3 to 7.7 and touches nothing, which makes it
            // a splinter.
            host.engine->Cut(host.At(-30, 10, 5), host.At(60, 10, 5));
            if (hasSplinter)
                host.engine->BooleanUnify(misc::MakeAutoPointer<cadcam::qdTMesh<float>>(
                    cadcam::MakeBox<float>({7.9f, 3.9f, 7.3f}, {8.1f, 4.1f, 7.7f}))); // on a single nail
            VerifierUtil::qdvToolBehavior behavior;
            behavior.Flute.IsCollisionChecked = true;
            host.engine->SetCollisionTolerance(1);
            host.engine->SetTool(MillingHost::MakeEndMill(6, 25), 0);
            host.engine->SetToolBehavior(behavior, false);
            host.engine->Cut(host.At(-5, 15, 2), host.At(20, 15, 2));
            host.engine->GetNumberOfChunks(); // which takes splinters
            // Made while the cut waits, as is the file below. Both have to bring back the waiting
            // state and not the finished one.
            const misc::qdstring point = host.engine->GetExperimentalMethods().CreateRestorePoint();
            const float waiting = host.engine->GetCurrentStockVolume();
            const std::string saved = Save(kSimulation, host);
            // Comes after the save, so the file knows nothing of it. The volume left here is what
            // the other engine must reach when it ends too.
            host.engine->OnSimulationEnded();
            const float left = host.engine->GetCurrentStockVolume();
            EXPECT_LT(left, waiting);

            MillingHost other;
            Load(kSimulation, other, saved);
            if (!hasSplinter)
            {
                other.engine->ResimulateStock();
                // The name was given by the first engine. It is valid here because the simulation
                // brings its restore points along.
                other.engine->GetExperimentalMethods().Restore(point);
            }
            // The bite must still be there to be taken. If it were done at loading, this volume
            // would already be the smaller one.
            EXPECT_EQ(other.engine->GetCurrentStockVolume(), waiting);
            other.engine->OnSimulationEnded();
            EXPECT_EQ(other.engine->GetCurrentStockVolume(), left);
        }
}

TEST(Saving, BringsBackWhatTheHostHasSet)
{
    MillingHost host = MakeHost(VerifierUtil::QDV_FM_EXTFIELD);
    CutFirstHalf(host);
    host.engine->SetFluteCollisionTolerance(0.25f);
    host.engine->SetHolderSafetyDistance(3);
    host.engine->SetDrawMode(VerifierUtil::WDM_OPERATION);
    // No getter is asked for the colour. The comparison of the two files at the end has to cover
    // it.
    host.engine->SetMeshColor(1, 0, 0, 1);
    const std::string saved = Save(kSimulation, host);

    MillingHost other = MakeHost(VerifierUtil::QDV_FM_FIELD);
    Load(kSimulation, other, saved);
    EXPECT_EQ(other.engine->GetFluteCollisionTolerance(), 0.25f);
    EXPECT_EQ(other.engine->GetHolderSafetyDistance(), 3);
    // Was not set, so the 3 of the holder must not have spread to the shaft.
    EXPECT_EQ(other.engine->GetShaftSafetyDistance(), 0);
    EXPECT_EQ(other.engine->GetDrawMode(), VerifierUtil::WDM_OPERATION);
    // A simulation replaces the engine's own data model too, while a stock leaves it alone, as
    // TellsHowTheStockWasMade shows.
    EXPECT_EQ(other.engine->GetDataModel(), VerifierUtil::QDV_FM_EXTFIELD);
    EXPECT_TRUE(Save(kSimulation, other) == saved);
}

/// What a constrain box has cut off stays away when the loaded stock is made again, and what was added stays there.
TEST(Saving, KeepsTheSpaceOfTheStock)
{
    for (const Road& road : {kStock, kSimulation})
    {
        SCOPED_TRACE(road.name);
        MillingHost host({0, 0, 0}, {20, 20, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        // Holds host and road by reference and is called again after host has got another stock.
        const auto expectSame = [&]
        {
            MillingHost other({0, 0, 0}, {5, 5, 5}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
            Load(road, other, Save(road, host));
            other.engine->ResimulateStock();
            EXPECT_NEAR(other.engine->GetCurrentStockVolume(), host.engine->GetCurrentStockVolume(), 1);
            // The new cube has 30 x 30 x 30 = 27000. If the constrain box of the loaded stock
            // still held, just 20 x 20 x 20 = 8000 would be left.
            other.engine->SetStockCube({-15, -15, -15}, {15, 15, 15}, {}, {}); // has nothing to do with the old one
            EXPECT_NEAR(other.engine->GetCurrentStockVolume(), 27000, 1);
        };
        // Must be set before the cube, which is then cut down from 30 to 20 on each side as it is
        // made.
        host.engine->SetConstrainBox(true, {-10, -10, -10}, {10, 10, 10});
        host.engine->SetStockCube({-15, -15, -15}, {15, 15, 15}, {}, {});
        expectSame();

        host.engine->SetConstrainBox(false, {}, {});
        // The last two points give the stock more space than its body fills. Without it there
        // would be no room for the material added beyond x 20.
        host.engine->SetStockCube({0, 0, 0}, {20, 20, 10}, {-20, -20, -10}, {40, 40, 30});
        host.engine->SetTool(MillingHost::MakeEndMill(6, 25), 0);
        VerifierUtil::qdvToolBehavior adding;
        adding.Flute = {.RemovesMaterial = false, .AddMaterial = true};
        host.engine->SetToolBehavior(adding, false);
        // Runs out of the body at x 20 and adds material up to x 35, with the radius of 3, still
        // within the space that ends at 40.
        host.engine->Cut(host.At(18, 10, 5), host.At(32, 10, 5));
        expectSame();
    }
}

TEST(Saving, StepsBackToRestorePoints)
{
    for (const WorkpieceRepresentations model : kModels)
    {
        MillingHost host = MakeHost(model);
        CutFirstHalf(host);
        const std::string first = Save(kRestorePoint, host);
        const std::string firstNails = GetNails(host);
        // The second half is cut with the bull mill here, unlike in other tests. The tool must
        // therefore be set again before the cuts are repeated below.
        SetBullMill(host);
        const auto results = CutSecondHalf(host);
        const std::string second = Save(kRestorePoint, host);
        const std::string secondNails = GetNails(host);

        Load(kRestorePoint, host, first);
        EXPECT_TRUE(GetNails(host) == firstNails);
        EXPECT_EQ(host.engine->GetCurrentCutTool()->GetFluteLength(), 25);
        // Goes forward again, to a point that is later than the one just loaded. Stepping back
        // must not have made it invalid.
        Load(kRestorePoint, host, second);
        EXPECT_TRUE(GetNails(host) == secondNails);
        // The bytes of a restore point are read as a stock alone here. That brings the material
        // without the tool, and the same cuts must then give the same results.
        Load(kStockAlone, host, first);
        SetBullMill(host);
        EXPECT_EQ(CutSecondHalf(host), results);
        EXPECT_TRUE(GetNails(host) == secondNails);

        MillingHost other = MakeHost(model);
        // The message does not mean that nothing was loaded. This engine has cut nothing itself,
        // yet its volume is below the initial one afterwards, so the stock did come from the file.
        EXPECT_EQ(MessageOf([&] { Load(kRestorePoint, other, first); }), L"Invalid restore point.");
        EXPECT_NE(MessageOf([&] { other.engine->ResimulateStock(); }), L""); // it would fill what others have cut
        EXPECT_LT(other.engine->GetCurrentStockVolume(), other.engine->GetInitialStockVolume());
    }
}

TEST(Saving, DoesntFillWhatAnotherClampingHasCut)
{
    // Saved as a stock alone but loaded with LoadStock, which takes such files as well. The other
    // way round is refused, see TellsWhatCannotBeLoaded.
    const Road handedOver{kStockAlone.name, kStockAlone.save, kStock.load, true};
    for (const Road& road : {kStockAlone, handedOver})
    {
        MillingHost first = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
        CutFirstHalf(first);
        MillingHost second = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
        Load(road, second, Save(road, first));
        // The same cuts once more find nothing left to take, so the volume stays near that of the
        // first clamping. The list now has moves, but not those that shaped the stock.
        CutFirstHalf(second);
        // Goes through a file to itself. That the stock cannot be explained by its moves has to be
        // saved as well.
        Load(kSimulation, second, Save(kSimulation, second));
        EXPECT_NE(MessageOf([&] { second.engine->ResimulateStock(); }), L"");
        EXPECT_NEAR(second.engine->GetCurrentStockVolume(), first.engine->GetCurrentStockVolume(), 1);

        misc::qdMemoryIOStream moves; // of the first clamping, which explain the stock
        first.engine->SerializeSimulatedMoveList(moves);
        moves.SetPosition(0);
        // Replaces the list of the second engine. With moves that account for the stock, making it
        // anew is allowed again and ends at the same volume.
        second.engine->DeserializeSimulatedMoveList(moves);
        second.engine->ResimulateStock();
        EXPECT_NEAR(second.engine->GetCurrentStockVolume(), first.engine->GetCurrentStockVolume(), 1);
    }
}

TEST(Saving, TellsThatMovesWereForgotten)
{
    MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetNoCutHistory(true);
    CutFirstHalf(host);
    // The history is on again before saving. The file must thus tell that moves were lost, which
    // the setting alone no longer shows.
    host.engine->SetNoCutHistory(false);
    MillingHost other = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
    Load(kSimulation, other, Save(kSimulation, host));
    EXPECT_NE(MessageOf([&] { other.engine->ResimulateStock(); }), L""); // it would lose these cuts
    EXPECT_EQ(other.engine->GetCurrentStockVolume(), host.engine->GetCurrentStockVolume());
}

/// A tool that leans to another side on each move comes back to nails that it has cut before. What is known of these
/// decides how exactly their cuts are searched.
TEST(Saving, ChangesNothingOfLaterFiveAxisCuts)
{
    using Interruption = void (*)(MillingHost&);
    const Interruption doNothing = [](MillingHost&) {};
    // Saves and loads within one engine, so whatever the nails forget on this road shows up in the
    // next cut.
    const Interruption save = [](MillingHost& host) { Load(kSimulation, host, Save(kSimulation, host)); };
    // Makes a cut in between and takes it back. The restored nails have to know as much as those
    // that were left alone.
    const Interruption goBack = [](MillingHost& host)
    {
        auto& points = host.engine->GetExperimentalMethods();
        const misc::qdstring point = points.CreateRestorePoint();
        host.engine->Cut(host.At(-5, 8, 5), host.At(25, 8, 5));
        points.Restore(point);
    };
    std::minstd_rand random;
    // Both bounds are included: pick(2, 7) gives 2 to 7. The remainder is unsigned and becomes an
    // int before low is added, or a low of -4 would wrap around.
    const auto pick = [&random](int low, int high)
    { return static_cast<float>(low + static_cast<int>(random() % (high - low + 1))); };
    for (int i = 0; i < 30; ++i)
    {
        const auto tool = MillingHost::MakeEndMill(pick(2, 7), 12);
        std::vector<MillingHost::Frame> way;
        // Four places give three moves. The tool leans about the x axis in steps of 10, from -40
        // to 40. Values in braces are evaluated from left to right, so the ways are the same with
        // any compiler.
        for (int place = 0; place < 4; ++place)
            way.push_back({{pick(0, 20), pick(0, 15), pick(2, 9)},
                MATH::Quaternion<float>::FromAxisAngle(10 * pick(-4, 4), {1, 0, 0})});
        std::vector<float> volumes;
        for (const auto interrupt : {doNothing, save, goBack})
        {
            MillingHost host({0, 0, 0}, {20, 15, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
            host.engine->SetTool(tool, 1);
            host.engine->Cut(way[0], way[1]);
            host.engine->Cut(way[1], way[2]);
            // Comes between the second and the third cut, when the nails have been cut already and
            // are about to be cut again.
            interrupt(host);
            host.engine->Cut(way[2], way[3]);
            volumes.push_back(host.engine->GetCurrentStockVolume());
        }
        // Compared exactly and not with a tolerance, as even a slightly different search for a cut
        // counts as a change.
        EXPECT_EQ(volumes, std::vector(3, volumes.front())) << "way " << i;
    }
}

/// Hosts change their tools in place, also between two moves. What was cut before stays as it is.
TEST(Saving, KeepsToolsAsTheyHaveCut)
{
    for (const Road& road : {kStock, kSimulation})
    {
        SCOPED_TRACE(road.name);
        MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
        // The test keeps hold of the tool that it gives to the engine, so assigning to *mill
        // changes it behind the engine's back.
        const auto mill = misc::MakeAutoPointer<cadcam::qdEndMill>(host.MakeMill(10));
        host.engine->SetTool(mill, 1);
        host.engine->Cut(host.At(-10, 10.2f, 10), host.At(70, 10.2f, 10));
        *mill = host.MakeMill(4);
        // Cut after the change to 4 and without a new SetTool. The next cut follows a SetTool with
        // the same object, so both ways of going on are in the list.
        host.engine->Cut(host.At(10.2f, -10, 10), host.At(10.2f, 50, 10));
        host.engine->SetTool(mill, 1);
        host.engine->Cut(host.At(30.2f, -10, 10), host.At(30.2f, 50, 10));
        *mill = host.MakeMill(2);

        MillingHost other({0, 0, 0}, {60, 40, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        // Has the same number 1 as the host's tool but twice its first width. Loaded moves must
        // not be cut with it.
        other.engine->SetTool(MillingHost::MakeEndMill(20, 25), 1);
        // The second round loads into an engine that has the same moves and tools from the first
        // one already.
        for (int save = 0; save < 2; ++save)
        {
            Load(road, other, Save(road, host));
            other.engine->ResimulateStock();
            EXPECT_TRUE(GetNails(other) == GetNails(host));
        }
        // The tool has a size of 2 by now, with which nothing was cut. Remaking the stock must use
        // the shapes as they were at each move.
        host.engine->ResimulateStock();
        EXPECT_TRUE(GetNails(other) == GetNails(host));
    }
}

/// Also after the moves came from another file.
TEST(Saving, GivesTheSameFileAgain)
{
    for (const WorkpieceRepresentations model : kModels)
    {
        MillingHost host = MakeHost(model);
        CutFirstHalf(host);
        misc::qdMemoryIOStream moves;
        // The list goes out and comes back into the same engine, so its tools and moves are read
        // ones before the whole is saved.
        host.engine->SerializeSimulatedMoveList(moves);
        moves.SetPosition(0);
        host.engine->DeserializeSimulatedMoveList(moves);
        const auto saved = Save(kSimulation, host);
        MillingHost other = MakeHost(model);
        Load(kSimulation, other, saved);
        EXPECT_TRUE(Save(kSimulation, other) == saved) << model;
    }
}

TEST(Saving, LeavesMeshesWithTheHostThatKeepsThem)
{
    using Mesh = cadcam::qdTMesh<float>;
    const auto stock = misc::MakeAutoPointer<Mesh>(Mesh::Points{{0, 0, 0}, {30, 0, 0}, {0, 30, 0}, {0, 0, 30}},
        Mesh::Triangles{{{0, 2, 1}}, {{0, 1, 3}}, {{0, 3, 2}}, {{1, 2, 3}}}, MillingHost::kMetric);
    stock->UpdateAllTriangleNormals();
    // A copy of its own with the same points. Checks by pointer can thus tell the target from the
    // stock.
    const auto target = misc::MakeAutoPointer<Mesh>(*stock);
    MillingHost host = MakeHost(VerifierUtil::QDV_FM_EXTFIELD);
    host.engine->SetMesh(stock, -1, {}, {});
    host.engine->SetTarget(target, true);
    host.engine->AddCollisionMesh(target, {2, 5}, host.At(0, 0, 40));
    const VerifierUtil::StaticSimulationData meshes = host.engine->GetStaticSimulationData();
    // The initial mesh is compared by its points, the target by its pointer. Just for the target
    // does the test demand the very object that the host gave.
    EXPECT_EQ(meshes.GetInitialMesh(0)->GetPoints(), stock->GetPoints());
    EXPECT_EQ(meshes.GetTargetMesh(0), target);
    EXPECT_EQ(MessageOf([&] { meshes.GetTargetMesh(1); }), L"VerifierUtil::StaticSimulationData::GetTargetMesh: "
                                                           L"StaticSimulationData::GetTargetMesh: index out of range");

    misc::qdMemoryIOStream stream;
    host.engine->SaveSimulation(stream, &meshes);
    MillingHost other = MakeHost(VerifierUtil::QDV_FM_FIELD);
    stream.SetPosition(0);
    // Meshes that were kept out of the file must be handed in again. Without them the load is
    // refused, not carried on with an empty stock.
    EXPECT_EQ(MessageOf([&] { other.engine->LoadSimulation(stream, nullptr); }),
        L"VerifierUtil::load_construct_data: External initial mesh is missing.");
    VerifierUtil::StaticSimulationData keptMeshes;
    keptMeshes.SetInitialMeshes({stock});
    keptMeshes.SetTargetMeshes({target});
    // The refused load has moved the position, so the stream is rewound before the next try.
    stream.SetPosition(0);
    other.engine->LoadSimulation(stream, &keptMeshes);
    // The same object and not a copy: the engine takes the mesh from keptMeshes.
    EXPECT_EQ(other.engine->GetTarget(0), target);

    VerifierUtil::StaticSimulationData onlyStock; // of a host that keeps no targets
    onlyStock.SetInitialMeshes({stock});
    misc::qdMemoryIOStream fileWithTarget;
    host.engine->SaveSimulation(fileWithTarget, &onlyStock);
    fileWithTarget.SetPosition(0);
    other.engine->LoadSimulation(fileWithTarget, &onlyStock);
    // The target was not among the meshes kept outside, so it went into the file. It comes back as
    // a new object, and the points are compared.
    EXPECT_EQ(other.engine->GetTarget(0)->GetPoints(), target->GetPoints());

    Load(kSimulation, other, Save(kSimulation, host));
    EXPECT_EQ(other.engine->GetTarget(0)->GetPoints(), target->GetPoints());
    EXPECT_EQ(other.engine->GetCurrentStockVolume(), host.engine->GetCurrentStockVolume());
    // The number 2 shows that the collision mesh from the file still has its place and is counted
    // on.
    EXPECT_EQ(other.engine->AddCollisionMesh(target, 1.0f, host.At(0, 0, 50)), 2);
}

/// The file names moves by numbers, which are those of other moves here.
TEST(Saving, TakesOnlyTheStockFromRestorePointsOfAnotherSimulation)
{
    MillingHost host = MakeHost(VerifierUtil::QDV_FM_EXTFIELD);
    MillingHost other = MakeHost(VerifierUtil::QDV_FM_EXTFIELD);
    for (MillingHost* const each : {&host, &other})
        CutFirstHalf(*each);
    auto& methods = other.engine->GetExperimentalMethods();
    const misc::qdstring point = methods.CreateRestorePoint();
    // Both engines made the same cuts, so the shapes agree. It is the origin of the point that
    // decides, not the geometry.
    EXPECT_EQ(MessageOf([&] { Load(kRestorePoint, other, Save(kRestorePoint, host)); }), L"Invalid restore point.");
    // The engine's own point is lost as well, since its stock now comes from another simulation
    // than its moves.
    EXPECT_EQ(MessageOf([&] { methods.Restore(point); }), L"Invalid restore point.");
    float move = 0;
    // The place is on the floor of the slot that the bull mill cut at z 12. A -1 stands for a
    // surface whose move is not known.
    EXPECT_TRUE(other.engine->SelectSurfaceInfo3d({10, 10, 12}, nullptr, nullptr, &move, nullptr, nullptr, nullptr,
        nullptr, nullptr, nullptr, nullptr, nullptr, 1));
    EXPECT_EQ(move, -1);
}

TEST(Saving, KnowsThatThereWasNoStock)
{
    // CreateVerifier and FreeVerifier belong together, so the pointer gets the latter as its
    // deleter. MillingHost would already have made a stock.
    const std::unique_ptr<qdKinetraVerifier, decltype(&FreeVerifier)> empty(CreateVerifier(), &FreeVerifier);
    misc::qdMemoryIOStream stream;
    empty->SerializeCurrentStock(stream);
    stream.SetPosition(0);
    const MillingHost host;
    host.engine->DeserializeCurrentStock(stream);
    // The host had a stock before. A volume of 0 shows that loading took it away instead of
    // leaving it.
    EXPECT_EQ(host.engine->GetCurrentStockVolume(), 0);
}

/// A stock may come without its moves. The next move has the number that the first of them had.
TEST(Saving, NamesNoMovesThatCameWithAStock)
{
    for (const Road* const saved : {&kStock, &kStockAlone})
    {
        SCOPED_TRACE(saved->name);
        MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
        MillingHost other = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
        // Parts the box across at x with a slot 4 wide, and uses x as the number of the move. A
        // surface at x + 2 or x - 2 can thus be traced to its cut.
        const auto cut = [](MillingHost& each, float x)
        {
            each.engine->SetTool(MillingHost::MakeEndMill(4, 40), 1);
            each.engine->SetMoveID(x);
            each.engine->Cut(each.At(x, -10, -1), each.At(x, 50, -1));
        };
        const auto getMoveAndPart = [](MillingHost& each, float x)
        {
            float move = 0;
            int part = 0;
            EXPECT_TRUE(each.engine->SelectSurfaceInfo3d({x, 20, 10}, nullptr, nullptr, &move, nullptr, &part, nullptr,
                nullptr, nullptr, nullptr, nullptr, nullptr, 1));
            return std::pair(move, part);
        };
        cut(host, 10);
        cut(host, 20);
        // The slots go from 8 to 12 and from 18 to 22, so the pieces are 8, 6 and 38 long. The
        // last goes, and the wall at x 12 stays.
        host.engine->DeleteChunk(1); // the greatest one
        const auto [move, part] = getMoveAndPart(host, 12);
        EXPECT_EQ(move, 10);
        // A move of the other engine itself. Loading must replace it, as it has nothing to do with
        // the stock that comes.
        cut(other, 5);
        // Both kinds of file are read by LoadStock. Just the one from SaveStock has the moves with
        // it.
        Load(kStock, other, Save(*saved, host));
        if (saved == &kStock)
        {
            EXPECT_EQ(getMoveAndPart(other, 12).second, part);
        }
        cut(other, 4);
        // The wall was made by move 10 of the host. It must be reported as unknown, and above all
        // not as the new move 4.
        EXPECT_EQ(getMoveAndPart(other, 12).first, -1);
        EXPECT_EQ(getMoveAndPart(other, 2).first, 4);
        std::vector<float> volumes;
        std::vector<float> moves;
        other.engine->GetExperimentalMethods().GetRemovedVolumesAndMoveIds(volumes, moves);
        // With SaveStock these are the two moves of the host and the new one, else the new one
        // alone. Move 5 is gone in both cases.
        EXPECT_EQ(moves.size(), saved == &kStock ? 3u : 1u);
    }
}

/// What two targets share is inside both only if each is a body of its own.
TEST(Saving, KeepsTargetsApart)
{
    for (const bool areSeparate : {false, true})
    {
        MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
        std::vector<VerifierUtil::TargetData> targets(2);
        // The boxes share the space from x 25 to 35. The plunge at x 30 has a radius of 3 and
        // stays inside it, from 27 to 33.
        targets[0].mesh =
            misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({0, 0, 0}, {35, 40, 15}));
        targets[1].mesh =
            misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({25, 0, 0}, {60, 40, 15}));
        host.engine->SetTargets(targets, false, areSeparate);
        host.engine->SetTool(MillingHost::MakeEndMill(6, 40), 1);
        host.engine->Cut(host.At(30, 20, 30), host.At(30, 20, 5));
        MillingHost later = MakeHost(VerifierUtil::QDV_FM_FIELD);
        Load(kSimulation, later, Save(kSimulation, host));
        const std::size_t gougeCount = host.engine->GetGougeList().size();
        // The tool goes down to z 5, which is 10 below the top of both targets. It counts as a
        // gouge just when they are separate; else the shared space is not inside.
        EXPECT_EQ(gougeCount > 0, areSeparate);
        EXPECT_EQ(later.engine->GetGougeList().size(), gougeCount);
    }
}

TEST(Saving, TellsHowTheStockWasMade)
{
    MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK, 0.5f);
    SetBullMill(host);
    host.engine->Cut(host.At(-10, 20, 10), host.At(70, 20, 10));
    MillingHost other = MakeHost(VerifierUtil::QDV_FM_FIELD, 2);
    Load(kStock, other, Save(kStock, host));
    // Uses the model and precision that the stock was made with, although this engine is set to
    // QDV_FM_FIELD and 2.
    other.engine->ResimulateStock();
    EXPECT_EQ(other.engine->GetCurrentStockDataModel(), VerifierUtil::QDV_FM_DEXELBLOCK);
    EXPECT_EQ(other.engine->GetCurrentStockPrecision(), 0.5f);
    // A precision set after loading takes precedence over that of the file, while the model is
    // still the one from the file.
    other.engine->SetPrecision(1); // as the host wants it now
    other.engine->ResimulateStock();
    EXPECT_EQ(other.engine->GetCurrentStockDataModel(), VerifierUtil::QDV_FM_DEXELBLOCK);
    EXPECT_EQ(other.engine->GetCurrentStockPrecision(), 1);
    // A new stock has no past, so it gets the engine's own model again, which loading a stock has
    // not changed.
    other.engine->SetStockCube({0, 0, 0}, {5, 5, 5}, {}, {});
    EXPECT_EQ(other.engine->GetCurrentStockDataModel(), VerifierUtil::QDV_FM_FIELD);
}

/// Other programs may have filled the memory.
TEST(Saving, WorksOnABusyMachine)
{
    MillingHost host({0, 0, 0}, {300, 300, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    SetBullMill(host);
    host.engine->GetNumberOfChunks();
    host.engine->Cut(host.At(150, -20, -1), host.At(150, 320, -1));
    const float limit = host.engine->GetMaxMemoryLoad();
    // A limit so low that any machine is above it. The save, the restore point and the way back
    // must work regardless; an exception would fail the test.
    host.engine->SetMaxMemoryLoad(1e-6f);
    const std::string saved = Save(kSimulation, host);
    const misc::qdstring point = host.engine->GetExperimentalMethods().CreateRestorePoint();
    host.engine->GetExperimentalMethods().Restore(point);
    misc::qdstring refusal;
    try
    {
        // Unlike saving, this call has to refuse. The message must name the setting, so that the
        // host knows what to change.
        host.engine->GetMesh(nullptr, 0, false);
    }
    catch (const misc::qdException& exception)
    {
        refusal = exception.GetFullMessage();
    }
    host.engine->SetMaxMemoryLoad(limit);
    EXPECT_NE(refusal.ToWString().find(L"SetMaxMemoryLoad"), std::wstring::npos) << refusal.ToUtf8();
    MillingHost other = MakeHost(VerifierUtil::QDV_FM_FIELD);
    Load(kSimulation, other, saved);
    // The cut at x 150 goes through the whole stock and leaves two pieces, which the file has to
    // bring back.
    EXPECT_EQ(other.engine->GetNumberOfChunks(), 2u);
}

TEST(Saving, KeepsParametersAndMovesInFilesOfTheirOwn)
{
    const TemporaryFolder folder;
    MillingHost host = MakeHost(VerifierUtil::QDV_FM_EXTFIELD);
    CutFirstHalf(host);
    host.engine->SetCuttingTolerance(0.125f);
    host.engine->SaveParameters(folder.File("parameters"));
    host.engine->SerializeSimulatedMoveList(folder.File("moves"));

    MillingHost other = MakeHost(VerifierUtil::QDV_FM_FIELD);
    other.engine->LoadParameters(folder.File("parameters"));
    EXPECT_EQ(other.engine->GetCuttingTolerance(), 0.125f);
    // Comes after the parameters and before ResimulateStock, so that the stock is made from the
    // loaded moves under the loaded settings.
    other.engine->DeserializeSimulatedMoveList(folder.File("moves"));
    other.engine->ResimulateStock();
    EXPECT_EQ(other.engine->GetCurrentStockVolume(), host.engine->GetCurrentStockVolume());
}

TEST(Saving, KeepsTheOldFileUntilTheNewOneIsWhole)
{
    const TemporaryFolder folder;
    const std::string file = folder.File("part.stock");
    // With a precision of 0.2 the file is far larger than the limit of 1000 bytes below, so
    // writing fails on the way.
    MillingHost host = MakeHost(VerifierUtil::QDV_FM_FIELD, 0.2f);
    host.engine->SaveStock(file, nullptr);
    const std::string first = LoadBytes(file);
    CutFirstHalf(host);
    {
        // The limit lasts until the end of this block. The save further down has to run without
        // it.
        const FileSizeLimit fullDisk(1000);
        EXPECT_THROW(host.engine->SaveStock(file, nullptr), misc::qdException);
        EXPECT_THROW(host.engine->SaveSimulation(file, nullptr), misc::qdException);
        EXPECT_THROW(host.engine->SerializeCurrentStock(file), misc::qdException);
    }
    // This device of Linux answers each write with an error for a full disk, so even a target that
    // cannot be replaced must report it.
    EXPECT_THROW(host.engine->SaveStock("/dev/full", nullptr), misc::qdException);
    EXPECT_TRUE(LoadBytes(file) == first);
    // One file means that the failed saves have left no half-written ones beside it.
    EXPECT_EQ(folder.CountFiles(), 1);

    host.engine->SaveStock(file, nullptr);
    MillingHost other = MakeHost(VerifierUtil::QDV_FM_FIELD);
    other.engine->LoadStock(file, nullptr);
    EXPECT_EQ(other.engine->GetCurrentStockVolume(), host.engine->GetCurrentStockVolume());
}

TEST(Saving, TellsWhatCannotBeLoaded)
{
    const TemporaryFolder folder;
    MillingHost host = MakeHost(VerifierUtil::QDV_FM_FIELD);
    const misc::qdstring missing = folder.File("missing");
    // The end of the message is the system's own text for the error, so the host learns the reason
    // and not just the file.
    EXPECT_EQ(MessageOf([&] { host.engine->LoadStock(missing, nullptr); }),
        L"The requested file couldn't be loaded!:\n " + missing.ToWString() + L": No such file or directory");
    // A file of the wrong kind gets a message of its own, which tells it from one that is not a
    // file of the engine at all.
    EXPECT_EQ(MessageOf([&] { Load(kStockAlone, host, Save(kStock, host)); }),
        L"Can not deserialize the stock saved with SaveStock method!");
    EXPECT_EQ(MessageOf([&] { Load(kSimulation, host, std::string(100, 'x')); }), L"Unknown file format.");
    const misc::qdstring letter = folder.File("letter");
    StoreBytes(letter.ToUtf8(), "Dear aunt, this is no simulation.");
    // Loaded by name, so the message can tell which file it was. From a stream, as above, it ends
    // after the first sentence.
    EXPECT_EQ(MessageOf([&] { host.engine->LoadSimulation(letter, nullptr); }),
        L"Unknown file format.:\n File: '" + letter.ToWString() + L"'");
}

// Counts what the engine reports about its progress. Setting isImpatient makes it ask for an
// abort, also in the middle of a test, since the engine's question is answered from the current
// value.
class Display : public ImpatientUser
{
public:
    bool IsAborted() override { return isImpatient; }
    void SetCount(std::int32_t steps) override { announced = steps; }
    // Returns the sum so far, not the steps just made.
    std::uint32_t Advance(std::uint32_t steps) override { return done += steps; }
    void Begin() override { ++begins; }
    void End() override { ++ends; }

    bool isImpatient = false;
    std::uint32_t announced = 0;
    std::uint32_t done = 0;
    int begins = 0;
    int ends = 0;
};

TEST(Saving, LeavesBehindWhatOneHostHasMeasuredAndAnotherHidden)
{
    MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
    MillingHost other = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
    for (MillingHost* const each : {&host, &other})
    {
        each->engine->SetTool(MillingHost::MakeEndMill(6, 40), 1);
        each->engine->Cut(host.At(20, -10, -1), host.At(20, 50, -1));
        EXPECT_EQ(each->engine->GetNumberOfChunks(), 2u);
    }
    // The host's own shape becomes its target, so there is something to measure. The result
    // belongs to this stock and must not come along in the file.
    host.engine->SetTarget(host.engine->GetMesh(nullptr, 0, false), false);
    host.engine->CalculateGougeExcess();
    other.engine->GetExperimentalMethods().SetChunkVisible(1, false);
    Display display;
    other.engine->SetProgressHandler(&display);
    // Nothing of the hidden chunk may survive in the other engine, but its progress handler must.
    Load(kStock, other, Save(kStock, host));

    // Starts as true, so the check below shows that the call has really written false.
    bool hasDeviation = true;
    EXPECT_TRUE(other.engine->SelectSurfaceInfo3d({17, 20, 10}, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr,
        nullptr, nullptr, nullptr, &hasDeviation, nullptr, 1));
    EXPECT_FALSE(hasDeviation);
    // The slot is 6 wide, so 54 x 40 x 20 = 43200 is left of both pieces together. A chunk that
    // was still hidden would be missing here.
    EXPECT_NEAR(cadcam::GetVolume(*other.engine->GetMesh(nullptr, 0, false)), 54 * 40 * 20, 50);
    // The handler was set before loading. That the mesh is aborted proves that it is still in use.
    display.isImpatient = true;
    EXPECT_THROW(other.engine->GetMesh(nullptr, 0, false), Verifier::qdAbortedOperationException);
}

/// The tool is where it was, and the next report tells of no other move.
TEST(Saving, ForgetsMovesThatWait)
{
    MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeEndMill(6, 40), 1);
    // Just put aside and not simulated yet. Saving drops it, although the returned bytes are of no
    // interest here.
    host.engine->BufferedCut(host.At(10, -10, 15), host.At(10, 50, 15));
    Save(kStock, host);
    EXPECT_EQ(host.engine->GetCurrentCutToolPosition(), MillingHost::Frame());
    host.engine->Cut(host.At(30, -10, 15), host.At(30, 50, 15));
    // One slot, 6 wide, 5 deep and 40 long, gives 1200. Had the waiting move been done too, it
    // would be 2400.
    EXPECT_NEAR(host.GetRemovedVolume(), 6 * 5 * 40, 50);
    EXPECT_NEAR(host.engine->GetCurrentStockVolume(), 60 * 40 * 20 - 6 * 5 * 40, 50);
}

TEST(Saving, ForgetsMovesThatWaitWhenAFileTakesTheirPlace)
{
    // A fifth way, made up here since no other test needs the list of moves as a Road.
    const Road moves{"moves", [](auto& engine, auto& stream) { engine.SerializeSimulatedMoveList(stream); },
        [](auto& engine, auto& stream) { engine.DeserializeSimulatedMoveList(stream); }, false};
    for (const Road* const road : {&kStock, &kSimulation, &kStockAlone, &kRestorePoint, &moves})
    {
        MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(MillingHost::MakeEndMill(6, 40), 1);
        // Saved before the move is put aside, so the emptiness at the end is the work of the load
        // and not of the save.
        const std::string saved = Save(*road, host);
        host.engine->BufferedCut(host.At(10, -10, 15), host.At(10, 50, 15));
        Load(*road, host, saved);
        std::vector<VerifierUtil::VerificationResult> results;
        host.engine->SimulateBufferedCuts(results);
        EXPECT_TRUE(results.empty()) << road->name;
    }
}

TEST(Saving, ShowsTheUserHowFarItIsUntilHeHasEnough)
{
    for (const auto model : kModels)
        for (const bool isOfMesh : {false, true})
        {
            MillingHost host = MakeHost(model);
            if (isOfMesh)
            {
                const auto mesh = host.engine->GetMesh(nullptr, 0, false);
                host.engine->SetMesh(mesh, 0, {0, 0, 0}, {0, 0, 0});
                host.engine->SetTarget(mesh, false);
                host.engine->SetTarget(mesh, true);
            }
            CutFirstHalf(host);
            for (const Road* const road : {&kStock, &kSimulation})
            {
                // A new display for each way, so that the counts of saving and loading do not mix.
                Display saving;
                host.engine->SetProgressHandler(&saving);
                const std::string saved = Save(*road, host);
                Display loading;
                host.engine->SetProgressHandler(&loading);
                Load(*road, host, saved);
                for (const Display* const display : {&saving, &loading})
                {
                    // The steps done must add up exactly to those announced, or the user would see
                    // it stop short or run over.
                    EXPECT_EQ(display->done, display->announced) << road->name << ", model " << model;
                    EXPECT_EQ(display->begins, 1);
                    EXPECT_EQ(display->ends, 1);
                }
                EXPECT_EQ(loading.announced, 1000);

                const float volume = host.engine->GetCurrentStockVolume();
                // This display is still the engine's handler, so it aborts the save as well as the
                // load that follow.
                loading.isImpatient = true;
                EXPECT_THROW(Save(*road, host), Verifier::qdAbortedOperationException);
                EXPECT_THROW(Load(*road, host, saved), Verifier::qdAbortedOperationException);
                // An operation that was aborted has to report its end too, or the host's display
                // would stay open.
                EXPECT_EQ(loading.begins, loading.ends);
                // Must come before both displays leave their scope, because the engine holds just
                // a pointer to them.
                host.engine->SetProgressHandler(nullptr);
                // The load was broken off, so the stock must be the one from before.
                EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume);
            }
        }
}

TEST(Saving, SaysThatItWasMemory)
{
    // Fails on the first byte in either direction. The engine has to turn the standard exception
    // into one of its own with a message for the user.
    class FullMemory : public misc::qdMemoryIOStream
    {
    public:
        void Write(const void*, const std::size_t&) override { throw std::bad_alloc(); }
        void Read(void*, std::size_t&) override { throw std::bad_alloc(); }
    };
    MillingHost host = MakeHost(VerifierUtil::QDV_FM_FIELD);
    FullMemory stream;
    for (const Road& road : kRoads)
    {
        EXPECT_EQ(MessageOf([&] { road.save(*host.engine, stream); }), L"Out of memory.");
        EXPECT_EQ(MessageOf([&] { road.load(*host.engine, stream); }), L"Out of memory.");
    }
}

/// Whether the engine takes them or not.
TEST(Saving, CanBeLoadedWhateverNumbersTheHostGave)
{
    constexpr float kInfinite = std::numeric_limits<float>::infinity();
    constexpr float kNotANumber = std::numeric_limits<float>::quiet_NaN();
    using Engine = qdKinetraVerifier;
    const MillingHost::Frame lost = MillingHost::At(kNotANumber, 0, 0);
    // The squared length contains 1e60, while a float ends at about 3.4e38. The numbers are finite
    // one by one, so a check of each would not find it.
    const MillingHost::Frame wild{{1, 2, 3}, {1, 0, 0, 1e30f}}; // its length is infinite
    const auto triangle =
        misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::qdTMesh<float>::Points{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}},
            cadcam::qdTMesh<float>::Triangles{{.vertexIndices = {0, 1, 2}}}, MillingHost::kMetric);
    const std::pair<const char*, std::function<void(Engine&)>> calls[] = {
        {"move", [&](Engine& engine) { engine.Cut(wild, wild); }},
        {"arc",
            [&](Engine& engine) {
                engine.CircularCut(MillingHost::At(5, 5, 5), MillingHost::At(9, 5, 5), lost.position, {0, 0, 1});
            }},
        {"thread", [&](Engine& engine) { engine.ThreadCut(MillingHost::At(5, 5, 5), wild, 1, 0, true); }},
        {"collision mesh", [&](Engine& engine) { engine.AddCollisionMesh(triangle, 1, lost); }},
        {"moved mesh",
            [&](Engine& engine) { engine.MoveCollisionMesh(engine.AddCollisionMesh(triangle, 1, {}), wild); }},
        {"drawn tool", [&](Engine& engine) { engine.SetCustomToolDrawingPosition(lost); }},
        {"drawn tools",
            [&](Engine& engine) {
                engine.SetCustomTools({{MillingHost::MakeEndMill(4, 8), 1, wild}});
            }},
        {"label", [&](Engine& engine) { engine.AddPartPoint(lost.position); }},
        {"wire plane", [&](Engine& engine) { engine.SetWirePlaneInterpolation(lost.position, 0, 1); }},
        {"endless box",
            [&](Engine& engine) {
                engine.SetConstrainBox(true, {0, 0, 0}, {9, 9, kInfinite});
            }},
        {"stock",
            [&](Engine& engine) {
                engine.SetStockCube({0, 0, 0}, {9, 9, 9}, {0, 0, 0}, {kInfinite, 9, 9});
            }},
        {"cylinder",
            [&](Engine& engine)
            {
                // The constrain box would leave a finite body even of an endless cylinder, so the
                // result alone does not show what was given.
                engine.SetConstrainBox(true, {0, 0, 0}, {9, 9, 9});
                engine.SetStockCylinder(kInfinite, 5, {0, 0, 0}, {0, 0, 1}, {}, {});
            }},
        {"refinement",
            [&](Engine& engine) {
                engine.StartAutoRefine(100000, {{{0, 0, 0}, {kInfinite, 9, kNotANumber}, 2, 0}});
            }},
        {"chunks", [&](Engine& engine) { engine.DeleteChunksTouching({lost.position}, 1); }},
        {"tolerance", [](Engine& engine) { engine.SetMesh(engine.GetOriginalStockMesh(nullptr), kInfinite, {}, {}); }},
    };
    for (const auto& [name, call] : calls)
    {
        SCOPED_TRACE(name);
        // A new engine for each call, so that one strange number cannot hide the effect of
        // another.
        MillingHost host({0, 0, 0}, {20, 20, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeEndMill(4, 20), 0);
        // The engine may refuse the call or take it, so the message is dropped. What counts is
        // that the file saved next can be loaded without complaint.
        MessageOf([&] { call(*host.engine); });
        MillingHost other;
        EXPECT_EQ(MessageOf([&] { Load(kSimulation, other, Save(kSimulation, host)); }), L"");
    }
}

/// Damaged data may load when the damage says nothing; otherwise nothing changes.
TEST(Saving, SurvivesDamagedData)
{
    for (const WorkpieceRepresentations model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
        for (const Road& road : kRoads)
        {
            MillingHost source({0, 0, 0}, {12, 8, 8}, 4, model);
            SetBallMill(source);
            source.engine->Cut(source.At(-6, 4, 5), source.At(6, 4, 5));
            const std::string saved = Save(road, source);

            const auto makeHost = [model] { return MillingHost({0, 0, 0}, {12, 8, 8}, 4, model); };
            MillingHost host = makeHost();
            const std::string before = GetNails(host);
            std::string damaged = saved;
            // 41 is 5 bytes and 1 bit, so the bit within the byte moves on as well: bit 0 of byte
            // 0, bit 1 of byte 5, bit 2 of byte 10. All eight places get their turn.
            for (std::size_t bit = 0; bit < 8 * saved.size(); bit += 41)
            {
                damaged[bit / 8] ^= static_cast<char>(1 << bit % 8);
                const bool isRefused = !MessageOf([&] { Load(road, host, damaged); }).empty();
                // Takes the damage back, so that each attempt has one flipped bit and not the sum
                // of those before.
                damaged[bit / 8] = saved[bit / 8];
                // A refusal has to leave the nails as they were. If the file was taken, the stock
                // may be another one, and a new host is needed for the next comparison.
                if (isRefused)
                    ASSERT_TRUE(GetNails(host) == before) << road.name << " at bit " << bit;
                else
                    host = makeHost();
            }
            // Unlike a flipped bit, a missing end must be noticed at each length that is tried,
            // also with no bytes at all.
            for (std::size_t size = 0; size < saved.size(); size += 29)
                EXPECT_FALSE(MessageOf([&] { Load(road, host, saved.substr(0, size)); }).empty()) << size;
            // After all these refusals the same engine must still take the whole file.
            Load(road, host, saved);
            EXPECT_EQ(host.engine->GetCurrentStockVolume(), source.engine->GetCurrentStockVolume());
        }
}

/// Tools have numbers, and each list begins with the same ones.
TEST(Saving, LetsToolsOfALoadedListCutWithTheirOwnShape)
{
    const MillingHost host({0, 0, 0}, {40, 30, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    const MillingHost other({0, 0, 0}, {40, 30, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeEndMill(4, 25), 1);
    host.engine->Cut(host.At(-10, 15, 10), host.At(50, 15, 10));
    other.engine->SetTool(MillingHost::MakeEndMill(10, 25), 1);
    misc::qdMemoryIOStream moves;
    other.engine->SerializeSimulatedMoveList(moves);
    moves.SetPosition(0);
    // The list of the other engine has a tool in the place where this one had its own. What was
    // kept under that number has to go.
    host.engine->DeserializeSimulatedMoveList(moves);
    // No tool is set in between, so the cut must be made with the one from the loaded list.
    host.engine->Cut(host.At(-10, 15, 10), host.At(50, 15, 10));
    // The box of 24000 loses a slot 10 wide and 10 deep, which leaves 20000. With the old tool of
    // 4 it would be 22400.
    EXPECT_NEAR(host.engine->GetCurrentStockVolume(), 40 * 30 * 20 - 40 * 10 * 10, 50);
}
} // namespace
