#include "qdVerifierCore/src/recording/qdvCallWriter.h"

#include "tools/qdTool.h"

namespace Verifier
{
void qdvCallWriter::Tool(const misc::qdAutoPointer<const cadcam::qdTool>& tool)
{
    m_writer.Write(!tool.IsNull());
    if (!tool)
        return;
    m_writer.Write(static_cast<std::int32_t>(tool->GetUnits()));
    m_tools.WriteTool(*tool);
}
} // namespace Verifier
