#pragma once

#include "qdVerifierCore/src/rendering/PictureEdges.h"
#include "qdVerifierCore/src/rendering/SurfaceKinds.h"
#include "qdVerifierCore/src/rendering/qdvVertexDataVisualizer.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <optional>
#include <set>
#include <span>
#include <utility>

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

    /// It consists of pieces.
    std::span<const Picture> GetPieces() const { return m_pictures; }
    std::size_t GetTriangleCount() const;

    /// Where the surface turns sharply and where colours meet, as far as the host wants to see them. Each edge belongs
    /// to one piece.
    std::span<const Edges> GetEdges() const { return m_edges; }

    /// The pieces that were made since the last call, and those whose edges were.
    struct News
    {
        std::set<std::size_t> triangles;
        std::set<std::size_t> edges;
    };
    News TakeNews() { return std::exchange(m_news, {}); }

    /// What the corners of the triangles show.
    const SurfaceKinds& GetKinds() const { return m_kinds; }

    /// Makes the picture of the stock as it is now. Unless it may look different everywhere, only what lies near
    /// changes of the stock is made anew. Fine parts stand for what lies in their boxes.
    void Update(qdvWorkpiece& workpiece, const FineParts& fineParts, const Look& look, bool looksDifferent);

private:
    /// What it takes to draw edges between pieces.
    struct Border
    {
        geom::TAlignedBox3<float> space; ///< that holds the piece
        Edges innerEdges;
        std::vector<PictureEdges::Side> sides; ///< meet those of other pieces
    };

    /// A piece that is made anew.
    struct FreshPiece;

    void UpdateEdges(std::size_t place);

    std::vector<Picture> m_pictures;
    std::vector<Edges> m_edges;
    std::vector<Border> m_borders;
    std::vector<std::optional<std::uint64_t>> m_divisions; ///< of the surface into triangles, as far as they can change
    SurfaceKinds m_kinds;                                  ///< of all pieces
    News m_news;
    std::uint64_t m_lastChange = 0; ///< of the stock
};
} // namespace Verifier
