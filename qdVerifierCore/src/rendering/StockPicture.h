#pragma once

#include "qdVerifierCore/src/rendering/PictureEdges.h"
#include "qdVerifierCore/src/rendering/SmoothBorders.h"
#include "qdVerifierCore/src/rendering/SurfaceKinds.h"
#include "qdVerifierCore/src/triangulation/qdvSurfacePieces.h"

#include <memory>
#include <optional>
#include <ranges>

namespace Verifier
{
/// The surface of the stock, coloured by what is known of it. It looks smooth where the nails say so, and sharp at
/// edges. What has stayed the same is shared with the picture before.
struct StockPicture
{
    using Edges = PictureEdges::Strokes;

    struct Piece
    {
        std::shared_ptr<const Picture> triangles;
        std::size_t roundedCount = 0; ///< of the first ones, which lie in small roundings

        /// Where the surface turns sharply and where colours meet, as far as the host wants to see them. Each edge
        /// belongs to one piece.
        std::shared_ptr<const Edges> edges;

        geom::TAlignedBox3<float> box;                  ///< where it lies
        misc::qdAutoPointer<qdvExtFieldWorkpiece> part; ///< the fine part to whose surface it belongs, if it does

        // What it takes to join it to others, and to know whether it still holds.
        std::shared_ptr<const BorderMargin> margin;
        Moves moves; ///< of ends of borders at its sides
        std::shared_ptr<const PictureEdges::Strokes> innerStrokes;
        std::shared_ptr<const std::vector<PictureEdges::Side>> border; ///< meets that of other pieces
        std::shared_ptr<const PictureEdges::Strokes> strokes;          ///< what may be drawn of them
        float shortestEdge;                                            ///< that is drawn
        bool seesFar = false;                                          ///< to choose edges
        geom::TAlignedBox3<float> space;                               ///< changes outside of it don't change the piece
        std::uint64_t division;                                        ///< of its surface into triangles
        qdvSurfacePieces::KnownBlocks known; ///< only of pieces that the last changes have reached
    };

    /// Of all pieces.
    auto GetTriangles() const
    {
        return pieces | std::views::transform([](const Piece& piece) -> const Picture& { return *piece.triangles; }) |
               std::views::join;
    }

    std::vector<Piece> pieces;
    std::shared_ptr<SurfaceKinds> kinds = std::make_shared<SurfaceKinds>(); ///< what corners of triangles show
    FineParts fineParts;
    std::uint64_t lastChange = 0;                 ///< of the stock
    Roam::qdvROAMPatchGrid::KnownPatches patches; ///< if it is a height field
};
} // namespace Verifier
