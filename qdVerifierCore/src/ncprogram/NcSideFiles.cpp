/*
 * Stores meshes as STL files beside a program and reuses a file when the same mesh comes again.
 * Write looks the mesh up by a hash of its content. It creates a file only if none is known or the
 * known one has vanished.
 */
#include "qdVerifierCore/src/ncprogram/NcSideFiles.h"

#include "foundation/files/qdFileFunctions.h"
#include "meshes/WriteMeshToSTL.h"

#include <boost/container_hash/hash.hpp>

namespace Verifier
{
namespace
{
template <class T>
std::size_t GetHash(const cadcam::qdTMesh<T>& mesh)
{
    // Points and corners enter in their order, so the same shape with its points listed
    // differently gets another hash.
    std::size_t hash = mesh.GetTriangles().size();
    for (const auto& point : mesh.GetPoints())
        for (const T coordinate : {point.x, point.y, point.z})
            boost::hash_combine(hash, coordinate);
    for (const auto& triangle : mesh.GetTriangles())
        for (int corner = 0; corner < 3; ++corner)
            boost::hash_combine(hash, triangle.GetVertexIndex(corner));
    return hash;
}
} // namespace

NcSideFiles::NcSideFiles(const misc::qdstring& programPath)
    : m_root(programPath.ToWString().substr(0, programPath.ToWString().rfind(L'.')))
{
}

template <class T>
misc::qdstring NcSideFiles::Write(const cadcam::qdTMesh<T>& mesh, const misc::qdstring& kind)
{
    // The counter rises with each call, also when an earlier file is returned, so the numbers can
    // have gaps.
    const misc::qdstring name = m_root + L"_" + kind + L"_" + misc::ToString(m_counters[kind]++) + L".stl";
    misc::qdstring& file = m_files[GetHash(mesh)];
    if (file.empty() || !misc::FileExists(file))
    {
        // The name is noted after writing, so a new mesh whose writing throws is tried again next
        // time.
        cadcam::WriteMeshToSTL(name, mesh, true, true);
        file = name;
    }
    return file;
}

template misc::qdstring NcSideFiles::Write(const cadcam::qdTMesh<float>&, const misc::qdstring&);
template misc::qdstring NcSideFiles::Write(const cadcam::qdTMesh<double>&, const misc::qdstring&);
} // namespace Verifier
