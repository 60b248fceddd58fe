/*
 * Turns the pieces of a picture into calls of a host's renderer, and skips those whose data it
 * already has. `Send` gives each piece one group for triangles and one for edges, and compares its
 * shared pointers with those sent last. What differs is wrapped in a sender, a visitor that
 * `Accept` leads to the method for the renderer's kind: whole triangles and lines, or vertices
 * with indices. The record of the last picture is dropped before the first call of the renderer
 * and restored after the last one, so an exception in between makes the next `Send` start from
 * nothing.
 */
#include "qdVerifierCore/src/rendering/PictureSender.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/rendering/VertexNumbers.h"
#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "qdVerifierUtil/src/interface/qdvIndexedAbstractRenderer.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <atomic>

namespace Verifier
{
namespace
{
using Options = VerifierUtil::RenderOptions;
using Corners = std::vector<PictureVertex>;

VerifierUtil::Color ToColor(const qdvColorData& color)
{
    const auto [red, green, blue, alpha] = color.ToFloats();
    return {red, green, blue, alpha};
}

/// Sends what it has in the form that the renderer takes.
class Sender : public VerifierUtil::qdvAbstractRendererVisitor
{
public:
    void Visit(VerifierUtil::qdvAbstractRendererBase&) final
    {
        // Only the two kinds of renderers that the derived classes handle can be filled; this
        // overload is final, so neither can accept others.
        misc::ThrowException("Unknown renderer in qdvExtFieldRenderManager::RenderEdges!");
    }
};

/// What attributes are read from, and which of them the host wants.
struct Knowledge
{
    // Both references must outlive the senders that read them; `Send` keeps their targets alive
    // throughout `Accept`.
    const SurfaceKinds& kinds;
    const qdvWorkpiece& workpiece;
    std::uint32_t requestedAttributes;
    bool tellsMoves; ///< whether renderers of whole triangles get the ids of moves instead of colours
};

// One array for each requested attribute, with one value for each corner in the order given, so
// that they run parallel to the vertices sent along.
class Attributes
{
public:
    Attributes(const Corners& corners, const Knowledge& knowledge) : m_count(static_cast<std::uint32_t>(corners.size()))
    {
        const std::uint32_t requested = knowledge.requestedAttributes;
        const auto add = [requested](std::uint32_t attribute, auto& values, auto value)
        {
            if (requested & attribute)
                values.push_back(value);
        };
        for (const PictureVertex& corner : corners)
        {
            // Doesn't go through `add`, whose argument would be computed even if nobody wants it:
            // here the surface is looked up for each corner.
            if (requested & Options::RequestDeviationAttributes)
                m_deviations.push_back(
                    FindSurfaceData(knowledge.workpiece, corner.position, corner.normal).GetDeviation());
            const SurfaceLook& look = knowledge.kinds.Get(corner.kind);
            add(Options::RequestOperationIdAttributes, m_operations, look.operation);
            add(Options::RequestCollisionAttributes, m_collisions, static_cast<std::uint8_t>(look.isCollision));
            add(Options::RequestChunkIdAttributes, m_chunks, look.chunk);
            add(Options::RequestToolIdAttributes, m_tools, look.tool);
            add(Options::RequestModeIdAttributes, m_modes, look.mode);
        }
    }

    /// Returns arrays that point into this object.
    VerifierUtil::qdvRenderAttributeArrays GetArrays() const
    {
        // An attribute that wasn't requested has an empty vector and becomes a null pointer.
        const auto get = [](const auto& values) { return values.empty() ? nullptr : values.data(); };
        return {m_count, get(m_deviations), get(m_operations), get(m_collisions), get(m_chunks), get(m_tools),
            get(m_modes)};
    }

private:
    std::uint32_t m_count;
    std::vector<float> m_deviations;
    std::vector<std::int32_t> m_operations;
    // Bytes, because `std::vector<bool>` has no array of `bool` to point to.
    std::vector<std::uint8_t> m_collisions;
    std::vector<std::int32_t> m_chunks;
    std::vector<std::int32_t> m_tools;
    std::vector<std::int32_t> m_modes;
};

class TriangleSender : public Sender
{
public:
    TriangleSender(std::uint32_t group, const Picture& triangles, const Knowledge& knowledge)
        : m_group(group), m_corners(3 * triangles.size()), m_knowledge(knowledge)
    {
        // Two triangles that share two equal corners give four vertices, but six indices.
        for (const auto& triangle : triangles)
            for (const PictureVertex& corner : triangle)
                m_indices.push_back(m_corners.Find(corner, corner.position));
    }

