#pragma once

#include "cadio/qdBIFloatMeshes.h"
#include "cadio/qdBITools.h"
#include "qdVerifierCore/src/persistence/StoredInitialStock.h"
#include "qdVerifierCore/src/recording/qdvCallWriter.h"
#include "qdVerifierUtil/src/log/qdvBinInputStream.h"

#include <array>
#include <optional>

namespace Verifier
{
/// Takes the calls of a log out of it, one after the other.
class qdvCallReader
{
public:
    static constexpr bool kIsReading = true;

    /// Stands behind the header of the log, which must outlive the reader.
    explicit qdvCallReader(VerifierUtil::qdvBinInputStream& log);

    /// For a file that doesn't tell its layout.
    qdvCallReader(VerifierUtil::qdvBinInputStream& log, std::int32_t layout);

    std::uint32_t GetVersion() const { return m_log->GetVersion(); }
    std::int32_t GetLayout() const { return m_layout; }
    misc::qdBinInputStream& GetStream() { return *m_log; }

    /// The number of the next call; none when the log ends here.
    std::optional<std::int32_t> ReadCommand();

    template <class T>
    void Number(T& value)
    {
        m_reader.Read(value);
    }
    void Size(std::uint64_t& size) { size = m_reader.ReadSize(); }
    void Double(float& value) { value = static_cast<float>(m_reader.Read<double>()); }
    void Text(misc::qdstring& text);
    void Mesh(misc::qdAutoPointer<cadcam::qdTMesh<float>>& mesh) { mesh = m_meshes.Read(); }
    void Tool(misc::qdAutoPointer<const cadcam::qdTool>& tool);

    /// The first logs had archives without headers.
    template <class Value>
    void BareArchive(Value& value)
    {
        LoadChecked(
            [&]
            {
                qdVerifierBIArchive archive(*m_log, GetVersion(), m_log->GetFormat());
                Load(archive, value);
            });
    }

    template <class... Values>
    void Archive(Values&&... values)
    {
        LoadChecked(
            [&]
            {
                qdVerifierBIArchive archive(*m_log);
                (Load(archive, values), ...);
            });
    }

    /// Which parts of the tool shall track their engagement. Some logs tell it with the tool's behavior.
    std::optional<std::array<bool, 4>> trackedParts;

    /// Whether the host had set the tools of this call before.
    bool areToolsActive = false;

private:
    template <class T>
    static void Load(qdVerifierBIArchive& archive, T& value)
    {
        archive >> value;
    }
    template <class T>
    static void Load(qdVerifierBIArchive&, ResultOf<T>&)
    {
    }
    static void Load(qdVerifierBIArchive& archive, std::unique_ptr<const VerifierUtil::qdMove>& move)
    {
        move = LoadMove(archive);
    }
    static void Load(qdVerifierBIArchive& archive, std::unique_ptr<VerifierUtil::qdvInitStockGeometry>& stock)
    {
        stock = LoadPlainInitialStock(archive);
    }

    VerifierUtil::qdvBinInputStream* m_log;
    misc::qdBIBasicTypes m_reader;
    std::int32_t m_layout = 0;
    std::optional<cadcam::qdBITools> m_tools; ///< when the first tool comes
    cadcam::qdBIFloatMeshes m_meshes;
};
} // namespace Verifier
