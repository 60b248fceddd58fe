#pragma once

#include "qdVerifierCore/src/rendering/StockPicture.h"
#include "qdVerifierCore/src/rendering/SurfacePainter.h"

namespace Verifier
{
/// Makes the picture of a stock as it is now, in pieces (see `docs/pictures.md`):
/// 1. `AddShapes` lists the grids to be shown: that of the stock, and those of its finer parts.
/// 2. `AddPieces` takes the pieces of the last picture that no change has reached, and notes the others.
/// 3. `MakePiece` makes each of the others: its surface, its colours and light, and the strokes along its edges.
/// 4. `JoinEdges` adds the strokes between neighbouring pieces, and `ChooseEdges` decides which are drawn as lines.
///
/// Nobody may change the stock or its look until the picture is made.
class PictureMaker
{
public:
    /// `earlier`: the last picture, if it has the same look. `interruption`: for work in the background, which the host
    /// can interrupt; without it, the host sees the progress, and its user may stop the picture.
    PictureMaker(qdvWorkpiece& stock, const FineParts& fineParts, const PictureLook& look, const StockPicture* earlier,
        qdKinetraVerifierProgressHandler* interruption = nullptr);
    ~PictureMaker();
    PictureMaker& operator=(PictureMaker&&) = delete;

    /// Makes the picture. If it is interrupted, it throws `qdAbortedOperationException`, and the next call continues
    /// the work.
    StockPicture Make();

private:
    class Shape;

    /// A piece that must be made anew.
    struct FreshPiece
    {
        const Shape* shape;
        std::int32_t pieceOfShape;
        std::size_t place; ///< in the picture
        bool isMade = false;
        bool isNew = false; ///< whether it looks different now, so that lines around it must be found again
    };

    using Pieces = std::vector<StockPicture::Piece*>;

    void AddShapes(qdvWorkpiece& stock, const FineParts& fineParts);
    void AddPieces(const Shape& shape, const StockPicture* earlier);
    void MakePiece(FreshPiece& fresh);
    void JoinEdges(std::size_t place);
    void ClearEdges(StockPicture::Piece& piece) const;
    std::vector<Pieces> FindRows();
    void ChooseEdges(const Pieces& row, bool seesFar) const;
    void ThrowIfInterrupted() const;

    const PictureLook m_look;
    qdKinetraVerifierProgressHandler* const m_interruption;
    qdKinetraVerifierProgressHandler* const m_progressHandler;
    const bool m_wasStoppedBefore; ///< the host's user has stopped moves, and wants to see how far they have come
    const bool m_keepsBlocks;      ///< for the next picture
    misc::qdAutoPointer<qdvExtFieldWorkpiece> m_cutOpen;
    std::optional<Dual::GridShares> m_shares; ///< if there are fine parts
    std::vector<std::unique_ptr<Shape>> m_shapes;
    std::vector<geom::TAlignedBox3<float>> m_changes;
    std::vector<FreshPiece> m_fresh;
    /// Of pieces whose strokes are found anew, by their place in the picture.
    std::map<std::size_t, std::shared_ptr<const PictureEdges::Strokes>> m_earlierStrokes;
    StockPicture m_picture;
};
} // namespace Verifier
