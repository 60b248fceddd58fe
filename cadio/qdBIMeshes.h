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
class qdBIMeshes
{
public:
    using MeshPointer = misc::qdAutoPointer<qdTMesh<double>>;

    explicit qdBIMeshes(misc::qdBinInputStream& stream) : m_reader(stream, {.wideSizes = true}) {}

    MeshPointer Read();

private:
    MeshPointer ReadBody();
    qdTPoint3d<double> ReadPoint();
    template <class Points>
    void ReadPoints(Points& points);

    misc::qdBIBasicTypes m_reader;
    std::map<std::uint64_t, MeshPointer> m_meshes; ///< by number
};
} // namespace cadcam
