/*
 * Cuts the same programs with different numbers of threads and expects the same nails down to the
 * last bit. MillWithThreads, TiltWithThreads and the simulation of drawn programs each run a new
 * engine on a fixed sequence of moves, and GetNails copies what is left, so that the results
 * outlive their engines. The number of threads is a setting of the whole process for the first
 * two: they set it before they make the engine and put it back to 0 at the end. Results are
 * compared exactly, except between runs that measure volumes and runs that don't.
 */
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "settings/qdDebugSettings.h"
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tools/mills/qdBullMill.h"
#include "tools/mills/qdEndMill.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

#include <gtest/gtest.h>

#include <memory>
#include <numeric>
#include <random>
#include <string>

namespace
{
using namespace Verifier;
using Point = cadcam::qdTPoint3d<float>;

/// Everything that a point of a nail tells.
struct NailPoint
{
    float height;
    Point normal;
    std::int32_t move;

    // Compares the floats exactly. Even a different normal or another move at the same height
    // counts as a difference.
    friend bool operator==(const NailPoint&, const NailPoint&) = default;
};

std::vector<std::vector<NailPoint>> GetNails(qdvWorkpiece& stock)
{
    std::vector<std::vector<NailPoint>> nails;
    const auto toPoint = [](const qdvSurfaceElement& point) {
        return NailPoint{point.height, point.data.normal, point.data.GetMove()};
    };
    // A height field has one point on each nail, so each gets a list of one. The other models have
    // boards in several directions, whose nails hold any number of points, even none.
    if (auto* const field = dynamic_cast<qdvFieldWorkpiece*>(&stock))
        for (std::size_t i = 0; i < field->GetHeightField().GetNailCount(); ++i)
            nails.push_back({toPoint(field->GetHeightField().GetNail(i))});
    else
        for (const qdvListSurface& board : stock.FindExtended()->GetSurfaces())
            for (const qdvNail& nail : board.GetNails())
            {
                nails.emplace_back();
                for (const qdvSurfaceElement& point : nail)
                    nails.back().push_back(toPoint(point));
            }
    return nails;
}

/// Short moves and nearly full circles with three mills, upright and leaning, level and not. With 0 the thread of the
/// call does it alone; otherwise the stock is divided from the beginning on.
std::vector<std::vector<NailPoint>> MillWithThreads(
    VerifierUtil::WorkpieceRepresentations model, int threads, bool measures)
{
    constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
    const auto holder = cadcam::MakeCylinderHolder(50, 30, kMetric);
    const auto arbor = cadcam::MakeCylinderArbor(8, 5, kMetric);
    qdDebugSettings::SetValue(L"ParallelSolidThreadCount", std::to_wstring(threads).c_str());
    auto engine = std::make_unique<qdvRecordedEngine>();
    VerifierUtil::qdvExperimentalSettings settings;
    // With 0 this switch is what keeps the cuts on the calling thread. With 1 the cuts still go
    // the parallel way.
    settings.m_disableParallelCutting = threads == 0;
    engine->SetExperimentalSettings(settings);
    engine->EnableVolumeTracking(measures);
    engine->ForceDataModel(model);
    engine->SetPrecision(0.5f);
    engine->SetStockCube({0, 0, 0}, {40, 40, 20}, {}, {});
    const misc::qdAutoPointer<const cadcam::qdTool> tools[] = {
        misc::MakeAutoPointer<cadcam::qdSpherMill>(6, holder, 40, 25, arbor, kMetric),
        misc::MakeAutoPointer<cadcam::qdEndMill>(6, holder, 40, 25, arbor, kMetric),
        misc::MakeAutoPointer<cadcam::qdBullMill>(
            8, holder, 40, 25, arbor, 2, cadcam::qdBullMill::Shoulder(8, 40, kMetric), kMetric)};
    std::minstd_rand random(4);
    std::vector<VerifierUtil::VerificationResult> results;
    std::vector<float> volumes;
    double removed = 0;
    constexpr int kParts = 12;
    for (int part = 0; part < kParts; ++part)
    {
        engine->SetTool(tools[part % 3], 0);
        // The twelve parts are each pairing of three mills, upright or leaning, and sinking or
        // level, once. Part 10 has the end mill (10 % 3 is 1), leans (10 / 3 % 2 is 1) and stays
        // level (10 / 6 % 2 is 1).
        const MATH::Quaternion<float> axis =
            MATH::Quaternion<float>::FromDirection(part / 3 % 2 ? Point{0.2f, -0.1f, 1} : Point{0, 0, 1});
        Point from{4.0f * static_cast<float>(random() % 10), 4.0f * static_cast<float>(random() % 10), 16};
        const bool isLong = part == kParts - 1 && model == VerifierUtil::QDV_FM_FIELD; // threads divide the rows anew
        for (int move = 0; move < (isLong ? 70000 : 60); ++move)
        {
            // From -1 to 1 in steps of a half, and a quarter of that in height. The mill stays
            // near where it was, so that neighbouring moves reach the same nails.
            const auto step = [&random] { return static_cast<float>(random() % 5) * 0.5f - 1; };
            const Point to = from + Point{step(), step(), part / 6 % 2 ? 0 : step() / 4};
            engine->BufferedCut({from, axis}, {to, axis});
            from = to;
        }
        engine->BufferedCircularSweepCut({from, axis}, 350, from + Point{3, 1, 0}, {0, 0, 1}, 0, 0);
        engine->SimulateBufferedCuts(results);
        engine->GetRemovedVolumes(volumes);
        // Begins with the sum so far, which is a double, so that the small floats are added with
        // its precision.
        removed = std::accumulate(volumes.begin(), volumes.end(), removed);
    }
    if (measures)
    {
        // What the cuts reported one by one has to add up to what the stock has lost as a whole.
        EXPECT_NEAR(removed, engine->GetInitialStockVolume() - engine->GetCurrentStockVolume(), 0.02);
    }
    engine->GetActiveWorkpiece().FlushChanges();
    // Other tests in this process would otherwise run with this number of threads.
    qdDebugSettings::SetValue(L"ParallelSolidThreadCount", L"0");
    return GetNails(engine->GetActiveWorkpiece());
}

/// Long moves that tilt by up to 60 degrees, with a ball mill.
std::vector<std::vector<NailPoint>> TiltWithThreads(int threads)
{
    qdDebugSettings::SetValue(L"ParallelSolidThreadCount", std::to_wstring(threads).c_str());
    qdvRecordedEngine engine;
    engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
    engine.SetPrecision(1);
    engine.SetStockCube({0, 0, 0}, {60, 40, 20}, {}, {});
    engine.SetTool(misc::MakeAutoPointer<cadcam::qdSpherMill>(), 0);
    std::minstd_rand random(25); // few such programs showed a difference
    // Both ends can come out: draw(5, 20) adds 0 to 15 to 5.
    const auto draw = [&random](int least, int most)
    { return static_cast<float>(least + static_cast<int>(random() % (most - least + 1))); };
    MATH::Frame<float> from{{30, 20, 15}, {}};
    for (int move = 0; move < 200; ++move)
    {
        // Tilts about Y or about the diagonal between X and Y. The fixed 1 keeps the axis from
        // having no length.
        const MATH::Frame<float> to{{draw(0, 60), draw(0, 40), draw(5, 20)},
            MATH::Quaternion<float>::FromAxisAngle(draw(0, 60), {draw(0, 1), 1, 0})};
        engine.BufferedCut(from, to);
        from = to;
    }
    std::vector<VerifierUtil::VerificationResult> results;
    engine.SimulateBufferedCuts(results);
    engine.OnSimulationEnded();
    qdDebugSettings::SetValue(L"ParallelSolidThreadCount", L"0");
    return GetNails(engine.GetActiveWorkpiece());
}

TEST(Threads, CutTheSameNailsWithTiltingMills)
{
    const auto nails = TiltWithThreads(1);
    // Compared within EXPECT_TRUE, so that a failure prints the number of threads instead of the
    // nails.
    for (const int threads : {3, 8})
        EXPECT_TRUE(TiltWithThreads(threads) == nails) << threads;
}

/// Who measures hears at once what the end of a way takes. So nails that the next one reaches, too, still belong to the
/// first.
TEST(Threads, CutTheSameNailsWhateverTheirNumberAndWhoeverMeasures)
{
    for (const auto model :
        {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        const auto measured = MillWithThreads(model, 0, true);
        const auto unmeasured = MillWithThreads(model, 0, false);
        for (const int threads : {1, 8})
        {
            EXPECT_TRUE(MillWithThreads(model, threads, true) == measured) << threads << " threads, model " << model;
            EXPECT_TRUE(MillWithThreads(model, threads, false) == unmeasured) << threads << " threads, model " << model;
        }
        // Who measures may give a nail's point to another move, so here just the number of points
        // and their heights have to agree, the heights within 1e-4. The sizes are asserted first
        // because the loops use the indices of one result for both.
        ASSERT_EQ(measured.size(), unmeasured.size());
        for (std::size_t i = 0; i < measured.size(); ++i)
        {
            ASSERT_EQ(measured[i].size(), unmeasured[i].size()) << "model " << model << ", nail " << i;
            for (std::size_t point = 0; point < measured[i].size(); ++point)
                ASSERT_NEAR(measured[i][point].height, unmeasured[i][point].height, 1e-4)
                    << "model " << model << ", nail " << i;
        }
    }
}

/// In these some threads meet material where others don't: in checks between cuts, in a part of a rapid move, beside
/// the reach of tools that turn, and between the steps of an arc. In the last one rows are alike of which eight threads
/// have one each.
TEST(Threads, LeaveTheSameNailsWhateverEachOfThemMeets)
{
    for (const unsigned number : {163u, 516u, 614u, 740u, 3011693u, 6510913u, 8110107u, 11101307u, 41001722u,
             163000751u, 260004597u, 2390000102u})
    {
        Programs::Program program = Programs::DrawProgram(number);
        // Sends the moves through the buffer, whatever was drawn for the program.
        program.isBuffered = true;
        const auto simulate = [&](const wchar_t* threads)
        {
            qdvRecordedEngine engine;
            program.Simulate(engine, threads);
            return GetNails(engine.GetActiveWorkpiece());
        };
        const auto expected = simulate(L"1");
        for (const wchar_t* const threads : {L"2", L"3", L"4", L"8"})
            EXPECT_TRUE(simulate(threads) == expected) << "program " << number;
    }
}
} // namespace
