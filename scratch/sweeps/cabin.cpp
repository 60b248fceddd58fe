// Checks a cabin of few large triangles, and one of many, around a stock that turns: milliseconds for each check.
#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tests/meshes/MeshTesting.h"
#include <chrono>
#include <cstdio>
#include <memory>
using namespace Verifier;
int main()
{
    auto engine = std::make_unique<qdvRecordedEngine>();
    engine->ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
    engine->SetPrecision(1);
    engine->SetStockCube({-200, -60, -60}, {200, 60, 60}, {}, {});
    engine->SetTurningRotaryAxis(VerifierUtil::X_AXIS);
    engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    // The corners of the stock reach sqrt(60² + 60²) = 84.9 from the X axis, so walls at 90 leave
    // about 5 as it turns, and walls at 400 stay far off.
    for (const float size : {90.f, 400.f})
    {
        const auto cabin = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({-500, -size, -size}, {500, size, size}));
        const int id = engine->AddCollisionMesh(cabin, 20, {});
        // Started after the mesh is added, so the cost of adding it isn't counted.
        const auto start = std::chrono::steady_clock::now();
        // The mesh moves on by 0.1 before each check, so no two checks see the same placement.
        for (int i = 1; i <= 5; ++i)
        {
            engine->MoveCollisionMesh(id, {{0.1f * i, 0, 0}, {}});
            std::printf("%d ", (int)engine->CheckCollisionMeshes());
        }
        std::printf("%g ms\n", std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count() / 5);
        // Switches off the cabin just measured before the next one is added, so that it doesn't
        // count in the second timing.
        engine->EnableAllCollisionMeshes(false);
    }
}
