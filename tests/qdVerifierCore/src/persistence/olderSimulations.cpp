/*
 * Builds byte streams by hand in the layouts of several archive versions, loads them through
 * qdvSerialization and checks the resulting values. An Era gives the record versions, and
 * OldSimulation follows them to write player, moves, tools, events, behaviors and parameters into
 * one OldArchive. The order and width of the Put calls are the format itself, so swapping two
 * calls or changing a literal's type changes what the loader reads. The first test loads such a
 * simulation alone. The second embeds it as a string among stock, target and collision archives,
 * and also goes back to restore points.
 */
#include "cadio/qdToolCode.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/parameters/qdvParameters.h"
#include "qdVerifierCore/src/persistence/qdvSerialization.h"
#include "qdVerifierCore/src/rendering/qdvView.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "tests/qdVerifierCore/src/persistence/OldArchive.h"

/// Whole simulations as older versions saved them.
namespace
{
using namespace Verifier;

/// How everything looked in files of some time.
struct Era
{
    // Version of the whole archive. Fields inside records are tested against it too, such as the
    // double sizes of the wire tool from 1026 on, so it matters besides the record versions below.
    std::uint32_t file;
    std::uint32_t player;
    std::uint32_t list;
    std::uint32_t moves;
    std::uint32_t tools;
    std::uint32_t tool;
    std::uint32_t events;
    std::uint32_t event;
    std::uint32_t behaviors;
    std::uint32_t wire;
    // Decides whether the player and the counts of the lists get two restore points or an empty
    // list. PutChanges goes by the file version instead, so this must be true for files from 982
    // on.
    bool hasRestorePoints;
};

// Sorted by file version, because LieInSeveralArchives takes the first era whose file is not below
// the wanted version: 450 gets the row of 700. The last row must reach the highest version asked
// for, or that search finds nothing.
constexpr Era kEras[] = {
    {700, 2, 0, 0, 0, 0, 0, 0, 0, 0, false},
    {720, 2, 0, 1, 0, 2, 1, 0, 0, 1, false},
    {900, 3, 1, 1, 0, 3, 1, 1, 1, 1, false},
    {1500, 4, 1, 2, 1, 5, 2, 1, 2, 2, true},
};

/// Two moves with one tool and an event between them. Restore points lie before both moves and after them.
class OldSimulation
{
public:
    // Keeps references to both arguments, so the archive and the era must outlive this object.
    OldSimulation(OldArchive& file, const Era& era) : m_file(file), m_era(era) {}

    void Put()
    {
        PutPlayer();
        m_file.Begin("list", m_era.list);
        PutMoves();
        PutTools();
        PutEvents();
        PutBehaviors();
        // Without parameters in the file, as in the era of 700, the loaded list has to show the
        // cutting tolerance that the caller passed in.
        if (m_era.list >= 1)
            PutParameters();
        m_file.Begin("wire", m_era.wire);
        if (m_era.wire >= 2)
            m_file.Put(false);
        m_file.Put(false, false, true, false);
    }

private:
    // Serves as the keys of the restore points and as a factor for positions: time 0 lies before
    // both moves, time 1 after them.
    static constexpr std::int32_t kTimes[] = {0, 1};

    void PutFrame(float x)
    {
        m_file.Begin("frame").Begin("point").Put(x, 0.f, 0.f).Begin("quaternion").Put(1.f, 0.f, 0.f, 0.f);
    }

    void PutPlayer()
    {
        // The leading 2 comes back as nextMove, one past the last move. The single frame at x = 20
        // is where the second move ends.
        m_file.Begin("player", m_era.player).Put(std::uint64_t{2}, std::uint64_t{0}).BeginItems("[frame]", 1);
        PutFrame(20);
        if (m_era.player < 3)
            return;
        // From version 3 on the item count is written even without restore points, as zero.
        m_file.BeginItems("{i,playerPoint}", m_era.hasRestorePoints ? 2 : 0);
        if (m_era.hasRestorePoints)
            for (const std::int32_t time : kTimes)
            {
                m_file.Begin("pair i,playerPoint").Put(time).Begin("playerPoint", 1).Put(std::uint64_t{0});
                m_file.BeginItems("[frame]", 1);
                // Gives x = 0 at time 0 and x = 20 at time 1, which are the start of the first
                // move and the end of the second.
                PutFrame(20.f * time);
            }
    }

