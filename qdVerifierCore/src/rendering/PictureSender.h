#pragma once

#include "qdVerifierCore/src/rendering/StockPicture.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRendererBase.h"
#include "qdVerifierUtil/src/interface/qdvRenderRecords.h"

namespace Verifier
{
class qdvSimulationList;

/// What a host's renderer wants to know of every corner of the stock's picture.
class VertexAttributes
{
public:
    /// `requested` are bits of `VerifierUtil::RenderOptions::Attributes`.
    VertexAttributes(const Picture& picture, const qdvWorkpiece& workpiece, const qdvSimulationList& simulation,
        std::uint32_t requested);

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

/// Hands the stock's picture to a host that draws it himself: the triangles as one group, its edges as another one.
void SendPicture(const Picture& picture, const StockPicture::Edges& edges, const qdvColorData& edgeColor,
    const VertexAttributes& attributes, VerifierUtil::qdvAbstractRendererBase& renderer);
} // namespace Verifier
