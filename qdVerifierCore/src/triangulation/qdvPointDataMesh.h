#pragma once

#include "meshes/qdContainerMesh.h"
#include "qdVerifierCore/src/nails/qdvVertexData.h"

namespace Verifier
{
using qdvMeshPoint = cadcam::qdTPointData<float, qdvVertexData>;

/// The stock's surface with what is known of it at every point; `qdvPointDataMesh::Builder` builds it.
using qdvPointDataMesh = cadcam::qdContainerMesh<float, qdvMeshPoint>;
} // namespace Verifier

namespace cadcam
{
extern template class qdTMeshBuilder<float, Verifier::qdvMeshPoint>;
extern template class qdContainerMesh<float, Verifier::qdvMeshPoint>;
} // namespace cadcam
