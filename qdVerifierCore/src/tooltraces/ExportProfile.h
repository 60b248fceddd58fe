#pragma once

#include <string>

namespace cadcam
{
template <class T>
class qd2dContour;
}

namespace Verifier
{
/// Draws a profile into a file of the log folder, for those who look for faults. A file that can't be written is left
/// out.
void ExportProfile(const std::string& fileName, const cadcam::qd2dContour<double>& profile);
} // namespace Verifier
