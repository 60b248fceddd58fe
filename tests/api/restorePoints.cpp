/*
 * Checks that a simulation engine can note its state as a restore point and go back to it, from
 * memory or from a file. A test builds an engine around a box or round stock, makes cuts, takes a
 * point, changes something and restores. It then compares volumes, settings, answers or the
 * serialized bytes with what held at the point. The random tests share one seeded generator
 * between the choice of steps and the worker that carries them out, so a seed stands for a whole
 * sequence. Refused calls are caught and their messages compared, since a failed restore has to
 * leave the engine as it was.
 */
#include "foundation/streams/qdMemoryIOStream.h"
#include "tests/api/MillingHost.h"
#include "tests/api/SaveSimulation.h"
#include "tests/foundation/ImpatientUser.h"
#include "tests/foundation/streams/StreamTesting.h"
#include "tests/meshes/MeshTesting.h"
#include "tools/turning/inserts/qdDiamondTurningTool.h"

#include <gtest/gtest.h>

#include <array>
#include <functional>
#include <numeric>
#include <random>

namespace
{
using VerifierUtil::WorkpieceRepresentations;

// The models that can make restore points in memory. The plain height field is left out because it
// refuses them, which AreRefusedByHeightFields checks.
constexpr WorkpieceRepresentations kExtendedModels[] = {VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK};

/// All nails, tools and moves.
std::string GetState(MillingHost& host)
{
    // Serializing into memory gives plain bytes, so two states can be compared with == without
    // knowing what they consist of.
    misc::qdMemoryIOStream stream;
    host.engine->SaveStock(stream, nullptr);
    return GetContent(stream);
}

MillingHost MakeHost(WorkpieceRepresentations model)
{
    // A box from the origin with a volume of 40 * 30 * 20 = 24000 and its top at z = 20. The 1 is
    // the precision that later tests expect back from GetCurrentStockPrecision. The numbers in the
    // tests below rely on this size.
    return MillingHost({0, 0, 0}, {40, 30, 20}, 1, model);
}

/// Does one of the things that change the simulation.
class RandomHost
{
public:
    // Sets a tool at once, so that the first Work() can already cut. This draws two numbers from
    // the generator, which shifts what the test draws afterwards.
    RandomHost(MillingHost& host, std::minstd_rand& random) : m_host(host), m_random(random) { ChangeTool(); }

    // Gives 0 to end - 1. The end has to be positive, as the remainder by 0 is undefined, so
    // callers check that their lists aren't empty first. The tests draw their own choices here as
    // well, from the same sequence.
    int Below(int end) { return static_cast<int>(m_random() % end); }

    void Work()
    {
        // Six of the twelve values fall to the default, so about half of the work is plain cutting
        // and each special change gets a twelfth.
        switch (Below(12))
        {
        case 0:
            ChangeTool();
            break;
        case 1:
            DeleteMaterialAtCorner();
            break;
        case 2:
            CutBuffered();
            break;
        case 3:
            m_host.engine->RepairStock();
            break;
        case 4:
            // Zooming changes how finely a part of the stock is modelled and not what was cut, so
            // it tests a different kind of change from the moves.
            m_host.engine->IncreaseZoomToBB({5, 5, 5}, {20, 15, 20});
            break;
        case 5:
            AddMaterial();
            break;
        default:
            m_host.engine->Cut(GetPlace(), GetPlace());
        }
    }

private:
    MillingHost::Frame GetPlace()
    {
        // Places reach beyond the stock on purpose: x goes from -4.7 to 44.3 over a length of 40,
        // y from -4.8 to 34.2 over a width of 30. The height is 2 to 21 with the top at 20, so
        // some moves only pass above and no move cuts through the bottom.
        const auto x = static_cast<float>(Below(50) - 5);
        const auto y = static_cast<float>(Below(40) - 5);
        return m_host.At(x + 0.3f, y + 0.2f, static_cast<float>(2 + Below(20)));
    }

    // Diameters from 3 to 10 and numbers from 0 to 99. Numbers can repeat with another diameter,
    // so a number alone doesn't tell the shape of a tool.
    void ChangeTool() { m_host.engine->SetTool(MillingHost::MakeEndMill(3 + Below(8), 25), Below(100)); }

    void AddMaterial()
    {
        VerifierUtil::qdvToolBehavior behavior;
        // The flute now adds what it sweeps instead of removing it, so stocks can also grow
        // between two points.
        behavior.Flute = {.RemovesMaterial = false, .AddMaterial = true};
        m_host.engine->SetToolBehavior(behavior, false);
        m_host.engine->Cut(GetPlace(), GetPlace());
        // Back to the default behavior. Otherwise the cuts of later steps would go on adding
        // material.
        m_host.engine->SetToolBehavior({}, false);
    }

    void DeleteMaterialAtCorner()
    {
        // With a single chunk, the one at the corner would be the whole stock and the following
        // steps would have nothing left to cut.
        if (m_host.engine->GetNumberOfChunks() > 1)
            m_host.engine->DeleteChunksTouching({{0, 0, 0}}, 2);
    }

    void CutBuffered()
    {
        std::vector<VerifierUtil::VerificationResult> results;
        for (int i = 0; i < 30; ++i)
            m_host.engine->BufferedCut(GetPlace(), GetPlace());
        // Carries out the thirty moves before returning. Left in the buffer, they would not be
        // part of the state that the test records next, and a restore would drop them.
        m_host.engine->SimulateBufferedCuts(results);
    }

    // Both belong to the test, which has to keep them alive longer than this object.
    MillingHost& m_host;
    std::minstd_rand& m_random;
};
} // namespace

// Keeps a list of states next to the engine, like the history of an undo command, and walks
// through both at random. Whatever the order of work, restoring and removing, a point has to give
// back the very bytes that were recorded when it was made.
TEST(RestorePoints, BringBackEveryStateInAnyOrder)
{
    for (const WorkpieceRepresentations model : kExtendedModels)
        for (unsigned seed = 1; seed <= 12; ++seed)
        {
            SCOPED_TRACE("model " + std::to_string(model) + ", seed " + std::to_string(seed));
            MillingHost host = MakeHost(model);
            auto& methods = host.engine->GetExperimentalMethods();
            std::minstd_rand random(seed);
            RandomHost worker(host, random);
            std::vector<std::pair<misc::qdstring, std::string>> states; // in the order of their making
            // Index of the state that the engine was in last, by making a point or by restoring
            // one. Work without a point may have led the engine away from it since.
            std::size_t current = 0;
            for (int step = 0; step < 40; ++step)
            {
                // Of ten values, 0 to 4 work and make a point, 5 and 6 only work, 7 and 8 go to
                // some state, and 9 removes a point. The first step always makes a point, because
                // the list is still empty, and so the branches below can rely on at least one.
                const int action = worker.Below(10);
                if (action < 5 || states.empty())
                {
                    worker.Work();
                    const misc::qdstring identifier = methods.CreateRestorePoint();
                    // An engine that finds nothing changed returns the identifier of the point it
                    // is at. Adding it again would put the same point into the list twice, and
                    // removing one entry would then make the other one invalid.
                    if (!states.empty() && states[current].first == identifier)
                        continue; // the work changed nothing
                    // New work after going back starts another branch, so the states after the
                    // current one are dropped from the list. With five states and current = 2, the
                    // states 0 to 2 stay, the new one gets index 3 and current becomes 3.
                    states.resize(states.empty() ? 0 : current + 1);
                    states.emplace_back(identifier, GetState(host));
                    current = states.size() - 1;
                }
                else if (action < 7)
                    worker.Work(); // what no point keeps
                else if (action < 9 || states.size() < 3)
                {
                    // Any state may be the target, before or after the current one, so this goes
                    // back as well as forward.
                    current = worker.Below(static_cast<int>(states.size()));
                    methods.Restore(states[current].first);
                    // Comparing inside ASSERT_TRUE keeps the long serialized bytes out of the
                    // message, where ASSERT_EQ would print them.
                    ASSERT_TRUE(GetState(host) == states[current].second) << "at step " << step;
                    EXPECT_EQ(methods.CreateRestorePoint(), states[current].first); // nothing has changed
                }
                else if (current > 0)
                {
                    // The later states go first, so the current one is the last in the list. The
                    // draw below gives 0 to current - 1 and so never hits the current one. It
                    // needs current > 0, which the condition above ensures.
                    states.resize(current + 1);
                    const int removed = worker.Below(static_cast<int>(current));
                    methods.RemoveRestorePoint(states[removed].first);
                    // The states behind the removed one move down by one place, so current has to
                    // follow. With current = 3 and removed = 1, the same state is found at index 2
                    // afterwards. Later restores show whether the neighbours of the removed point
                    // have kept their content.
                    states.erase(states.begin() + removed);
                    --current;
                }
            }

            // Another engine can go back just as well, and save the same again.
            const std::string saved = SaveSimulation(*host.engine);
            // Made with a model that refuses restore points, so that the model and the points have
            // to come from the saved bytes and not from how this engine was set up.
            MillingHost other = MakeHost(VerifierUtil::QDV_FM_FIELD);
            LoadSimulation(*other.engine, saved);
            EXPECT_TRUE(SaveSimulation(*other.engine) == saved);
            // Goes from the current state back to the first and forward again. With current = 2
            // the indices are 2, 1, 0, 1, 2. With current = 0 the one state is restored once.
            for (std::size_t step = 0; step <= 2 * current; ++step)
            {
                const auto& [identifier, state] = states[step < current ? current - step : step - current];
                other.engine->GetExperimentalMethods().Restore(identifier);
                ASSERT_TRUE(GetState(other) == state) << "at step " << step << " of the other engine";
            }
        }
}

