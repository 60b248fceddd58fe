#pragma once

#include "qdVerifierCore/src/rendering/PictureEdges.h"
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
    using Edges = PictureEdges::Edges;

    /// How the host wants it.
    struct Look
    {
        int quality; ///< that of triangulators
        const VerifierUtil::RenderOptions& options;
        const qdvVertexDataVisualizer& visualizer;
        const qdvVertexDataVisualizer::Sources& sources;
    };

    const Picture& GetTriangles() const { return m_picture; }

    /// Where the surface turns sharply and where colours meet, as far as the host wants to see them.
    const Edges& GetEdges() const { return m_edges; }

    /// Makes the picture of the stock as it is now. Unless it may look different everywhere, only what lies near
    /// changes of the stock is made anew. Fine parts stand for what lies in their boxes.
    void Update(qdvWorkpiece& workpiece, const FineParts& fineParts, const Look& look, bool looksDifferent);

private:
    /// Of the surface.
    struct Piece
    {
        std::size_t firstTriangle = 0; ///< in the picture, where the pieces follow each other
        std::size_t triangleCount = 0;
        Edges edges;
        std::vector<PictureEdges::Side> border; ///< meets that of other pieces
    };

    /// That is made anew.
    struct FreshPiece;

    void Replace(std::vector<FreshPiece>& fresh);

    Picture m_picture;
    Edges m_edges;
    std::vector<Piece> m_pieces;
    std::uint64_t m_lastChange = 0; ///< of the stock
};
} // namespace Verifier
