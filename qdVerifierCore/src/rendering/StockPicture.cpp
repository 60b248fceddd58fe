#include "qdVerifierCore/src/rendering/StockPicture.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "foundation/qdvProgressStepper.h"
#include "qdVerifierCore/src/rendering/GetColorOfFactor.h"
#include "qdVerifierCore/src/rendering/SurfacePainter.h"
#include "qdVerifierCore/src/triangulation/FineParts.h"
#include "qdVerifierCore/src/triangulation/ReplaceInBox.h"
#include "qdVerifierCore/src/turning/GetTurningSection.h"
#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <ranges>
#include <utility>

namespace Verifier
{
namespace
{
/// More than a side.
bool HaveCommonSpace(const FineParts::AlignedBox& a, FineParts::AlignedBox b)
{
    constexpr float kShare = 1e-3f;
    const auto least = b.GetSize() * kShare;
    b.Intersect(a);
    const auto size = b.GetSize();
    return size.x > least.x && size.y > least.y && size.z > least.z;
}
} // namespace

/// The whole stock, or a part of it that has a grid of its own.
class StockPicture::Shape
{
public:
    using AlignedBox = qdvSurfacePieces::AlignedBox;

    /// In the holes other parts lie over this one.
    Shape(qdvWorkpiece& stock, const qdvWorkpiece& whole, const FineParts::Part& part,
        const std::vector<AlignedBox>& holes, const Look& look, SurfaceKinds& kinds, std::uint64_t lastChange)
        : m_reach(GetReachOfSurfaceData(stock)),
          m_whole(whole),
          m_part(part),
          m_painter(std::make_unique<SurfacePainter>(stock, whole, look.visualizer, look.sources, look.options, kinds))
    {
        if (part.stock && qdDebugSettings::GetDebugRefine() && look.visualizer.drawMode == VerifierUtil::WDM_SOLID)
            m_painter->PaintAllIn(GetColorOfFactor(part.factor));
        constexpr float kOnSide = 0.01f; // in nail distances
        Dual::KindFinder findKind = [painter = m_painter.get()](const qdvVertexData& data, const Dual::Vector& place)
        { return painter->FindKind(data, place); };
        if (part.stock)
            findKind = Dual::HideSides(part.box, kOnSide * stock.GetPrecision(), findKind);
        const float tolerance = qdvTriangulator::GetTolerance(stock, look.quality);
        m_pieces = qdvSurfacePieces::Create(stock, tolerance, findKind, holes, look.reduction, lastChange);
        m_tolerance = 2 * qdvTriangulator::GetWholeTolerance(stock, tolerance);
        if (look.reduction)
            m_tolerance += look.reduction->triangleCount > 0 ? stock.GetMaxExtent() : look.reduction->tolerance;
    }

    /// Without a stock for the whole one.
    const FineParts::Part& GetPart() const { return m_part; }
    void KeepCutOpen(const misc::qdAutoPointer<qdvExtFieldWorkpiece>& stock) { m_cutOpen = stock; }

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
        for (AlignedBox& change : changes)
            change = Widen(change);
        PaintedSurface picture;
        m_painter->Paint(m_pieces->Make(piece, known, changes), m_tolerance, picture);
        return picture;
    }