/// Stocks in files belong to restore points, too. Whatever can't be reached leaves everything as it is.
TEST(RestorePoints, AgreeWithSavedStocks)
{
    // Refusals are allowed below, so a test in which everything was refused would pass too. These
    // counters show at the end that enough was really reached.
    int reachedFiles = 0;
    int reachedPoints = 0;
    for (const WorkpieceRepresentations model : kExtendedModels)
        for (unsigned seed = 1; seed <= 10; ++seed)
        {
            MillingHost host = MakeHost(model);
            auto& methods = host.engine->GetExperimentalMethods();
            std::minstd_rand random(seed);
            RandomHost worker(host, random);
            std::vector<std::pair<misc::qdstring, std::string>> points; // with their states
            std::vector<std::pair<std::string, std::string>> files;     // the same
            for (int step = 0; step < 40; ++step)
            {
                SCOPED_TRACE(testing::Message() << "model " << model << ", seed " << seed << ", step " << step);
                // 0 to 3 work, 4 and 5 make a point in memory, 6 writes a file, 7 loads one, 8 and
                // 9 restore a point. A 7 without files falls through to restoring, and without
                // points the step does nothing.
                const int action = worker.Below(10);
                if (action < 4)
                    worker.Work();
                else if (action < 6)
                {
                    const misc::qdstring identifier = methods.CreateRestorePoint();
                    // Unlike in the test above, points are kept in the list even when newer work
                    // may have made them unreachable, and the same one may appear twice. That is
                    // why a refusal is a valid answer here.
                    points.emplace_back(identifier, GetState(host));
                }
                else if (action < 7)
                {
                    misc::qdMemoryIOStream stream;
                    host.engine->SaveRestorePoint(stream);
                    files.emplace_back(GetContent(stream), GetState(host));
                }
                else if (action < 8 && !files.empty())
                {
                    // A copy, because Attach wants writable bytes and the file in the list has to
                    // stay as it was written for later steps.
                    auto [bytes, state] = files[worker.Below(static_cast<int>(files.size()))];
                    misc::qdMemoryIOStream stream;
                    stream.Attach(bytes.data(), bytes.size());
                    // MessageOf gives the text of the exception, so an empty text means that the
                    // call went through.
                    const bool isPossible = MessageOf([&] { host.engine->LoadRestorePoint(stream); }).empty();
                    // After a load that went through, the state has to be that of the file. After
                    // a refused one there is nothing to compare it with.
                    ASSERT_TRUE(!isPossible || GetState(host) == state);
                    reachedFiles += isPossible;
                }
                else if (!points.empty())
                {
                    const auto& [identifier, state] = points[worker.Below(static_cast<int>(points.size()))];
                    const std::string before = GetState(host);
                    const bool isPossible = MessageOf([&] { methods.Restore(identifier); }).empty();
                    // Either the point is reached completely or nothing has changed. A state in
                    // between, such as one left by a restore that gave up halfway, fails in both
                    // cases.
                    ASSERT_TRUE(GetState(host) == (isPossible ? state : before))
                        << (isPossible ? "restored" : "refused");
                    reachedPoints += isPossible;
                }
            }
        }
    // Two models, ten seeds and 40 steps make 800 draws. About 80 of them ask for a file and 160
    // for a point, so the limits leave room for refusals and for steps that come before the first
    // file or point.
    EXPECT_GT(reachedFiles, 20);
    EXPECT_GT(reachedPoints, 50);
}

// Chunks are counted rather than compared by their bytes. Going back has to bring a deleted chunk
// into the stock again and also join two parts that a cut had separated.
TEST(RestorePoints, MakeChunksWholeAgain)
{
    for (const WorkpieceRepresentations model : kExtendedModels)
    {
        MillingHost host = MakeHost(model);
        auto& methods = host.engine->GetExperimentalMethods();
        host.engine->SetTool(MillingHost::MakeEndMill(6, 25), 1);
        const misc::qdstring whole = methods.CreateRestorePoint();
        EXPECT_EQ(host.engine->GetNumberOfChunks(), 1u);
        // The mill of diameter 6 runs across the whole width with its tip below the bottom. Its
        // slot from x = 17.3 to 23.3 parts the stock of length 40 into two.
        host.engine->Cut(host.At(20.3f, -5, -1), host.At(20.3f, 35, -1));
        const misc::qdstring parted = methods.CreateRestorePoint();
        EXPECT_EQ(host.engine->GetNumberOfChunks(), 2u);
        // The point touches the left part, so only the right one is left. The count of 1 is the
        // same as for the whole stock, which is why both restores below are checked on their own.
        host.engine->DeleteChunksTouching({{1, 1, 1}}, 1);
        EXPECT_EQ(host.engine->GetNumberOfChunks(), 1u);
        methods.Restore(parted);
        EXPECT_EQ(host.engine->GetNumberOfChunks(), 2u);
        methods.Restore(whole);
        EXPECT_EQ(host.engine->GetNumberOfChunks(), 1u);
    }
}

// Flips single bits in a saved simulation and loads it. A load may be refused or may go through
// with odd content, but the engine has to stay usable, and a refused load must change nothing.
TEST(RestorePoints, SurviveDamagedFiles)
{
    MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
    // The same generator first drives the work and then picks the damage, so the seed 5 fixes
    // both.
    std::minstd_rand random(5);
    RandomHost worker(host, random);
    std::vector<misc::qdstring> identifiers;
    for (int i = 0; i < 4; ++i)
    {
        worker.Work();
        identifiers.push_back(host.engine->GetExperimentalMethods().CreateRestorePoint());
    }
    const std::string saved = SaveSimulation(*host.engine);
    MillingHost other = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
    std::string before = GetState(other);
    for (int i = 0; i < 300; ++i)
    {
        std::string damaged = saved;
        // Changes exactly one bit: the first draw chooses the byte, the second one of its eight
        // bits. With a 3 from the second draw, 1 << 3 = 8 is flipped.
        damaged[random() % damaged.size()] ^= static_cast<char>(1 << random() % 8);
        if (!MessageOf([&] { LoadSimulation(*other.engine, damaged); }).empty())
        {
            // What counts is the state after the last load that went through, since this engine is
            // used for all 300 rounds.
            ASSERT_TRUE(GetState(other) == before) << i;
            continue;
        }
        // The file was accepted, but its points may still be damaged. Whether a restore succeeds
        // doesn't matter here. MessageOf catches what it throws, so that the loop goes on.
        for (const misc::qdstring& identifier : identifiers)
            MessageOf([&] { other.engine->GetExperimentalMethods().Restore(identifier); });
        // Read again after the restores, because the load and each restore that went through have
        // changed the state. The next refusal is measured against this one.
        before = GetState(other);
    }
}