    void Visit(VerifierUtil::qdvAbstractRenderer& renderer) override
    {
        // Spells the shared vertices out again, three for each triangle, as this renderer takes no
        // indices. The attributes are then made for these corners, not for the distinct vertices.
        Corners corners;
        corners.reserve(m_indices.size());
        std::vector<VerifierUtil::qdvRenderTriangle> triangles(m_indices.size() / 3);
        for (const std::uint32_t index : m_indices)
        {
            const PictureVertex& vertex = m_corners.vertices[index];
            // The number of corners done so far tells where the next belongs: after 7 of them, it
            // is corner 1 of triangle 2. So `corners` may grow only at the end of the loop.
            VerifierUtil::qdvRenderTriangle& triangle = triangles[corners.size() / 3];
            const std::size_t corner = corners.size() % 3;
            triangle.positions[corner] = vertex.position;
            triangle.normals[corner] = vertex.normal;
            triangle.colors[corner] = ToColor(vertex.color);
            triangle.vertexIds[corner] = index;
            corners.push_back(vertex);
        }
        const std::vector<std::int32_t> moveIds = FindMoveIds(corners);
        // Without ids of moves the list is empty, and the colours stay. Otherwise each triangle
        // points to its three ids, triangle 2 to those from 6 on, so `moveIds` must stay unchanged
        // until the calls below are done.
        for (std::size_t i = 0; i < moveIds.size(); i += 3)
        {
            triangles[i / 3].colors = {};
            triangles[i / 3].moveIds = &moveIds[i];
        }
        const Attributes attributes(corners, m_knowledge);
        // Both calls get the same triangles, and only the second gets attributes. All arrays end
        // with this method, so a renderer must copy what it keeps.
        renderer.UpdateTrianglesBasic(m_group, triangles.data(), triangles.size());
        renderer.UpdateTriangles(m_group, triangles.data(), triangles.size(), attributes.GetArrays());
    }

    void Visit(VerifierUtil::qdvIndexedAbstractRenderer& renderer) override
    {
        const Corners& corners = m_corners.vertices;
        std::vector<VerifierUtil::qdvRenderVertex> vertices;
        vertices.reserve(corners.size());
        for (const PictureVertex& corner : corners)
            vertices.push_back({ToColor(corner.color), corner.position, corner.normal});
        // Here there is one value for each distinct vertex, which the indices share just as they
        // share its position.
        const Attributes attributes(corners, m_knowledge);
        renderer.UpdateTrianglesBasic(
            m_group, vertices.data(), vertices.size(), true, m_indices.data(), m_indices.size());
        renderer.UpdateTriangles(m_group, vertices.data(), vertices.size(), true, m_indices.data(), m_indices.size(),
            attributes.GetArrays());
    }

private:
    /// The ids of the moves that have left the corners. They have 24 bits, and -1 stands for no move.
    std::vector<std::int32_t> FindMoveIds(const Corners& corners) const
    {
        constexpr std::int32_t kNone = 0xFFFFFF;
        std::vector<std::int32_t> ids;
        if (!m_knowledge.tellsMoves)
            return ids;
        for (const PictureVertex& corner : corners)
        {
            // Keeps the lower 24 bits: 5 stays 5, while -1 becomes 0xFFFFFF and is turned back
            // into -1 below.
            const std::int32_t id = m_knowledge.kinds.Get(corner.kind).operation & kNone;
            ids.push_back(id == kNone ? -1 : id);
        }
        return ids;
    }

    std::uint32_t m_group;
    VertexNumbers<PictureVertex> m_corners; ///< equal ones are stored once
    std::vector<std::uint32_t> m_indices;   ///< of them, three for each triangle
    const Knowledge& m_knowledge;
};

class EdgeSender : public Sender
{
public:
    EdgeSender(std::uint32_t group, const StockPicture::Edges& edges, const qdvColorData& color)
        : m_group(group), m_edges(edges), m_color(color)
    {
    }

    void Visit(VerifierUtil::qdvAbstractRenderer& renderer) override
    {
        std::vector<VerifierUtil::qdvRenderLine> lines;
        for (const PictureEdges::Stroke& stroke : m_edges)
            lines.push_back({stroke.edge[0], stroke.edge[1], ToColor(stroke.GetColor(m_color, 0)),
                ToColor(stroke.GetColor(m_color, 1))});
        renderer.UpdateLines(m_group, lines.data(), lines.size());
    }

