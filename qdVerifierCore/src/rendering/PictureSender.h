#pragma once

#include "qdVerifierCore/src/rendering/StockPicture.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRendererBase.h"
#include "qdVerifierUtil/src/interface/qdvRenderRecords.h"

namespace Verifier
{
/// What a host's renderer wants to know of every corner of a piece of the stock's picture.
class VertexAttributes
{
public:
    /// `requested` are bits of `VerifierUtil::RenderOptions::Attributes`.
    VertexAttributes(
        const Picture& triangles, const SurfaceKinds& kinds, const qdvWorkpiece& workpiece, std::uint32_t requested);

    /// They lead into this object.
    VerifierUtil::qdvRenderAttributeArrays GetArrays() const;

private:
    std::uint32_t m_count = 0;
    std::vector<float> m_deviations;
    std::vector<std::int32_t> m_operations;
    std::vector<std::uint8_t> m_collisions;
    std::vector<std::int32_t> m_chunks;
    std::vector<std::int32_t> m_tools;
    std::vector<std::int32_t> m_modes;
};

/// Hands pictures of the stock to a host that draws them himself. The triangles of each piece of the surface are a
/// group, and so are its edges. They come again when they were made anew.
class PictureSender
{
public:
    /// Sends what the renderer doesn't have yet.
    void Send(StockPicture& picture, const qdvVertexDataVisualizer& visualizer, const qdvWorkpiece& workpiece,
        std::uint32_t requestedAttributes, VerifierUtil::qdvAbstractRendererBase& renderer);

    /// Whether a host draws the stock himself.
    bool HasRenderer() const { return !m_life.expired(); }

    /// The host may have lost what he has: the next time all comes again.
    void StartAnew() { m_life.reset(); }

    /// The piece of the surface that a group holds; none for a number below 0.
    static std::int64_t GetPiece(std::int32_t group) { return std::int64_t{group} - 1; }

private:
    void SendGroup(std::uint32_t group, bool isEmpty, VerifierUtil::qdvAbstractRendererVisitor& sender,
        VerifierUtil::qdvAbstractRendererBase& renderer);
    bool HasLastPicture(const VerifierUtil::qdvAbstractRendererBase& renderer) const
    {
        return HasRenderer() && m_renderer == &renderer && m_life.lock() == renderer.GetLife().lock();
    }

    const VerifierUtil::qdvAbstractRendererBase* m_renderer = nullptr; ///< that has got the last picture
    std::weak_ptr<const void> m_life;                                  ///< of that renderer
    std::size_t m_pieceCount = 0;                                      ///< of that picture
    std::set<std::uint32_t> m_groups;                                  ///< that it has
};
} // namespace Verifier
