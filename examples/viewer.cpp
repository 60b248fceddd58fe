#include "Picture.h"

#include <qdVerifier/api/qdVerifier.h>
#include <qdVerifier/tools/mills/qdEndMill.h>
#include <qdVerifier/tools/mills/qdSpherMill.h>

#include <atomic>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <memory>
#include <utility>

/// What a window needs: a stop button, colours, the tool at work, a section, a pick, and what was cut too deep. The
/// pictures go into `out/viewer.png` and `out/gouges.png`.
namespace
{
MATH::Frame<float> At(float x, float y, float z)
{
    return {{x, y, z}, {}};
}

/// The progress bar of a window. Here its user presses "stop" as soon as the first work shows. A real button needs
/// either a `SetPosition` that runs the window's events, or the long call on another thread.
class Progress : public qdKinetraVerifierProgressHandler
{
public:
    bool IsAborted() override { return m_isStopped; } // also asked by other threads
    void SetAborted(bool isAborted) override { m_isStopped = isAborted; }
    void SetCount(std::int32_t) override {}
    void SetPosition(std::int32_t step) override
    {
        if (step > 0 && !std::exchange(m_wasPressed, true))
            m_isStopped = true;
    }
    void SetOperationKind(std::int32_t) override {}

private:
    std::atomic<bool> m_isStopped = false;
    bool m_wasPressed = false;
};

void MillWaves(qdKinetraVerifier& verifier, Progress& progress)
{
    const auto place = [](float x, float y) { return At(x, y, 5 + 2 * std::sin(x / 5) * std::cos(y / 5)); };
    for (float y = -20; y <= 20; y += 0.5f)
        for (float x = -30; x < 30; x += 0.5f)
            verifier.BufferedCut(place(x, y), place(x + 0.5f, y));
    std::vector<VerifierUtil::VerificationResult> results;
    verifier.SimulateBufferedCuts(results);
    std::printf("Stopped after %zu moves,", results.size());
    progress.SetAborted(false); // or the next call stops, too
    verifier.SimulateBufferedCuts(results);
    std::printf(" then made the other %zu.\n", results.size());
}

/// Redraws the window, and asks what lies left of its middle.
void Show(qdKinetraVerifier& verifier, const Picture& picture, const char* file)
{
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    verifier.Draw();
    picture.Save(file);

    verifier.SetSelectionMode(VerifierUtil::SelectionMode::PickOnly); // otherwise a pick pins a label to the stock
    qdKinetraVerifier::Point point;
    float deviation = 0, move = 0;
    if (verifier.Select(Picture::kWidth / 3, Picture::kHeight / 2, point, deviation, move, {}))
        std::printf("%s: at %.1f %.1f %.1f, cut by move %.0f\n", file, point.x, point.y, point.z, move);
}
} // namespace

int main()
try
{
    Progress progress; // must outlive the engine
    const std::unique_ptr<qdKinetraVerifier, decltype(&FreeVerifier)> verifier(CreateVerifier(), &FreeVerifier);
    verifier->SetProgressHandler(&progress);
    verifier->SetPrecision(0.2f);
    verifier->SetStockCube({-30, -20, -10}, {30, 20, 8}, {}, {});
    verifier->SetMeshColor(0.7f, 0.7f, 0.7f, 1);
    const auto groover = misc::MakeAutoPointer<cadcam::qdEndMill>();
    verifier->SetTools({{misc::MakeAutoPointer<cadcam::qdSpherMill>(), 1}, {groover, 2}});
    verifier->SetMoveID(1);
    MillWaves(*verifier, progress);
    verifier->SetTarget(verifier->GetMesh(nullptr, 0, false), true); // all that is cut from now on is a gouge

    const auto end = At(0, 0, 2);
    verifier->SetCurrentCutTool(1);
    verifier->SetMoveID(2);
    verifier->Cut(At(-50, 0, 2), end);

    // Only the tool at work, in its place: otherwise all tools that have moved are drawn.
    verifier->SetToolVisibility(true);
    verifier->SetCustomToolDrawing(groover);
    verifier->SetCustomToolDrawingPosition(end);
    verifier->EnableCustomToolDrawingPosition(true);
    verifier->SetSectionPlane({0, 1, 0}, 0, true); // away with what lies before y = 0
    std::filesystem::create_directory("out");
    const Picture picture(70);
    Show(*verifier, picture, "out/viewer.png");

    verifier->SetToolVisibility(false);
    verifier->SetSectionPlane({0, 1, 0}, 0, false);
    verifier->SetDrawMode(VerifierUtil::WDM_DEVIATION);
    Show(*verifier, picture, "out/gouges.png");
    for (const auto& gouge : verifier->GetGougeList())
        std::printf("Move %d cuts %.1f mm too deep.\n", gouge.move, -gouge.deviation);
}
catch (const misc::qdException& error) // which isn't a std::exception
{
    std::fprintf(stderr, "%s\n", error.GetFullMessage().ToUtf8().c_str());
    return 1;
}
