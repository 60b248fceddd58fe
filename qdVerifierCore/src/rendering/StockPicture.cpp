/*
 * Keeps the triangles and edges of a stock up to date in pieces, so that a change costs only the
 * pieces it reaches. Update wraps the stock and its fine parts as shapes; Arrange moves pieces
 * that still hold to their new places and lists the others. Threads make the listed ones, then
 * TakeOver stores what differs and redoes edges between neighbours. A piece has the same index in
 * m_pieces, m_pictures and m_edges, and m_news collects the indices whose contents differ.
 */
#include "qdVerifierCore/src/rendering/StockPicture.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "foundation/qdvProgressStepper.h"
#include "qdVerifierCore/src/rendering/GetColorOfFactor.h"
#include "qdVerifierCore/src/rendering/SurfacePainter.h"
#include "qdVerifierCore/src/triangulation/FineParts.h"
#include "qdVerifierCore/src/turning/GetTurningSection.h"
#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <ranges>
#include <utility>

namespace Verifier
{
/// The whole stock, or a part of it that has a grid of its own.
class StockPicture::Shape
{
public:
    using AlignedBox = qdvSurfacePieces::AlignedBox;

    static constexpr float kShortestEdge = 6; ///< in nail distances: holes of two have one

    Shape(qdvWorkpiece& stock, const qdvWorkpiece& whole, const FineParts::Part& part, const Dual::GridShare& share,
        const Look& look, SurfaceKinds& kinds, std::uint64_t lastChange)
        : m_reach(GetReachOfSurfaceData(stock)),
          m_shortestEdge(kShortestEdge * stock.GetPrecision()),
          m_part(part),
          m_painter(std::make_unique<SurfacePainter>(stock, whole, look.visualizer, look.sources, look.options, kinds))
    {
        if (part.stock && qdDebugSettings::GetDebugRefine() && look.visualizer.drawMode == VerifierUtil::WDM_SOLID)
            m_painter->PaintAllIn(GetColorOfFactor(part.factor));
        // Holds the address of the painter, not of the shape: shapes move when their vector grows,
        // while the painter stays where it is.
        const Dual::KindFinder findKind = [painter = m_painter.get()](const qdvVertexData& data,
                                              const Dual::Vector& place) { return painter->FindKind(data, place); };
        const float tolerance = qdvTriangulator::GetTolerance(stock, look.quality);
        m_pieces = qdvSurfacePieces::Create(stock, tolerance, findKind, share, look.reduction, lastChange);
        m_tolerance = 2 * qdvTriangulator::GetWholeTolerance(stock, tolerance);
        // A reduction to a number of triangles sets no bound on how far the surface strays, so the
        // extent of the stock serves as one.
        if (look.reduction)
            m_tolerance += look.reduction->triangleCount > 0 ? stock.GetMaxExtent() : look.reduction->tolerance;
    }

    /// Of a line that is no speck of a rough surface.
    float GetShortestEdge() const { return m_shortestEdge; }

    /// Without a stock for the whole one.
    const FineParts::Part& GetPart() const { return m_part; }

    /// A setting hides what isn't refined.
    bool IsHidden() const { return m_part.stock.IsNull() && qdDebugSettings::GetShowOnlyRefined(); }
    std::int32_t GetPieceCount() const { return IsHidden() ? 0 : m_pieces->GetCount(); }
    std::optional<std::uint64_t> GetDivision(std::int32_t piece) const { return m_pieces->GetDivision(piece); }

    /// Unless the division changes, no nail outside of it changes the piece.
    AlignedBox GetSpace(std::int32_t piece) const { return Widen(m_pieces->GetSpace(piece)); }
    AlignedBox GetBox(std::int32_t piece) const { return m_pieces->GetBox(piece); }

    PaintedSurface Paint(
        std::int32_t piece, qdvSurfacePieces::KnownBlocks& known, std::vector<AlignedBox> changes) const
    {
        // A changed nail also alters what is looked up within m_reach of it. With a reach of 2, a
        // change from 10 to 12 along an axis counts from 8 to 14.
        for (AlignedBox& change : changes)
            change = Widen(change);
        PaintedSurface picture;
        m_painter->Paint(m_pieces->Make(piece, known, changes), m_tolerance, picture);
        return picture;
    }

private:
    /// By how far the picture looks for what is known of the surface.
    AlignedBox Widen(const AlignedBox& box) const
    {
        const AlignedBox::Vector reach{m_reach, m_reach, m_reach};
        return {box.min - reach, box.max + reach};
    }

