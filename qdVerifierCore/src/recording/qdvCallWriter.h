#pragma once

#include "cadio/qdBOMeshes.h"
#include "cadio/qdBOTools.h"
#include "foundation/streams/qdMemoryIOStream.h"
#include "qdVerifierCore/src/persistence/SavedFiles.h"
#include "qdVerifierCore/src/recording/StoredArguments.h"

#include <span>

namespace Verifier
{
/// What a log has before a tool. Older players only ask whether there is one.
enum class StoredPresence : std::uint8_t
{
    None,
    New,
    Active ///< the very object that the host had set at this place, not only an equal one
};

/// Puts one call after the other into bytes. `qdvCallReader` has the same operations and takes out again what went in,
/// so `CallFields.h` describes each call once for both.
class qdvCallWriter
{
public:
    static constexpr bool kIsReading = false;

    qdvCallWriter() : m_writer(m_bytes), m_tools(m_bytes), m_keptTools(m_bytes), m_meshes(m_bytes) {}

    static constexpr std::uint32_t GetVersion() { return misc::qdBOBoostArchive::kVersion; }
    static constexpr std::int32_t GetLayout() { return 3; } ///< tells the order of fields where the version doesn't

    /// Starts over with a new call, which names meshes of earlier ones by their numbers, if those were kept.
    void Begin(std::int32_t command)
    {
        m_bytes.SetPosition(0);
        m_tools = m_keptTools;
        areToolsActive = false;
        m_writer.Write(command);
    }
    std::span<const char> GetBytes() { return {static_cast<const char*>(m_bytes.GetData()), m_bytes.GetPosition()}; }
    void Keep() { m_keptTools = m_tools; } ///< the call is whole and goes into the log

    template <class T>
    void Number(const T& value)
    {
        m_writer.Write(value);
    }
    void Size(std::uint64_t size) { m_writer.Write(size); }
    void Double(float value) { m_writer.Write(double{value}); }
    void Text(const misc::qdstring& text) { m_writer.Write(text.ToWString()); }
    void Mesh(const misc::qdAutoPointer<cadcam::qdTMesh<float>>& mesh) { m_meshes.Write(mesh); }
    void Tool(const misc::qdAutoPointer<const cadcam::qdTool>& tool); ///< which may be missing

    template <class... Values>
    void Archive(const Values&... values)
    {
        SaveChecked(m_bytes, [&](qdVerifierBOArchive& archive) { (Save(archive, values), ...); });
    }

    /// Whether the tools of this call are the objects that the host had set before.
    bool areToolsActive = false;

private:
    template <class T>
    static void Save(qdVerifierBOArchive& archive, const T& value)
    {
        archive << value;
    }
    template <class T>
    static void Save(qdVerifierBOArchive&, const ResultOf<T>&)
    {
    }
    static void Save(qdVerifierBOArchive& archive, const VerifierUtil::qdMove& move) { SaveMove(archive, move); }

    misc::qdMemoryIOStream m_bytes;
    misc::qdBOBasicTypes m_writer;
    cadcam::qdBOTools m_tools;
    cadcam::qdBOTools m_keptTools;
    cadcam::qdBOMeshes<float> m_meshes;
};
} // namespace Verifier
