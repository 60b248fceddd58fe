#pragma once

#include "cadio/qdBICadcamTypes.h"
#include "foundation/qdAutoPointer.h"
#include "meshes/Declarations.h"

#include <map>

namespace cadcam
{
/// Reads what `qdBOMeshes` writes, now or in an older version. What was one mesh is one again; damaged ones throw.
template <class T>
class qdBIMeshes : public qdBICadcamTypes
{
public:
    using MeshPointer = misc::qdAutoPointer<qdTMesh<T>>;

    using qdBICadcamTypes::qdBICadcamTypes;
    using qdBICadcamTypes::Read;
    MeshPointer Read();

private:
    MeshPointer ReadBody();
    MeshPointer ReadSeparateTriangles();

    std::map<std::uint64_t, MeshPointer> m_meshes; ///< by number
};
} // namespace cadcam
