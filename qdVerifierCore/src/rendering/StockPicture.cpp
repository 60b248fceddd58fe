#include "qdVerifierCore/src/rendering/StockPicture.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "foundation/qdvProgressStepper.h"
#include "qdVerifierCore/src/refine/FineParts.h"
#include "qdVerifierCore/src/rendering/SurfacePainter.h"
#include "qdVerifierCore/src/turning/GetTurningSection.h"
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

    Shape(qdvWorkpiece& stock, const qdvWorkpiece& whole, const StockPicture::Look& look, SurfaceKinds& kinds)
        : m_painter(std::make_unique<SurfacePainter>(stock, whole, look.visualizer, look.sources, look.options, kinds)),
          m_pieces(qdvSurfacePieces::Create(
              stock, qdvTriangulator::GetTolerance(stock, look.quality),
              [painter = m_painter.get()](const qdvVertexData& data, const cadcam::qdTPoint3d<float>& place)
              { return painter->FindKind(data, place); },
              look.reduction))
    {
    }
    Shape(const misc::qdAutoPointer<qdvExtFieldWorkpiece>& stock, const qdvWorkpiece& whole,
        const StockPicture::Look& look, SurfaceKinds& kinds)
        : Shape(*stock, whole, look, kinds)
    {
        m_stock = stock;
    }

    std::int32_t GetPieceCount() const { return m_pieces->GetCount(); }
    AlignedBox GetSpace(std::int32_t piece) const { return m_pieces->GetSpace(piece); }
    AlignedBox GetBox(std::int32_t piece) const { return m_pieces->GetBox(piece); }

    PaintedSurface Paint(std::int32_t piece) const
    {
        PaintedSurface picture;
        for (const Triangle& triangle : m_pieces->Make(piece))
            m_painter->Paint(triangle, picture);
        return picture;
    }

private:
    misc::qdAutoPointer<qdvExtFieldWorkpiece> m_stock; ///< if nobody else keeps it
    std::unique_ptr<SurfacePainter> m_painter;
    std::unique_ptr<qdvSurfacePieces> m_pieces;
};

/// Fine parts stand for what lies in their boxes.
std::vector<Shape> FindShapes(
    qdvWorkpiece& workpiece, const FineParts& fineParts, const StockPicture::Look& look, SurfaceKinds& kinds)
{
    std::vector<Shape> shapes;
    const auto section = GetTurningSection(workpiece);
    const std::span<const FineParts::Part> parts =
        look.reduction ? std::span<const FineParts::Part>() : fineParts.Get();
    if (parts.empty() && !section.IsValid())
    {
        shapes.emplace_back(workpiece, workpiece, look, kinds);
        return shapes;
    }
    const auto add = [&](const misc::qdAutoPointer<qdvExtFieldWorkpiece>& stock)
    {
        if (section.IsValid())
            RemoveBox(*stock, section);
        shapes.emplace_back(stock, workpiece, look, kinds);
    };
    const auto rest = dynamic_cast<const qdvExtFieldWorkpiece&>(workpiece).Clone();
    for (const FineParts::Part& part : parts)
        RemoveBox(*rest, part.box);
    add(rest);
    for (const FineParts::Part& part : parts)
        add(section.IsValid() ? part.stock->Clone() : part.stock);
    return shapes;
}

} // namespace

struct StockPicture::FreshPiece
{
    const Shape* shape;
    std::int32_t pieceOfShape;
    std::size_t place; ///< among the pieces of all shapes
    Piece piece;
    Picture picture;

    void Make()
    {
        PaintedSurface painted = shape->Paint(pieceOfShape);
        picture = std::move(painted.triangles);
        piece.triangleCount = picture.size();
        piece.box = shape->GetBox(pieceOfShape);
        piece.edges = std::move(painted.edges);
        piece.border = PictureEdges::AddEdges(std::move(painted.sides), piece.edges);
    }
};

void StockPicture::Update(qdvWorkpiece& workpiece, const FineParts& fineParts, const Look& look, bool looksDifferent)
{
    constexpr std::int32_t kTriangulation = 6;
    if (looksDifferent)
        m_kinds.Clear();
    const std::vector<Shape> shapes = FindShapes(workpiece, fineParts, look, m_kinds);
    std::size_t count = 0;
    for (const Shape& shape : shapes)
        count += shape.GetPieceCount();
    const bool isNew = looksDifferent || m_pieces.size() != count;

    std::vector<FreshPiece> fresh;
    std::size_t place = 0;
    for (const Shape& shape : shapes)
        for (std::int32_t i = 0; i < shape.GetPieceCount(); ++i, ++place)
            if (isNew || workpiece.HasChangedSince(shape.GetSpace(i), m_lastChange))
                fresh.push_back({&shape, i, place, {}, {}});

    const auto freshCount = static_cast<std::int32_t>(fresh.size());
    if (workpiece.GetProgressHandler())
        workpiece.GetProgressHandler()->SetOperationKind(kTriangulation);
    qdvProgressStepper progress(workpiece.GetProgressHandler(), 10, freshCount);
    misc::ParallelFor(qdvTriangulator::GetThreadCount(), freshCount,
        [&](std::int32_t i)
        {
            fresh[i].Make();
            progress.Update(i);
        });
    progress.Finish();
    m_pieces.resize(count);
    m_news.erase(m_news.lower_bound(count), m_news.end());
    Replace(fresh);
    m_lastChange = workpiece.GetChangeCount();
}

/// They come by place.
void StockPicture::Replace(std::vector<FreshPiece>& fresh)
{
    std::size_t count = m_picture.size();
    for (const FreshPiece& each : fresh)
        count += each.picture.size();
    Picture picture;
    picture.reserve(count); // growing takes longer than all the rest
    auto next = fresh.begin();
    for (std::size_t place = 0; place < m_pieces.size(); ++place)
    {
        Piece& piece = m_pieces[place];
        const std::size_t first = picture.size();
        if (next != fresh.end() && next->place == place)
        {
            piece = std::move(next->piece);
            m_news.insert(place);
            picture.insert(picture.end(), next->picture.begin(), next->picture.end());
            ++next;
        }
        else
        {
            const auto old = m_picture.begin() + static_cast<std::ptrdiff_t>(piece.firstTriangle);
            picture.insert(picture.end(), old, old + static_cast<std::ptrdiff_t>(piece.triangleCount));
        }
        piece.firstTriangle = first;
    }
    m_picture = std::move(picture);

    m_edges.clear();
    std::vector<PictureEdges::Side> border;
    for (const Piece& piece : m_pieces)
    {
        m_edges.insert(m_edges.end(), piece.edges.begin(), piece.edges.end());
        border.insert(border.end(), piece.border.begin(), piece.border.end());
    }
    PictureEdges::AddEdges(std::move(border), m_edges);
}
} // namespace Verifier
