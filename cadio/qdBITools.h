#pragma once

#include "cadio/qdBI2dGeometry.h"
#include "cadio/qdBIMeshes.h"
#include "tools/Declarations.h"

namespace cadcam
{
/// Reads what `qdBOTools` writes, now or in an older version. Every tool goes through its constructor, so damaged ones
/// throw.
class qdBITools : public qdBICadcamTypes
{
public:
    using ToolPointer = misc::qdAutoPointer<qdTool>;

    /// Version and format are those of the whole stream; throws for a version that isn't known.
    qdBITools(misc::qdBinInputStream& stream, std::uint32_t version,
        const misc::qdBasicTypesFormat& format = {.wideCharacters = true, .wideSizes = true});

    ToolPointer ReadTool(); ///< old streams can say that there is none

private:
    class ToolReader;

    qdBI2dGeometry m_geometry;
    qdBIMeshes<double> m_meshes;
};
} // namespace cadcam
