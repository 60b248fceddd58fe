#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/streams/qdBIBasicTypes.h"

#include <map>

namespace cadcam
{
template <class T>
class qdTMesh;
template <class T>
struct qdTPoint3d;

/// Reads what `qdBOMeshes` writes. What was one mesh is one again; damaged ones throw.
template <class T>
class qdBIMeshes
{
public:
    using MeshPointer = misc::qdAutoPointer<qdTMesh<T>>;

    explicit qdBIMeshes(misc::qdBinInputStream& stream) : m_reader(stream, {.wideSizes = true}) {}

    MeshPointer Read();

private:
    MeshPointer ReadBody();
    qdTPoint3d<T> ReadPoint();
    template <class Points>
    void ReadPoints(Points& points);

    misc::qdBIBasicTypes m_reader;
    std::map<std::uint64_t, MeshPointer> m_meshes; ///< by number
};

extern template class qdBIMeshes<float>;
extern template class qdBIMeshes<double>;
} // namespace cadcam
