#include "meshes/qdTMeshBuilderBody.h"

namespace cadcam
{
template class qdTMeshBuilder<float>;
template class qdTMeshBuilder<double>;
} // namespace cadcam
