/*
 * Dumps contours and meshes into the log folder for diagnosis. A contour's stream that didn't open
 * ignores what is written to it.
 */
#include "qdVerifierCore/src/tooltraces/ExportProfile.h"

#include "foundation/qdException.h"
#include "foundation/streams/qdFileAccess.h"
#include "geometry2d/qdCadcamRhinoDump.h"
#include "meshes/WriteMeshToSTL.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/GetLogFolder.h"

#include <fstream>

namespace Verifier
{
void ExportProfile(const std::string& fileName, const cadcam::qd2dContour<double>& profile)
{
    std::ofstream file(misc::ToPath(GetLogFolder() + fileName));
    file.imbue(std::locale::classic()); // commas stand between the numbers
    cadcam::qdCadcamRhinoDump<double>::DumpContour(profile, file);
}

void ExportMesh(const std::string& fileName, const cadcam::qdTMesh<float>& mesh)
try
{
    cadcam::WriteMeshToSTL(GetLogFolder() + fileName, mesh, false, false);
}
catch (const misc::qdException& exception)
{
    // Only logged, so that a `misc::qdException` from a failed dump doesn't interrupt the caller's
    // work.
    LogLine() << exception.GetMessage();
}
} // namespace Verifier