    /// How long a list was at the restore points.
    void PutCounts(std::int32_t first, std::int32_t second)
    {
        // The two arguments are the lengths at times 0 and 1. Moves pass 0 and 2, events 0 and 1,
        // and tools 1 and 1, as the tool is there from the start.
        m_file.BeginItems("{i,i}", m_era.hasRestorePoints ? 2 : 0);
        if (m_era.hasRestorePoints)
            m_file.Begin("pair i,i").Put(kTimes[0], first, kTimes[1], second);
    }

    void PutMoves()
    {
        m_file.Begin("moves", m_era.moves);
        // Version 0 announces the moves as a list of pointers, later versions with a plain 32-bit
        // count. The two moves follow in the same form either way.
        if (m_era.moves == 0)
            m_file.BeginItems("[*move]", 2);
        else
            m_file.Put(std::int32_t{2});
        for (int move = 0; move < 2; ++move)
            PutMove(move);
        if (m_era.moves == 0)
            return;
        m_file.NameClass().Put(std::uint64_t{0}, std::uint32_t{0}); // a list of numbers
        if (m_era.moves >= 2)
        {
            PutCounts(0, 2);
            m_file.BeginItems("[moveOwner]", 0);
        }
        m_file.PutNone("cache").Put(false);
    }

    void PutMove(int move)
    {
        m_file.PutNew("move", 3).PutNew("trace", 0, u"qdvGeneralLinearToolTrace");
        m_file.Begin("linear").Begin("base");
        // The moves join end to end: move 0 runs from x = 0 to 10, move 1 from 10 to 20. The test
        // expects 20 as the end of move 1.
        PutFrame(10.f * move);
        PutFrame(10.f * move + 10);
        m_file.Begin("options").Put(std::int32_t{move}, 5.f).PutText(u"cut");
        m_file.Put(std::uint64_t{0}, std::int32_t{0}, false, std::uint64_t{1});
    }

    void PutTools()
    {
        m_file.Begin("tools", m_era.tools).BeginItems("[@tool]", 1, 1);
        m_file.Begin("@tool", 1).PutNew("tool", m_era.tool).Put(std::int32_t{1});
        PutWireTool();
        // The fields around the elements depend on the tool version. Version 0 writes the
        // elements, 42 and a zero; versions 2 and 3 write a zero, the elements, 42 and a behavior;
        // version 5 writes a zero, 99, the elements and 42.
        if (m_era.tool >= 1)
            m_file.Put(std::int32_t{0});
        // Differs from the 42 below, which the test expects as the custom id, so a loader that
        // mixes up the two numbers fails.
        if (m_era.tool == 5)
            m_file.Put(std::int32_t{99});
        PutToolElements();
        m_file.Put(std::int32_t{42});
        if (m_era.tool == 0)
            m_file.Put(std::int32_t{0});
        if (m_era.tool >= 2 && m_era.tool <= 4)
            PutBehavior();
        m_file.PutNew("count");
        if (m_era.tools >= 1)
        {
            PutCounts(1, 1);
            m_file.BeginItems("[@tool]", 0, 1);
        }
    }

    void PutWireTool()
    {
        constexpr std::int32_t kOldCode = 23;
        constexpr std::int32_t kMetric = 1;
        // The fields of the wire tool follow the file version, not the tool version. Files below
        // 698 hold the number 23, later ones the present value of the enumerator. Among the tests,
        // version 450 is the one that takes the first branch.
        m_file.Put(m_era.file < 698 ? kOldCode : static_cast<std::int32_t>(cadcam::qdToolCode::WireTool), kMetric);
        // The same two values take 8 bytes as floats and 16 as doubles, so a wrong choice here
        // would shift everything behind them.
        if (m_era.file < 1026)
            m_file.Put(0.5f, 100.f);
        else
            m_file.Put(0.5, 100.);
        if (m_era.file >= 599)
            m_file.Put(false);
    }

