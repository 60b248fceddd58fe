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

std::uint32_t GetGroup(std::size_t piece)
{
    return static_cast<std::uint32_t>(piece) + 1;
}

/// Those of all pieces come behind all triangles.
std::uint32_t GetEdgeGroup(std::size_t piece, std::size_t pieceCount)
{
    return GetGroup(piece + pieceCount);
}

class TriangleSender : public VerifierUtil::qdvAbstractRendererVisitor
{
public:
    /// With kinds whole triangles tell the ids of their moves instead of colours.
    TriangleSender(std::uint32_t group, const Picture& piece, const VerifierUtil::qdvRenderAttributeArrays& attributes,
        const SurfaceKinds* kindsOfMoves)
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
    const Picture& m_piece;
    const VerifierUtil::qdvRenderAttributeArrays& m_attributes;
    const SurfaceKinds* m_kindsOfMoves;
};

class EdgeSender : public VerifierUtil::qdvAbstractRendererVisitor
{
public:
    EdgeSender(std::uint32_t group, const StockPicture::Edges& edges, const qdvColorData& color)
        : m_group(group), m_edges(edges), m_color(ToColor(color))
    {
    }

    void Visit(VerifierUtil::qdvAbstractRenderer& renderer) override
    {
        std::vector<VerifierUtil::qdvRenderLine> lines;
        for (const auto& [start, end] : m_edges)
            lines.push_back({start, end, m_color, m_color});
        renderer.UpdateLines(m_group, lines.data(), lines.size());
    }

    void Visit(VerifierUtil::qdvIndexedAbstractRenderer& renderer) override
    {
        std::vector<VerifierUtil::qdvRenderLineVertex> ends;
        for (const auto& edge : m_edges)
            for (const cadcam::qdTPoint3d<float>& end : edge)
                ends.push_back({m_color, end});
        renderer.UpdateLines(m_group, ends.data(), ends.size(), false, nullptr, 0);
    }

    void Visit(VerifierUtil::qdvAbstractRendererBase&) override {}

private:
    std::uint32_t m_group;
    const StockPicture::Edges& m_edges;
    const VerifierUtil::Color m_color;
};
} // namespace

VertexAttributes::VertexAttributes(
    const Picture& triangles, const SurfaceKinds& kinds, const qdvWorkpiece& workpiece, std::uint32_t requested)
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

void PictureSender::Send(StockPicture& picture, const qdvVertexDataVisualizer& visualizer,
    const qdvWorkpiece& workpiece, std::uint32_t requestedAttributes, VerifierUtil::qdvAbstractRendererBase& renderer)
{
    StockPicture::News news = picture.TakeNews();
    const std::size_t count = picture.GetPieces().size();
    if (!HasLastPicture(renderer) || count != m_pieceCount)
        for (std::size_t piece = 0; piece < count; ++piece)
        {
            news.triangles.insert(piece);
            news.edges.insert(piece);
        }
    if (news.triangles.empty())
        return;
    StartAnew(); // the host may throw
    if (count != m_pieceCount)
        for (const std::uint32_t group : std::exchange(m_groups, {}))
            renderer.DeleteGroup(group);
    const bool showsMoves = visualizer.drawMode == kMoveColors && !workpiece.IsExtendedModel();
    for (const std::size_t piece : news.triangles)
    {
        const Picture& triangles = picture.GetPieces()[piece];
        const qdvWorkpiece* const part = picture.GetPart(piece);
        const VertexAttributes attributes(triangles, picture.GetKinds(), part ? *part : workpiece, requestedAttributes);
        const auto arrays = attributes.GetArrays();
        TriangleSender sender(GetGroup(piece), triangles, arrays, showsMoves ? &picture.GetKinds() : nullptr);
        SendGroup(GetGroup(piece), triangles.empty(), sender, renderer);
    }
    for (const std::size_t piece : news.edges)
    {
        const StockPicture::Edges& edges = picture.GetEdges()[piece];
        const std::uint32_t group = GetEdgeGroup(piece, count);
        EdgeSender sender(group, edges, visualizer.edgeColor);
        SendGroup(group, edges.empty(), sender, renderer);
    }
    m_pieceCount = count;
    m_renderer = &renderer;
    m_life = renderer.GetLife();
}

/// The host has no empty groups.
void PictureSender::SendGroup(std::uint32_t group, bool isEmpty, VerifierUtil::qdvAbstractRendererVisitor& sender,
    VerifierUtil::qdvAbstractRendererBase& renderer)
{
    if (!isEmpty)
    {
        m_groups.insert(group);
        renderer.Accept(sender);
    }
    else if (m_groups.erase(group) > 0)
        renderer.DeleteGroup(group);
}
} // namespace Verifier
