#include "foundation/streams/qdMemoryIOStream.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"
#include "tests/api/MillingHost.h"
#include "tests/api/pictures/PictureTesting.h"
#include "tests/foundation/streams/StreamTesting.h"

#include <gtest/gtest.h>

namespace
{
using Point = MillingHost::Point;
constexpr auto At = MillingHost::At;

struct SoundCall
{
    const char* name;
    void (*call)(qdKinetraVerifier& engine);
};

void DrawPicture(qdKinetraVerifier& engine)
{
    Renderer renderer;
    engine.Render(&renderer);
}

const SoundCall kCalls[] = {
    {"picture of the uncut stock", DrawPicture},
    {"cut", [](auto& engine) { engine.Cut(At(-5, 33.3f, 5), At(70, 33.3f, 5)); }},
    {"tilted cut",
        [](auto& engine) {
            engine.Cut({{-5, 33, 5}, {1, 0.1f, 0, 0}}, At(70, 33, 5));
        }},
    {"hardly tilted cut",
        [](auto& engine) {
            engine.Cut({{-5, 33, 5}, {1, 5e-6f, 0, 0}}, {{70, 33, 5}, {1, 5e-6f, 0, 0}});
        }},
    {"arc",
        [](auto& engine) {
            engine.CircularCut(At(10, 30, 5), At(50, 30, 5), {30, 30, 5}, {0, 0, 1});
        }},
    {"spiral",
        [](auto& engine) {
            engine.CircularSweepCut(At(10, 30, 5), 200, {30, 30, 5}, {0, 0, 1}, 1, 0);
        }},
    {"thread", [](auto& engine) { engine.ThreadCut(At(10, 30, 5), At(30, 30, 5)); }},
    {"engagement",
        [](auto& engine)
        {
            float volume = 0;
            qdKinetraVerifier::AngleIntervals byHeight;
            qdKinetraVerifier::AngleIntervals byRadius;
            engine.StartEngagementTracking(0.5f, 0.1f, 0.1f);
            engine.Cut(At(0, 3, 5), At(70, 3, 5));
            engine.GetEngagementAngles(volume, byHeight, byRadius);
            engine.StopEngagementTracking();
        }},
    {"picture", DrawPicture},
    {"chunks", [](auto& engine) { engine.MarkChunks(); }},
    {"mesh", [](auto& engine) { engine.GetMesh(nullptr, 0.1f, false); }},
    {"part of the mesh",
        [](auto& engine) {
            engine.GetMeshInBoundingBox({0, 0, 0}, {20, 20, 20}, 0);
        }},
    {"section",
        [](auto& engine) {
            engine.GetIntersectionPlanesStock({0, 0, 1}, {2});
        }},
    {"deviation without a target",
        [](auto& engine)
        {
            float minimum = 0;
            float maximum = 0;
            engine.GetColorSchemeExtent(VerifierUtil::WDM_DEVIATION, minimum, maximum);
        }},
    {"gouges",
        [](auto& engine)
        {
            engine.SetTarget(engine.GetMesh(nullptr, 0, false), false);
            engine.CalculateGougeExcess();
            engine.GetGougeList();
        }},
    {"save",
        [](auto& engine)
        {
            misc::qdMemoryIOStream stream;
            engine.SaveSimulation(stream, nullptr);
        }},
    {"zoom",
        [](auto& engine)
        {
            engine.IncreaseZoomToBB({0, 0, 0}, {20, 20, 10});
            engine.DecreaseZoom();
        }},
    {"another simulation", [](auto& engine) { engine.ResimulateStock(); }},
    {"cylinder",
        [](auto& engine) {
            engine.SetStockCylinder(20, 10, {0, 0, 0}, {1, 0, 0}, {0, 0, 0}, {0, 0, 0});
        }},
};

constexpr auto kModels = {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK};

TEST(ArithmeticFaults, DontOccurInSoundCalls)
{
    for (const auto model : kModels)
        for (const float precision : {1.0f, 0.3f, 0.25f})
        {
            const MillingHost host({0, 0, 0}, {64, 64, 10}, precision, model);
            host.engine->SetTool(MillingHost::MakeEndMill(3, 40), 0);
            host.engine->SetFloatingPointExceptionsEnabled(true);
            for (const auto& [name, call] : kCalls)
                EXPECT_NO_THROW(MessageOf([&] { call(*host.engine); }))
                    << name << " on model " << model << " at " << precision;
        }
}

TEST(ArithmeticFaults, DontComeFromSpacesWithoutEnd)
{
    for (const auto model : kModels)
    {
        const MillingHost host({0, 0, 0}, {40, 30, 20}, 0.5f, model);
        host.engine->SetFloatingPointExceptionsEnabled(true);
        const auto mesh = host.engine->GetMesh(nullptr, 0, false);
        host.engine->SetTarget(mesh, false);
        host.engine->CalculateGougeExcess();
        EXPECT_TRUE(host.engine->GetGougeList().empty());
        host.engine->IncreaseZoomToBB({0, 0, 0}, {20, 20, 10});
        host.engine->DecreaseZoom();
    }
}
} // namespace