/// What the stock has forgotten, its moves make once more.
TEST(RestorePoints, ChangeNothingWhenTheyCantBeReached)
{
    MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
    auto& methods = host.engine->GetExperimentalMethods();
    host.engine->SetTool(MillingHost::MakeEndMill(6, 25), 1);
    // Goes down from 19 to 10.5 in steps of 0.5, which makes 18 cuts. Going back to the first
    // point needs them again, and that is long enough for the progress handler to be asked.
    for (float z = 19; z > 10; z -= 0.5f) // enough to be stopped
        host.engine->Cut(host.At(-5, 5, z), host.At(45, 5, z));
    const misc::qdstring first = methods.CreateRestorePoint();
    const float firstVolume = host.engine->GetCurrentStockVolume();
    host.engine->Cut(host.At(-5, 10, 10), host.At(45, 10, 10));
    misc::qdMemoryIOStream saved;
    host.engine->SaveRestorePoint(saved); // takes the nails of the first one away
    host.engine->Cut(host.At(-5, 20, 10), host.At(45, 20, 10));
    // Taken after the third cut. Both failed restores below have to come back to exactly this,
    // although the first of them had already begun to make the moves again.
    const std::string state = GetState(host);

    ImpatientUser user;
    host.engine->SetProgressHandler(&user);
    EXPECT_EQ(MessageOf([&] { methods.Restore(first); }), L"USER_BREAK");
    // Without this the later restores would be stopped too, and the engine would keep a pointer to
    // a local object.
    host.engine->SetProgressHandler(nullptr);
    EXPECT_EQ(MessageOf([&] { methods.Restore(L"unknown"); }), L"Invalid restore point.");
    EXPECT_TRUE(GetState(host) == state);
    const misc::qdstring second = methods.CreateRestorePoint();
    host.engine->Cut(host.At(-5, 25, 10), host.At(45, 25, 10));
    // The interrupted restore must not have spoiled the making of new points. This one is reached
    // from memory after one more cut.
    methods.Restore(second);
    EXPECT_TRUE(GetState(host) == state);
    // The same restore that was interrupted above now runs to its end, so the refusal has not made
    // the point invalid.
    methods.Restore(first);
    EXPECT_EQ(host.engine->GetCurrentStockVolume(), firstVolume);
    methods.RemoveAllRestorePoints();
    // This move is only ordered. A restore that succeeds drops such moves, but the refused one
    // below has to leave it in the buffer, so simulating yields exactly one result.
    host.engine->BufferedCut(host.At(-5, 25, 10), host.At(45, 25, 10));
    EXPECT_EQ(MessageOf([&] { methods.Restore(second); }), L"Invalid restore point.");
    std::vector<VerifierUtil::VerificationResult> results;
    host.engine->SimulateBufferedCuts(results);
    EXPECT_EQ(results.size(), 1u);
}

TEST(RestorePoints, AreRefusedByHeightFields)
{
    MillingHost host = MakeHost(VerifierUtil::QDV_FM_FIELD);
    host.engine->SetTool(MillingHost::MakeEndMill(6, 25), 1);
    const std::string state = GetState(host);
    // Tried twice, so that the first refusal can't leave something behind that lets the second
    // attempt through or changes its message.
    for (int attempt = 0; attempt < 2; ++attempt)
        EXPECT_EQ(MessageOf([&] { host.engine->GetExperimentalMethods().CreateRestorePoint(); }),
            L"Verifier::qdvFieldWorkpiece::CreateRestorePoint: Restore is not supported for field-model.");
    EXPECT_TRUE(GetState(host) == state);

    misc::qdMemoryIOStream saved; // names a restore point of the moves
    host.engine->SaveRestorePoint(saved);
    std::string bytes = GetContent(saved);
    misc::qdMemoryIOStream loaded;
    loaded.Attach(bytes.data(), bytes.size());
    // Loading has to work even with a model that can't make points in memory. Nothing is compared,
    // as an exception here would fail the test.
    host.engine->LoadRestorePoint(loaded);
}

// After going back, the host still has the tool it had selected, rather than the first of the set.
TEST(RestorePoints, LeaveTheHostsToolAtWork)
{
    MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
    // The two mills differ only in their flute length, 25 and 30, and that is how the last line
    // tells which of them is in use.
    host.engine->SetTools({{MillingHost::MakeEndMill(6, 25), 1}, {MillingHost::MakeEndMill(6, 30), 2}});
    host.engine->SetCurrentCutTool(1);
    const misc::qdstring point = host.engine->GetExperimentalMethods().CreateRestorePoint();
    host.engine->Cut(host.At(-5, 10, 10), host.At(45, 10, 10));
    host.engine->GetExperimentalMethods().Restore(point);
    EXPECT_EQ(host.engine->GetCurrentCutTool()->GetFluteLength(), 30);
}

