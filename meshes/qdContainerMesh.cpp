#include "meshes/qdContainerMeshBody.h"

namespace cadcam
{
template class qdContainerMesh<float>;
template class qdContainerMesh<double>;
} // namespace cadcam
