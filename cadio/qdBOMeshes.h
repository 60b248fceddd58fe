#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/streams/qdBOBasicTypes.h"
#include "meshes/Declarations.h"

#include <vector>

namespace cadcam
{
/// Writes the meshes of one stream, each only once: equal ones are told by its number.
template <class T>
class qdBOMeshes
{
public:
    using MeshPointer = misc::qdAutoPointer<qdTMesh<T>>;

    explicit qdBOMeshes(misc::qdBinOutputStream& stream) : m_writer(stream) {}

    void Write(const MeshPointer& mesh); ///< which may be empty

private:
    template <class Point>
    void WritePoint(const Point& point);
    template <class Points>
    void WritePoints(const Points& points);

    misc::qdBOBasicTypes m_writer;
    std::vector<MeshPointer> m_written; ///< copies: the host may change its own
};
} // namespace cadcam
