/*
 * Instantiates the mesh builder and container for these points once, for all that include the
 * header.
 */
#include "qdVerifierCore/src/triangulation/qdvPointDataMesh.h"

#include "meshes/qdContainerMeshBody.h"
#include "meshes/qdTMeshBuilderBody.h"

namespace cadcam
{
template class qdTMeshBuilder<float, Verifier::qdvMeshPoint>;
template class qdContainerMesh<float, Verifier::qdvMeshPoint>;
} // namespace cadcam