    void PutToolElements()
    {
        // Before version 3 the four elements come without a count, so a reader has to know their
        // number.
        if (m_era.tool >= 3)
            m_file.Put(std::uint64_t{4});
        for (int i = 0; i < 4; ++i)
        {
            // What an element holds shrinks with the version: 7, 7 and three floats in version 0;
            // 7, three floats and a behavior in version 2; a behavior alone in version 3; nothing
            // further in version 5.
            m_file.Begin("element", m_era.tool);
            if (m_era.tool == 0)
                m_file.Put(std::int32_t{7});
            if (m_era.tool < 3)
                m_file.Put(std::int32_t{7}, 1.f, 2.f, 3.f);
            if (m_era.tool == 2 || m_era.tool == 3)
                PutElementBehavior();
        }
    }

    void PutElementBehavior() { m_file.Begin("elementBehavior", 1).Put(true, true, false, false, false); }

    void PutBehavior()
    {
        m_file.Begin("behavior", 0);
        // The record version stays 0, so the file version alone tells which fields exist. A file
        // of 700 has the number but no points, one of 1500 has both.
        if (m_era.file >= 676)
            m_file.Put(std::int32_t{0});
        if (m_era.file >= 1093)
            for (int i = 0; i < 2; ++i)
                m_file.Begin("point").Put(0.f, 0.f, 0.f);
        for (int i = 0; i < 4; ++i)
            PutElementBehavior();
    }

    void PutEvents()
    {
        // The 1 is the index of the move the event belongs to, which puts the tool change between
        // the two moves.
        m_file.Begin("events", m_era.events).BeginItems("[event]", 1).Begin("event").Put(std::uint64_t{1});
        m_file.Begin("@event", 1).PutNew("change", 0, u"qdvToolMoveSimulationList::ToolChangeEvent");
        m_file.Begin("eventBase", m_era.event);
        if (m_era.event == 0)
            m_file.Put(false);
        m_file.PutNew("count");
        if (m_era.events >= 2)
        {
            PutCounts(0, 1);
            m_file.BeginItems("[event]", 0);
        }
    }

    void PutBehaviors()
    {
        m_file.Begin("behaviors", m_era.behaviors);
        // Below version 2 a map inside a map holds a behavior for each move index. From version 2
        // on there is one behavior for the whole run, followed by its state at both restore
        // points.
        if (m_era.behaviors < 2) // one for every move
        {
            m_file.BeginItems("{i,{u,behavior}}", 1).Begin("pair i,{u,behavior}").Put(std::int32_t{0});
            m_file.BeginItems("{u,behavior}", 2);
            for (std::uint64_t move = 0; move < 2; ++move)
            {
                m_file.Begin("pair u,behavior").Put(move);
                PutBehavior();
            }
            return;
        }
        m_file.BeginItems("{i,history}", 1).Begin("pair i,history").Put(std::int32_t{0}).Begin("history", 0);
        m_file.BeginItems("{i,behavior}", 1).Begin("pair i,behavior").Put(std::int32_t{0});
        PutBehavior();
        m_file.Put(std::uint64_t{1}).BeginItems("{i,behaviorPoint}", 2);
        for (const std::int32_t time : kTimes)
        {
            m_file.Begin("pair i,behaviorPoint").Put(time).Begin("behaviorPoint");
            m_file.Put(std::uint64_t{1}, std::int32_t{0});
            PutBehavior();
        }
        m_file.BeginItems("{i,behavior}", 0);
    }

    void PutSettings()
    {
        // All values are zero or false, so these two lines fix just the order and the types of the
        // fields.
        m_file.Begin("settings", 0).Put(std::int32_t{0}, false, 0.f, 0.f, false, 0.f, false, false, std::int32_t{0});
        m_file.Put(false, false, std::int32_t{0}, false, false, false, false);
    }

    /// The same from the first move on.
    template <class PutValue>
    void PutChanges(const std::string& type, const PutValue& putValue)
    {
        // The type becomes part of the record names, so the three lists of floats share theirs.
        // The callback writes one value and runs once for files below 982, three times for later
        // ones: for the first move and for both restore points.
        m_file.Begin("changes " + type).BeginItems("{u," + type + "}", 1);
        m_file.Begin("pair u," + type).Put(std::uint64_t{0});
        putValue();
        if (m_era.file < 982)
            return;
        m_file.BeginItems("{i,point " + type + "}", 2);
        for (const std::int32_t time : kTimes)
        {
            m_file.Begin("pair i,point " + type).Put(time).Begin("point " + type);
            m_file.Put(std::uint64_t{1}, std::int32_t{0});
            putValue();
        }
        m_file.BeginItems("{u," + type + "}", 0);
    }

