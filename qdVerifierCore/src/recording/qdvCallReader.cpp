#include "qdVerifierCore/src/recording/qdvCallReader.h"

#include "foundation/qdmiscError.h"
#include "tools/qdTool.h"

namespace Verifier
{
qdvCallReader::qdvCallReader(VerifierUtil::qdvBinInputStream& log, std::int32_t layout)
    : m_log(&log), m_reader(log, log.GetFormat()), m_layout(layout), m_meshes(log, log.GetVersion(), log.GetFormat())
{
}

qdvCallReader::qdvCallReader(VerifierUtil::qdvBinInputStream& log) : qdvCallReader(log, 0)
{
    constexpr std::uint32_t kFirstWithLayout = 996;
    if (GetVersion() >= kFirstWithLayout)
        m_reader.Read(m_layout);
}

/// A log that a crash has cut short ends with its last whole number. Behind the end of its data a host's stream may
/// throw whatever it likes.
std::optional<std::int32_t> qdvCallReader::ReadCommand()
{
    try
    {
        return m_reader.Read<std::int32_t>();
    }
    catch (const misc::qdException& exception)
    {
        if (m_log->IsSizeKnown() && exception.GetCode() != qdmiscError::ValueCutShort)
            throw;
    }
    catch (const std::exception&)
    {
    }
    return {};
}

void qdvCallReader::Text(misc::qdstring& text)
{
    std::wstring wide;
    m_reader.ReadNarrowOrWide(wide);
    text = std::move(wide);
}

/// Older logs have no flag but units of 0 for a missing tool.
void qdvCallReader::Tool(misc::qdAutoPointer<const cadcam::qdTool>& tool)
{
    constexpr std::uint32_t kFirstWithFlag = 612;
    const auto presence =
        GetVersion() >= kFirstWithFlag ? StoredPresence{m_reader.Read<std::uint8_t>()} : StoredPresence::New;
    areToolsActive = presence == StoredPresence::Active;
    if (presence == StoredPresence::None || m_reader.Read<std::int32_t>() == 0)
    {
        tool.Reset();
        return;
    }
    if (!m_tools)
        m_tools.emplace(*m_log, GetVersion(), m_log->GetFormat());
    tool = m_tools->ReadTool();
}
} // namespace Verifier
