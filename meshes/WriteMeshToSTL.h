#pragma once

#include "foundation/files/qdFileName.h"
#include "meshes/qdTMesh.h"

#include <array>
#include <cstdint>

namespace misc
{
class qdBinOutputStream;
}

namespace cadcam
{
/// A triangle as binary STL files hold it.
struct QD_API STLFacet
{
    qdTPoint3d<float> normal{};
    std::array<qdTPoint3d<float>, 3> corners{};
    std::uint16_t attribute = 0;

    void Write(misc::qdBinOutputStream& stream) const;
};

/// Writes a mesh to an STL file, which takes its place only when it is whole. `keepHeader` takes the first 80 bytes of
/// the binary file that is replaced; `writeFloats` rounds the numbers of a text file to single precision. Throws
/// `misc::qdException` "Can not use ... to write an STL file.".
QD_API void WriteMeshToSTL(
    const misc::qdFileName& file, const qdTMesh<float>& mesh, bool binary, bool keepHeader, bool writeFloats = true);
QD_API void WriteMeshToSTL(
    const misc::qdFileName& file, const qdTMesh<double>& mesh, bool binary, bool keepHeader, bool writeFloats = true);
} // namespace cadcam
