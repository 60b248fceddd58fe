#include "qdVerifierCore/src/tooltraces/qdvToolMeshUtility.h"

#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "tests/meshes/MeshTesting.h"
#include "tools/mills/qdEndMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include "tools/turning/inserts/qdRegularTurningTools.h"

#include <gtest/gtest.h>

#include <numbers>

namespace
{
using namespace cadcam;
using Units = measures::qdMeasurable::Units;

TEST(qdvToolElement, HasAClosedMeshWithItsNormalsOutside)
{
    const Verifier::qdvTool mill(misc::MakeAutoPointer<qdEndMill>(10, MakeCylinderHolder(50, 30, Units::Metric), 40, 20,
                                     MakeCylinderArbor(10, 4, Units::Metric), Units::Metric),
        0);
    for (const Verifier::qdvToolElement& element : mill.GetElements())
    {
        const auto& box = element.GetBox();
        const double radius = box.GetMaximum().x;
        const double volume = std::numbers::pi * radius * radius * (box.GetMaximum().z - box.GetMinimum().z);
        EXPECT_NEAR(GetVolume(element.GetMesh()) / volume, 1, 0.01);
    }

    const Verifier::qdvTool insert(misc::MakeAutoPointer<qdSquareTurningTool>(Units::Metric), 0);
    const Verifier::qdvToolElement& flute = insert.GetElements().front();
    const double area = 10 * 10 - (4 - std::numbers::pi); // the corners are round
    EXPECT_NEAR(GetVolume(flute.GetMesh()) / (area * 3), 1, 0.01);
}
} // namespace