    /// Where one grid shows less material than the other, seams are walls. They look like the whole stock there.
    PaintedSurface PaintWalls(const Picture& seams, const PartSeams& all) const
    {
        PaintedSurface picture;
        Dual::Surface walls;
        for (const auto& triangle : seams)
        {
            const std::array corners{triangle[0].position, triangle[1].position, triangle[2].position};
            if (all.IsNarrow(triangle))
            {
                picture.triangles.push_back(triangle);
                continue;
            }
            const auto normal = Normalized(Cross(corners[1] - corners[0], corners[2] - corners[0]));
            const auto middle = (corners[0] + corners[1] + corners[2]) / 3;
            const qdvVertexData data = FindSurfaceData(m_whole, middle, normal);
            const Dual::SurfaceKind kind = m_painter->FindKind(data, middle);
            if (kind == Dual::kHidden)
                continue;
            const auto first = static_cast<std::uint32_t>(walls.vertices.size());
            walls.vertices.insert(walls.vertices.end(), corners.begin(), corners.end());
            walls.triangles.push_back({{first, first + 1, first + 2}, Normalized(data.normal), kind});
        }
        m_painter->Paint(walls, m_tolerance, picture);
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
    const qdvWorkpiece& m_whole;
    FineParts::Part m_part;
    misc::qdAutoPointer<qdvExtFieldWorkpiece> m_cutOpen; ///< if that is shown instead
    std::unique_ptr<SurfacePainter> m_painter;
    std::unique_ptr<qdvSurfacePieces> m_pieces;
    float m_tolerance; ///< so far their surface may stray from the stock
};

std::vector<StockPicture::Shape> StockPicture::FindShapes(qdvWorkpiece& workpiece, const FineParts& fineParts,
    const Look& look, SurfaceKinds& kinds, std::uint64_t lastChange)
{
    using AlignedBox = Shape::AlignedBox;
    const AlignedBox section = GetTurningSection(workpiece);
    std::vector<Shape> shapes;
    const auto add = [&](qdvWorkpiece& stock, const FineParts::Part& part)
    {
        std::vector<AlignedBox> holes;
        for (const FineParts::Part& other : std::span(fineParts.Get()).subspan(shapes.size()))
            if (!part.stock || HaveCommonSpace(part.box, other.box))
                holes.push_back(other.box);
        if (!section.IsValid())
        {
            shapes.emplace_back(stock, workpiece, part, holes, look, kinds, lastChange);
            return;
        }
        const auto cutOpen = dynamic_cast<const qdvExtFieldWorkpiece&>(stock).Clone();
        RemoveBox(*cutOpen, section);
        shapes.emplace_back(*cutOpen, workpiece, part, holes, look, kinds, lastChange).KeepCutOpen(cutOpen);
    };
    add(workpiece, {});
    for (const FineParts::Part& part : fineParts.Get())
        add(*part.stock, part);
    return shapes;
}

struct StockPicture::FreshPiece
{
    const Shape* shape;
    std::int32_t pieceOfShape;
    std::int32_t region; ///< for seams
    std::size_t place;   ///< among the pieces of all shapes
    bool isKnown;        ///< whether the old one is still there
    Piece piece;
    Picture picture;

    void Make(const PartSeams& seams, const std::vector<Shape::AlignedBox>& changes)
    {
        piece.space = shape->GetSpace(pieceOfShape);
        TakeOver(shape->Paint(pieceOfShape, piece.known, changes));
        if (!isKnown)
            piece.known.clear();
        piece.rim = seams.FindRim(picture, region);
        piece.box = shape->GetBox(pieceOfShape);
    }