    float m_reach;
    float m_shortestEdge;
    FineParts::Part m_part;
    std::unique_ptr<SurfacePainter> m_painter;
    std::unique_ptr<qdvSurfacePieces> m_pieces;
    float m_tolerance; ///< so far their surface may stray from the stock
};

/// The stock and its fine parts as they are shown: a setting cuts them open.
class StockPicture::Shapes
{
public:
    Shapes(qdvWorkpiece& stock, const FineParts& fineParts, const Look& look, SurfaceKinds& kinds,
        std::uint64_t lastChange)
    {
        const auto section = GetTurningSection(stock);
        const auto cutOpen = [&](qdvExtFieldWorkpiece& each) { RemoveBox(each, section); };
        if (section.IsValid())
        {
            m_cutOpen = dynamic_cast<const qdvExtFieldWorkpiece&>(stock).Clone();
            cutOpen(*m_cutOpen);
        }
        if (!fineParts.IsEmpty())
            m_shares.emplace(m_cutOpen ? *m_cutOpen : dynamic_cast<qdvExtFieldWorkpiece&>(stock),
                section.IsValid() ? fineParts.CopyWith(cutOpen) : fineParts);
        const auto add = [&](qdvWorkpiece& shown, const FineParts::Part& part)
        {
            // The whole stock gets number 0 and the fine part at index i gets i + 1, as m_all
            // grows by one with each call.
            const Dual::GridShare share{m_shares ? &*m_shares : nullptr, static_cast<std::int32_t>(m_all.size())};
            m_all.emplace_back(shown, stock, part, share, look, kinds, lastChange);
        };
        add(m_cutOpen ? *m_cutOpen : stock, {});
        // What is drawn comes from m_shares, perhaps cut open, but the shape carries the caller's
        // part: Arrange recognises a part by the address of its stock, which a cut copy wouldn't
        // share.
        for (std::size_t i = 0; i < fineParts.Get().size(); ++i)
            add(*m_shares->GetParts().Get()[i].stock, fineParts.Get()[i]);
    }
    // The shapes are given the address of m_shares, so those of a copy would still refer to the
    // original.
    Shapes(const Shapes&) = delete;
    Shapes& operator=(const Shapes&) = delete;

    const std::vector<Shape>& Get() const { return m_all; }

private:
    misc::qdAutoPointer<qdvExtFieldWorkpiece> m_cutOpen;
    std::optional<Dual::GridShares> m_shares; ///< if there are fine parts
    std::vector<Shape> m_all;
};

// The work for one piece and its result. It stays apart from the lists of the picture until all
// threads are done, so each thread writes only to its own.
struct StockPicture::FreshPiece
{
    const Shape* shape;
    std::int32_t pieceOfShape;
    std::size_t place; ///< among the pieces of all shapes
    bool isKnown;      ///< whether the old one is still there
    Piece piece;
    Picture picture;

