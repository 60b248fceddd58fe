#pragma once

#include "qdVerifierCore/src/rendering/PictureEdges.h"
#include "qdVerifierCore/src/rendering/SurfaceKinds.h"
#include "qdVerifierCore/src/rendering/qdvVertexDataVisualizer.h"
#include "qdVerifierCore/src/triangulation/qdvSurfacePieces.h"

#include <optional>
#include <set>
#include <span>
#include <utility>

namespace Verifier
{
class qdvExtFieldWorkpiece;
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
        const std::optional<qdvSurfacePieces::Reduction>& reduction;
    };

    /// It consists of pieces.
    std::span<const Picture> GetPieces() const { return m_pictures; }
    std::size_t GetTriangleCount() const;

    /// Where the piece lies.
    const geom::TAlignedBox3<float>& GetBox(std::size_t place) const { return m_pieces[place].box; }

    /// The fine part whose surface the piece belongs to; else it is that of the whole stock.
    const qdvExtFieldWorkpiece* GetPart(std::size_t place) const;

    /// The pieces that were made since the last call, and those whose edges were.
    struct News
    {
        std::set<std::size_t> triangles;
        std::set<std::size_t> edges;
    };
    News TakeNews() { return std::exchange(m_news, {}); }

    /// What the corners of the triangles show.
    const SurfaceKinds& GetKinds() const { return m_kinds; }

    /// Where the surface turns sharply and where colours meet, as far as the host wants to see them. Each edge belongs
    /// to one piece.
    std::span<const Edges> GetEdges() const { return m_edges; }

    /// Makes the picture of the stock as it is now. Unless it may look different everywhere, only what lies near
    /// changes of the stock or its fine parts is made anew.
    void Update(qdvWorkpiece& workpiece, const FineParts& fineParts, const Look& look, bool looksDifferent);

private:
    /// What it takes to join a piece to the others.
    struct Piece
    {
        geom::TAlignedBox3<float> space;        ///< that holds it
        std::optional<std::uint64_t> division;  ///< of its surface into triangles, if that can change by itself
        Edges edges;                            ///< within the piece
        std::vector<PictureEdges::Side> border; ///< meets that of other pieces
        geom::TAlignedBox3<float> box;
        qdvSurfacePieces::KnownBlocks known; ///< only of pieces that the last changes have reached
    };

    /// The whole stock or a fine part, with pieces that follow each other.
    struct Source
    {
        misc::qdAutoPointer<qdvExtFieldWorkpiece> part; ///< if it is one
        std::size_t firstPiece;
    };

    class Shape;
    class Shapes;

    /// That is made anew.
    struct FreshPiece;

    std::vector<FreshPiece> Arrange(
        const std::vector<Shape>& shapes, const std::vector<geom::TAlignedBox3<float>>& changes, bool isNew);
    void TakeOver(std::vector<FreshPiece>& fresh);
    void UpdateEdges(std::size_t place);

    std::vector<Picture> m_pictures; ///< of all pieces
    std::vector<Edges> m_edges;
    std::vector<Piece> m_pieces;
    std::vector<Source> m_sources;
    SurfaceKinds m_kinds; ///< of all pieces
    News m_news;
    FineParts m_fineParts;          ///< that are shown
    std::uint64_t m_lastChange = 0; ///< of the stock
};
} // namespace Verifier
