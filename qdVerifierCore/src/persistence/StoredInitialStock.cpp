/*
 * Writes and reads the shape that a stock was made from, through Boost pointers to the common base
 * class. The data of a stock travels as construction data: saving writes what its constructor
 * needs, and loading reads this back and builds the object in memory that Boost has already
 * allocated. Simple shapes share one pair of templates fed by GetParts, while revolved and mesh
 * stocks have their own overloads because their layout changed between versions. The exported
 * names at the end link the name in a file to its class.
 */
#include "qdVerifierCore/src/persistence/StoredInitialStock.h"

#include "meshes/qdTFractedMesh.h"
#include "qdVerifierCore/src/persistence/StoredContour.h"
#include "qdVerifierCore/src/persistence/StoredMeshes.h"
#include "qdVerifierUtil/src/interface/StaticSimulationData.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCylinder.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockMesh.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockOffsettedMesh.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockRevolved.h"

#include <boost/serialization/array.hpp>
#include <boost/serialization/base_object.hpp>
#include <boost/serialization/export.hpp>

#include <concepts>

// Mesh stocks of version 0 have no mesh in the file, those of version 1 have one pointer, and
// those of version 2 a list. Another change of layout needs a higher number here and its own
// branch in load_construct_data.
BOOST_CLASS_VERSION(VerifierUtil::qdvInitStockMesh, 2)
BOOST_CLASS_VERSION(VerifierUtil::qdvInitStockRevolved, 1)

BOOST_SERIALIZATION_SPLIT_FREE(cadcam::qdTFractedMesh<float>)

namespace boost::serialization
{
using namespace VerifierUtil;
using FractedMesh = cadcam::qdTFractedMesh<float>;

template <class Archive>
void serialize(Archive&, qdvInitStockGeometry&, unsigned int)
{
}

template <class Archive, std::derived_from<qdvInitStockGeometry> Stock>
void serialize(Archive& archive, Stock& stock, unsigned int)
{
    // Adds no fields of its own, but makes Boost register the cast between the stock and its base,
    // which loading through a base pointer depends on.
    archive& base_object<qdvInitStockGeometry>(stock);
}

/// What the constructor of a stock takes.
auto GetParts(const qdvInitStockGeometry& stock)
{
    return std::tuple(stock.GetBoundingBox());
}

auto GetParts(const qdvInitStockCube& stock)
{
    return std::tuple(stock.GetMinimum(), stock.GetMaximum());
}

auto GetParts(const qdvInitStockCylinder& stock)
{
    // The order counts twice, as the order in the file and as that of the constructor arguments,
    // so changing it would misread existing files.
    return std::tuple(stock.GetRadius(), stock.GetHeight(), stock.GetAxis(), stock.GetBasePoint());
}

auto GetParts(const qdvInitStockOffsettedMesh& stock)
{
    return std::tuple(stock.GetMeshPointer());
}

/// Points check themselves.
template <class Part>
bool IsPossible(const Part& part)
{
    // Refuses an infinite or NaN float; parts of any other type pass.
    if constexpr (std::is_same_v<Part, float>)
        return std::isfinite(part);
    return true;
}

template <class Archive, std::derived_from<qdvInitStockGeometry> Stock>
void save_construct_data(Archive& archive, const Stock* stock, unsigned int)
{
    std::apply([&archive](const auto&... parts) { (archive << ... << parts); }, GetParts(*stock));
}

template <class Archive, std::derived_from<qdvInitStockGeometry> Stock>
void load_construct_data(Archive& archive, Stock* stock, unsigned int)
{
    // Only the type of the tuple is taken from GetParts. The call is never evaluated, which
    // matters because stock still points to raw memory.
    decltype(GetParts(*stock)) loaded;
    const auto make = [&](auto&... parts)
    {
        (archive >> ... >> parts);
        // All parts are read by now but no object exists yet, so a throw here leaves nothing half
        // built.
        Verifier::CheckStored((IsPossible(parts) && ...));
        new (stock) Stock(parts...);
    };
    // The elements are passed by reference, so the reads in make fill the tuple before its values
    // reach the constructor.
    std::apply(make, loaded);
}

template <class Archive>
void save_construct_data(Archive& archive, const qdvInitStockRevolved* stock, unsigned int)
{
    archive << stock->GetProfile() << stock->GetAxis();
}

template <class Archive>
void load_construct_data(Archive& archive, qdvInitStockRevolved* stock, unsigned int version)
{
    qdvInitStockRevolved::Contour profile;
    // Version 0 has a double between profile and axis. It must be read and dropped, or the axis
    // would be taken from the wrong place.
    double unused = 0;
    std::int32_t axis = 0;
    Verifier::SerializeAll(archive, profile, Verifier::When(version < 1, unused), axis);
    new (stock) qdvInitStockRevolved(profile, axis);
}

template <class Archive>
void save_construct_data(Archive& archive, const qdvInitStockMesh* stock, unsigned int)
{
    const StaticSimulationData* const hostData = static_cast<Verifier::qdVerifierBOArchive&>(archive).staticData;
    // With 2 meshes in the stock and 2 at the host, an empty list goes into the file, and the
    // loader then asks its own host for them. Without host data the meshes themselves are written.
    const bool keepsOut = hostData && hostData->GetInitialMeshCount() == stock->GetMeshes().size();
    const std::vector<qdvInitStockMesh::MeshPointer> none;
    archive << (keepsOut ? none : stock->GetMeshes());
}

template <class Archive>
void load_construct_data(Archive& archive, qdvInitStockMesh* stock, unsigned int version)
{
    std::vector<qdvInitStockMesh::MeshPointer> meshes;
    if (version >= 2)
        archive >> meshes;
    else if (version == 1)
    {
        // A null pointer is not added, so the list stays empty and the host is asked below, just
        // as for an empty list of version 2.
        qdvInitStockMesh::MeshPointer mesh;
        archive >> mesh;
        if (mesh)
            meshes.push_back(mesh);
    }
    else
        meshes.push_back(misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::qdTMesh<float>::Units::Metric));
    const StaticSimulationData* const hostData = static_cast<Verifier::qdVerifierBIArchive&>(archive).staticData;
    // Version 0 never gets here with an empty list, since it has been given a new metric mesh
    // above.
    if (meshes.empty() && hostData)
        meshes = hostData->GetInitialMeshes();
    if (meshes.empty())
        misc::ThrowException("VerifierUtil::load_construct_data: External initial mesh is missing.");
    new (stock) qdvInitStockMesh(meshes);
}