    void Visit(VerifierUtil::qdvIndexedAbstractRenderer& renderer) override
    {
        // Two vertices for each stroke, one after the other, so no indices are needed.
        std::vector<VerifierUtil::qdvRenderLineVertex> ends;
        for (const PictureEdges::Stroke& stroke : m_edges)
            for (const int end : {0, 1})
                ends.push_back({ToColor(stroke.GetColor(m_color, end)), stroke.edge[end]});
        renderer.UpdateLines(m_group, ends.data(), ends.size(), false, nullptr, 0);
    }

private:
    std::uint32_t m_group;
    // Not a copy: the picture's piece must outlive the sender.
    const StockPicture::Edges& m_edges;
    const qdvColorData m_color;
};
} // namespace

std::uint32_t PictureSender::TakeGroup()
{
    // Shared by all senders, and atomic so that engines in several threads don't get the same
    // number.
    static std::atomic<std::uint32_t> next = 0;
    return next++;
}

std::optional<std::size_t> PictureSender::FindPiece(std::uint32_t group) const
{
    // Looks only at groups of triangles, so the number of a group of edges finds nothing.
    const auto place = std::ranges::find(m_groups, group, &Groups::triangles);
    return place == m_groups.end() ? std::nullopt : std::optional<std::size_t>(place - m_groups.begin());
}

void PictureSender::Delete(std::uint32_t group, VerifierUtil::qdvAbstractRendererBase& renderer)
{
    // Asks only for groups that the renderer may have, and forgets them first, so that none is
    // deleted twice.
    if (m_heldGroups.erase(group) > 0)
        renderer.DeleteGroup(group);
}

/// Other renderers may still have groups of pictures that had more pieces.
void PictureSender::TakeGroups(std::size_t count, bool isSame, VerifierUtil::qdvAbstractRendererBase& renderer)
{
    // Another renderer, or one that may have lost its data, could hold any group that was ever
    // sent.
    if (!isSame)
        m_heldGroups = m_sentGroups;
    // Keeps only the numbers. What was sent is left out, so a reused pair counts as empty.
    for (; m_groups.size() > count; m_groups.pop_back())
        m_unusedGroups.push_back({m_groups.back().triangles, m_groups.back().edges});
    for (const Groups& unused : m_unusedGroups)
        for (const std::uint32_t group : {unused.triangles, unused.edges})
            Delete(group, renderer);
    // From 5 pieces to 3, two pairs are laid aside; from there to 6, both return and `resize`
    // makes one new pair.
    for (; m_groups.size() < count && !m_unusedGroups.empty(); m_unusedGroups.pop_back())
        m_groups.push_back(m_unusedGroups.back());
    m_groups.resize(count);
}

void PictureSender::Clear(VerifierUtil::qdvAbstractRendererBase& renderer)
{
    // Must come before `StartAnew`, which makes this test fail.
    const bool isSame = HasLastPicture(renderer);
    StartAnew(); // the host may throw
    TakeGroups(0, isSame, renderer);
}

void PictureSender::Send(const StockPicture& picture, const qdvVertexDataVisualizer& visualizer,
    const qdvWorkpiece& workpiece, std::uint32_t requestedAttributes, VerifierUtil::qdvAbstractRendererBase& renderer)
{
    if (!qdDebugSettings::GetOpenGLCalls())
        return;
    const bool isSame = HasLastPicture(renderer);
    StartAnew(); // the host may throw
    const std::size_t count = picture.pieces.size();
    TakeGroups(count, isSame, renderer);
    const auto send = [&](std::uint32_t group, bool isEmpty, Sender&& sender)
    {
        if (isEmpty)
            return Delete(group, renderer);
        // Noted before the renderer is called: if it throws halfway, it may already have the
        // group.
        m_sentGroups.insert(group);
        m_heldGroups.insert(group);
        renderer.Accept(sender);
    };
    const bool tellsMoves = visualizer.drawMode == kMoveColors && !workpiece.IsExtendedModel();
    for (std::size_t i = 0; i < count; ++i)
    {
        const StockPicture::Piece& piece = picture.pieces[i];
        Groups& groups = m_groups[i];
        // Compares pointers, not contents. As `sentTriangles` shares ownership, the address can't
        // be reused for other triangles meanwhile.
        if (!isSame || piece.triangles != groups.sentTriangles)
        {
            // A finer part has its own workpiece, in which its deviations must be looked up.
            const Knowledge knowledge{
                *picture.kinds, piece.part ? *piece.part : workpiece, requestedAttributes, tellsMoves};
            send(groups.triangles, piece.triangles->empty(),
                TriangleSender(groups.triangles, *piece.triangles, knowledge));
            groups.sentTriangles = piece.triangles;
        }
        if (!isSame || piece.edges != groups.sentEdges)
        {
            send(groups.edges, piece.edges->empty(),
                EdgeSender(groups.edges, *piece.edges, visualizer.GetShownEdgeColor()));
            groups.sentEdges = piece.edges;
        }
    }
    m_renderer = &renderer;
    // The address alone wouldn't do, as a new renderer may lie where an old one was.
    m_life = renderer.GetLife();
}
} // namespace Verifier
