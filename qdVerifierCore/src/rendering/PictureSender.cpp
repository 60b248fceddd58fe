#include "qdVerifierCore/src/rendering/PictureSender.h"

#include "qdVerifierCore/src/rendering/FindSurfaceData.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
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

class Sender : public VerifierUtil::qdvAbstractRendererVisitor
{
public:
    Sender(const Picture& picture, const StockPicture::Edges& edges, const qdvColorData& edgeColor,
        const VerifierUtil::qdvRenderAttributeArrays& attributes)
        : m_picture(picture), m_edges(edges), m_edgeColor(ToColor(edgeColor)), m_attributes(attributes)
    {
    }

    void Visit(VerifierUtil::qdvAbstractRenderer& renderer) override
    {
        std::vector<VerifierUtil::qdvRenderTriangle> triangles(m_picture.size());
        for (std::size_t i = 0; i < triangles.size(); ++i)
            for (std::uint32_t corner = 0; corner < 3; ++corner)
            {
                const PictureVertex& vertex = m_picture[i][corner];
                triangles[i].positions[corner] = vertex.position;
                triangles[i].normals[corner] = vertex.normal;
                triangles[i].colors[corner] = ToColor(vertex.color);
                triangles[i].vertexIds[corner] = static_cast<std::uint32_t>(3 * i + corner);
            }
        renderer.UpdateTrianglesBasic(kTriangles, triangles.data(), triangles.size());
        renderer.UpdateTriangles(kTriangles, triangles.data(), triangles.size(), m_attributes);

        std::vector<VerifierUtil::qdvRenderLine> lines;
        for (const auto& [start, end] : m_edges)
            lines.push_back({start, end, m_edgeColor, m_edgeColor});
        renderer.UpdateLines(kEdges, lines.data(), lines.size());
    }

    void Visit(VerifierUtil::qdvIndexedAbstractRenderer& renderer) override
    {
        std::vector<VerifierUtil::qdvRenderVertex> vertices;
        vertices.reserve(3 * m_picture.size());
        for (const auto& triangle : m_picture)
            for (const PictureVertex& vertex : triangle)
                vertices.push_back({ToColor(vertex.color), vertex.position, vertex.normal});
        renderer.UpdateTrianglesBasic(kTriangles, vertices.data(), vertices.size(), false, nullptr, 0);
        renderer.UpdateTriangles(kTriangles, vertices.data(), vertices.size(), false, nullptr, 0, m_attributes);

        std::vector<VerifierUtil::qdvRenderLineVertex> ends;
        for (const auto& edge : m_edges)
            for (const cadcam::qdTPoint3d<float>& end : edge)
                ends.push_back({m_edgeColor, end});
        renderer.UpdateLines(kEdges, ends.data(), ends.size(), false, nullptr, 0);
    }

    void Visit(VerifierUtil::qdvAbstractRendererBase&) override {}

private:
    static constexpr std::uint32_t kTriangles = 0;
    static constexpr std::uint32_t kEdges = 1;

    const Picture& m_picture;
    const StockPicture::Edges& m_edges;
    const VerifierUtil::Color m_edgeColor;
    const VerifierUtil::qdvRenderAttributeArrays& m_attributes;
};
} // namespace

VertexAttributes::VertexAttributes(
    const Picture& picture, const qdvWorkpiece& workpiece, const qdvSimulationList& simulation, std::uint32_t requested)
{
    constexpr std::int32_t kNone = -1;
    if (requested == 0)
        return;
    m_count = static_cast<std::uint32_t>(3 * picture.size());
    const auto add = [requested](std::uint32_t attribute, auto& values, auto value)
    {
        if (requested & attribute)
            values.push_back(value);
    };
    for (const auto& triangle : picture)
        for (const PictureVertex& vertex : triangle)
        {
            const qdvVertexData data = FindSurfaceData(workpiece, vertex.position, vertex.normal);
            const qdvToolMove* const move = simulation.GetMoveList().FindMove(data.GetMove());
            add(Options::RequestDeviationAttributes, m_deviations, data.GetDeviation());
            add(Options::RequestOperationIdAttributes, m_operations, move ? move->GetParameters().operation : kNone);
            add(Options::RequestCollisionAttributes, m_collisions,
                static_cast<std::uint8_t>(IsCollisionMark(data, simulation)));
            add(Options::RequestChunkIdAttributes, m_chunks, data.chunkId);
            add(Options::RequestToolIdAttributes, m_tools,
                move ? simulation.GetToolList().GetToolOfMove(*move).GetCustomId() : kNone);
            add(Options::RequestModeIdAttributes, m_modes,
                move ? static_cast<std::int32_t>(move->GetParameters().moveId) : kNone);
        }
}

VerifierUtil::qdvRenderAttributeArrays VertexAttributes::GetArrays() const
{
    const auto get = [](const auto& values) { return values.empty() ? nullptr : values.data(); };
    return {
        m_count, get(m_deviations), get(m_operations), get(m_collisions), get(m_chunks), get(m_tools), get(m_modes)};
}

void SendPicture(const Picture& picture, const StockPicture::Edges& edges, const qdvColorData& edgeColor,
    const VertexAttributes& attributes, VerifierUtil::qdvAbstractRendererBase& renderer)
{
    const auto arrays = attributes.GetArrays();
    Sender sender(picture, edges, edgeColor, arrays);
    renderer.Accept(sender);
}
} // namespace Verifier
