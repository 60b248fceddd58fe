#include "qdVerifierCore/src/rendering/PictureMaker.h"

#include "foundation/ParallelFor.h"
#include "foundation/float_mask_scope.h"
#include "foundation/qdAbortedOperationException.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "foundation/qdvProgressStepper.h"
#include "qdVerifierCore/src/rendering/DropCrowded.h"
#include "qdVerifierCore/src/rendering/GetColorOfFactor.h"
#include "qdVerifierCore/src/rendering/PictureLines.h"
#include "qdVerifierCore/src/stockmesh/ExportStock.h"
#include "qdVerifierCore/src/triangulation/blocks/FineParts.h"
#include "qdVerifierCore/src/triangulation/moves/ToolWays.h"
#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>
#include <ranges>
#include <span>
#include <utility>

namespace Verifier
{
namespace
{
constexpr float kShortestEdge = 6; // in nail distances, so that the rim of a hole two wide has a line

/// Whether a triangle lies in a rounding so small that its light may change within a pixel.
bool IsRounded(const Picture::value_type& triangle, float precision)
{
    constexpr float kLargest = 10; // in nail distances
    const auto turns = [precision](const PictureVertex& a, const PictureVertex& b)
    {
        const auto turn = (a.normal - b.normal) * (kLargest * precision);
        const auto way = a.position - b.position;
        return Dot(turn, turn) > std::max(Dot(way, way), precision * precision); // nails show no finer details
    };
    const auto& [a, b, c] = triangle;
    const bool isFlat = a.normal == b.normal && b.normal == c.normal; // as most are
    return !isFlat && (turns(a, b) || turns(b, c) || turns(c, a));
}

/// The surface around everything that a turning stock passes, as one piece.
class TurnedPiece : public qdvSurfacePieces
{
public:
    TurnedPiece(const qdvWorkpiece& stock, SurfaceWish wish) : m_stock(stock), m_wish(std::move(wish)) {}

    std::int32_t GetCount() const override { return 1; }
    AlignedBox GetSpace(std::int32_t) const override { return m_wish.space; }
    AlignedBox GetBox(std::int32_t) const override { return GetShownBox(m_stock); }
    Dual::Surface Make(std::int32_t, KnownBlocks&, qdKinetraVerifierProgressHandler*) const override
    {
        return MakeRoundSurface(m_stock, m_wish);
    }

private:
    const qdvWorkpiece& m_stock;
    SurfaceWish m_wish;
};

/// The box in which strokes may crowd those of a piece.
geom::TAlignedBox3<float> GetCrowdedSpace(const StockPicture::Piece& piece)
{
    return piece.box.Grown(kCrowd * piece.shortestEdge / kShortestEdge);
}

/// A box around all strokes that are only in one of two lists. It may be larger than needed: both have nearly the same
/// order.
geom::TAlignedBox3<float> FindDifference(const PictureEdges::Strokes& a, const PictureEdges::Strokes& b)
{
    const auto [startA, startB] = std::ranges::mismatch(a, b);
    const auto [endA, endB] = std::ranges::mismatch(std::ranges::subrange(startA, a.end()) | std::views::reverse,
        std::ranges::subrange(startB, b.end()) | std::views::reverse);
    geom::TAlignedBox3<float> box;
    for (const auto& strokes : {std::span(startA, endA.base()), std::span(startB, endB.base())})
        for (const PictureEdges::Stroke& stroke : strokes)
            for (const PictureEdges::Point& end : stroke.edge)
                box.Extend(end);
    return box;
}
} // namespace

/// One grid of the stock, its own or that of a finer part, with what gives it a surface and colours.
class PictureMaker::Shape
{
public:
    using AlignedBox = qdvSurfacePieces::AlignedBox;

