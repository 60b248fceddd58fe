#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/qdstring.h"

#include <cstdint>
#include <map>

namespace cadcam
{
class qdTool;
template <class T>
class qdTMesh;

/// The tools of one toolpath, and what its file tells of them.
struct qdTPToolingInfo
{
    misc::qdstring firstName;
    misc::qdstring secondName;
    std::uint32_t number = 0;
    double tolerance = 0;
    bool flag = false;
    std::map<std::int32_t, misc::qdAutoPointer<qdTool>> tools; ///< one tool may have several numbers
    std::map<std::int32_t, misc::qdAutoPointer<qdTMesh<float>>> meshes;
};
} // namespace cadcam
