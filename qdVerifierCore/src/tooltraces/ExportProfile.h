#pragma once

#include "geometry2d/Declarations.h"
#include "meshes/Declarations.h"

#include <string>

namespace Verifier
{
/// Write into a file of the log folder, for those who look for faults. A file that can't be written is left out.
void ExportProfile(const std::string& fileName, const cadcam::qd2dContour<double>& profile);
void ExportMesh(const std::string& fileName, const cadcam::qdTMesh<float>& mesh);
} // namespace Verifier
