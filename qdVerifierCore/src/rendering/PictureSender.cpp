#include "qdVerifierCore/src/rendering/PictureSender.h"

#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "qdVerifierUtil/src/interface/qdvIndexedAbstractRenderer.h"

namespace Verifier
{
namespace
{
using Options = VerifierUtil::RenderOptions;

VerifierUtil::Color ToColor(const qdvColorData& color)
{
    constexpr float kFull = 255;
    return {color.red / kFull, color.green / kFull, color.blue / kFull, color.alpha / kFull};
}

constexpr std::uint32_t kEdges = 0;

std::uint32_t GetGroup(std::size_t piece)
{
    return static_cast<std::uint32_t>(piece) + 1;
}

class TriangleSender : public VerifierUtil::qdvAbstractRendererVisitor
{
public:
    /// With kinds whole triangles tell the ids of their moves instead of colours.
    TriangleSender(std::uint32_t group, StockPicture::Triangles piece,
        const VerifierUtil::qdvRenderAttributeArrays& attributes, const SurfaceKinds* kindsOfMoves)
        : m_group(group), m_piece(piece), m_attributes(attributes), m_kindsOfMoves(kindsOfMoves)
    {
    }

    void Visit(VerifierUtil::qdvAbstractRenderer& renderer) override
    {
        std::vector<VerifierUtil::qdvRenderTriangle> triangles(m_piece.size());
        for (std::size_t i = 0; i < triangles.size(); ++i)
            for (std::uint32_t corner = 0; corner < 3; ++corner)
            {
                const PictureVertex& vertex = m_piece[i][corner];
                triangles[i].positions[corner] = vertex.position;
                triangles[i].normals[corner] = vertex.normal;
                triangles[i].colors[corner] = ToColor(vertex.color);
                triangles[i].vertexIds[corner] = static_cast<std::uint32_t>(3 * i + corner);
            }
        const std::vector<MoveIds> moveIds = FindMoveIds();
        for (std::size_t i = 0; i < moveIds.size(); ++i)
        {
            triangles[i].colors = {};
            triangles[i].moveIds = moveIds[i].data();
        }
        renderer.UpdateTrianglesBasic(m_group, triangles.data(), triangles.size());
        renderer.UpdateTriangles(m_group, triangles.data(), triangles.size(), m_attributes);
    }

    void Visit(VerifierUtil::qdvIndexedAbstractRenderer& renderer) override
    {
        std::vector<VerifierUtil::qdvRenderVertex> vertices;
        vertices.reserve(3 * m_piece.size());
        for (const auto& triangle : m_piece)
            for (const PictureVertex& vertex : triangle)
                vertices.push_back({ToColor(vertex.color), vertex.position, vertex.normal});
        renderer.UpdateTrianglesBasic(m_group, vertices.data(), vertices.size(), false, nullptr, 0);
        renderer.UpdateTriangles(m_group, vertices.data(), vertices.size(), false, nullptr, 0, m_attributes);
    }

    void Visit(VerifierUtil::qdvAbstractRendererBase&) override {}

private:
    using MoveIds = std::array<std::int32_t, 3>;

    /// They have 24 bits, and -1 stands for no move.
    std::vector<MoveIds> FindMoveIds() const
    {
        constexpr std::int32_t kNone = 0xFFFFFF;
        if (!m_kindsOfMoves)
            return {};
        std::vector<MoveIds> ids(m_piece.size());
        for (std::size_t i = 0; i < ids.size(); ++i)
            for (std::size_t corner = 0; corner < 3; ++corner)
            {
                const std::int32_t id = m_kindsOfMoves->Get(m_piece[i][corner].kind).operation & kNone;
                ids[i][corner] = id == kNone ? -1 : id;
            }
        return ids;
    }

    std::uint32_t m_group;
    StockPicture::Triangles m_piece;
    const VerifierUtil::qdvRenderAttributeArrays& m_attributes;
    const SurfaceKinds* m_kindsOfMoves;
};

class EdgeSender : public VerifierUtil::qdvAbstractRendererVisitor
{
public:
    EdgeSender(const StockPicture::Edges& edges, const qdvColorData& color) : m_edges(edges), m_color(ToColor(color)) {}

