/*
 * Runs short simulations and tests what an engine tells its host: text in a stream, warnings to a
 * handler, settings read from a file and the messages of exceptions. Most tests attach a wide
 * string stream first, turn on the settings that produce lines, set a tool, cut, and then search
 * the text. Settings are turned off again, by hand or by the end of a Switched object, so that
 * they do not reach into other tests.
 */
#include "foundation/streams/qdMemoryIOStream.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/rendering/LabelTexts.h"
#include "tests/GetError.h"
#include "tests/api/MillingHost.h"
#include "tests/api/Switched.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <locale>
#include <sstream>

namespace
{
// Notes the code of a warning and then takes itself out of the engine from inside the call. The
// test keeps its own pointer to the handler, so the codes can still be read afterwards.
class Warnings : public VerifierUtil::NotificationHandler
{
public:
    explicit Warnings(qdKinetraVerifier& engine) : m_engine(engine) {}

    void OnWarning(std::uint32_t code, const misc::qdstring&) override
    {
        codes.push_back(code);
        m_engine.SetNotificationHandler({}); // the host may call the engine from here
    }

    std::vector<std::uint32_t> codes;

private:
    qdKinetraVerifier& m_engine;
};

TEST(Diagnostics, SendTheLinesOfAnEngineToItsOwnStream)
{
    MillingHost host;
    MillingHost other;
    std::wostringstream stream;
    std::wostringstream otherStream;
    host.engine->SetDebugOutputStream(stream);
    other.engine->SetDebugOutputStream(otherStream);

    // Sent before ShowDebugMessages is on, and still expected in the stream: a custom message does
    // not depend on that setting.
    host.engine->LogCustomMessage("hello");
    host.engine->SetDebugIniSetting("ShowDebugMessages", "1");
    host.engine->SetTool(host.MakeEndMill(10, 20), 0);
    host.engine->SetDebugIniSetting("ShowDebugMessages", "0");
    // The same call with the setting off. A line with uniqueId=1 would show that this second tool
    // was reported all the same.
    host.engine->SetTool(host.MakeEndMill(10, 20), 0);

    EXPECT_NE(stream.str().find(L"):\t hello\n"), std::wstring::npos) << "with its place";
    EXPECT_NE(stream.str().find(L"Added tool, uniqueId=0, activeIndex=0"), std::wstring::npos);
    EXPECT_EQ(stream.str().find(L"uniqueId=1"), std::wstring::npos);
    EXPECT_TRUE(otherStream.str().empty());
}

TEST(Diagnostics, TellTheStoryOfASimulation)
{
    MillingHost host;
    qdKinetraVerifier& engine = *host.engine;
    std::wostringstream stream;
    engine.SetDebugOutputStream(stream);
    const char* const settings[] = {
        "ShowDebugMessages", "ToolLog", "DebugToolBehavior", "DebugVerificationResults", "DebugMoveIntersection"};
    for (const char* const setting : settings)
        engine.SetDebugIniSetting(setting, "1");

    // The tool id 7 and the move id 3 return in the expected text beside the engine's own counts,
    // which start at 0. The flute is 10 long and its tip is at 5, so the shaft above 15 runs into
    // the stock and is reported as a collision.
    engine.SetTool(host.MakeEndMill(10, 10), 7);
    engine.SetMoveModes(true, true, false, false);
    engine.SetMoveID(3);
    engine.Cut(host.At(-10, 30, 5), host.At(110, 30, 5));
    engine.OnSimulationEnded();
    for (const char* const setting : settings)
        engine.SetDebugIniSetting(setting, "0");

    const std::wstring text = stream.str();
    std::size_t place = 0;
    for (const wchar_t* const line :
        {L"SetTools(1)", L"SetTool(revolved, 7)", L"qdEndMill", L"Toolbehavior for tool 0:",
            L"i=1, e.RemovesMaterial=1, e.IsCollisionChecked=1, e.IsSafetyDistanceChecked=0", L"Simulate tool element",
            L"Movetype: Verifier::qdvGeneralLinearToolTrace", L"Intersected: 1, buffered: 0",
            L"tool(customId=7, relIdx=0), move(number=0, id=3): removed material, collisions:  shaft\n", L"Profile:\n",
            L"Zorvex-simulation ended after ", L"CutMethodStats, cut: 1\n"})
    {
        // Each search begins at the previous hit, so the lines have to come in the order of the
        // list. ASSERT stops at the first failure, because a search from npos would make the rest
        // fail as well.
        place = text.find(line, place);
        ASSERT_NE(place, std::wstring::npos) << misc::qdstring(line).ToUtf8() << " is missing in\n"
                                             << misc::qdstring(text).ToUtf8();
    }
}

TEST(Diagnostics, ReadTheSettingsFileAgainForTheNextSimulation)
{
    MillingHost host;
    const std::filesystem::path file = std::filesystem::path(testing::TempDir()) / "qd_api_test.ini";
    // The temporary stream is closed at the end of the statement, so the engine finds the complete
    // file. Opening it this way also replaces the former content.
    const auto store = [&](const char* setting) { std::ofstream(file) << setting; };
    store("MaxNumberOfGougesToReport=7");
    EXPECT_TRUE(host.engine->SetDebugIniName(file.string()));
    EXPECT_EQ(host.engine->GetDebugIniSetting("MaxNumberOfGougesToReport"), L"7");
    // A folder is refused as a settings file, and the values read before stay in force.
    EXPECT_FALSE(host.engine->SetDebugIniName(testing::TempDir()));
    EXPECT_EQ(host.engine->GetDebugIniSetting("MaxNumberOfGougesToReport"), L"7");

    store("MaxNumberOfGougesToReport=8");
    host.engine->Reset();
    EXPECT_EQ(host.engine->GetDebugIniSetting("MaxNumberOfGougesToReport"), L"8");

    store("MaxNumberOfGougesToReport=9");
    // Freeing another engine also makes the file be read again, and the new value shows up in the
    // first host: the settings are shared between engines.
    MillingHost(); // its engine is freed at once
    EXPECT_EQ(host.engine->GetDebugIniSetting("MaxNumberOfGougesToReport"), L"9");
    std::filesystem::remove(file);
}

TEST(Diagnostics, WarnWhenDelayedCutsAreDoneEarly)
{
    MillingHost host;
    qdKinetraVerifier& engine = *host.engine;
    const auto warnings = misc::MakeAutoPointer<Warnings>(engine);
    engine.SetNotificationHandler(warnings);

    // The flute is checked with a tolerance, so the rest of the cut waits.
    engine.SetCollisionTolerance(1);
    engine.SetTool(host.MakeEndMill(10, 20), 0);
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute.IsCollisionChecked = true;
    engine.SetToolBehavior(behavior, false);
    // The move is handed in, but a part of it is still waiting, and no warning has been sent so
    // far.
    engine.Cut(host.At(50, 30, 20), host.At(50, 30, 60));
    EXPECT_TRUE(warnings->codes.empty());

    // Needs the stock as it is after the cut, so the waiting part has to be done now, which is
    // what the warning tells. The empty handler afterwards proves that the call back into the
    // engine took effect.
    engine.DeleteChunksTouching({{1, 1, 1}}, 1);
    EXPECT_EQ(warnings->codes, std::vector<std::uint32_t>{3328});
    EXPECT_TRUE(engine.GetNotificationHandler().IsNull());
}

// Writes 1234.5 as 1.234,5: a comma for decimals and a dot between groups of three digits.
struct German : std::numpunct<wchar_t>
{
    wchar_t do_decimal_point() const override { return L','; }
    wchar_t do_thousands_sep() const override { return L'.'; }
    std::string do_grouping() const override { return "\3"; }
};

TEST(Diagnostics, WriteNumbersAsEverybodyReadsThem)
{
    MillingHost host;
    std::wostringstream stream;
    host.engine->SetDebugOutputStream(stream);
    const Switched messages(*host.engine, "ShowDebugMessages", "1");
    const Switched cuts(*host.engine, "CutLog", "1");
    // The locale takes ownership of the facet, so the bare new needs no delete. A stream keeps the
    // locale it was built with; those built from here on, also inside the engine, start with the
    // German one.
    const std::locale previous = std::locale::global(std::locale(std::locale(), new German));
    misc::qdMemoryIOStream log;
    host.engine->StartRecord(log);
    host.engine->SetTool(MillingHost::MakeBallMill(6), 1234);
    host.engine->Cut(host.At(0, 1200.25f, 12), host.At(1020.5f, 1200.25f, 12));
    host.engine->StopRecord();
    // The recording was written under the German locale and is now played from its beginning under
    // the same one, so numbers have to survive both writing and reading.
    log.SetPosition(0);
    host.engine->OpenPlayer(log);
    while (!host.engine->PlayNextStep().empty())
        ;
    const Verifier::LabelTexts::Lines label = Verifier::LabelTexts().DescribeDistance(1234.5f);
    // Put back before the checks, so that neither their messages nor later tests use the German
    // format. The label was made before and is only compared here.
    std::locale::global(previous);
    EXPECT_EQ(label, Verifier::LabelTexts::Lines{L"Distance  : 1234.5000"});
    EXPECT_NE(stream.str().find(L"length=1020.500000"), std::wstring::npos);
    EXPECT_NE(stream.str().find(L"[0, 1200.25, 12]"), std::wstring::npos);
    EXPECT_NE(stream.str().find(L"SetTool(revolved, 1234)"), std::wstring::npos);
}

TEST(Diagnostics, TellWhatTheHostAsksFor)
{
    MillingHost host({0, 0, 0}, {40, 30, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    qdKinetraVerifier& engine = *host.engine;
    std::wostringstream stream;
    engine.SetDebugOutputStream(stream);
    const Switched messages(engine, "ShowDebugMessages", "1");
    engine.SetTool(host.MakeEndMill(10, 20), 1);
    engine.SetMoveID(3);
    engine.Cut(host.At(-10, 15, 10), host.At(50, 15, 10));
    MillingHost::Point place;
    // The slot covers y from 10 to 20 with its floor at 10, so this point lies on the floor and
    // belongs to move 0 with id 3. The next point is on the untouched top and gives "not cut".
    engine.SelectSurfaceInfo3d({20, 15, 10}, &place, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr,
        nullptr, nullptr, nullptr, 1);
    engine.SelectSurfaceInfo3d({2, 2, 20}, &place, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr,
        nullptr, nullptr, nullptr, 1);
    float minimum = 0;
    float maximum = 0;
    // The one move goes from -10 to 50, so the smallest and the largest segment length are both
    // 60.
    engine.GetColorSchemeExtent(VerifierUtil::WDM_TOOL_PATH_SEGMENT_LENGTH, minimum, maximum);
    engine.AddCollisionMesh(MillingHost().engine->GetMesh(nullptr, 0, false), 1.0f, host.At(100, 0, 0));
    // Ended once before the fixtures are checked and once after. The first report can therefore
    // tell of 0 checks, and the second has times to tell.
    engine.OnSimulationEnded();
    engine.CheckCollisionMeshes();
    engine.OnSimulationEnded();
    EXPECT_THROW(engine.SetCurrentCutTool(7), misc::qdException);
    const Switched chunks(engine, "DebugChunks", "1");
    engine.GetExperimentalMethods().GetChunkInfo(1);
    for (const wchar_t* const line :
        {L"chunkInfo.HasVolume()=1\n", L"WorldSystem: [", L"moveIdx: 0, moveId: 3, toolIdx: 0", L"not cut",
            L"WDM_TOOL_PATH_SEGMENT_LENGTH (60 <=60) \n", L"COLLISION-BENCH: 0 checks\n", L" max-time, ",
            L"SetCurrentCutTool failed: The current-cut-tool-index is too big"})
        EXPECT_NE(stream.str().find(line), std::wstring::npos) << misc::qdstring(line).ToUtf8();
}

TEST(Diagnostics, StopWorkWhenTheMemoryIsFull)
{
    for (const auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
        for (const bool isBatch : {false, true})
        {
            MillingHost host({0, 0, 0}, {100, 60, 40}, 1, model);
            host.engine->SetTool(host.MakeEndMill(10, 50), 0);
            // Makes the same cut at once or through the buffer. SimulateBufferedCuts is part of
            // it, so that a full memory shows up inside this call in both cases.
            const auto cut = [&]
            {
                if (!isBatch)
                    return host.engine->Cut(host.At(0, 30, 20), host.At(100, 30, 20));
                std::vector<VerifierUtil::VerificationResult> results;
                host.engine->BufferedCut(host.At(0, 30, 20), host.At(100, 30, 20));
                host.engine->SimulateBufferedCuts(results);
                return true;
            };
            const float limit = host.engine->GetMaxMemoryLoad();
            // A limit this small is exceeded by any use of memory. It is handed in negative and
            // reads back as positive.
            host.engine->SetMaxMemoryLoad(-1e-9f);
            EXPECT_FLOAT_EQ(host.engine->GetMaxMemoryLoad(), 1e-9f);
            EXPECT_EQ(GetError(cut), "Out of memory.");
            host.engine->SetMaxMemoryLoad(limit);
            // The failed cut may still be in the buffer, and without this the second attempt would
            // simulate it again.
            host.engine->DiscardBufferedCuts();
            // 100 * 60 * 40 is the volume of the untouched stock. The second attempt cuts a slot
            // 100 long, 10 wide and 20 deep, which leaves about 220000, below the limit of 230000.
            EXPECT_EQ(host.engine->GetCurrentStockVolume(), 240000) << "the cut has left something";
            EXPECT_EQ(GetError(cut), "nothing thrown");
            EXPECT_LT(host.engine->GetCurrentStockVolume(), 230000);
        }
}
} // namespace
