#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"
#include "qdVerifierCore/src/persistence/StoredInitialStock.h"
#include "qdVerifierUtil/src/qdvInitStockCylinder.h"
#include "qdVerifierUtil/src/qdvInitStockRevolved.h"
#include "tests/qdVerifierCore/src/persistence/ArchiveTesting.h"

namespace
{
using namespace Verifier;

std::string Save(const InitialStockPointer& stock)
{
    return SaveToArchive([&](qdVerifierBOArchive& archive) { SaveInitialStock(archive, stock); });
}

InitialStockPointer Load(const std::string& bytes)
{
    return LoadFromArchive(bytes, LoadInitialStock);
}

/// A bar with a round end.
InitialStockPointer MakeRevolvedStock()
{
    cadcam::qd2dContour<float> profile;
    profile.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<float>>(
        cadcam::qdTPoint2d<float>{0, 10}, cadcam::qdTPoint2d<float>{50, 10}));
    profile.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dArc<float>>(
        cadcam::qdTPoint2d<float>{50, 0}, cadcam::qdTPoint2d<float>{50, 10}, cadcam::qdTPoint2d<float>{60, 0}, true));
    return misc::MakeAutoPointer<VerifierUtil::qdvInitStockRevolved>(profile, 0);
}

TEST(StoredInitialStock, BringsBackRoundStocks)
{
    const InitialStockPointer cylinder = misc::MakeAutoPointer<VerifierUtil::qdvInitStockCylinder>(
        5.0f, 20.0f, cadcam::qdTPoint3d<float>{0, 1, 0}, cadcam::qdTPoint3d<float>{1, 2, 3});
    for (const InitialStockPointer& stock : {cylinder, MakeRevolvedStock()})
    {
        const std::string saved = Save(stock);
        const InitialStockPointer loaded = Load(saved);
        EXPECT_EQ(typeid(*loaded), typeid(*stock));
        EXPECT_EQ(loaded->GetBoundingBox(), stock->GetBoundingBox());
        EXPECT_TRUE(Save(loaded) == saved);
    }
}

TEST(StoredInitialStock, EndsDamagedDataInAnException)
{
    const std::string saved = Save(MakeRevolvedStock());
    ForEachDamage(saved, saved.size(), [](const std::string& damaged) { MessageOf([&] { Load(damaged); }); });
}
} // namespace