    Shape(qdvWorkpiece& stock, const qdvWorkpiece& whole, const FineParts::Part& part, const Dual::GridShare& share,
        const PictureLook& look, const AlignedBox& changed, StockPicture& picture)
        : m_reach(&stock == &whole ? 0 : GetReachOfSurfaceData(whole)),
          m_shortestEdge(kShortestEdge * stock.GetPrecision()),
          m_part(part),
          m_isHidden(look.settings.isOnlyRefined && !part.stock),
          m_painter(std::make_unique<SurfacePainter>(stock, whole, look, *picture.kinds))
    {
        if (part.stock && look.settings.showsFactors && look.visualizer.drawMode == VerifierUtil::WDM_SOLID)
            m_painter->PaintAllIn(GetColorOfFactor(part.factor));
        const Dual::KindFinder findKind = [painter = m_painter.get()](const qdvVertexData& data,
                                              const Dual::Vector& place) { return painter->FindKind(data, place); };
        const float tolerance = qdvTriangulator::GetTolerance(stock, look.quality);
        if (IsShownSpinning(stock))
            m_pieces = std::make_unique<TurnedPiece>(
                stock, SurfaceWish{.findKind = findKind, .refineFactor = look.refineFactor});
        else
            m_pieces = qdvSurfacePieces::Create(
                stock, tolerance, findKind, share, look.reduction, changed, look.toolWays, &picture.patches);
        m_tolerance = 2 * qdvTriangulator::GetWholeTolerance(stock, tolerance);
        if (look.reduction)
            m_tolerance += look.reduction->triangleCount > 0 ? stock.GetMaxExtent() : look.reduction->tolerance;
    }

    /// The length from which on an edge gets a line of its own. On rough surfaces, shorter ones are specks.
    float GetShortestEdge() const { return m_shortestEdge; }

    float GetPrecision() const { return m_shortestEdge / kShortestEdge; }

    /// The finer part whose grid this is. Its `stock` is null if it is the grid of the stock itself.
    const FineParts::Part& GetPart() const { return m_part; }

    std::int32_t GetPieceCount() const { return m_isHidden ? 0 : m_pieces->GetCount(); }

    /// Returns the box outside of which no nail changes the piece, unless its division into triangles changes.
    AlignedBox GetSpace(std::int32_t piece) const { return Widen(m_pieces->GetSpace(piece)); }
    AlignedBox GetBox(std::int32_t piece) const { return m_pieces->GetBox(piece); }

    /// Drops those known blocks of a piece that changes have reached. Returns whether none is missing, so that the
    /// piece can stay as it is.
    bool DropChanged(std::int32_t pieceOfShape, StockPicture::Piece& piece, std::span<const AlignedBox> changes) const
    {
        std::vector<AlignedBox> widened(changes.size());
        std::ranges::transform(changes, widened.begin(), [this](const AlignedBox& change) { return Widen(change); });
        return m_pieces->DropChanged(pieceOfShape, piece.known, piece.division, widened);
    }

    Dual::Surface MakeSurface(
        std::int32_t pieceOfShape, StockPicture::Piece& piece, qdKinetraVerifierProgressHandler* interruption) const
    {
        Dual::Surface surface = m_pieces->Make(pieceOfShape, piece.known, interruption);
        piece.division = surface.division;
        return surface;
    }

    PaintedSurface Paint(const Dual::Surface& surface) const { return m_painter->Paint(surface, m_tolerance); }

    /// Drops strokes in the round end of a cut, where no line is drawn, see `SurfacePainter::IsInRoundEnd`.
    void DropRound(PictureEdges::Strokes& strokes) const
    {
        std::erase_if(strokes, [this](const PictureEdges::Stroke& stroke) { return m_painter->IsInRoundEnd(stroke); });
    }

private:
    /// Adds the distance at which a finer part asks the whole stock what is known of the surface. In the stock itself,
    /// the box already has all that matters.
    AlignedBox Widen(const AlignedBox& box) const { return box.Grown(m_reach); }

