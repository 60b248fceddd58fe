#include "qdVerifierCore/src/tooltraces/qdvToolMeshUtility.h"

#include "foundation/qdNotBuiltYet.h"
#include "meshes/qdTMesh.h"

namespace Verifier::qdvToolMeshUtility
{
misc::qdAutoPointer<cadcam::qdTMesh<float>> CreateToolElementMesh(const qdvToolElement&, float, float)
{
    QD_NOT_BUILT_YET("meshes of tool parts");
}
} // namespace Verifier::qdvToolMeshUtility
