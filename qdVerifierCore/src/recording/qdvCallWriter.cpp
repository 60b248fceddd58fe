/*
 * Writes the tool of a call as a presence byte and, unless it is missing, its units and data, as
 * `qdvCallReader::Tool` expects them.
 */
#include "qdVerifierCore/src/recording/qdvCallWriter.h"

#include "tools/qdTool.h"

namespace Verifier
{
void qdvCallWriter::Tool(const misc::qdAutoPointer<const cadcam::qdTool>& tool)
{
    using enum StoredPresence;
    m_writer.Write(static_cast<std::uint8_t>(!tool ? None : areToolsActive ? Active : New));
    if (!tool)
        return;
    m_writer.Write(static_cast<std::int32_t>(tool->GetUnits()));
    m_tools.WriteTool(*tool);
}
} // namespace Verifier
