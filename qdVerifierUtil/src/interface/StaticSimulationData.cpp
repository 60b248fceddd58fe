/*
 * Defines the two checked accessors for single meshes from one macro, so that they differ just in
 * name and list.
 */
#include "qdVerifierUtil/src/interface/StaticSimulationData.h"

#include "foundation/qdException.h"

namespace VerifierUtil
{
// The operation becomes both the method's name and, through #, part of the error text. The index
// is unsigned, so a negative number converted to it is huge and fails the same check.
#define QD_MESH(operation, meshes)                                                                                     \
    const StaticSimulationData::MeshPointer& StaticSimulationData::operation(std::size_t index) const                  \
    {                                                                                                                  \
        if (index >= meshes.size())                                                                                    \
            misc::ThrowException("VerifierUtil::StaticSimulationData::" #operation                                     \
                                 ": StaticSimulationData::" #operation ": index out of range");                        \
        return meshes[index];                                                                                          \
    }
// No semicolon follows, because each use expands to a whole function definition.
QD_MESH(GetInitialMesh, m_initialMeshes)
QD_MESH(GetTargetMesh, m_targetMeshes)
} // namespace VerifierUtil