    void PutParameters()
    {
        // The lambdas write one value each and serve twice, first for the record of current values
        // and then for the lists of changes, so both have the same layout.
        const auto putAxis = [&] { m_file.Put(std::int32_t{1}); };
        const auto putTolerance = [&] { m_file.Put(0.125f); };
        const auto putTolerances = [&] { m_file.Begin("tolerances").Put(1.f, 2.f, 3.f, 4.f, 5.f, 6.f, 7.f); };
        const auto putDistances = [&] { m_file.Begin("distances").Put(1.f, 2.f, 3.f, 4.f); };
        const auto putFlag = [&] { m_file.Put(false); };
        const auto putPoint = [&] { m_file.Begin("point").Put(0.f, 0.f, 1.f); };
        const auto putSettings = [&] { PutSettings(); };

        // Ten current values come first, then ten lists of changes in the same order. A parameter
        // added to one half needs its partner at the same place in the other.
        m_file.Begin("parameters").Put(std::uint64_t{0}).Begin("record");
        putAxis();
        putTolerance();
        putTolerances();
        putDistances();
        putFlag();
        putPoint();
        putTolerance();
        putTolerance();
        putSettings();
        putFlag();
        PutChanges("axis", putAxis);
        PutChanges("float", putTolerance);
        PutChanges("tolerances", putTolerances);
        PutChanges("distances", putDistances);
        PutChanges("flag", putFlag);
        PutChanges("point", putPoint);
        PutChanges("float", putTolerance);
        PutChanges("float", putTolerance);
        PutChanges("settings", putSettings);
        PutChanges("flag", putFlag);
    }