    void TakeOver(PaintedSurface painted)
    {
        picture = std::move(painted.triangles);
        piece.edges.clear();
        piece.border = PictureEdges::AddEdges(std::move(painted.sides), piece.edges);
    }
};

namespace
{
std::vector<PartSeams::Part> GetPartsForSeams(const FineParts& fineParts)
{
    std::vector<PartSeams::Part> parts;
    for (const FineParts::Part& part : fineParts.Get())
        parts.push_back({part.box, part.stock->GetPrecision()});
    return parts;
}
} // namespace

void StockPicture::Update(qdvWorkpiece& workpiece, const FineParts& fineParts, const Look& look, bool looksDifferent)
{
    constexpr std::int32_t kTriangulation = 6;
    if (looksDifferent)
        m_kinds.Clear();
    const std::uint64_t lastChange = looksDifferent || m_sources.empty() ? 0 : m_lastChange;
    const std::vector<Shape> shapes = FindShapes(workpiece, fineParts, look, m_kinds, lastChange);
    const PartSeams seams(GetPartsForSeams(fineParts), workpiece.GetPrecision());
    const std::vector<Shape::AlignedBox> changes = workpiece.GetChangesSince(lastChange);
    std::vector<FreshPiece> fresh = Arrange(shapes, changes, lastChange == 0);
    std::vector<Source> sources = std::exchange(m_sources, {}); // if this fails, all is made anew the next time

    const auto freshCount = static_cast<std::int32_t>(fresh.size());
    if (workpiece.GetProgressHandler())
        workpiece.GetProgressHandler()->SetOperationKind(kTriangulation);
    qdvProgressStepper progress(workpiece.GetProgressHandler(), 10, freshCount);
    misc::ParallelFor(
        freshCount,
        [&](std::int32_t i)
        {
            fresh[i].Make(seams, changes);
            progress.Update(i);
        },
        qdvTriangulator::GetThreadCount());
    progress.Finish();
    m_sources = std::move(sources);
    for (FreshPiece& each : fresh)
        m_pieces[each.place] = std::move(each.piece);
    if (!fineParts.Get().empty() && !shapes.front().IsHidden())
    {
        fresh.push_back(MakeSeams(seams, shapes.front()));
        m_pieces.back() = std::move(fresh.back().piece);
    }
    TakeOver(fresh);
    m_lastChange = workpiece.GetChangeCount();
}

/// Keeps the pieces that still hold and returns the others. Seams come last.
std::vector<StockPicture::FreshPiece> StockPicture::Arrange(
    const std::vector<Shape>& shapes, std::vector<geom::TAlignedBox3<float>> changes, bool isNew)
{
    const std::vector<Source> known = std::exchange(m_sources, {});
    std::vector<Piece> pieces = std::exchange(m_pieces, {});
    std::vector<Picture> pictures = std::exchange(m_pictures, {});
    std::vector<Edges> edges = std::exchange(m_edges, {});
    for (const Source& source : known) // also where parts have come or gone
        if (std::ranges::none_of(shapes, [&](const Shape& shape) { return shape.GetPart().stock == source.part; }))
            changes.push_back(source.box);
    for (const Shape& shape : shapes)
        if (std::ranges::find(known, shape.GetPart().stock, &Source::part) == known.end())
            changes.push_back(shape.GetPart().box);

    std::vector<FreshPiece> fresh;
    for (const Shape& shape : shapes)
    {
        const auto old = std::ranges::find(known, shape.GetPart().stock, &Source::part);
        const auto region = static_cast<std::int32_t>(m_sources.size());
        const std::size_t first = m_pieces.size();
        m_sources.push_back({shape.GetPart().stock, shape.GetPart().box, first});
        for (std::int32_t i = 0; i < shape.GetPieceCount(); ++i)
        {
            const bool isKnown = !isNew && old != known.end();
            const std::size_t own = first + i;
            m_pieces.push_back(isKnown ? std::move(pieces[old->firstPiece + i]) : Piece());
            m_pictures.push_back(isKnown ? std::move(pictures[old->firstPiece + i]) : Picture());
            m_edges.push_back(isKnown ? std::move(edges[old->firstPiece + i]) : Edges());
            const Shape::AlignedBox space = shape.GetSpace(i);
            const auto division = shape.GetDivision(i);
            const bool isDivided = division && division != m_pieces[own].division;
            if (!isKnown || isDivided ||
                std::ranges::any_of(changes, [&](const auto& box) { return box.Overlaps(space); }))
            {
                fresh.push_back({&shape, i, region, own, isKnown && old->firstPiece == first, {}, {}});
                fresh.back().piece.division = division ? division : m_pieces[own].division;
                fresh.back().piece.known = std::move(m_pieces[own].known);
                continue;
            }
            m_pieces[own].known.clear();
            if (old->firstPiece != first)
            {
                m_news.triangles.insert(own);
                m_news.edges.insert(own);
            }
        }
    }
    if (shapes.size() > 1)
    {
        m_pieces.emplace_back();
        m_pictures.emplace_back();
        m_edges.emplace_back();
    }
    for (std::set<std::size_t>* const news : {&m_news.triangles, &m_news.edges})
        news->erase(news->lower_bound(m_pieces.size()), news->end());
    return fresh;
}

StockPicture::FreshPiece StockPicture::MakeSeams(const PartSeams& seams, const Shape& whole) const
{
    std::vector<PartSeams::Rim> rims(m_sources.size());
    for (std::size_t region = 0; region < m_sources.size(); ++region)
    {
        const bool isLast = region + 1 == m_sources.size();
        const std::size_t end = isLast ? m_pieces.size() : m_sources[region + 1].firstPiece;
        for (std::size_t i = m_sources[region].firstPiece; i < end; ++i)
            rims[region].insert(rims[region].end(), m_pieces[i].rim.begin(), m_pieces[i].rim.end());
    }
    FreshPiece fresh{&whole, 0, 0, m_pieces.size() - 1, false, {}, {}};
    fresh.TakeOver(whole.PaintWalls(seams.Fill(std::move(rims)), seams));
    for (const PictureVertex& vertex : fresh.picture | std::views::join)
        fresh.piece.space.Extend(vertex.position);
    return fresh;
}

const qdvExtFieldWorkpiece* StockPicture::GetPart(std::size_t place) const
{
    const auto next = std::ranges::upper_bound(m_sources, place, {}, &Source::firstPiece);
    return place + 1 == m_pieces.size() && m_sources.size() > 1 ? nullptr : (next - 1)->part.Get();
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
