#pragma once

#include "qdVerifierCore/src/rendering/StockPicture.h"
#include "qdVerifierCore/src/rendering/SurfacePainter.h"

namespace Verifier
{
/// Makes the picture of a stock as it is now. Until that is done, nobody may change the stock or its look.
class PictureMaker
{
public:
    /// An earlier picture of the same look saves all work where neither the stock nor its fine parts have changed. Who
    /// works in the background has an interruption; the host sees the progress of others.
    PictureMaker(qdvWorkpiece& stock, const FineParts& fineParts, const PictureLook& look, const StockPicture* earlier,
        qdKinetraVerifierProgressHandler* interruption = nullptr);
    ~PictureMaker();
    PictureMaker& operator=(PictureMaker&&) = delete;

    /// Throws `qdAbortedOperationException` when it is interrupted, and goes on from there the next time.
    StockPicture Make();

private:
    class Shape;

    /// A piece that is made anew.
    struct FreshPiece
    {
        const Shape* shape;
        std::int32_t pieceOfShape;
        std::size_t place;                      ///< in the picture
        bool isMade = false;                    ///< the surface
        std::optional<Dual::Surface> surface{}; ///< until it is painted
        bool isNew = false; ///< looks otherwise than before, and the edges around it don't know yet
    };

    void AddShapes(qdvWorkpiece& stock, const FineParts& fineParts);
    void AddPieces(const Shape& shape, const StockPicture* earlier);
    void MoveEnds(FreshPiece& fresh);
    void PaintPiece(FreshPiece& fresh, Moves moves);
    void JoinEdges(std::size_t place);
    std::optional<geom::TAlignedBox3<float>> FindSight(
        const StockPicture::Piece& piece, const StockPicture::Piece& other) const;
    PictureEdges::Choice ChooseInSight(const StockPicture::Piece& piece) const;
    void ChooseEdges(std::size_t place);
    void ThrowIfInterrupted() const;

    const PictureLook m_look;
    qdKinetraVerifierProgressHandler* const m_interruption;
    qdKinetraVerifierProgressHandler* const m_progressHandler;
    const bool m_keepsBlocks; ///< for the next picture
    misc::qdAutoPointer<qdvExtFieldWorkpiece> m_cutOpen;
    std::optional<Dual::GridShares> m_shares; ///< if there are fine parts
    std::vector<std::unique_ptr<Shape>> m_shapes;
    std::vector<geom::TAlignedBox3<float>> m_changes;
    std::vector<FreshPiece> m_fresh;
    std::vector<FreshPiece> m_kept; ///< those that still hold
    StockPicture m_picture;
};
} // namespace Verifier
