#include "qdVerifierCore/src/rendering/StockPicture.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "foundation/qdvProgressStepper.h"
#include "qdVerifierCore/src/refine/FineParts.h"
#include "qdVerifierCore/src/rendering/SurfacePainter.h"
#include "qdVerifierCore/src/triangulation/qdvSurfacePieces.h"
#include "qdVerifierCore/src/turning/GetTurningSection.h"
#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <utility>

namespace Verifier
{
namespace
{
/// The whole stock, or a part of it that has a grid of its own.
class Shape
{
public:
    using AlignedBox = qdvSurfacePieces::AlignedBox;
    using Triangle = qdvSurfacePieces::Triangle;

    Shape(qdvWorkpiece& stock, const qdvWorkpiece& whole, const StockPicture::Look& look, SurfaceKinds& kinds,
        std::uint64_t lastChange)
        : m_reach(GetReachOfSurfaceData(stock)),
          m_painter(std::make_unique<SurfacePainter>(stock, whole, look.visualizer, look.sources, look.options, kinds)),
          m_pieces(qdvSurfacePieces::Create(
              stock, qdvTriangulator::GetTolerance(stock, look.quality),
              [painter = m_painter.get()](const qdvVertexData& data, const cadcam::qdTPoint3d<float>& place)
              { return painter->FindKind(data, place); },
              lastChange))
    {
    }
    Shape(const misc::qdAutoPointer<qdvExtFieldWorkpiece>& stock, const qdvWorkpiece& whole,
        const StockPicture::Look& look, SurfaceKinds& kinds)
        : Shape(*stock, whole, look, kinds, 0)
    {
        m_stock = stock;
    }

    std::int32_t GetPieceCount() const { return m_pieces->GetCount(); }
    std::optional<std::uint64_t> GetDivision(std::int32_t piece) const { return m_pieces->GetDivision(piece); }

    /// Unless the division changes, no nail outside of it changes the piece.
    AlignedBox GetSpace(std::int32_t piece) const
    {
        const AlignedBox space = m_pieces->GetSpace(piece);
        const AlignedBox::Vector reach{m_reach, m_reach, m_reach};
        return {space.min - reach, space.max + reach};
    }

