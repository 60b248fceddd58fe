// Heights of nails at the corner of a boss that a mill rolls around: see link in corner.sh
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "tools/mills/qdEndMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include <cstdio>
using namespace Verifier;
// Leads an end mill down one side of a corner, around it and along the next side at one level,
// then prints the height field near the corner as a table.
int main()
{
    constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
    const auto tool = misc::MakeAutoPointer<cadcam::qdEndMill>(10, cadcam::MakeCylinderHolder(50, 30, kMetric), 80, 40, cadcam::MakeCylinderArbor(10, 5, kMetric), kMetric);
    qdvRecordedEngine e;
    e.ForceDataModel(VerifierUtil::QDV_FM_FIELD);
    e.SetPrecision(0.25f);
    e.SetStockCube({0, 0, 0}, {90, 60, 15}, {}, {});
    e.SetTool(tool, 0);
    e.Cut({{0, 40, 6}, {}}, {{0, 5, 6}, {}});
    // A quarter turn from 180 to 270 degrees about (5, 5), counterclockwise seen from above. It
    // leaves the first line and meets the second without a kink.
    e.CircularCut({{0, 5, 6}, {}}, {{5, 0, 6}, {}}, {5, 5, 6}, {0, 0, 1});
    e.Cut({{5, 0, 6}, {}}, {{40, 0, 6}, {}});
    auto& field = dynamic_cast<qdvFieldWorkpiece&>(e.GetActiveWorkpiece()).GetHeightField();
    // Rows run from high j to low j, so that Y points up on the page.
    for (int j = 34; j >= 14; --j, std::puts(""))
        for (int i = 14; i < 34; ++i)
            std::printf("%5.1f", field.GetHeights()[field.GetIndex(i, j)]);
}