/// Else a collision that was reported at the point is missed after going back to it.
TEST(RestorePoints, BringBackTheValuesThatHeldThere)
{
    MillingHost host({0, 0, 0}, {40, 30, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    auto& engine = *host.engine;
    auto& methods = engine.GetExperimentalMethods();
    engine.SetTool(MillingHost::MakeEndMill(6, 25), 1);
    engine.SetCollisionTolerance(0.2f);
    // The arbor's tolerance and the holder's distance differ from the common values beside them.
    // Bringing back the common ones must not overwrite these.
    engine.SetArborCollisionTolerance(0.1f);
    engine.SetSafetyDistance(2);
    engine.SetHolderSafetyDistance(3);
    engine.SetCuttingTolerance(0.125f);
    engine.SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    VerifierUtil::qdvExperimentalSettings settings;
    engine.GetExperimentalSettings(settings);
    const misc::qdstring point = methods.CreateRestorePoint();
    // Changes values of several kinds after the point: a tolerance, a distance, a mode and one
    // field of the experimental settings. If one of them were not kept with the point, its
    // expectation below would see the later value.
    engine.SetCollisionTolerance(5);
    engine.SetSafetyDistance(5);
    engine.SetCuttingTolerance(1);
    engine.SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    auto others = settings;
    others.m_refineFactorParallelNails = 4;
    engine.SetExperimentalSettings(others);

    methods.Restore(point);
    EXPECT_EQ(engine.GetCollisionTolerance(), 0.2f);
    EXPECT_EQ(engine.GetArborCollisionTolerance(), 0.1f);
    EXPECT_EQ(engine.GetSafetyDistance(), 2);
    EXPECT_EQ(engine.GetHolderSafetyDistance(), 3);
    EXPECT_EQ(engine.GetCuttingTolerance(), 0.125f);
    EXPECT_EQ(engine.GetStockSpindleMode(), VerifierUtil::TURNING_SPINDLE_ON);
    engine.GetExperimentalSettings(others);
    EXPECT_EQ(others, settings);
    // A point is only made anew if the engine sees a difference. Getting the old identifier shows
    // that it regards all its values as restored, including those that aren't read here.
    EXPECT_EQ(methods.CreateRestorePoint(), point) << "something has changed";

    engine.SetFluteSafetyDistance(0);
    engine.SetArborSafetyDistance(0); // as many parts have this as the common one
    // Makes a point and goes back to it at once. The zeros of the flute and the arbor must not be
    // mistaken for the common distance, which is still 2.
    methods.Restore(methods.CreateRestorePoint());
    EXPECT_EQ(engine.GetSafetyDistance(), 2);
}

/// Tolerances that the host doesn't set follow from the size of the stock.
TEST(RestorePoints, BringBackTolerancesThatCameWithFilesOrStocks)
{
    // Given as a tolerance, this stands for no choice of the host, so the engine uses one of its
    // own.
    constexpr float kNotSet = 3e38f;
    const TemporaryFolder folder;
    // Ten times as long as the stock of MakeHost, so a tolerance that follows from the size comes
    // out differently once this stock is loaded.
    MillingHost other({0, 0, 0}, {400, 30, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    other.engine->SaveStock(folder.File("stock"), nullptr);
    other.engine->SetCollisionTolerance(0.25f);
    other.engine->SaveParameters(folder.File("parameters"));
    // Three ways to get another tolerance without setting it directly. The functions hold a
    // reference to the folder, which therefore has to outlive them.
    const std::pair<const char*, std::function<void(qdKinetraVerifier&)>> cases[] = {
        {"parameters from a file", [&](auto& engine) { engine.LoadParameters(folder.File("parameters")); }},
        {"a longer stock from a file", [&](auto& engine) { engine.LoadStock(folder.File("stock"), nullptr); }},
        {"the stock on a coarser grid", [](auto& engine)
            {
                // The precision applies to the next stock only, so the stock has to be made anew
                // before the tolerance can follow it.
                engine.SetPrecision(7);
                engine.ResimulateStock();
            }}};
    for (const auto& [name, change] : cases)
    {
        const MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetCollisionTolerance(kNotSet);
        const float before = host.engine->GetCollisionTolerance();
        change(*host.engine);
        const float tolerance = host.engine->GetCollisionTolerance();
        // Makes sure that the change had an effect. Otherwise the comparison after the restore
        // would prove nothing.
        EXPECT_NE(tolerance, before) << name;
        // Nothing happens between making the point and going back, so a different tolerance
        // afterwards would mean that it was worked out again instead of being kept.
        host.engine->GetExperimentalMethods().Restore(host.engine->GetExperimentalMethods().CreateRestorePoint());
        EXPECT_EQ(host.engine->GetCollisionTolerance(), tolerance) << name;
    }
}

// The mode is off at the point in memory and on in the file. Loading has to give the value of the
// file, and the older point has to survive the loading and still give its own.
TEST(RestorePoints, BringBackTheSpindleModeAfterLoading)
{
    for (const bool isPoint : {false, true})
    {
        MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
        qdKinetraVerifier& engine = *host.engine;
        engine.SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
        const misc::qdstring point = engine.GetExperimentalMethods().CreateRestorePoint();
        engine.SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
        misc::qdMemoryIOStream file;
        // Runs once with a file that holds a restore point and once with one that holds the whole
        // simulation.
        isPoint ? engine.SaveRestorePoint(file) : engine.SaveSimulation(file, nullptr);
        // Writing leaves the position at the end, so it has to go back to the start before
        // reading.
        file.SetPosition(0);
        isPoint ? engine.LoadRestorePoint(file) : engine.LoadSimulation(file, nullptr);
        EXPECT_EQ(engine.GetStockSpindleMode(), VerifierUtil::TURNING_SPINDLE_ON);
        engine.GetExperimentalMethods().Restore(point);
        EXPECT_EQ(engine.GetStockSpindleMode(), VerifierUtil::TURNING_SPINDLE_OFF);
    }
}

// Engagement tracking is started once and then has to work on after a restore, also when the stock
// was made anew in between.
TEST(RestorePoints, LetTheHostGoOnMeasuring)
{
    for (const bool isMadeAnew : {false, true})
    {
        MillingHost host({0, 0, 0}, {40, 30, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        auto& methods = host.engine->GetExperimentalMethods();
        host.engine->StartEngagementTracking(1, 0, 0);
        host.engine->SetTool(MillingHost::MakeEndMill(6, 25), 1);
        host.engine->Cut(host.At(-5, 15, 15), host.At(10, 15, 15));
        const misc::qdstring point = methods.CreateRestorePoint();
        if (isMadeAnew)
            host.engine->ResimulateStock();
        // This cut is undone by the restore and then made again. The top is at 20 and the tip at
        // 15, so the depth is 5. If the material had not come back, the second cut would find
        // nothing to measure.
        host.engine->Cut(host.At(10, 15, 15), host.At(20, 15, 15));
        methods.Restore(point);
        host.engine->Cut(host.At(10, 15, 15), host.At(20, 15, 15));
        EXPECT_NEAR(host.engine->GetCutterDepth(), 5, 0.1);
        // The new cube is full, so the next cut passes through material, and yet a depth of 0 is
        // expected. Measuring goes on after a restore, but not with a stock that was set afresh.
        host.engine->SetStockCube({0, 0, 0}, {40, 30, 20}, {}, {});
        host.engine->Cut(host.At(10, 15, 15), host.At(20, 15, 15));
        EXPECT_EQ(host.engine->GetCutterDepth(), 0);
    }
}

// The loaded stock comes from one that already had a restore point. A point made on it has to be
// reachable without leaning on the earlier one, and the test passes if nothing is thrown.
TEST(RestorePoints, BeginAnewWithAStockThatHadSome)
{
    MillingHost host({0, 0, 0}, {6, 4, 2}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    auto& methods = host.engine->GetExperimentalMethods();
    methods.CreateRestorePoint();
    misc::qdMemoryIOStream saved;
    host.engine->SerializeCurrentStock(saved);
    saved.SetPosition(0);
    host.engine->LoadStock(saved, nullptr);
    EXPECT_NO_THROW(methods.Restore(methods.CreateRestorePoint()));
}

/// The point before gets the changes of the removed one. Nails that are cut again afterwards are already among them.
TEST(RestorePoints, KeepTheirStateWhenTheNextOneIsRemoved)
{
    const MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
    auto& methods = host.engine->GetExperimentalMethods();
    host.engine->SetTool(MillingHost::MakeEndMill(6, 25), 1);
    const float full = host.engine->GetCurrentStockVolume();
    const misc::qdstring first = methods.CreateRestorePoint();
    host.engine->Cut(host.At(-5, 15, 15), host.At(45, 15, 15));
    // Makes a point and removes it at once. What the first cut changed is then known only to the
    // point before.
    methods.RemoveRestorePoint(methods.CreateRestorePoint());
    // Runs along the same track, 5 deeper, so the nails it meets have been cut before. If their
    // height before this cut were kept instead of the older one, going back would give 15 there
    // and not the full 20.
    host.engine->Cut(host.At(-5, 15, 10), host.At(45, 15, 10));
    methods.CreateRestorePoint();
    methods.Restore(first);
    EXPECT_EQ(host.engine->GetCurrentStockVolume(), full);
}

/// The number of a tool that was set after the point then belongs to another one.
TEST(RestorePoints, LetTheNextToolCutWithItsOwnShape)
{
    const MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
    // Uses the number 1 for every diameter, so that a shape kept under this number from an earlier
    // call would show in the volume.
    const auto cutWith = [&](double diameter)
    {
        host.engine->SetTool(MillingHost::MakeEndMill(diameter, 25), 1);
        host.engine->Cut(host.At(-10, 15, 10), host.At(50, 15, 10));
        return host.engine->GetCurrentStockVolume();
    };
    const misc::qdstring point = host.engine->GetExperimentalMethods().CreateRestorePoint();
    cutWith(4);
    host.engine->GetExperimentalMethods().Restore(point);
    // The slot is 10 wide and 10 deep. The sides keep 40 * 20 * 20 = 16000 and the floor below the
    // slot 40 * 10 * 10 = 4000, together 20000. With the shape of the thin mill, 24000 - 40 * 4 *
    // 10 = 22400 would be left, far outside the tolerance of 50.
    EXPECT_NEAR(cutWith(10), 40 * 20 * 20 + 40 * 10 * 10, 50);
}

TEST(RestorePoints, LetToolsCutAsTheHostHasChangedThemSince)
{
    using enum measures::qdMeasurable::Units;
    const MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
    // A clone, because the test changes the tool itself while the engine works with it.
    const misc::qdAutoPointer<cadcam::qdTool> mill = MillingHost::MakeEndMill(10, 25)->Clone();
    mill->SetUnits(Inch, false); // the engine takes the bare numbers: a thin tool
    host.engine->SetTool(mill, 1);
    const misc::qdstring point = host.engine->GetExperimentalMethods().CreateRestorePoint();
    // Changes the same object after the point was made. Setting it again below has to give the
    // engine the new size, even though the restore has just brought back the time of the old one.
    mill->SetUnits(Metric, false);
    host.engine->GetExperimentalMethods().Restore(point);
    host.engine->SetTool(mill, 1);
    host.engine->Cut(host.At(-10, 15, 10), host.At(50, 15, 10));
    // The volume that a slot 10 wide and 10 deep leaves. A thin tool would leave more.
    EXPECT_NEAR(host.engine->GetCurrentStockVolume(), 40 * 20 * 20 + 40 * 10 * 10, 50);
}

/// A machine still accelerates there, so the first stretch of rapid travel is no collision.
TEST(RestorePoints, LetRapidMovesLeaveTheCut)
{
    enum class Way
    {
        InMemory,
        InMemoryAfterLoading,
        FromFile
    };
    // The point is restored in three ways: directly, after the simulation has been saved and
    // loaded into the same engine, and from a file of its own. What is known about the last move
    // must come along with each.
    for (const Way way : {Way::InMemory, Way::InMemoryAfterLoading, Way::FromFile})
    {
        const bool isSaved = way == Way::FromFile;
        MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
        auto& engine = *host.engine;
        engine.SetRapidAccelerationTolerance(5);
        engine.SetTool(MillingHost::MakeEndMill(6, 25), 1);
        engine.Cut(host.At(-5, 15, 10), host.At(20, 15, 10));
        misc::qdMemoryIOStream stream;
        // Exactly one of the two is made. In the way with the file the identifier stays empty and
        // is never used.
        const misc::qdstring point = isSaved ? L"" : engine.GetExperimentalMethods().CreateRestorePoint();
        if (isSaved)
            engine.SaveRestorePoint(stream);
        // Leads the tool away from the place of the point, so that the restore has to bring its
        // position back too.
        engine.Cut(host.At(20, 15, 10), host.At(30, 15, 10));
        if (way == Way::InMemoryAfterLoading)
            LoadSimulation(*host.engine, SaveSimulation(*host.engine));
        stream.SetPosition(0);
        isSaved ? engine.LoadRestorePoint(stream) : engine.GetExperimentalMethods().Restore(point);
        engine.SetRapidMode(true);
        // Starts where the cut before the point ended and goes 3 into the material. That is less
        // than the tolerance of 5 set above, so no collision may be reported. If the restored
        // engine didn't know that the tool was in a cut, this move would count as one.
        engine.Cut(host.At(20, 15, 10), host.At(23, 15, 10));
        EXPECT_EQ(engine.GetVerificationResult(), 0u) << static_cast<int>(way);
    }
}

/// What a checked flute takes last waits until it has left. A restore point has it cut.
TEST(RestorePoints, HaveWholeCutsAlsoOfStocksThatWereMadeAnew)
{
    for (const WorkpieceRepresentations model : kExtendedModels)
    {
        const MillingHost host = MakeHost(model);
        auto& engine = *host.engine;
        engine.SetTool(MillingHost::MakeEndMill(6, 25), 1);
        VerifierUtil::qdvToolBehavior behavior;
        // The check makes the engine hold back the last part of the cut, which the comment above
        // the test speaks of.
        behavior.Flute.IsCollisionChecked = true;
        engine.SetToolBehavior(behavior, false);
        engine.Cut(host.At(-5, 15, 10), host.At(20, 15, 10));
        const misc::qdstring point = engine.GetExperimentalMethods().CreateRestorePoint();
        // Read after the point, because making it cuts what was still waiting.
        const float volume = engine.GetCurrentStockVolume();
        engine.ResimulateStock();
        // Making the stock anew has to finish the cut at the same place, although a repeated move
        // alone would let its end wait again.
        EXPECT_EQ(engine.GetCurrentStockVolume(), volume);
        engine.GetExperimentalMethods().Restore(point);
        EXPECT_EQ(engine.GetCurrentStockVolume(), volume);
        engine.OnSimulationEnded();
        // Nothing may be left waiting after the restore. The end of the simulation would cut it
        // and the volume would fall.
        EXPECT_EQ(engine.GetCurrentStockVolume(), volume);
    }
}

/// The moves alone would leave a skin that is to be cut later.
TEST(RestorePoints, BringBackTheStockAsItWasMadeWhateverTheHostHasSetForOthers)
{
    struct Case
    {
        // Shown in the trace, so that a failure tells which setting caused it.
        const char* name;
        std::function<void(qdKinetraVerifier&)> set;
    };
    // Three settings that shape the next stock: a limited space, a finer grid and another model.
    // None of them may affect a stock that is brought back.
    const Case cases[] = {
        {"space",
            [](auto& engine) {
                engine.SetConstrainBox(true, {2, 2, 0}, {18, 12, 9});
            }},
        {"precision", [](auto& engine) { engine.SetPrecision(0.7f); }},
        {"model", [](auto& engine) { engine.ForceDataModel(VerifierUtil::QDV_FM_FIELD); }},
    };
    for (const WorkpieceRepresentations model : kExtendedModels)
        for (const auto& [name, set] : cases)
            for (const auto& [isSetBefore, isLoaded] :
                {std::pair{false, false}, {true, false}, {false, true}, {true, true}})
            {
                SCOPED_TRACE(std::string(name) + (isSetBefore ? " before" : " after") + (isLoaded ? ", loaded" : ""));
                MillingHost host = MakeHost(model);
                qdKinetraVerifier& engine = *host.engine;
                engine.SetTool(MillingHost::MakeEndMill(3, 10), 1);
                engine.Cut(host.At(-5, 9, 12), host.At(45, 9, 12));
                const misc::qdstring point = engine.GetExperimentalMethods().CreateRestorePoint();
                const float volume = engine.GetCurrentStockVolume();
                if (isLoaded)
                    LoadSimulation(engine, SaveSimulation(engine));

                // Set before, the setting already shapes the stock that the next line makes, so
                // the restore has to replace a stock of another kind. Set after, it only waits for
                // a later one.
                if (isSetBefore)
                    set(engine);
                engine.ResimulateStock();
                if (!isSetBefore)
                    set(engine);
                engine.GetExperimentalMethods().Restore(point);

                // The point was made with the model of the loop and with precision 1. The volume
                // only has to be near, as the stock may have been built again from its moves.
                EXPECT_EQ(engine.GetCurrentStockDataModel(), model);
                EXPECT_EQ(engine.GetCurrentStockPrecision(), 1);
                EXPECT_NEAR(engine.GetCurrentStockVolume(), volume, 0.01);
            }
}

// The other side of the test above: a restored stock has the precision of its point, but what the
// host has chosen for the next one must remain.
TEST(RestorePoints, LeaveWhatTheHostWantsOfItsNextStock)
{
    for (const bool isInFile : {false, true})
    {
        MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
        qdKinetraVerifier& engine = *host.engine;
        misc::qdMemoryIOStream file;
        engine.SaveRestorePoint(file);
        file.SetPosition(0);
        const misc::qdstring point = engine.GetExperimentalMethods().CreateRestorePoint();
        // Set after the point and the file were made, so neither of them holds these wishes, and a
        // restore could easily reset them.
        engine.SetPrecision(0.5f);
        engine.ForceDataModel(VerifierUtil::QDV_FM_EXTFIELD);
        if (isInFile)
            engine.LoadRestorePoint(file);
        else
            engine.GetExperimentalMethods().Restore(point);
        EXPECT_EQ(engine.GetCurrentStockPrecision(), 1);

        // Only now do the waiting settings apply, and they show that the restore has left them
        // alone.
        engine.ResimulateStock();

        EXPECT_EQ(engine.GetCurrentStockPrecision(), 0.5f);
        EXPECT_EQ(engine.GetCurrentStockDataModel(), VerifierUtil::QDV_FM_EXTFIELD);
    }
}

// Whether the spindle turns is a state of its own besides the mode that the host sets. It is taken
// at two points and must come back for both, although the stock has been rebuilt or loaded in
// between.
TEST(RestorePoints, BringBackWhetherTheSpindleWasOnAlsoInStocksThatWereMadeAnewOrLoaded)
{
    for (const bool isLoaded : {false, true})
    {
        SCOPED_TRACE(isLoaded ? "loaded" : "made anew");
        MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
        qdKinetraVerifier& engine = *host.engine;
        auto& methods = engine.GetExperimentalMethods();
        engine.SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(MillingHost::kMetric), 1);
        engine.Cut(host.At(15, -5, 2), host.At(15, 20, 2));
        // Both assertions make sure that the two points really differ in what is checked at the
        // end.
        ASSERT_TRUE(methods.IsTurningSpindleOn());
        const misc::qdstring turning = methods.CreateRestorePoint();
        engine.OnSimulationEnded();
        ASSERT_FALSE(methods.IsTurningSpindleOn());
        const misc::qdstring ended = methods.CreateRestorePoint();
        // If the engine took the second state for the first, it would return the same identifier
        // and the two could not be told apart. Asked once more without a change, it has to return
        // the second one again.
        EXPECT_NE(ended, turning);
        EXPECT_EQ(methods.CreateRestorePoint(), ended);

        isLoaded ? LoadSimulation(engine, SaveSimulation(engine)) : engine.ResimulateStock();
        methods.Restore(turning);
        EXPECT_TRUE(methods.IsTurningSpindleOn());
        methods.Restore(ended);
        EXPECT_FALSE(methods.IsTurningSpindleOn());
    }
}

TEST(RestorePoints, KnowThatAStockWasRoundOfWhichNothingIsLeft)
{
    MillingHost host;
    qdKinetraVerifier& engine = *host.engine;
    auto& methods = engine.GetExperimentalMethods();
    // The model has to be chosen before the stock is set, because it applies to stocks that are
    // made afterwards.
    engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
    engine.SetStockCylinder(20, 10, {0, 0, 0}, {0, 0, 1}, {}, {});
    // Takes the only chunk away. Whether the stock was round can then no longer be seen from its
    // material, so the point has to keep it by itself.
    engine.DeleteChunksTouching({{0, 0, 10}}, 1);
    ASSERT_TRUE(methods.IsTurningSpindleOn());
    const misc::qdstring point = methods.CreateRestorePoint();
    // Through bytes and back, so the answer has to be among the saved data and can't come from the
    // memory of the running engine.
    LoadSimulation(engine, SaveSimulation(engine));
    methods.Restore(point);
    EXPECT_TRUE(methods.IsTurningSpindleOn());
}

TEST(RestorePoints, HaveWhatWasCutAtTheEndOfASimulationAlsoInStocksThatWereMadeAnew)
{
    const MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
    auto& engine = *host.engine;
    engine.SetCollisionTolerance(1);
    engine.SetTool(MillingHost::MakeEndMill(6, 25), 1);
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute.IsCollisionChecked = true;
    engine.SetToolBehavior(behavior, false);
    engine.Cut(host.At(-5, 15, 10), host.At(20, 15, 10));
    // The end of the simulation cuts what the checked flute had left waiting. No move does this,
    // so making the moves again would not be enough to get the same stock.
    engine.OnSimulationEnded();
    const misc::qdstring point = engine.GetExperimentalMethods().CreateRestorePoint();
    const float volume = engine.GetCurrentStockVolume();
    engine.ResimulateStock();
    engine.GetExperimentalMethods().Restore(point);
    EXPECT_EQ(engine.GetCurrentStockVolume(), volume);
}

/// What a checked flute takes last waits again, also in files, and when it was cut since.
TEST(RestorePoints, LetCutsWaitAsTheyDid)
{
    for (const auto model :
        {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
        for (const bool hasHistory : {true, false})
            for (const bool isInFile : {true, false})
            {
                // Height fields refuse points in memory, so only files are left for them.
                if (model == VerifierUtil::QDV_FM_FIELD && !isInFile)
                    continue;
                SCOPED_TRACE(::testing::Message() << model << (hasHistory ? ", with" : ", without")
                                                  << " history, point in " << (isInFile ? "a file" : "memory"));
                MillingHost host = MakeHost(model);
                auto& engine = *host.engine;
                engine.SetNoCutHistory(!hasHistory);
                engine.SetCollisionTolerance(1);
                engine.SetTool(MillingHost::MakeEndMill(6, 25), 1);
                VerifierUtil::qdvToolBehavior behavior;
                behavior.Flute.IsCollisionChecked = true;
                engine.SetToolBehavior(behavior, false);
                // Lifts the tool from 10 to 40, well above the top at 20. Only then does the
                // engine know that no collision follows, and the waiting part is cut.
                const auto leave = [&] { engine.Cut(host.At(20, 15, 10), host.At(20, 15, 40)); };

                engine.Cut(host.At(-5, 15, 10), host.At(20, 15, 10));
                // Read before the tool leaves, so the waiting part still counts as stock.
                const float waiting = engine.GetCurrentStockVolume();
                misc::qdMemoryIOStream file;
                misc::qdstring point;
                if (isInFile)
                    engine.SaveRestorePoint(file);
                else
                    point = engine.GetExperimentalMethods().CreateRestorePoint();
                leave();
                const float left = engine.GetCurrentStockVolume();
                EXPECT_LT(left, waiting);
                // Goes on through the stock, so the nails that were waiting at the point have
                // since been cut. The restore must give them back and let them wait again.
                engine.Cut(host.At(20, 15, 10), host.At(45, 15, 10));
                // The second round makes the stock anew first, but only with history and for a
                // point in memory. Otherwise both values are false and the second round repeats
                // the first, which also shows that a point can be used twice.
                for (const bool isStockAnew : {false, hasHistory && !isInFile})
                {
                    if (isStockAnew)
                        engine.ResimulateStock();
                    file.SetPosition(0);
                    if (isInFile)
                        engine.LoadRestorePoint(file);
                    else
                        engine.GetExperimentalMethods().Restore(point);
                    EXPECT_EQ(engine.GetCurrentStockVolume(), waiting);
                    leave();
                    // The same leaving move has to take the same part again. A point that forgot
                    // what was waiting would give the right volume above and fail here.
                    EXPECT_EQ(engine.GetCurrentStockVolume(), left);
                }
                if (!hasHistory)
                    continue;
                std::vector<float> volumes;
                std::vector<float> ids;
                engine.GetExperimentalMethods().GetRemovedVolumesAndMoveIds(volumes, ids);
                // What the moves are said to have removed adds up to the difference to the full
                // stock. A cut that was undone and made again must not be counted twice.
                EXPECT_NEAR(std::reduce(volumes.begin(), volumes.end()), engine.GetInitialStockVolume() - left, 0.1f);
            }
}

/// Without history, old tools are deleted sometimes. What one of them had yet to cut at the point then stays.
TEST(RestorePoints, DoWithoutToolsThatAreGone)
{
    const MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
    auto& engine = *host.engine;
    engine.SetNoCutHistory(true);
    engine.SetCollisionTolerance(1);
    engine.SetTool(MillingHost::MakeEndMill(6, 25), 1);
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute.IsCollisionChecked = true;
    engine.SetToolBehavior(behavior, false);
    engine.Cut(host.At(-5, 15, 10), host.At(20, 15, 10));
    const float waiting = engine.GetCurrentStockVolume();
    const misc::qdstring point = engine.GetExperimentalMethods().CreateRestorePoint();
    engine.Cut(host.At(20, 15, 10), host.At(20, 15, 40));
    // A hundred changes of tool make the engine delete the one that still had something to cut at
    // the point.
    for (int i = 0; i < 100; ++i)
        engine.SetTool(MillingHost::MakeEndMill(2, 25), i);
    // Runs at y = 50 beside the stock, which ends at 30, so it can't take anything away itself.
    engine.Cut(host.At(-5, 50, 10), host.At(45, 50, 10));
    engine.GetExperimentalMethods().Restore(point);
    EXPECT_EQ(engine.GetCurrentStockVolume(), waiting);
    // Neither another move nor the end of the simulation may cut the waiting part now, as the
    // shape that it needs is gone. Reaching for the deleted tool would show here.
    engine.Cut(host.At(-5, 50, 10), host.At(45, 50, 10));
    EXPECT_EQ(engine.GetCurrentStockVolume(), waiting);
    engine.OnSimulationEnded();
    EXPECT_EQ(engine.GetCurrentStockVolume(), waiting);
}

/// What needs the history goes with it, and comes again when the host wants it.
TEST(RestorePoints, LeaveModesThatNeedTheHistory)
{
    MillingHost host({0, 0, 0}, {40, 30, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    auto& engine = *host.engine;
    engine.SetDrawMode(VerifierUtil::WDM_OPERATION);
    engine.SetSelectionMode(VerifierUtil::SelectionMode::ZoomIn);
    engine.StartAutoRefine(100000, {});
    // Switching the history off has to end all three things set above: the draw mode by
    // operations, the zooming selection and the automatic refinement.
    engine.SetNoCutHistory(true);
    EXPECT_EQ(engine.GetDrawMode(), VerifierUtil::WDM_SOLID);
    EXPECT_EQ(engine.GetSelectionMode(), VerifierUtil::SelectionMode::PickOnly);
    EXPECT_FALSE(engine.IsAutoRefine());
    EXPECT_THROW(engine.SetDrawMode(VerifierUtil::WDM_OPERATION), misc::qdException);
    // With the history on again the same mode is accepted. An exception in the next line would
    // fail the test.
    engine.SetNoCutHistory(false);
    engine.SetDrawMode(VerifierUtil::WDM_OPERATION);
}

// Going back concerns more than the stock. Engagement widths, gouges and ordered moves that came
// after the point have to go too, and collisions with the stock have to be found again.
TEST(RestorePoints, ForgetWhatWasFoundAndOrderedSince)
{
    for (const bool isInFile : {false, true})
    {
        SCOPED_TRACE(isInFile ? "file" : "memory");
        MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
        qdKinetraVerifier& engine = *host.engine;
        const auto makeBox = [](const MillingHost::Point& size) {
            return misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({0, 0, 0}, size));
        };
        // The target is only 10 high and lies inside the stock, so a cut down through the bottom
        // damages it and gives one gouge.
        engine.SetTarget(makeBox({40, 30, 10}), false);
        // The small box reaches from x = 18.5 to 21.5, inside the slot from 17 to 23 that is cut
        // below. It touches the full stock but stands free once the slot is there, so the answer
        // turns around with the cut.
        engine.AddCollisionMesh(makeBox({3, 3, 3}), 1, host.At(18.5f, 15, 12));
        engine.EnableEngagementTracking(true);
        engine.SetTool(MillingHost::MakeEndMill(6, 40), 1);
        const auto expectAnswers = [&](bool isCut)
        {
            std::vector<float> widths;
            engine.GetEngagementWidths(widths);
            EXPECT_EQ(widths.size(), isCut ? 1u : 0u);
            EXPECT_EQ(engine.GetGougeList().size(), isCut ? 1u : 0u);
            EXPECT_EQ(engine.CheckCollisionMeshes(), !isCut);
        };
        misc::qdMemoryIOStream file;
        engine.SaveRestorePoint(file);
        file.SetPosition(0);
        const misc::qdstring point = engine.GetExperimentalMethods().CreateRestorePoint();
        engine.Cut(host.At(20, -10, -1), host.At(20, 40, -1));
        expectAnswers(true);
        // Ordered but not simulated, so after the restore no result may come from it.
        engine.BufferedCut(host.At(20, 40, -1), host.At(20, 40, 30));
        isInFile ? engine.LoadRestorePoint(file) : engine.GetExperimentalMethods().Restore(point);
        expectAnswers(false);
        std::vector<VerifierUtil::VerificationResult> results;
        engine.SimulateBufferedCuts(results);
        EXPECT_TRUE(results.empty());
    }
}

TEST(RestorePoints, ShowTheWholeStock)
{
    MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeEndMill(6, 40), 1);
    const misc::qdstring point = host.engine->GetExperimentalMethods().CreateRestorePoint();
    host.engine->Cut(host.At(10, -10, 15), host.At(10, 40, 15));
    // Narrows the engine to a part of the stock. The restore has to end this, or the mesh below
    // would not cover the whole box.
    host.engine->IncreaseZoomToBB({5, 5, 5}, {20, 15, 20});
    host.engine->GetExperimentalMethods().Restore(point);
    // The mesh has to enclose the full 24000, which needs both the end of the zoom and the return
    // of the cut material.
    EXPECT_NEAR(cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false)), 40 * 30 * 20, 1);
}

// The point knows one tool, but the host has set two others since and uses the second. After going
// back there is no such second tool, and the engine has to continue with the one from the point.
TEST(RestorePoints, LeaveTheHostAToolThatWasThere)
{
    MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeEndMill(6, 40), 1);
    const misc::qdstring point = host.engine->GetExperimentalMethods().CreateRestorePoint();
    std::vector<VerifierUtil::qdSetToolParameters> tools(2);
    for (VerifierUtil::qdSetToolParameters& tool : tools)
        tool.tool = MillingHost::MakeEndMill(4, 40);
    host.engine->SetTools(tools);
    host.engine->SetCurrentCutTool(1);
    host.engine->GetExperimentalMethods().Restore(point);
    // Drops what has changed in the volume so far, so that the next call tells the share of the
    // following cut alone.
    host.TakeFall();
    host.engine->Cut(host.At(-10, 15, 10), host.At(50, 15, 10));
    // A slot 6 wide, 10 deep and 40 long takes 2400, the share of the mill from the point. The
    // mill of diameter 4 would take 1600.
    EXPECT_NEAR(host.TakeFall(), 6 * 10 * 40, 100);
}

TEST(RestorePoints, KnowTheNumbersOfChunksAlsoInFiles)
{
    MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeEndMill(4, 40), 1);
    // Three slots across the stock leave four parts, whose middles are near x = 5, 15, 25 and 35.
    // The function below asks at these places.
    for (const float x : {10.0f, 20.0f, 30.0f})
        host.engine->Cut(host.At(x, -10, -1), host.At(x, 40, -1));
    const auto getNumbers = [&host]
    {
        std::array<int, 4> numbers{};
        for (int i = 0; i < 4; ++i)
            host.engine->SelectSurfaceInfo3d({5 + 10 * static_cast<float>(i), 15, 20}, nullptr, nullptr, nullptr,
                nullptr, &numbers[i], nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, 1);
        return numbers;
    };
    // Leaves a gap in the numbers. If a loaded stock were numbered afresh, the parts after the gap
    // would get other numbers than before.
    host.engine->DeleteChunk(1);
    const auto numbers = getNumbers();
    misc::qdMemoryIOStream file;
    host.engine->SaveRestorePoint(file);
    const std::string simulation = SaveSimulation(*host.engine);
    // Cuts along the remaining parts and divides them, so the numbers have to come from the file
    // and can't just have stayed.
    host.engine->Cut(host.At(-10, 15, -1), host.At(50, 15, -1));
    file.SetPosition(0);
    host.engine->LoadRestorePoint(file);
    EXPECT_EQ(getNumbers(), numbers);
    LoadSimulation(*host.engine, simulation);
    EXPECT_EQ(getNumbers(), numbers);
}

TEST(RestorePoints, KnowWhereAToolIsBesideTheStock)
{
    MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
    auto& points = host.engine->GetExperimentalMethods();
    host.engine->SetTool(MillingHost::MakeEndMill(6, 25), 1);
    host.engine->Cut(host.At(-5, 10, 10), host.At(45, 10, 10));
    points.CreateRestorePoint();
    // Far away from the stock, so no nail changes and only the position of the tool tells this
    // state from the one before. The engine has to keep it nevertheless.
    host.engine->Cut(host.At(90, 90, 10), host.At(99, 90, 10));
    const misc::qdstring beside = points.CreateRestorePoint();
    host.engine->Cut(host.At(-5, 20, 10), host.At(45, 20, 10));
    points.Restore(beside);
    EXPECT_EQ(host.engine->GetCurrentCutToolPosition(), host.At(99, 90, 10));
}

/// Moves whose cuts still wait for the tool to leave stay known for a while, and have the numbers of forgotten ones.
TEST(RestorePoints, NameNoOtherMoveWithoutHistory)
{
    const auto getMove = [](MillingHost& host, float x)
    {
        // A value that is no answer, so it can be told from the -1 that is expected for an unknown
        // move.
        float move = -7;
        host.engine->SelectSurfaceInfo3d({x, 10, 10}, nullptr, nullptr, &move, nullptr, nullptr, nullptr, nullptr,
            nullptr, nullptr, nullptr, nullptr, 5);
        return move;
    };
    for (const auto model : kExtendedModels)
    {
        MillingHost host = MakeHost(model);
        const auto cut = [&host](float x, float id, float depth)
        {
            // The tip is at 20 - depth. A depth of 10 puts the floor at z = 10, where getMove
            // looks.
            host.engine->SetMoveID(id);
            host.engine->Cut(host.At(x, -5, 20 - depth), host.At(x, 15, 20 - depth));
        };
        host.engine->SetTool(MillingHost::MakeEndMill(6, 25), 1);
        cut(10, 100, 10);
        EXPECT_EQ(getMove(host, 10), 100);
        host.engine->SetNoCutHistory(true);
        const misc::qdstring point = host.engine->GetExperimentalMethods().CreateRestorePoint();
        // This move is undone by the restore, so its place in the list of moves becomes free for
        // another one.
        cut(20, 101, 10);
        host.engine->GetExperimentalMethods().Restore(point);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Flute.IsCollisionChecked = true;
        host.engine->SetToolBehavior(behavior, false);
        host.engine->SetFluteCollisionTolerance(0.5f);
        // Only 0.2 deep, less than the tolerance of 0.5, so the cut waits and its move stays
        // known. The floor at x = 10 must not be given to this move, so -1 is expected instead of
        // 102.
        cut(30, 102, 0.2f);
        EXPECT_EQ(getMove(host, 10), -1);

        host.engine->SetNoCutHistory(false);
        host.engine->SetToolBehavior({}, false);
        cut(30, 103, 10);
        // Switching the history on again doesn't bring back what was forgotten, while the new cut
        // at x = 30 is known by its own number.
        EXPECT_EQ(getMove(host, 10), -1);
        EXPECT_EQ(getMove(host, 30), 103);
    }
}

TEST(RestorePoints, ForgetAMoveWithoutHistoryWhoseCutStillWaits)
{
    MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetNoCutHistory(true);
    host.engine->SetTool(MillingHost::MakeEndMill(6, 25), 1);
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute.IsCollisionChecked = true;
    host.engine->SetToolBehavior(behavior, false);
    host.engine->SetFluteCollisionTolerance(0.5f);
    auto& methods = host.engine->GetExperimentalMethods();
    const auto countMoves = [&methods]
    {
        std::vector<float> volumes;
        std::vector<float> ids;
        methods.GetRemovedVolumesAndMoveIds(volumes, ids);
        return ids.size();
    };
    const misc::qdstring point = methods.CreateRestorePoint();
    // Takes 0.3 from the top at 20, less than the tolerance of 0.5, so the cut waits. Even without
    // history its move is counted until the restore drops it.
    host.engine->Cut(host.At(10, 5, 19.7f), host.At(10, 15, 19.7f));
    EXPECT_EQ(countMoves(), 1u);
    methods.Restore(point);
    EXPECT_EQ(countMoves(), 0u);
}

// Without history the points can't rely on moves, so the stock has to come back from what was kept
// in memory, first to the earlier and then to the later point.
TEST(RestorePoints, KeepStocksWithoutHistoryToo)
{
    MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetNoCutHistory(true);
    host.engine->SetTool(MillingHost::MakeEndMill(6, 25), 1);
    const float full = host.engine->GetCurrentStockVolume();
    const misc::qdstring first = host.engine->GetExperimentalMethods().CreateRestorePoint();
    host.engine->Cut(host.At(-5, 10, 10), host.At(45, 10, 10));
    const float cut = host.engine->GetCurrentStockVolume();
    const misc::qdstring second = host.engine->GetExperimentalMethods().CreateRestorePoint();
    EXPECT_NE(second, first);
    host.engine->GetExperimentalMethods().Restore(first);
    EXPECT_EQ(host.engine->GetCurrentStockVolume(), full);
    host.engine->GetExperimentalMethods().Restore(second);
    EXPECT_EQ(host.engine->GetCurrentStockVolume(), cut);

    // Nobody knows the move any more.
    EXPECT_EQ(MessageOf([&] { host.engine->ResimulateStock(); }),
        L"This feature is not enabled without cut history. Please call SetNoCutHistory(false) or try to avoid this "
        L"feature!\n\nProblem occurred while calling: Verifier::qdvEngine::ResimulateStock");
    // The refused call must leave the stock of the second point as it is.
    EXPECT_EQ(host.engine->GetCurrentStockVolume(), cut);
}

/// Saved points take the place of those in memory only where the moves can bring these back.
TEST(RestorePoints, StayInMemoryWhereNobodyKnowsTheMoves)
{
    for (const bool isOfOtherEngine : {false, true})
    {
        const MillingHost host = MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK);
        misc::qdMemoryIOStream stock;
        // A stock from another engine brings none of its moves along, so this engine couldn't make
        // it again. The other case reaches the same by switching the history off.
        MakeHost(VerifierUtil::QDV_FM_DEXELBLOCK).engine->SerializeCurrentStock(stock);
        stock.SetPosition(0);
        if (isOfOtherEngine)
            host.engine->DeserializeCurrentStock(stock);
        else
            host.engine->SetNoCutHistory(true);
        host.engine->SetTool(MillingHost::MakeEndMill(6, 25), 1);
        const misc::qdstring point = host.engine->GetExperimentalMethods().CreateRestorePoint();
        const float volume = host.engine->GetCurrentStockVolume();
        host.engine->Cut(host.At(-5, 10, 10), host.At(45, 10, 10));
        misc::qdMemoryIOStream saved;
        // With known moves, saving would take the nails of the point in memory away. Here nothing
        // could replace them, so they have to stay for the restore that follows.
        host.engine->SaveRestorePoint(saved);
        host.engine->GetExperimentalMethods().Restore(point);
        EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume);
    }
}
