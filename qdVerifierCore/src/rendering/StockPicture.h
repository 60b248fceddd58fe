#pragma once

#include "qdVerifierCore/src/rendering/PictureEdges.h"
#include "qdVerifierCore/src/rendering/SurfaceKinds.h"
#include "qdVerifierCore/src/triangulation/qdvSurfacePieces.h"

#include <memory>
#include <optional>
#include <ranges>

namespace Verifier
{
/// The picture of a stock: coloured triangles and lines, in pieces. Pieces that haven't changed are shared with the
/// last picture.
struct StockPicture
{
    using Edges = PictureEdges::Strokes;

    struct Piece
    {
        std::shared_ptr<const Picture> triangles;
        std::size_t roundedCount = 0; ///< how many triangles lie in small roundings; they come first

        /// Where the surface turns sharply and where colours meet, as far as the host wants to see them. Each edge
        /// belongs to one piece.
        std::shared_ptr<const Edges> edges;

        geom::TAlignedBox3<float> box;                  ///< the box in which the piece lies
        misc::qdAutoPointer<qdvExtFieldWorkpiece> part; ///< the fine part that shows the piece, or null

        // What follows serves to find lines at borders between pieces, and to know whether the piece is still valid.
        std::shared_ptr<const PictureEdges::Strokes> innerStrokes;
        std::shared_ptr<const std::vector<PictureEdges::Side>> border; ///< sides that may meet those of other pieces
        std::shared_ptr<const PictureEdges::Strokes> strokes;      ///< all strokes, of which some are drawn as `edges`
        std::shared_ptr<const PictureEdges::Strokes> clearStrokes; ///< those that aren't crowded, see `DropCrowded`
        float shortestEdge;                                        ///< length of the shortest edge that is drawn
        geom::TAlignedBox3<float> sight{};   ///< in which other pieces' strokes matter for its lines
        geom::TAlignedBox3<float> space;     ///< changes outside of it don't change the piece
        std::uint64_t division;              ///< how its surface is divided into triangles
        qdvSurfacePieces::KnownBlocks known; ///< blocks of its surface, as soon as a change has reached it
    };

    /// The triangles of all pieces.
    auto GetTriangles() const
    {
        return pieces | std::views::transform([](const Piece& piece) -> const Picture& { return *piece.triangles; }) |
               std::views::join;
    }

    std::vector<Piece> pieces;
    std::shared_ptr<SurfaceKinds> kinds = std::make_shared<SurfaceKinds>(); ///< what the kinds of triangles look like
    FineParts fineParts;
    std::uint64_t lastChange = 0;                 ///< `qdvWorkpiece::GetChangeCount` when the picture was made
    Roam::qdvROAMPatchGrid::KnownPatches patches; ///< if it is a height field
};
} // namespace Verifier
