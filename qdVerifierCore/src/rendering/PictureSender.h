#pragma once

#include "qdVerifierCore/src/rendering/StockPicture.h"
#include "qdVerifierCore/src/rendering/qdvVertexDataVisualizer.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRendererBase.h"

#include <optional>
#include <unordered_set>

namespace Verifier
{
/// Hands pictures of the stock to a host that draws them with its own renderer. The triangles of each piece of the
/// surface are a group, and so are its edges. Groups are sent again only when they have changed. Their numbers are
/// unique among all engines, so that several can fill one renderer.
class PictureSender
{
public:
    /// Sends what the renderer doesn't have yet. `requestedAttributes` are bits of
    /// `VerifierUtil::RenderOptions::Attributes`.
    void Send(const StockPicture& picture, const qdvVertexDataVisualizer& visualizer, const qdvWorkpiece& workpiece,
        std::uint32_t requestedAttributes, VerifierUtil::qdvAbstractRendererBase& renderer);

    /// Takes all from the renderer, as there is no stock any more.
    void Clear(VerifierUtil::qdvAbstractRendererBase& renderer);

    /// Whether a host draws the stock himself.
    bool HasRenderer() const { return !m_life.expired(); }

    /// Sends everything again the next time, as the host may have lost what it has.
    void StartAnew() { m_life.reset(); }

    /// The piece of the last picture that a group holds.
    std::optional<std::size_t> FindPiece(std::uint32_t group) const;

private:
    /// The groups of one piece, with what the renderer has of them.
    struct Groups
    {
        std::uint32_t triangles = TakeGroup();
        std::uint32_t edges = TakeGroup();
        std::shared_ptr<const Picture> sentTriangles{};
        std::shared_ptr<const StockPicture::Edges> sentEdges{};
    };

    static std::uint32_t TakeGroup();
    void Delete(std::uint32_t group, VerifierUtil::qdvAbstractRendererBase& renderer);
    void TakeGroups(std::size_t count, bool isSame, VerifierUtil::qdvAbstractRendererBase& renderer);

    bool HasLastPicture(const VerifierUtil::qdvAbstractRendererBase& renderer) const
    {
        return HasRenderer() && m_renderer == &renderer && m_life.lock() == renderer.GetLife().lock();
    }

    const VerifierUtil::qdvAbstractRendererBase* m_renderer = nullptr; ///< that has got the last picture
    std::weak_ptr<const void> m_life;                                  ///< of that renderer
    std::vector<Groups> m_groups;                                      ///< of that picture's pieces
    std::vector<Groups> m_unusedGroups;                                ///< that earlier pictures had
    std::unordered_set<std::uint32_t> m_sentGroups;                    ///< that any renderer has got
    std::unordered_set<std::uint32_t> m_heldGroups;                    ///< of these, what the last one may still have
};
} // namespace Verifier
