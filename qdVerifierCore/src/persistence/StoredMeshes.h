/*
 * Stores triangle meshes, with their units, points, triangles and normals, and reports progress
 * triangle by triangle. The mesh itself only wraps its content in StoredMeshContent, which carries
 * the version that decides what a file has. A mesh behind a pointer is first constructed from its
 * units and then filled by the same path.
 */
#pragma once

#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/persistence/ProgressSection.h"
#include "qdVerifierCore/src/persistence/StoredPointers.h"
#include "qdVerifierCore/src/persistence/StoredValues.h"

#include <boost/serialization/vector.hpp>

namespace Verifier
{
/// The content of a mesh, as a part of it in a file.
struct StoredMeshContent
{
    cadcam::qdTMesh<float>& mesh;
};
} // namespace Verifier

// Version 1 added the normals and version 2 put the units in front; load reads each only from that
// version on.
BOOST_SERIALIZATION_SPLIT_FREE(Verifier::StoredMeshContent)
BOOST_CLASS_VERSION(Verifier::StoredMeshContent, 2)
BOOST_CLASS_VERSION(cadcam::qdTTriangle<float>, 1)

namespace boost::serialization
{
template <class Archive>
void serialize(Archive& archive, cadcam::qdTTriangle<float>& triangle, unsigned int version)
{
    for (std::uint32_t& index : triangle.vertexIndices)
        archive& misc::AsLong(index);
    if (version >= 1)
        for (std::int32_t& index : triangle.normalIndices)
            archive& index;
    archive& triangle.normal;
    // This is the step that the section opened in save counts, one for each triangle. Without a
    // progress object there is nothing to do.
    if (const auto progress = archive.GetProgress())
        progress->Step(1);
}

template <class Archive>
void save(Archive& archive, const Verifier::StoredMeshContent& content, unsigned int)
{
    constexpr std::uint64_t kWeight = 100;
    const cadcam::qdTMesh<float>& mesh = content.mesh; // others may be reading it
    const Verifier::ProgressSection progress(archive, mesh.GetTrianglesCount(), kWeight);
    archive << mesh.GetUnits() << mesh.GetPoints() << mesh.GetTriangles() << mesh.GetNormals() << mesh.GetPrecision();
}

/// All meshes of the engine have the same precision.
template <class Archive>
void load(Archive& archive, Verifier::StoredMeshContent& content, unsigned int version)
{
    cadcam::qdTMesh<float>& mesh = content.mesh;
    if (version >= 2)
    {
        auto units = mesh.GetUnits();
        archive >> units;
        mesh.SetUnits(units, true);
    }
    archive >> mesh.GetPoints() >> mesh.GetTriangles();
    if (version >= 1)
        archive >> mesh.GetNormals();
    // Read only because it has a place in the file; the value is dropped.
    float precision = 0;
    archive >> precision;
    // Has to wait until points, triangles and normals are all in place.
    mesh.Validate();
}

template <class Archive>
void serialize(Archive& archive, cadcam::qdTMesh<float>& mesh, unsigned int)
{
    Verifier::StoredMeshContent content{mesh};
    archive& content;
}

template <class Archive>
void save_construct_data(Archive& archive, const cadcam::qdTMesh<float>* mesh, unsigned int)
{
    archive << mesh->GetUnits();
}

template <class Archive>
void load_construct_data(Archive& archive, cadcam::qdTMesh<float>* mesh, unsigned int)
{
    // The initial value is overwritten by the stored units, which save_construct_data wrote ahead
    // of the content.
    auto units = cadcam::qdTMesh<float>::Units::Metric;
    archive >> units;
    new (mesh) cadcam::qdTMesh<float>(units);
}
} // namespace boost::serialization
