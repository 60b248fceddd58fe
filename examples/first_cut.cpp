#include "api/qdVerifier.h"
#include "tools/mills/qdEndMill.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

#include <chrono>
#include <cstdio>
#include <filesystem>
#include <functional>
#include <memory>

/// Mills a button out of a plate: the face, the rim, the round hollow and the four holes for the thread. What is left
/// goes into `out/first_cut.stl`.
namespace
{
constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
constexpr float kTop = 8; ///< of the finished button; the plate is 1 mm thicker
constexpr float kSafe = 15;

MATH::Frame<float> At(float x, float y, float z)
{
    return {{x, y, z}, {}}; // the tip of the tool, which stands upright
}

void Circle(qdKinetraVerifier& verifier, float radius, float z)
{
    verifier.BufferedCircularCut(At(radius, 0, z), At(-radius, 0, z), {0, 0, z}, {0, 0, 1});
    verifier.BufferedCircularCut(At(-radius, 0, z), At(radius, 0, z), {0, 0, z}, {0, 0, 1});
}

void Run(qdKinetraVerifier& verifier, const char* name, const std::function<void()>& handInMoves)
{
    const auto start = std::chrono::steady_clock::now();
    handInMoves();
    std::vector<VerifierUtil::VerificationResult> results;
    verifier.SimulateBufferedCuts(results);
    const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;

    std::vector<float> volumes;
    verifier.GetRemovedVolumes(volumes);
    float removed = 0;
    for (const float volume : volumes)
        removed += volume;
    int collisions = 0;
    for (const VerifierUtil::VerificationResult& result : results)
        collisions += result.collisionFlags != 0;
    std::printf("%-8s %6zu moves %10.1f mm3 removed %4d collisions %8.2f ms\n", name, results.size(), removed,
        collisions, time.count());
}
} // namespace

int main()
{
    const std::unique_ptr<qdKinetraVerifier, decltype(&FreeVerifier)> verifier(CreateVerifier(), &FreeVerifier);
    verifier->SetPrecision(0.1f); // the distance of two nails
    verifier->EnableVolumeTracking(true);
    verifier->SetStockCube({-30, -30, 0}, {30, 30, kTop + 1}, {}, {});

    const auto holder = cadcam::MakeCylinderHolder(40, 30, kMetric);
    const auto arbor = cadcam::MakeCylinderArbor(12, 5, kMetric);
    verifier->SetTools({{misc::MakeAutoPointer<cadcam::qdEndMill>(12, holder, 40, 25, arbor, kMetric), 1},
        {misc::MakeAutoPointer<cadcam::qdSpherMill>(6, holder, 40, 25, arbor, kMetric), 2},
        {misc::MakeAutoPointer<cadcam::qdEndMill>(4, holder, 40, 25, arbor, kMetric), 3}});

    Run(*verifier, "face",
        [&]
        {
            for (float y = -30; y <= 30; y += 10)
                verifier->BufferedCut(At(-40, y, kTop), At(40, y, kTop));
        });
    Run(*verifier, "rim",
        [&]
        {
            for (float z = 6; z >= 0; z -= 2)
            {
                Circle(*verifier, 38, z);
                Circle(*verifier, 31, z); // leaves a disc with a radius of 25
            }
        });
    verifier->SetCurrentCutTool(1);
    Run(*verifier, "hollow",
        [&]
        {
            for (float radius = 0.5f; radius <= 16; radius += 0.5f)
                Circle(*verifier, radius, 5 + radius * radius / 120);
        });
    verifier->SetCurrentCutTool(2);
    Run(*verifier, "holes",
        [&]
        {
            for (const auto [x, y] : {std::pair(5.0f, 5.0f), {-5.0f, 5.0f}, {-5.0f, -5.0f}, {5.0f, -5.0f}})
            {
                verifier->BufferedCut(At(x, y, kSafe), At(x, y, 0));
                verifier->BufferedCut(At(x, y, 0), At(x, y, kSafe));
            }
        });
    std::printf("%.1f of %.1f mm3 are left.\n", verifier->GetCurrentStockVolume(), verifier->GetInitialStockVolume());

    std::filesystem::create_directory("out");
    const misc::qdstring file(L"out/first_cut.stl");
    verifier->GetMesh(&file, 0, false);
}
