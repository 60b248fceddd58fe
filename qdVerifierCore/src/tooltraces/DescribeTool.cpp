/*
 * Serializes a tool into a memory stream and compares tools by the bytes. The returned view points
 * into the stream, so it holds only while that stream lives unchanged.
 */
#include "qdVerifierCore/src/tooltraces/DescribeTool.h"

#include "cadio/qdBOTools.h"
#include "foundation/qdException.h"
#include "tools/qdTool.h"

namespace Verifier
{
std::string_view DescribeTool(const cadcam::qdTool* tool, misc::qdMemoryIOStream& stream)
{
    if (!tool)
        return {};
    stream.SetPosition(0);
    try
    {
        misc::qdBOBasicTypes(stream).Write(static_cast<std::int32_t>(tool->GetUnits())); // some kinds leave them out
        cadcam::qdBOTools(stream).WriteTool(*tool);
    }
    catch (const misc::qdException&)
    {
        return {};
    }
    return {static_cast<const char*>(stream.GetData()), stream.GetPosition()};
}

bool AreEqual(const cadcam::qdTool& a, const cadcam::qdTool& b)
{
    if (&a == &b)
        return true;
    misc::qdMemoryIOStream streams[2];
    const std::string_view text = DescribeTool(&a, streams[0]);
    // A tool that can't be written equals only itself, hence an empty description never counts as
    // a match.
    return !text.empty() && text == DescribeTool(&b, streams[1]);
}
} // namespace Verifier
