#include "Picture.h"

#include <qdVerifier/api/qdVerifier.h>
#include <qdVerifier/tools/mills/qdEndMill.h>
#include <qdVerifier/tools/parts/qdContourTurningSolidDefinition.h>
#include <qdVerifier/tools/revolved/qdRevolvedPartBuilders.h>
#include <qdVerifier/tools/turning/inserts/qdContourTurningTool.h>
#include <qdVerifier/tools/turning/inserts/qdDiamondTurningTool.h>

#include <cmath>
#include <cstdio>
#include <filesystem>
#include <functional>
#include <memory>

/// Turns a bush with a bore, a thread and a cross hole, and measures it. Its picture goes into `out/turned_part.png`.
namespace
{
using Engine = std::unique_ptr<qdKinetraVerifier, decltype(&FreeVerifier)>;
using Frame = MATH::Frame<float>;
using Points = std::vector<cadcam::qdTPoint2d<double>>;
constexpr auto kMetric = measures::qdMeasurable::Units::Metric;

/// A boring bar, or any other tool that no header has, by the outlines of its insert and its shank. They lie around the
/// position of a move: x across the shank, y out of its end.
auto MakeTurningTool(const Points& insert, const Points& shank)
{
    const auto join = [](const Points& corners)
    {
        cadcam::qd2dContour<double> outline;
        for (std::size_t i = 0; i < corners.size(); ++i)
            outline.AddGeometry(
                misc::MakeAutoPointer<cadcam::qd2dLine<double>>(corners[i], corners[(i + 1) % corners.size()]));
        return outline;
    };
    using Shank = cadcam::qdContourTurningSolidDefinition<double>;
    const Shank holder(join(shank), 6, Shank::Hand::Right, Shank::SK_RECTANGULAR, kMetric);
    return misc::MakeAutoPointer<cadcam::qdContourTurningTool>(
        cadcam::qdHolderDefinition<double>(holder), join(insert), 3);
}

auto MakeMill(double diameter, double length)
{
    return misc::MakeAutoPointer<cadcam::qdEndMill>(diameter, cadcam::MakeCylinderHolder(40, 30, kMetric), length,
        length, cadcam::MakeCylinderArbor(12, 5, kMetric), kMetric);
}

/// Both engines make the move: a thread when there is a pitch. A part of the tool that hits the chuck is named.
void Run(qdKinetraVerifier& bar, qdKinetraVerifier& chuck, const char* name, const qdKinetraVerifier::ToolPointer& tool,
    const Frame& start, const Frame& end, float pitch = 0)
{
    const float before = bar.GetCurrentStockVolume();
    for (auto* engine : {&bar, &chuck})
    {
        engine->SetTool(tool, 1);
        pitch != 0 ? engine->ThreadCut(start, end, pitch, 0, true) : engine->Cut(start, end);
    }
    std::printf("%-7s %8.1f mm3 removed", name, before - bar.GetCurrentStockVolume());
    using Result = VerifierUtil::VerificationResult;
    for (const auto& [flag, part] : {std::pair(Result::FluteCollision, "cutting part"),
             {Result::ShaftCollision, "shaft"}, {Result::ArborCollision, "arbor"}, {Result::HolderCollision, "holder"}})
        if (chuck.GetVerificationResult() & flag)
            std::printf(", but the %s hits the chuck", part);
    std::printf("\n");
}

void TurnBush(qdKinetraVerifier& bar, qdKinetraVerifier& chuck)
{
    // Without a rotation tools point down along the bar, as for bores.
    const auto fromX = MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180);
    const auto fromFront = MATH::Quaternion<float>::FromDirection({0, -1, 0});

    // The position of this insert is the centre of its rounded corner. Its radius is 1, so the diameter becomes 36.
    const auto insert = misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(kMetric);
    const auto boringBar =
        MakeTurningTool({{0, 0}, {-4, -1}, {-4, -5}, {-1, -5}}, {{-3, -2}, {-11, -2}, {-11, -90}, {-3, -90}});
    const auto threader = MakeTurningTool({{0, 0}, {-2, -3.5}, {2, -3.5}}, {{-5, -3}, {5, -3}, {5, -60}, {-5, -60}});
    Run(bar, chuck, "outside", insert, {{19, 0, 55}, fromX}, {{19, 0, 11}, fromX});
    Run(bar, chuck, "drill", MakeMill(20, 60), {{0, 0, 55}, {}}, {{0, 0, 5}, {}});
    Run(bar, chuck, "bore", boringBar, {{12, 0, 55}, {}}, {{12, 0, 10}, {}});
    // Towards the chuck, a right-hand thread has a negative pitch.
    Run(bar, chuck, "thread", threader, {{16.4f, 0, 53}, fromX}, {{16.4f, 0, 32}, fromX}, -3);
    std::printf("The next mill is too short on purpose:\n");
    Run(bar, chuck, "hole", MakeMill(8, 25), {{0, -25, 18}, fromFront}, {{0, -5, 18}, fromFront});
}

float MeasureDiameter(const qdKinetraVerifier& verifier, float low, float high)
{
    const auto ring = verifier.GetMeshInBoundingBox({-99, -99, low}, {99, 99, high}, 0);
    float radius = 0;
    for (const auto& point : ring->GetPoints())
        radius = std::max(radius, std::hypot(point.x, point.y));
    return 2 * radius;
}
} // namespace

int main()
try
{
    // The chuck is the stock of a second engine, which gets the same moves and only looks for collisions.
    const Engine bar(CreateVerifier(), &FreeVerifier), chuck(CreateVerifier(), &FreeVerifier);
    for (const Engine& engine : {std::cref(bar), std::cref(chuck)})
        engine->ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK); // before the stock: the default model can't be turned
    bar->SetPrecision(0.2f);
    bar->SetStockCylinder(70, 20, {0, 0, -20}, {0, 0, 1}, {}, {});
    chuck->SetStockCylinder(20, 36, {0, 0, -20}, {0, 0, 1}, {}, {});
    VerifierUtil::qdvToolBehavior onlyChecked;
    for (auto* part : onlyChecked.GetParts())
        *part = {.IsCollisionChecked = true};
    chuck->SetToolBehavior(onlyChecked, false);
    TurnBush(*bar, *chuck);
    const float diameter = MeasureDiameter(*bar, 24, 28);
    std::printf("The diameter is %.2f mm, and should be 36.\n", diameter);

    std::filesystem::create_directory("out");
    const Picture picture(110);
    chuck->SetMeshColor(0.6f, 0.6f, 0.6f, 1);
    chuck->Draw();
    bar->SetMeshColor(0.2f, 0.5f, 0.8f, 1);
    bar->Draw();
    return picture.Save("out/turned_part.png") && std::abs(diameter - 36) < 0.1f ? 0 : 1;
}
catch (const misc::qdException& error) // which isn't a std::exception
{
    std::fprintf(stderr, "%s\n", error.GetFullMessage().ToUtf8().c_str());
    return 1;
}