    float m_reach;
    float m_shortestEdge;
    FineParts::Part m_part;
    bool m_isHidden;
    std::unique_ptr<SurfacePainter> m_painter;
    std::unique_ptr<qdvSurfacePieces> m_pieces;
    float m_tolerance; ///< how far the surface may lie from the stock
};

PictureMaker::PictureMaker(qdvWorkpiece& stock, const FineParts& fineParts, const PictureLook& look,
    const StockPicture* earlier, qdKinetraVerifierProgressHandler* interruption)
    : m_look(look),
      m_interruption(interruption),
      m_progressHandler(interruption ? nullptr : stock.GetProgressHandler()),
      m_wasStoppedBefore(m_progressHandler && m_progressHandler->IsAborted()),
      m_keepsBlocks(earlier)
{
    if (earlier)
        m_picture = {{}, earlier->kinds, {}, {}, earlier->patches};
    m_picture.fineParts = fineParts;
    const bool isAlike = earlier && earlier->fineParts.IsEmpty() == fineParts.IsEmpty(); // with them, edges are blunter
    if (look.toolWays)
        m_changes = look.toolWays->GetChanges();
    std::ranges::copy(
        isAlike ? stock.GetChangesSince(earlier->lastChange) : std::vector{kEverywhere}, std::back_inserter(m_changes));
    m_picture.lastChange = stock.GetChangeCount();
    AddShapes(stock, fineParts);
    if (earlier)
        std::ranges::copy(fineParts.FindChanges(earlier->fineParts), std::back_inserter(m_changes));
    for (const auto& shape : m_shapes)
        AddPieces(*shape, earlier);
}

PictureMaker::~PictureMaker() = default;

/// Adds the grids of the stock and of its finer parts. A setting may want the stock cut open.
void PictureMaker::AddShapes(qdvWorkpiece& stock, const FineParts& fineParts)
{
    if (m_look.section.IsValid())
    {
        m_cutOpen = stock.FindExtended()->Clone();
        RemoveBox(*m_cutOpen, m_look.section);
    }
    if (!fineParts.IsEmpty())
        m_shares.emplace(*stock.FindExtended(), fineParts, m_interruption);
    Shape::AlignedBox changed;
    for (const Shape::AlignedBox& change : m_changes)
        changed.Extend(change);
    const auto add = [&](qdvWorkpiece& shown, const FineParts::Part& part)
    {
        const Dual::GridShare share{m_shares ? &*m_shares : nullptr, static_cast<std::int32_t>(m_shapes.size())};
        m_shapes.push_back(std::make_unique<Shape>(shown, stock, part, share, m_look, changed, m_picture));
    };
    add(m_cutOpen ? *m_cutOpen : stock, {});
    for (const FineParts::Part& part : fineParts.Get())
        add(*part.stock, part);
}

/// Adds the pieces of a shape. Those that are still up to date come from the earlier picture, the others are noted.
void PictureMaker::AddPieces(const Shape& shape, const StockPicture* earlier)
{
    const misc::qdAutoPointer<qdvExtFieldWorkpiece>& part = shape.GetPart().stock;
    std::span<const StockPicture::Piece> known;
    if (earlier)
        known = {std::ranges::find(earlier->pieces, part, &StockPicture::Piece::part), earlier->pieces.end()};
    for (std::int32_t i = 0; i < shape.GetPieceCount(); ++i)
    {
        StockPicture::Piece& piece = m_picture.pieces.emplace_back(known.empty() ? StockPicture::Piece() : known[i]);
        piece.part = part;
        piece.box = shape.GetBox(i);
        piece.space = shape.GetSpace(i);
        piece.shortestEdge = shape.GetShortestEdge();
        if (!piece.triangles || !shape.DropChanged(i, piece, m_changes))
            m_fresh.push_back({&shape, i, m_picture.pieces.size() - 1});
    }
}

StockPicture PictureMaker::Make()
{
    const auto forEach = [](const auto& all, const auto& work)
    { misc::ParallelFor(static_cast<std::int32_t>(all.size()), work, qdvTriangulator::GetThreadCount()); };
    if (m_progressHandler)
        m_progressHandler->SetOperationKind(qdKinetraVerifierProgressHandler::Surface);
    qdvProgressStepper progress(m_progressHandler, 10, static_cast<std::int32_t>(m_fresh.size()));
    forEach(m_fresh,
        [&](std::int32_t i)
        {
            ThrowIfInterrupted();
            if (progress.IsAborted() && !m_wasStoppedBefore)
                throw qdAbortedOperationException();
            if (!m_fresh[i].isMade)
                MakePiece(m_fresh[i]);
            progress.Update(i);
        });
    progress.Finish();

    // Pieces near one that looks different now need new strokes at their borders, and a new choice of lines.
    std::vector<StockPicture::Piece>& pieces = m_picture.pieces;
    for (FreshPiece& fresh : m_fresh)
        if (std::exchange(fresh.isNew, false))
            for (std::size_t place = 0; place < pieces.size(); ++place)
            {
                const bool isBeside = place <= fresh.place && pieces[place].space.Overlaps(pieces[fresh.place].space);
                if (isBeside)
                    m_earlierStrokes.try_emplace(place, std::exchange(pieces[place].strokes, nullptr));
                if (isBeside || pieces[place].sight.Overlaps(pieces[fresh.place].box))
                    pieces[place].edges.reset();
            }
    forEach(pieces, [&](std::int32_t place) { JoinEdges(place); });
    for (const auto& [place, strokes] : std::exchange(m_earlierStrokes, {}))
    {
        const bool isAllOther = m_shares || !strokes; // strokes of finer parts may have gone with them
        const auto changed = isAllOther ? pieces[place].box : FindDifference(*strokes, *pieces[place].strokes);
        for (StockPicture::Piece& piece : pieces)
            if (changed.IsValid() && GetCrowdedSpace(piece).Overlaps(changed))
                piece.clearStrokes.reset();
    }
    forEach(pieces, [&](std::int32_t place) { ClearEdges(pieces[place]); });
    const std::vector<Pieces> rows = FindRows();
    forEach(rows, [&](std::int32_t row) { ChooseEdges(rows[row], false); });
    return std::move(m_picture);
}

void PictureMaker::ThrowIfInterrupted() const
{
    if (m_interruption && m_interruption->IsAborted())
        throw qdAbortedOperationException();
}

void PictureMaker::MakePiece(FreshPiece& fresh)
{
    const misc::float_mask_scope arithmetic; // where a rule doesn't fit what was cut, its results aren't numbers
    StockPicture::Piece& piece = m_picture.pieces[fresh.place];
    const Dual::Surface surface = fresh.shape->MakeSurface(fresh.pieceOfShape, piece, m_interruption);
    PaintedSurface painted = fresh.shape->Paint(surface);
    fresh.isMade = true;
    const auto looksFar = [&](const std::shared_ptr<Dual::BlockSurface>& block) // or at moves that haven't come yet
    {
        Shape::AlignedBox seen = piece.space;
        seen.Extend(block->sight);
        return seen != piece.space || (m_look.toolWays && block->askedMoves > m_look.toolWays->GetMoveCount());
    };
    if (!m_keepsBlocks && std::ranges::none_of(piece.known, looksFar))
        piece.known.clear();
    const auto others = std::ranges::partition(painted.triangles,
        [precision = fresh.shape->GetPrecision()](const auto& triangle) { return IsRounded(triangle, precision); });
    piece.roundedCount = painted.triangles.size() - others.size();
    if (piece.triangles && *piece.triangles == painted.triangles)
        return;
    fresh.isNew = true;
    PictureEdges::Strokes strokes;
    std::vector<PictureEdges::Side> border = m_look.settings.edges.Add(std::move(painted.sides), strokes);
    fresh.shape->DropRound(strokes);
    piece.triangles = std::make_shared<const Picture>(std::move(painted.triangles));
    piece.innerStrokes = std::make_shared<const PictureEdges::Strokes>(std::move(strokes));
    piece.border = std::make_shared<const std::vector<PictureEdges::Side>>(std::move(border));
}

/// Collects the strokes of a piece: those inside, and those at its borders to pieces with a higher number, so that each
/// border belongs to one piece. They stay until one of both pieces changes.
void PictureMaker::JoinEdges(std::size_t place)
{
    ThrowIfInterrupted();
    StockPicture::Piece& piece = m_picture.pieces[place];
    if (piece.strokes)
        return;
    PictureEdges::Strokes between;
    for (const StockPicture::Piece& other : std::span(m_picture.pieces).subspan(place + 1))
        if (other.space.Overlaps(piece.space))
            m_look.settings.edges.AddBetween(*piece.border, *other.border, between);
    const auto isOfPiece = [&](const auto& shape) { return shape->GetPart().stock == piece.part; };
    (*std::ranges::find_if(m_shapes, isOfPiece))->DropRound(between);
    piece.strokes = piece.innerStrokes;
    if (between.empty())
        return;
    between.insert(between.begin(), piece.innerStrokes->begin(), piece.innerStrokes->end());
    piece.strokes = std::make_shared<const PictureEdges::Strokes>(std::move(between));
}

/// Finds the strokes of a piece that aren't crowded.
void PictureMaker::ClearEdges(StockPicture::Piece& piece) const
{
    if (piece.clearStrokes)
        return;
    piece.clearStrokes = piece.strokes;
    if (piece.strokes->empty())
        return;
    const geom::TAlignedBox3<float> space = GetCrowdedSpace(piece);
    PictureEdges::Strokes others;
    for (const StockPicture::Piece& other : m_picture.pieces)
        if (&other != &piece && space.Overlaps(other.box))
            std::ranges::copy_if(*other.strokes, std::back_inserter(others),
                [&](const PictureEdges::Stroke& stroke)
                { return space.Overlaps(space.Between(stroke.edge[0], stroke.edge[1])); });
    PictureEdges::Strokes strokes = *piece.strokes;
    DropCrowded(strokes, others, piece.shortestEdge / kShortestEdge);
    if (strokes.size() < piece.strokes->size())
        piece.clearStrokes = std::make_shared<const PictureEdges::Strokes>(std::move(strokes));
}

/// Finds pieces that need a new choice of lines, some side by side together: they mostly see the same strokes.
std::vector<PictureMaker::Pieces> PictureMaker::FindRows()
{
    constexpr std::size_t kTogether = 8;
    std::vector<Pieces> rows;
    for (StockPicture::Piece& piece : m_picture.pieces)
    {
        if (!piece.edges && piece.clearStrokes->empty())
            piece.edges = std::make_shared<const StockPicture::Edges>();
        if (piece.edges)
            continue;
        if (rows.empty() || rows.back().size() == kTogether || !rows.back().back()->space.Overlaps(piece.space))
            rows.emplace_back();
        rows.back().push_back(&piece);
    }
    return rows;
}

/// Decides which strokes of pieces side by side are drawn as lines. That depends on how they go on in other pieces.
/// Only lines that are faint all along must be followed to the farthest (`seesFar`); a quarter of that is mostly
/// enough.
void PictureMaker::ChooseEdges(const Pieces& row, bool seesFar) const
{
    ThrowIfInterrupted();
    const float leastSharpness = m_look.settings.edges.GetLeastSharpness();
    const float longest = m_shapes.front()->GetShortestEdge() / leastSharpness; // fine parts have shorter ones
    geom::TAlignedBox3<float> sight;
    for (const StockPicture::Piece* const piece : row)
        sight.Extend(piece->box.Grown(seesFar ? 2 * longest : longest / 2));
    PictureEdges::Strokes strokes;
    std::vector<std::size_t> firsts(row.size());
    for (const StockPicture::Piece& other : m_picture.pieces)
    {
        const auto own = std::ranges::find(row, &other);
        if (own != row.end())
            firsts[own - row.begin()] = strokes.size();
        if (sight.Overlaps(other.box))
            for (const PictureEdges::Stroke& stroke : *other.clearStrokes)
                if (own != row.end() || sight.Overlaps(sight.Between(stroke.edge[0], stroke.edge[1])))
                    strokes.emplace_back(stroke).length /= other.shortestEdge;
    }
    PictureLines lines(std::move(strokes), leastSharpness, sight);
    Pieces unsure;
    for (std::size_t i = 0; i < row.size(); ++i)
    {
        PictureLines::Choice choice = lines.Choose(firsts[i], row[i]->clearStrokes->size());
        row[i]->edges = std::make_shared<const StockPicture::Edges>(std::move(choice.strokes));
        row[i]->sight = sight.Grown(kCrowd * m_shapes.front()->GetPrecision());
        if (!choice.isSure && !seesFar)
            unsure.push_back(row[i]);
    }
    for (StockPicture::Piece* const piece : unsure) // alone, or it would depend on the others what a piece sees
        ChooseEdges({piece}, true);
}
} // namespace Verifier