    void Make(const std::vector<Shape::AlignedBox>& changes)
    {
        piece.space = shape->GetSpace(pieceOfShape);
        PaintedSurface painted = shape->Paint(pieceOfShape, piece.known, changes);
        picture = std::move(painted.triangles);
        piece.edges.clear();
        piece.border = PictureEdges::AddEdges(std::move(painted.sides), piece.edges);
        PictureEdges::RemoveShort(piece.edges, piece.border, shape->GetShortestEdge());
        // Blocks stay only with a piece that was already there at this place, so that its next
        // change can reuse them. Arrange drops them again when an update leaves the piece alone.
        if (!isKnown)
            piece.known.clear();
        piece.box = shape->GetBox(pieceOfShape);
    }
};

void StockPicture::Update(qdvWorkpiece& workpiece, const FineParts& fineParts, const Look& look, bool looksDifferent)
{
    constexpr std::int32_t kTriangulation = 6;
    if (looksDifferent)
        m_kinds.Clear();
    // With 0 all pieces are made anew. That is needed after the kinds were cleared, as kept
    // triangles hold the old numbers, and when there are no sources: at the first update or after
    // a failed one.
    const std::uint64_t lastChange = looksDifferent || m_sources.empty() ? 0 : m_lastChange;
    const Shapes shapes(workpiece, fineParts, look, m_kinds, lastChange);
    std::vector<Shape::AlignedBox> changes = workpiece.GetChangesSince(lastChange);
    // This compares with the parts of the last update, so m_fineParts may only be replaced
    // afterwards.
    std::ranges::copy(fineParts.FindChanges(m_fineParts), std::back_inserter(changes));
    m_fineParts = fineParts;
    std::vector<FreshPiece> fresh = Arrange(shapes.Get(), changes, lastChange == 0);
    std::vector<Source> sources = std::exchange(m_sources, {}); // if this fails, all is made anew the next time

    const auto freshCount = static_cast<std::int32_t>(fresh.size());
    if (workpiece.GetProgressHandler())
        workpiece.GetProgressHandler()->SetOperationKind(kTriangulation);
    qdvProgressStepper progress(workpiece.GetProgressHandler(), 10, freshCount);
    misc::ParallelFor(
        freshCount,
        [&](std::int32_t i)
        {
            fresh[i].Make(changes);
            progress.Update(i);
        },
        qdvTriangulator::GetThreadCount());
    progress.Finish();
    m_sources = std::move(sources);
    // All new pieces must be in place before TakeOver, which compares their spaces and joins their
    // borders.
    for (FreshPiece& each : fresh)
        m_pieces[each.place] = std::move(each.piece);
    TakeOver(fresh);
    m_lastChange = workpiece.GetChangeCount();
}

/// Keeps the pieces that still hold and returns the others.
std::vector<StockPicture::FreshPiece> StockPicture::Arrange(
    const std::vector<Shape>& shapes, const std::vector<geom::TAlignedBox3<float>>& changes, bool isNew)
{
    const std::vector<Source> known = std::exchange(m_sources, {});
    std::vector<Piece> pieces = std::exchange(m_pieces, {});
    std::vector<Picture> pictures = std::exchange(m_pictures, {});
    std::vector<Edges> edges = std::exchange(m_edges, {});
    std::vector<FreshPiece> fresh;
    for (const Shape& shape : shapes)
    {
        // A part is recognised by the address of its stock, which is null for the whole one. If it
        // wasn't shown before, all its pieces are fresh.
        const auto old = std::ranges::find(known, shape.GetPart().stock, &Source::part);
        const std::size_t first = m_pieces.size();
        m_sources.push_back({shape.GetPart().stock, first});
        for (std::int32_t i = 0; i < shape.GetPieceCount(); ++i)
        {
            const bool isKnown = !isNew && old != known.end();
            const std::size_t own = first + i;
            // Old pieces are taken by index, so a shape must have as many of them as last time
            // unless isNew is set.
            m_pieces.push_back(isKnown ? std::move(pieces[old->firstPiece + i]) : Piece());
            m_pictures.push_back(isKnown ? std::move(pictures[old->firstPiece + i]) : Picture());
            m_edges.push_back(isKnown ? std::move(edges[old->firstPiece + i]) : Edges());
            const Shape::AlignedBox space = shape.GetSpace(i);
            const auto division = shape.GetDivision(i);
            const bool isDivided = division && division != m_pieces[own].division;
            if (!isKnown || isDivided ||
                std::ranges::any_of(changes, [&](const auto& box) { return box.Overlaps(space); }))
            {
                // A piece that moves to another place counts as unknown here, so that TakeOver
                // reports it even if its picture is the same.
                fresh.push_back({&shape, i, own, isKnown && old->firstPiece == first, {}, {}});
                fresh.back().piece.division = division ? division : m_pieces[own].division;
                fresh.back().piece.known = std::move(m_pieces[own].known);
                continue;
            }
            m_pieces[own].known.clear();
            // Contents that hold are still news at another place. If parts start at 100 and 110
            // and the first, with ten pieces, goes away, the second moves from 110 to 100 and all
            // its pieces are reported.
            if (old->firstPiece != first)
            {
                m_news.triangles.insert(own);
                m_news.edges.insert(own);
            }
        }
    }
    // News of earlier updates may still be waiting, and places past the new end no longer exist.
    for (std::set<std::size_t>* const news : {&m_news.triangles, &m_news.edges})
        news->erase(news->lower_bound(m_pieces.size()), news->end());
    return fresh;
}

const qdvExtFieldWorkpiece* StockPicture::GetPart(std::size_t place) const
{
    // Finds the last source that starts at or before the place. With starts 0, 0 and 12, place 5
    // belongs to the second: the first has no pieces, as when it is hidden.
    const auto next = std::ranges::upper_bound(m_sources, place, {}, &Source::firstPiece);
    return (next - 1)->part.Get();
}

std::size_t StockPicture::GetTriangleCount() const
{
    std::size_t count = 0;
    for (const Picture& piece : m_pictures)
        count += piece.size();
    return count;
}

void StockPicture::TakeOver(std::vector<FreshPiece>& fresh)
{
    std::set<std::size_t> changed;
    for (FreshPiece& each : fresh)
    {
        if (each.isKnown && each.picture == m_pictures[each.place])
            continue;
        m_pictures[each.place] = std::move(each.picture);
        m_news.triangles.insert(each.place);
        // Edges between two pieces belong to the one with the lower index. So a change of piece 5
        // affects its own list and those of overlapping pieces 0 to 4, but none behind it. The set
        // lets a piece with several changed neighbours be redone only once.
        for (std::size_t other = 0; other <= each.place; ++other)
            if (other == each.place || m_pieces[other].space.Overlaps(m_pieces[each.place].space))
                changed.insert(other);
    }
    for (const std::size_t place : changed)
        UpdateEdges(place);
}

/// A piece has the edges between it and those behind it.
void StockPicture::UpdateEdges(std::size_t place)
{
    const Piece& own = m_pieces[place];
    // Starts again from the edges inside the piece, not from m_edges, which already has those
    // shared with neighbours and would get them twice.
    Edges edges = own.edges;
    for (std::size_t other = place + 1; other < m_pieces.size(); ++other)
    {
        if (!m_pieces[other].space.Overlaps(own.space))
            continue;
        std::vector<PictureEdges::Side> sides = own.border;
        sides.insert(sides.end(), m_pieces[other].border.begin(), m_pieces[other].border.end());
        PictureEdges::AddEdges(std::move(sides), edges);
    }
    m_edges[place] = std::move(edges);
    m_news.edges.insert(place);
}
} // namespace Verifier
