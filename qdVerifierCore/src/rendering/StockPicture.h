#pragma once

#include "qdVerifierCore/src/rendering/PartSeams.h"
#include "qdVerifierCore/src/rendering/PictureEdges.h"
#include "qdVerifierCore/src/rendering/SurfaceKinds.h"
#include "qdVerifierCore/src/rendering/qdvVertexDataVisualizer.h"
#include "qdVerifierCore/src/triangulation/qdvSurfacePieces.h"

#include <set>
#include <span>
#include <utility>

namespace Verifier
{
class FineParts;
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

    using Triangles = std::span<const Picture::value_type>;

    const Picture& GetTriangles() const { return m_picture; }

    // It consists of pieces that follow each other.
    std::size_t GetPieceCount() const { return m_pieces.size(); }
    Triangles GetPiece(std::size_t place) const
    {
        return Triangles(m_picture).subspan(m_pieces[place].firstTriangle, m_pieces[place].triangleCount);
    }

    /// Where the piece lies; not valid for seams between parts.
    const geom::TAlignedBox3<float>& GetBox(std::size_t place) const { return m_pieces[place].box; }

    /// The fine part whose surface the piece belongs to; else it is that of the whole stock.
    const qdvExtFieldWorkpiece* GetPart(std::size_t place) const;

    /// The places of those that were made since the last call.
    std::set<std::size_t> TakeNews() { return std::exchange(m_news, {}); }

    /// What the corners of the triangles show.
    const SurfaceKinds& GetKinds() const { return m_kinds; }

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
        geom::TAlignedBox3<float> box;
        PartSeams::Rim rim; ///< where the picture goes on with another grid
    };

    /// The whole stock or a fine part, with pieces that follow each other.
    struct Source
    {
        misc::qdAutoPointer<qdvExtFieldWorkpiece> part; ///< if it is one
        geom::TAlignedBox3<float> box;
        std::size_t firstPiece;
    };

    class Shape;

    /// That is made anew.
    struct FreshPiece;

    static std::vector<Shape> FindShapes(
        qdvWorkpiece& workpiece, const FineParts& fineParts, const Look& look, SurfaceKinds& kinds);
    std::vector<FreshPiece> Arrange(const qdvWorkpiece& workpiece, const std::vector<Shape>& shapes, bool isNew);
    FreshPiece MakeSeams(const PartSeams& seams, const Shape& whole) const;
    void Replace(std::vector<FreshPiece>& fresh);

    Picture m_picture;
    Edges m_edges;
    std::vector<Piece> m_pieces;
    std::vector<Source> m_sources;
    SurfaceKinds m_kinds; ///< of all pieces
    std::set<std::size_t> m_news;
    std::uint64_t m_lastChange = 0; ///< of the stock
};
} // namespace Verifier
