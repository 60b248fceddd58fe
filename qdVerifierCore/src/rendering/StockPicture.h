#pragma once

#include "qdVerifierCore/src/rendering/Picture.h"
#include "qdVerifierCore/src/rendering/qdvVertexDataVisualizer.h"

namespace Verifier
{
class FineParts;
class qdvWorkpiece;

/// The surface of the stock, coloured by what is known of it. It looks smooth where the nails say so, and sharp at
/// edges.
class StockPicture
{
public:
    using Edge = std::array<cadcam::qdTPoint3d<float>, 2>;
    using Edges = std::vector<Edge>;

    const Picture& GetTriangles() const { return m_picture; }

    /// Where the surface turns sharply and where colours meet, as far as the host wants to see them.
    Edges FindEdges(const VerifierUtil::RenderOptions& options) const;

    /// Makes the picture of the stock as it is now. Unless colours may be others everywhere, what the stock hasn't
    /// marked as changed since it was drawn is taken over. Fine parts stand for what lies in their boxes.
    /// The quality is that of triangulators.
    void Update(qdvWorkpiece& workpiece, const FineParts& fineParts, int quality,
        const qdvVertexDataVisualizer& visualizer, const qdvVertexDataVisualizer::Sources& sources,
        bool hasOtherColors);

private:
    using Corners = std::array<cadcam::qdTPoint3d<float>, 3>;

    void AddSharpEdges(Edges& edges) const;
    void AddColorEdges(Edges& edges) const;

    Picture m_picture;
    std::vector<Corners> m_surface;    ///< before it was cut into coloured triangles
    std::vector<std::uint32_t> m_ends; ///< of the picture's triangles for each of the surface
};
} // namespace Verifier