    void Visit(VerifierUtil::qdvAbstractRenderer& renderer) override
    {
        std::vector<VerifierUtil::qdvRenderLine> lines;
        for (const auto& [start, end] : m_edges)
            lines.push_back({start, end, m_color, m_color});
        renderer.UpdateLines(kEdges, lines.data(), lines.size());
    }

    void Visit(VerifierUtil::qdvIndexedAbstractRenderer& renderer) override
    {
        std::vector<VerifierUtil::qdvRenderLineVertex> ends;
        for (const auto& edge : m_edges)
            for (const cadcam::qdTPoint3d<float>& end : edge)
                ends.push_back({m_color, end});
        renderer.UpdateLines(kEdges, ends.data(), ends.size(), false, nullptr, 0);
    }

    void Visit(VerifierUtil::qdvAbstractRendererBase&) override {}

private:
    const StockPicture::Edges& m_edges;
    const VerifierUtil::Color m_color;
};
} // namespace

VertexAttributes::VertexAttributes(StockPicture::Triangles triangles, const SurfaceKinds& kinds,
    const qdvWorkpiece& workpiece, std::uint32_t requested)
{
    if (requested == 0)
        return;
    m_count = static_cast<std::uint32_t>(3 * triangles.size());
    const auto add = [requested](std::uint32_t attribute, auto& values, auto value)
    {
        if (requested & attribute)
            values.push_back(value);
    };
    for (const auto& triangle : triangles)
        for (const PictureVertex& vertex : triangle)
        {
            if (requested & Options::RequestDeviationAttributes)
                m_deviations.push_back(FindSurfaceData(workpiece, vertex.position, vertex.normal).GetDeviation());
            const SurfaceLook& look = kinds.Get(vertex.kind);
            add(Options::RequestOperationIdAttributes, m_operations, look.operation);
            add(Options::RequestCollisionAttributes, m_collisions, static_cast<std::uint8_t>(look.isCollision));
            add(Options::RequestChunkIdAttributes, m_chunks, look.chunk);
            add(Options::RequestToolIdAttributes, m_tools, look.tool);
            add(Options::RequestModeIdAttributes, m_modes, look.mode);
        }
}

VerifierUtil::qdvRenderAttributeArrays VertexAttributes::GetArrays() const
{
    const auto get = [](const auto& values) { return values.empty() ? nullptr : values.data(); };
    return {
        m_count, get(m_deviations), get(m_operations), get(m_collisions), get(m_chunks), get(m_tools), get(m_modes)};
}

void PictureSender::Send(StockPicture& picture, const qdvVertexDataVisualizer& visualizer, const qdvWorkpiece& workpiece,
    std::uint32_t requestedAttributes, VerifierUtil::qdvAbstractRendererBase& renderer)
{
    std::set<std::size_t> news = picture.TakeNews();
    if (!HasLastPicture(renderer))
        for (std::size_t piece = 0; piece < picture.GetPieceCount(); ++piece)
            news.insert(piece);
    if (news.empty())
        return;
    StartAnew(); // the host may throw
    const bool showsMoves = visualizer.drawMode == kMoveColors && !workpiece.IsExtendedModel();
    for (const std::size_t piece : news)
    {
        const StockPicture::Triangles triangles = picture.GetPiece(piece);
        const qdvWorkpiece* const part = picture.GetPart(piece);
        const VertexAttributes attributes(triangles, picture.GetKinds(), part ? *part : workpiece, requestedAttributes);
        const auto arrays = attributes.GetArrays();
        TriangleSender sender(GetGroup(piece), triangles, arrays, showsMoves ? &picture.GetKinds() : nullptr);
        renderer.Accept(sender);
    }
    for (std::size_t piece = picture.GetPieceCount(); piece < m_pieceCount; ++piece)
        renderer.DeleteGroup(GetGroup(piece));
    EdgeSender sender(picture.GetEdges(), visualizer.edgeColor);
    renderer.Accept(sender);
    m_pieceCount = picture.GetPieceCount();
    m_renderer = &renderer;
    m_life = renderer.GetLife();
}
} // namespace Verifier
