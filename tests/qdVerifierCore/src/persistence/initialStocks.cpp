#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"
#include "meshes/qdTFractedMesh.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/persistence/StoredInitialStock.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCylinder.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockMesh.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockOffsettedMesh.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockRevolved.h"
#include "tests/qdVerifierCore/src/persistence/OldArchive.h"

namespace
{
using namespace Verifier;
using Mesh = cadcam::qdTMesh<float>;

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

/// A triangle, grown to all sides.
InitialStockPointer MakeGrownStock()
{
    const auto mesh = misc::MakeAutoPointer<cadcam::qdTFractedMesh<float>>(0.5f, Mesh::Units::Metric);
    mesh->AddTriangle({{cadcam::qdTPoint3d<float>{0, 0, 0}, {6, 0, 0}, {0, 8, 0}}, 1.5f, 3});
    return misc::MakeAutoPointer<VerifierUtil::qdvInitStockOffsettedMesh>(mesh);
}

/// A stock from one triangle, as each version wrote it.
std::string MakeMeshStock(std::uint32_t stockVersion, std::uint32_t meshVersion, std::uint32_t triangleVersion)
{
    constexpr std::int32_t kMetric = 1;
    constexpr std::int32_t kNone = -1;
    OldArchive file(2055);
    file.BeginClass(1).NameClass().PutPointer(stockVersion, u"qdvInitStockMesh");
    if (stockVersion >= 2)
        file.BeginList(1, 1);
    file.BeginClass(1).PutPointer(0).Put(kMetric).BeginClass(meshVersion);
    if (meshVersion >= 2)
        file.Put(kMetric);
    file.BeginList(3).BeginClass(0).Put(0.f, 0.f, 5.f, 7.f, 0.f, 5.f, 0.f, 8.f, 6.f);
    file.BeginList(1, triangleVersion).BeginClass(triangleVersion);
    file.Put(std::uint64_t{0}, std::uint64_t{1}, std::uint64_t{2});
    if (triangleVersion >= 1)
        file.Put(kNone, kNone, kNone);
    file.Put(0.f, 0.f, 0.f);
    if (meshVersion >= 1)
        file.Put(std::uint64_t{0}, std::uint32_t{0});
    const std::int16_t owner = stockVersion >= 2 ? 11 : 10;
    return file.Put(1e-6f).PutPointer(0).BeginNumbered("qdvInitStockGeometry", 0).PutOther(owner).GetBytes();
}

TEST(StoredInitialStock, ReadsMeshesOfEveryVersion)
{
    const auto mesh = misc::MakeAutoPointer<Mesh>(
        Mesh::Points{{0, 0, 5}, {7, 0, 5}, {0, 8, 6}}, Mesh::Triangles{{{0, 1, 2}}}, Mesh::Units::Metric);
    const InitialStockPointer stock = misc::MakeAutoPointer<VerifierUtil::qdvInitStockMesh>(std::vector{mesh});
    const std::string present = Save(stock);
    ASSERT_TRUE(present == MakeMeshStock(2, 2, 1));
    for (const auto& [stockVersion, meshVersion, triangleVersion] :
        {std::array{2u, 2u, 0u}, {2u, 1u, 1u}, {2u, 0u, 0u}, {1u, 2u, 1u}, {1u, 0u, 0u}})
    {
        const InitialStockPointer loaded = Load(MakeMeshStock(stockVersion, meshVersion, triangleVersion));
        EXPECT_TRUE(Save(loaded) == present)
            << "versions: stock " << stockVersion << ", mesh " << meshVersion << ", triangles " << triangleVersion;
    }
}

TEST(StoredInitialStock, BringsBackStocksOfEveryShape)
{
    const InitialStockPointer cylinder = misc::MakeAutoPointer<VerifierUtil::qdvInitStockCylinder>(
        5.0f, 20.0f, cadcam::qdTPoint3d<float>{0, 1, 0}, cadcam::qdTPoint3d<float>{1, 2, 3});
    for (const InitialStockPointer& stock : {cylinder, MakeRevolvedStock(), MakeGrownStock()})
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
    for (const InitialStockPointer& stock : {MakeRevolvedStock(), MakeGrownStock()})
    {
        const std::string saved = Save(stock);
        ForEachDamage(saved, saved.size(), [](const std::string& damaged) { MessageOf([&] { Load(damaged); }); });
    }
}
} // namespace