template <class Archive>
void serialize(Archive& archive, FractedMesh::m_trianglesStruct& triangle, unsigned int)
{
    // The tag travels as an unsigned number: -1 becomes 4294967295 and turns back into -1 below.
    // When saving, that assignment only restores the same value.
    auto tag = static_cast<std::uint32_t>(triangle.tag);
    Verifier::SerializeAll(archive, triangle.corners, triangle.offset, misc::AsLong(tag));
    triangle.tag = static_cast<std::int32_t>(tag);
    if (Archive::is_loading::value && !(triangle.offset >= 0 && std::isfinite(triangle.offset)))
        Verifier::ThrowUnknownFormat();
}

template <class Archive>
void save(Archive& archive, const FractedMesh& mesh, unsigned int)
{
    // Fills a place in the layout that load still reads between nail distance and units.
    constexpr float kUnused = 0;
    archive << mesh.GetTriangles() << mesh.GetBoundingBox() << mesh.GetNailDistance() << kUnused << mesh.GetUnits();
}

/// Its box is found anew.
template <class Archive>
void load(Archive& archive, FractedMesh& mesh, unsigned int)
{
    std::vector<FractedMesh::m_trianglesStruct> triangles;
    cadcam::qd3dBoundingBox<float> unusedBox;
    float nailDistance = 0;
    float unused = 0;
    auto units = mesh.GetUnits();
    archive >> triangles >> unusedBox >> nailDistance >> unused >> units;
    Verifier::CheckStored(nailDistance > 0 && std::isfinite(nailDistance));
    // The assignment replaces the whole mesh, so it has to come before the triangles are added.
    mesh = FractedMesh(nailDistance, units);
    for (const FractedMesh::m_trianglesStruct& triangle : triangles)
        mesh.AddTriangle(triangle);
}

template <class Archive>
void load_construct_data(Archive&, FractedMesh* mesh, unsigned int)
{
    // Distance and units are provisional here; load replaces the mesh with one that has the stored
    // values.
    new (mesh) FractedMesh(1, FractedMesh::Units::Metric);
}
} // namespace boost::serialization

// These strings are written to files to identify the class behind a base pointer. A changed string
// makes existing files with that class unreadable, even if the class itself stays the same.
BOOST_CLASS_EXPORT_GUID(VerifierUtil::qdvInitStockCube, "qdvInitStockCube")
BOOST_CLASS_EXPORT_GUID(VerifierUtil::qdvInitStockCylinder, "qdvInitStockCylinder")
BOOST_CLASS_EXPORT_GUID(VerifierUtil::qdvInitStockMesh, "qdvInitStockMesh")
BOOST_CLASS_EXPORT_GUID(VerifierUtil::qdvInitStockOffsettedMesh, "qdvInitStockOffsettedMesh")
BOOST_CLASS_EXPORT_GUID(VerifierUtil::qdvInitStockRevolved, "qdvInitStockRevolved")
BOOST_CLASS_EXPORT_GUID(cadcam::qd2dArc<float>, "cadcam::qd2dArc<float>")
BOOST_CLASS_EXPORT_GUID(cadcam::qd2dLine<float>, "cadcam::qd2dLine<float>")
BOOST_CLASS_EXPORT_GUID(cadcam::qd2dContour<float>, "cadcam::qd2dContour<float>")

namespace Verifier
{
void SaveInitialStock(qdVerifierBOArchive& archive, const InitialStockPointer& stock)
{
    archive << stock;
}

InitialStockPointer LoadInitialStock(qdVerifierBIArchive& archive)
{
    InitialStockPointer stock;
    archive >> stock;
    return stock;
}

std::unique_ptr<VerifierUtil::qdvInitStockGeometry> LoadPlainInitialStock(qdVerifierBIArchive& archive)
{
    return archive.LoadUnique<VerifierUtil::qdvInitStockGeometry>();
}
} // namespace Verifier
