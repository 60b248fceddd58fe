#pragma once

#include "foundation/qdstring.h"
#include "meshes/Declarations.h"

#include <map>

namespace Verifier
{
/// The STL files that a program refers to. They lie beside it and bear its name.
class NcSideFiles
{
public:
    explicit NcSideFiles(const misc::qdstring& programPath);

    /// Returns the path of the file that holds the mesh, which is an earlier one if the mesh was written before. The
    /// kind becomes part of a new name.
    template <class T>
    misc::qdstring Write(const cadcam::qdTMesh<T>& mesh, const misc::qdstring& kind);

private:
    misc::qdstring m_root; ///< the program's path without its extension
    std::map<misc::qdstring, int> m_counters;
    std::map<std::size_t, misc::qdstring> m_files; ///< by what the meshes are made of
};
} // namespace Verifier
