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

/// Reads what `qdBOMeshes` writes, now or in an older version. What was one mesh is one again; damaged ones throw.
template <class T>
class qdBIMeshes
{
public:
    using MeshPointer = misc::qdAutoPointer<qdTMesh<T>>;

    /// Version and format are those of the whole stream.
    qdBIMeshes(misc::qdBinInputStream& stream, std::uint32_t version,
        const misc::qdBasicTypesFormat& format = {.wideSizes = true})
        : m_reader(stream, format), m_version(version)
    {
    }

    MeshPointer Read();

private:
    MeshPointer ReadBody();
    MeshPointer ReadSeparateTriangles();
    qdTPoint3d<T> ReadPoint();
    template <class Points>
    void ReadPoints(Points& points);

    misc::qdBIBasicTypes m_reader;
    std::uint32_t m_version;
    std::map<std::uint64_t, MeshPointer> m_meshes; ///< by number
};

extern template class qdBIMeshes<float>;
extern template class qdBIMeshes<double>;
} // namespace cadcam