    OldArchive& m_file;
    const Era& m_era;
};

TEST(OlderSimulations, BringTheirMovesToolsAndEvents)
{
    // Differs from the 0.125 in the files, so the result shows which source the tolerance came
    // from. Both numbers are exact in binary, which allows comparing them for equality.
    qdvTimeTrackedParameters present;
    present.cuttingTolerance = 0.5f;
    for (const Era& era : kEras)
    {
        SCOPED_TRACE(era.file);
        OldArchive file(era.file);
        OldSimulation(file, era).Put();
        // A named variable, because the stream is given a pointer into it and is read afterwards.
        std::string bytes = file.GetBytes();
        misc::qdMemoryIOStream stream;
        stream.Attach(bytes.data(), bytes.size());
        const auto [player, list] = qdvSerialization::LoadSimulationOnly(stream, {nullptr, nullptr, &present});
        // Catches a loader that skips a trailing field: the values could still be right while
        // bytes remain unread.
        EXPECT_EQ(stream.GetPosition(), bytes.size());

        // Has to stop the test on failure, since the next line takes move 1 without a check of the
        // index.
        ASSERT_EQ(list.GetMoveList().GetCount(), 2u);
        const qdvToolMove& move = list.GetMoveList().GetMoveUnsafe(1);
        EXPECT_EQ(move.GetTrace().GetEndPosition().position.x, 20);
        EXPECT_EQ(list.GetToolList().GetToolOfMove(move).GetCustomId(), 42);
        ASSERT_EQ(list.GetEventList().GetItems().size(), 1u);
        EXPECT_EQ(list.GetEventList().GetItems()[0].moveIndex, 1u);
        EXPECT_EQ(list.GetParameterList().GetCurrentParameters().cuttingTolerance, era.list == 0 ? 0.5f : 0.125f);
        EXPECT_EQ(player.nextMove, 2u);
        ASSERT_EQ(player.toolPositions.size(), 1u);
        EXPECT_EQ(player.toolPositions[0].position.x, 20);
    }
}

/// The parameters as they were before tools had behaviours of their own.
void PutEngineParameters(OldArchive& file)
{
    file.Begin("engine", 2).Begin("colorMode").Put(false, true, false, true, true, false);
    for (int part = 0; part < 4; ++part)
        file.Begin("elementBehavior", 1).Put(true, true, false, false, false);
    file.Put(std::int32_t{0}, std::int32_t{2});
    // One of these floats comes back as the precision of the next stock. All ten are equal, so the
    // test does not show which one.
    for (int i = 0; i < 10; ++i)
        file.Put(0.25f);
    file.Put(false, true, true, true).Begin("color");
    for (std::uint32_t color = 0; color < 6; ++color)
        file.Put(0xFF000000 + color);
    file.Put(false).Begin("frame").Begin("point").Put(0.f, 0.f, 0.f).Begin("quaternion").Put(1.f, 0.f, 0.f, 0.f);
    file.Begin("@tool", 1).PutNone("tool");
    file.Put(false, std::int32_t{1}, false, false, false, std::uint64_t{0});
}

/// A height field of 3 by 4 nails, perhaps with the mesh of a target.
void PutStock(OldArchive& file, bool hasMesh)
{
    file.Put(true).Begin("@workpiece", 1).PutNew("field", 0, u"qdvFieldWorkpiece").Begin("workpiece", hasMesh ? 2 : 1);
    file.Put(24.f, 0.001f, 1.f, 1.f).Begin("box").Begin("point").Put(0.f, 0.f, 0.f, 2.f, 3.f, 4.f).Put(2.f, 3.f, 4.f);
    file.Begin("@initial", 1).PutNone("initial").Put(std::uint64_t{0}).Begin("grid").Begin("axis");
    // Each axis has a number of nails, a step, a length and a start: 3 nails with step 1 span 2,
    // and 4 nails span 3. The grid and the field of heights both need the same axes, hence the
    // lambda.
    const auto putAxes = [&file] { file.Put(std::int32_t{3}, 1.f, 2.f, 0.f, std::int32_t{4}, 1.f, 3.f, 0.f); };
    putAxes();
    file.Put(3.f, 4.f, 5.f).Put(3e38f, 3e38f, 3e38f, -3e38f, -3e38f, -3e38f).Put(false, false);
    if (hasMesh)
    {
        // The mesh is one triangle over three points, and the test counts these points in the
        // loaded target.
        file.Begin("@mesh", 1).PutNew("mesh").Put(std::int32_t{1}).Begin("container", 2).Put(std::int32_t{1});
        file.BeginItems("[point]", 3).Put(0.f, 0.f, 0.f, 1.f, 0.f, 0.f, 0.f, 1.f, 0.f).BeginItems("[triangle]", 1, 1);
        file.Begin("triangle", 1).Put(std::uint64_t{0}, std::uint64_t{1}, std::uint64_t{2});
        file.Put(std::int32_t{-1}, std::int32_t{-1}, std::int32_t{-1}, 0.f, 0.f, 1.f);
        file.BeginItems("[point]", 0).Put(0.001f).PutNew("count");
    }
    file.Begin("heights", 12).Begin("field2d");
    putAxes();
    file.Begin("origin").Put(std::uint64_t{12});
    // There must be as many nails as announced above, 3 times 4. All have the height 2.5, so the
    // check of nail 5 would hold for any other.
    for (int nail = 0; nail < 12; ++nail)
        file.Put(2.5f, 0.f, 0.f, 1.f, std::uint32_t{0}, std::int32_t{-1}, std::uint32_t{0}, std::int32_t{-1},
            std::uint64_t{0});
    file.Put(false).PutNew("count");
}

/// The parts of a file that had archives of their own.
std::string MakeStockArchive(std::uint32_t version)
{
    OldArchive file(version);
    // Newer versions wrap the same stock in more fields: a number in front from 996 on, a text
    // behind from 982 on. Version 900 has neither.
    if (version >= 996)
        file.Put(std::uint64_t{0});
    PutStock(file, false);
    if (version >= 982)
        file.PutText(u"");
    return file.GetBytes();
}

std::string MakeTargetArchive(std::uint32_t version)
{
    OldArchive file(version);
    // Below 499 the target is itself a stock that carries a mesh. Later files have a map of
    // targets, empty here, so version 450 is the one that yields a target.
    if (version < 499)
        PutStock(file, true);
    else
        file.BeginItems("{i,target}", 0);
    if (version >= 713)
        file.Put(false);
    return file.GetBytes();
}

std::string MakeCollisionArchive(std::uint32_t version)
{
    OldArchive file(version);
    // The 5 comes back as the next id of the collision meshes, although the map of meshes is
    // empty.
    file.Begin("checker").Put(std::int32_t{5}).BeginItems("{i,@mesh}", 0);
    return file.GetBytes();
}

TEST(OlderSimulations, LieInSeveralArchives)
{
    for (const std::uint32_t version : {450, 700, 900, 1500})
    {
        SCOPED_TRACE(version);
        const Era& era = *std::ranges::find_if(kEras, [&](const Era& e) { return e.file >= version; });
        OldArchive file(version);
        PutEngineParameters(file);
        if (version >= 913)
            file.Begin("drawMode").Put(std::int32_t{3});
        OldArchive simulation(version);
        // The record versions come from the era, but the file version must be the one under test.
        // With 450 the simulation has the records of 700 while the wire tool takes its fields for
        // files below 599.
        Era own = era;
        own.file = version;
        OldSimulation(simulation, own).Put();
        // The three parts are put in as finished strings, each made by an OldArchive of its own
        // with the same version. Their order is part of the format.
        file.Put(MakeStockArchive(version)).Put(MakeTargetArchive(version)).Put(simulation.GetBytes());
        if (version >= 702)
        {
            file.Begin("refine", 1).BeginItems("{i,refineBox}", 1).Begin("pair i,refineBox").Put(std::int32_t{0});
            file.Begin("pair box,i").Begin("box").Begin("point").Put(0.f, 0.f, 0.f, 1.f, 1.f, 1.f, std::int32_t{3});
        }
        // Two named restore points, split over two statements: key 0 with its text here, key 1
        // with its text below. The final 1 is the current time.
        if (version >= 982)
            file.Begin("restore", 1).BeginItems("{i,s}", 2).Begin("pair i,s").Put(std::int32_t{0}).PutText(u"first");
        if (version >= 982)
            file.Put(std::int32_t{1}).PutText(u"second").Put(std::int32_t{1});
        if (version >= 718)
            file.Put(MakeCollisionArchive(version));

        qdvParameters present;
        // The file has no such threshold for its target, so the value has to come from the present
        // parameters. An unusual number makes that visible.
        present.m_gougeExcessSettings.m_gougeThreshold = -0.75f;
        const qdvView view([](const auto&) {});
        std::string bytes = file.GetBytes();
        misc::qdMemoryIOStream stream;
        stream.Attach(bytes.data(), bytes.size());
        const auto state = qdvSerialization::LoadStockAndSimulation(stream, StoredParameters(present, view), {});
        EXPECT_EQ(stream.GetPosition(), bytes.size());
        EXPECT_EQ(state.parameters.nextStock.precision, 0.25f);
        ASSERT_TRUE(state.stock);
        // The cast to a reference throws if the stock is of another class, which fails the test as
        // well.
        EXPECT_EQ(dynamic_cast<const qdvFieldWorkpiece&>(*state.stock).GetHeightField().GetNail(5).height, 2.5f);
        EXPECT_EQ(state.simulation.list.GetMoveList().GetCount(), 2u);
        // The comparison turns into 1 or 0, so exactly one target is expected below 499 and none
        // otherwise. It must stop the test on failure because the first target is read next.
        ASSERT_EQ(state.targets.size(), version < 499);
        if (version < 499)
        {
            EXPECT_EQ(state.targets[0].mesh->GetPoints().size(), 3u);
            EXPECT_EQ(state.targets[0].gougeThreshold, -0.75f);
        }
        EXPECT_EQ(state.refinement.layout.size(), version >= 702);
        // Without a collision archive the next id is expected to be 1.
        EXPECT_EQ(state.collisionMeshes.nextId, version >= 718 ? 5 : 1);

        // The restore points can be reached, too.
        const std::size_t pointCount = version >= 982 ? 2 : 0;
        EXPECT_EQ(state.restorePoints.identifiers.size(), pointCount);
        EXPECT_EQ(state.simulation.player.restorePoints.size(), pointCount);
        if (pointCount == 0)
            continue;
        EXPECT_EQ(state.restorePoints.currentTime, 1);
        // Restoring changes the list, and the loaded state is const, so this works on a copy.
        qdvSimulationList list = state.simulation.list;
        // Going back to time 0 leaves no moves, yet going on to time 1 must bring both again. The
        // order of the calls therefore also checks that going back does not discard the later
        // moves.
        list.Restore(0);
        EXPECT_EQ(list.GetMoveList().GetCount(), 0u);
        list.Restore(1);
        EXPECT_EQ(list.GetMoveList().GetCount(), 2u);
    }
}
} // namespace
