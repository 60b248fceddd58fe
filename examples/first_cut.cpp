#include "Picture.h"

#include <qdVerifier/api/qdVerifier.h>
#include <qdVerifier/tools/mills/qdEndMill.h>
#include <qdVerifier/tools/mills/qdSpherMill.h>
#include <qdVerifier/tools/revolved/qdRevolvedPartBuilders.h>

#include <chrono>
#include <cstdio>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>

/// Mills a button out of a plate: the face, the rim, the round hollow and the four holes for the thread. What is left
/// goes into `out/first_cut.stl`, and a picture of it into `out/first_cut.png`.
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

std::string NameCollidingParts(std::uint32_t flags)
{
    using Result = VerifierUtil::VerificationResult;
    std::string names;
    for (const auto& [flag, name] : {std::pair(Result::FluteCollision, " flute"), {Result::ShaftCollision, " shaft"},
             {Result::ArborCollision, " arbor"}, {Result::HolderCollision, " holder"}})
        if (flags & flag)
            names += name;
    return names;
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
    std::printf("%-8s %4zu moves %10.1f mm3 removed %8.2f ms\n", name, results.size(), removed, time.count());

    for (std::size_t i = 0; i < results.size(); ++i)
        if (results[i].collisionFlags != 0)
            std::printf(
                "         move %zu collides:%s\n", i + 1, NameCollidingParts(results[i].collisionFlags).c_str());
}

void MillButton(qdKinetraVerifier& verifier)
{
    verifier.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
    verifier.SetPrecision(0.1f); // the distance of two nails
    verifier.EnableVolumeTracking(true);
    verifier.SetStockCube({-30, -30, 0}, {30, 30, kTop + 1}, {}, {});

    const auto holder = cadcam::MakeCylinderHolder(40, 30, kMetric);
    const auto arbor = cadcam::MakeCylinderArbor(12, 5, kMetric);
    verifier.SetTools({{misc::MakeAutoPointer<cadcam::qdEndMill>(12, holder, 40, 25, arbor, kMetric), 1},
        {misc::MakeAutoPointer<cadcam::qdSpherMill>(6, holder, 40, 25, arbor, kMetric), 2},
        {misc::MakeAutoPointer<cadcam::qdEndMill>(4, holder, 7, 6, arbor, kMetric), 3}});

    // The flute cuts, and only a rapid move through material counts as its collision. The rest is checked when asked.
    VerifierUtil::qdvToolBehavior behavior;
    for (auto* part : {&behavior.Shaft, &behavior.Arbor, &behavior.Holder})
        part->IsCollisionChecked = true;
    verifier.SetToolBehavior(behavior, false);

    Run(verifier, "face",
        [&]
        {
            for (float y = -30; y <= 30; y += 10)
                verifier.BufferedCut(At(-40, y, kTop), At(40, y, kTop));
        });
    Run(verifier, "rim",
        [&]
        {
            for (float z = 6; z >= 0; z -= 2)
            {
                Circle(verifier, 38, z);
                Circle(verifier, 31, z); // leaves a disc with a radius of 25
            }
        });
    verifier.SetCurrentCutTool(1);
    Run(verifier, "hollow",
        [&]
        {
            for (float radius = 0.5f; radius <= 16; radius += 0.5f)
                Circle(verifier, radius, 5 + radius * radius / 120);
        });
    verifier.SetCurrentCutTool(2);
    Run(verifier, "holes",
        [&]
        {
            for (const auto [x, y] : {std::pair(5.0f, 5.0f), {-5.0f, 5.0f}, {-5.0f, -5.0f}, {5.0f, -5.0f}})
            {
                verifier.BufferedCut(At(x, y, kSafe), At(x, y, 0));
                verifier.BufferedCut(At(x, y, 0), At(x, y, kSafe));
            }
        });
    // Out through the bottom, for a clean edge: but the mill sticks only 7 mm out of its arbor, which meets the rim.
    const float free = verifier.FindToolCollisionTime(At(5, -5, kSafe), At(5, -5, -1), 0.01f); // share of the way
    std::printf("The next move will collide at z = %.2f.\n", kSafe - free * (kSafe + 1));
    Run(verifier, "through", [&] { verifier.BufferedCut(At(5, -5, kSafe), At(5, -5, -1)); });
}
} // namespace

int main()
try
{
    const std::unique_ptr<qdKinetraVerifier, decltype(&FreeVerifier)> verifier(CreateVerifier(), &FreeVerifier);
    MillButton(*verifier);
    std::printf("%.1f of %.1f mm3 are left.\n", verifier->GetCurrentStockVolume(), verifier->GetInitialStockVolume());

    std::filesystem::create_directory("out");
    const misc::qdstring file(L"out/first_cut.stl");
    verifier->GetMesh(&file, 0, false);

    const Picture picture(60);
    verifier->SetMeshColor(0.2f, 0.5f, 0.8f, 1);
    verifier->Draw();
    if (!picture.Save("out/first_cut.png"))
        throw std::runtime_error("out/first_cut.png can't be written.");
    std::printf("See out/first_cut.png and out/first_cut.stl.\n");
}
catch (const misc::qdException& error) // which isn't a std::exception
{
    std::fprintf(stderr, "%s\n", error.GetFullMessage().ToUtf8().c_str());
    return 1;
}
catch (const std::exception& error)
{
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