    PaintedSurface Paint(std::int32_t piece) const
    {
        PaintedSurface picture;
        for (const Triangle& triangle : m_pieces->Make(piece))
            m_painter->Paint(triangle, picture);
        return picture;
    }

private:
    misc::qdAutoPointer<qdvExtFieldWorkpiece> m_stock; ///< if nobody else keeps it
    float m_reach;
    std::unique_ptr<SurfacePainter> m_painter;
    std::unique_ptr<qdvSurfacePieces> m_pieces;
};

/// Fine parts stand for what lies in their boxes.
std::vector<Shape> FindShapes(qdvWorkpiece& workpiece, const FineParts& fineParts, const StockPicture::Look& look,
    SurfaceKinds& kinds, std::uint64_t lastChange)
{
    std::vector<Shape> shapes;
    const auto section = GetTurningSection(workpiece);
    if (fineParts.Get().empty() && !section.IsValid())
    {
        shapes.emplace_back(workpiece, workpiece, look, kinds, lastChange);
        return shapes;
    }
    const auto add = [&](const misc::qdAutoPointer<qdvExtFieldWorkpiece>& stock)
    {
        if (section.IsValid())
            RemoveBox(*stock, section);
        shapes.emplace_back(stock, workpiece, look, kinds);
    };
    const auto rest = dynamic_cast<const qdvExtFieldWorkpiece&>(workpiece).Clone();
    for (const FineParts::Part& part : fineParts.Get())
        RemoveBox(*rest, part.box);
    add(rest);
    for (const FineParts::Part& part : fineParts.Get())
        add(section.IsValid() ? part.stock->Clone() : part.stock);
    return shapes;
}

} // namespace

struct StockPicture::FreshPiece
{
    const Shape* shape;
    std::int32_t pieceOfShape;
    std::size_t place; ///< among the pieces of all shapes
};

std::size_t StockPicture::GetTriangleCount() const
{
    std::size_t count = 0;
    for (const Picture& piece : m_pictures)
        count += piece.size();
    return count;
}

void StockPicture::Update(qdvWorkpiece& workpiece, const FineParts& fineParts, const Look& look, bool looksDifferent)
{
    constexpr std::int32_t kTriangulation = 6;
    if (looksDifferent)
        m_kinds.Clear();
    const std::uint64_t lastKnown = std::exchange(m_lastChange, 0); // all is made anew after an exception
    const std::uint64_t lastChange = looksDifferent ? 0 : lastKnown;
    const std::vector<Shape> shapes = FindShapes(workpiece, fineParts, look, m_kinds, lastChange);
    std::size_t count = 0;
    for (const Shape& shape : shapes)
        count += shape.GetPieceCount();
    if (m_pictures.size() != count && lastChange != 0)
        return Update(workpiece, fineParts, look, true);
    m_pictures.resize(count);
    m_edges.resize(count);
    m_borders.resize(count);
    m_divisions.resize(count);

    std::vector<FreshPiece> fresh;
    std::size_t place = 0;
    for (const Shape& shape : shapes)
        for (std::int32_t i = 0; i < shape.GetPieceCount(); ++i, ++place)
        {
            const auto division = shape.GetDivision(i);
            const bool isDivided = division && std::exchange(m_divisions[place], division) != division;
            if (lastChange == 0 || isDivided || workpiece.HasChangedSince(shape.GetSpace(i), lastChange))
                fresh.push_back({&shape, i, place});
        }

    const auto freshCount = static_cast<std::int32_t>(fresh.size());
    if (workpiece.GetProgressHandler())
        workpiece.GetProgressHandler()->SetOperationKind(kTriangulation);
    qdvProgressStepper progress(workpiece.GetProgressHandler(), 10, freshCount);
    std::vector<std::uint8_t> looksAsBefore(fresh.size());
    misc::ParallelFor(qdvTriangulator::GetThreadCount(), freshCount,
        [&](std::int32_t i)
        {
            const auto& [shape, piece, own] = fresh[i];
            PaintedSurface painted = shape->Paint(piece);
            looksAsBefore[i] = lastChange != 0 && painted.triangles == m_pictures[own];
            m_pictures[own] = std::move(painted.triangles);
            Border& border = m_borders[own];
            border = {shape->GetSpace(piece), std::move(painted.edges), {}};
            border.sides = PictureEdges::AddEdges(std::move(painted.sides), border.innerEdges);
            progress.Update(i);
        });
    progress.Finish();

    std::set<std::size_t> changed;
    for (std::size_t i = 0; i < fresh.size(); ++i)
    {
        const std::size_t own = fresh[i].place;
        if (looksAsBefore[i])
            continue;
        m_news.triangles.insert(own);
        for (std::size_t other = 0; other <= own; ++other)
            if (m_borders[other].space.Overlaps(m_borders[own].space))
                changed.insert(other);
    }
    for (const std::size_t piece : changed)
        UpdateEdges(piece);
    m_lastChange = workpiece.GetChangeCount();
}

/// A piece has the edges between it and those behind it.
void StockPicture::UpdateEdges(std::size_t place)
{
    const Border& own = m_borders[place];
    Edges edges = own.innerEdges;
    for (std::size_t other = place + 1; other < m_borders.size(); ++other)
    {
        if (!m_borders[other].space.Overlaps(own.space))
            continue;
        std::vector<PictureEdges::Side> sides = own.sides;
        sides.insert(sides.end(), m_borders[other].sides.begin(), m_borders[other].sides.end());
        PictureEdges::AddEdges(std::move(sides), edges);
    }
    m_edges[place] = std::move(edges);
    m_news.edges.insert(place);
}
} // namespace Verifier
