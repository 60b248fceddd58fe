/*
 * Turns a triangulated surface of the workpiece into coloured triangles with smooth normals, and
 * into sides from which edges can be drawn. FindKind sorts a place by all that decides its look
 * and yields a kind, or kHidden; Paint later takes the colour back from that kind through the same
 * SurfaceKinds. Normals come from one of two sources: the nails, if the surface brings known data
 * for its vertices, or else CornerNormals, worked out from the triangles. Paint keeps what it
 * found for each vertex, so that corners sharing a vertex and a rough normal share one search.
 */
#include "qdVerifierCore/src/rendering/SurfacePainter.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/rendering/CornerNormals.h"
#include "qdVerifierCore/src/rendering/ShowsCollision.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/triangulation/SweptPlaces.h"
#include "qdVerifierCore/src/workpiece/FindSmoothNormal.h"
#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"

#include <algorithm>

namespace Verifier
{
namespace
{
// Maps one attribute to a whole number that then picks a colour. It compares the whole value, so
// zero or several bits at once end in the exception.
std::int32_t GetValue(std::uint32_t attribute, const qdvVertexData& data, const SurfaceLook& look)
{
    using Options = VerifierUtil::RenderOptions;
    constexpr float kStepsPerUnit = 100;
    constexpr float kMost = 1e9f;
    switch (attribute)
    {
    case Options::RequestDeviationAttributes:
        // Clamping comes before the cast, because converting a float beyond the range of int32 is
        // undefined. The cast cuts towards zero: 0.126 gives 12, and all between -0.01 and 0.01
        // gives 0.
        return static_cast<std::int32_t>(std::clamp(data.GetDeviation() * kStepsPerUnit, -kMost, kMost));
    case Options::RequestOperationIdAttributes:
        return look.operation;
    case Options::RequestCollisionAttributes:
        // 0 picks the first colour and -1, after wrapping, the last.
        return look.isCollision ? 0 : -1;
    case Options::RequestChunkIdAttributes:
        return look.chunk;
    case Options::RequestToolIdAttributes:
        return look.tool;
    case Options::RequestModeIdAttributes:
        return look.mode;
    default:
        misc::ThrowException("VerifierUtil::qdvAbstractRendererImplementationBase::ColorForAttribute: "
                             "unknown visualization attribute set!");
    }
}

/// Where all triangles look as their corner does, nails say nothing else.
void FindPlanes(const Dual::Surface& surface, std::span<std::array<cadcam::qdTPoint3d<float>, 2>> found)
{
    // Between unit normals this is about 0.006 degrees.
    constexpr float kFlat = 1e-4f;
    // Both halves get the nail's normal, so Paint sees the rough normal as already looked up and
    // takes it as it is. There must be known data for each entry of found.
    for (std::size_t i = 0; i < found.size(); ++i)
        found[i].fill(surface.known[i].normal);
    // One triangle that deviates is enough to empty the entry, which makes Paint search. The
    // comparison uses the known normals and not found, so later triangles do not fill it again.
    for (const Dual::Triangle& triangle : surface.triangles)
        for (const std::uint32_t corner : triangle.corners)
            if (Length(triangle.normal - surface.known[corner].normal) > kFlat)
                found[corner] = {};
}

/// One of five colours for the value that a place has of an attribute, a bit of
/// `VerifierUtil::RenderOptions::Attributes`. Where there is no deviation, the place keeps its colour.
qdvColorData GetAttributeColor(std::uint32_t attribute, const qdvVertexData& data, const SurfaceLook& look)
{
    static const std::array kColors{qdvColorData::FromFloats(0.82f, 0.067f, 0.255f, 1),
        qdvColorData::FromFloats(0, 0.695f, 0.349f, 1), qdvColorData::FromFloats(0, 0.682f, 0.859f, 1),
        qdvColorData::FromFloats(0.953f, 0.467f, 0.201f, 1), qdvColorData::FromFloats(1, 0.769f, 0.145f, 1)};
    constexpr auto kCount = static_cast<std::int32_t>(kColors.size());
    if (attribute == VerifierUtil::RenderOptions::RequestDeviationAttributes && !data.HasDeviation())
        return look.color;
    // The remainder of a negative number is negative in C++, hence the second step: -7 gives -2,
    // then 3.
    return kColors[(GetValue(attribute, data, look) % kCount + kCount) % kCount];
}
} // namespace

SurfacePainter::SurfacePainter(
    const qdvWorkpiece& workpiece, const qdvWorkpiece& whole, const PictureLook& look, SurfaceKinds& kinds)
    : m_workpiece(workpiece), m_whole(whole), m_look(look), m_options(look.options), m_kinds(kinds)
{
    if (m_options.colorAttribute == 0)
        return;
    GetAttributeColor(m_options.colorAttribute, {}, {}); // refuses what is none before several threads ask
    // Makes FindKindOfData fill in the attribute that the colour is computed from. The options are
    // this object's own copy; the caller's stay as they are.
    m_options.requestedAttributes |= m_options.colorAttribute;
}

void SurfacePainter::Paint(const Dual::Surface& surface, float tolerance, PaintedSurface& picture) const
{
    // Stays empty if the nails know the vertices; from here on, this tells the two ways apart.
    std::optional<CornerNormals> normals;
    if (surface.known.empty())
        normals.emplace(surface, m_look.settings.edges, tolerance, m_workpiece);
    std::vector<std::array<Point, 2>> found(surface.vertices.size()); // the last rough normal, and what nails say
    if (!normals)
        FindPlanes(surface, found);
    // The ways of tools are handed over only when nails give the normals.
    const SweptPlaces swept(normals ? nullptr : m_look.toolWays);
    picture.triangles.reserve(surface.triangles.size());
    picture.sides.reserve(3 * surface.triangles.size());
    for (std::size_t i = 0; i < surface.triangles.size(); ++i)
    {
        const auto& [corners, _, kind] = surface.triangles[i];
        const std::array places{
            surface.vertices[corners[0]], surface.vertices[corners[1]], surface.vertices[corners[2]]};
        // A triangle with even one corner outside is left out, together with its sides. Hence
        // positions in picture.triangles may lag behind i, which goes on counting the surface's
        // triangles.
        if (!normals &&
            std::ranges::any_of(places, [this](const Point& place) { return !m_look.settings.space.Contains(place); }))
            continue;
        const auto findNormal = [&](int corner)
        {
            const auto [rough, isOfFillet] = normals
                                                 ? normals->Find(i, corner)
                                                 : CornerNormals::Around{surface.known[corners[corner]].normal, false};
            // A reference into the cache of this vertex. Another triangle may bring another rough
            // normal for it, as at a sharp edge; then the search runs again and overwrites the
            // entry.
            auto& [last, smooth] = found[corners[corner]];
            if (rough != last)
            {
                last = rough;
                const auto wall = swept.FindWallNormal(places[corner], rough, m_workpiece.GetPrecision());
                const bool isOnSlope = !normals && !surface.known[corners[corner]].isOnEdge;
                // A wall left by a tool's way takes precedence; only without one is the workpiece
                // searched.
                smooth = wall ? *wall : FindSmoothNormal(m_workpiece, places[corner], rough, isOfFillet, isOnSlope);
            }
            // Fit depends on the triangle, so its result must not go into the cache that triangles
            // share.
            return normals ? normals->Fit(i, smooth) : smooth;
        };
        const qdvColorData color = m_kinds.Get(kind).color;
        Triangle painted;
        for (int corner = 0; corner < 3; ++corner)
            painted[corner] = {places[corner], findNormal(corner), color, kind};
        picture.triangles.push_back(painted);
        // With DBT set to six numbers, the low corner of a box and then the high one, triangles
        // whose middle lies strictly inside are written to stderr. The box is parsed once, at the
        // first triangle painted, and numbers left out stay 0.
        if (const char* dbg = getenv("DBT"))
        {
            static const std::array<float, 6> at = [&] { std::array<float, 6> a{}; sscanf(dbg, "%f,%f,%f,%f,%f,%f", &a[0], &a[1], &a[2], &a[3], &a[4], &a[5]); return a; }();
            const Point mid = (places[0] + places[1] + places[2]) / 3;
            if (mid.x > at[0] && mid.y > at[1] && mid.z > at[2] && mid.x < at[3] && mid.y < at[4] && mid.z < at[5])
            {
                // Prints the normal stored with the triangle beside the one that its corners span,
                // to show where the two disagree.
                const Point& n = surface.triangles[i].normal; Point f = Normalized(Cross(places[1] - places[0], places[2] - places[0]));
                std::string t;
                char b[300];
                snprintf(b, 300, "tri %d nail (%.2f %.2f %.2f) face (%.2f %.2f %.2f):", (int)kind, n.x, n.y, n.z, f.x, f.y, f.z); t += b;
                for (int c = 0; c < 3; ++c) { const auto a = normals ? normals->Find(i, c) : CornerNormals::Around{}; const Point& m = painted[c].normal;
                    snprintf(b, 300, " | %.3f %.3f %.3f: rough %.2f %.2f %.2f f%d shown %.2f %.2f %.2f", places[c].x, places[c].y, places[c].z, a.normal.x, a.normal.y, a.normal.z, a.isOfFillet, m.x, m.y, m.z); t += b; }
                fprintf(stderr, "%s\n", t.c_str());
            }
        }
        // Sides run 0 to 1, 1 to 2 and 2 to 0. With normals from nails, only those with both ends
        // on an edge are passed on.
        for (int corner = 0; corner < 3; ++corner)
            if (const int next = (corner + 1) % 3;
                normals || (surface.known[corners[corner]].isOnEdge && surface.known[corners[next]].isOnEdge))
                picture.sides.push_back(MakeSide(painted[corner], painted[next]));
    }
}

// Takes copies, since clearing a normal or colour here must not change the painted triangle.
// Cleared values are equal for all triangles, so edges can no longer stem from them.
PictureEdges::Side SurfacePainter::MakeSide(PictureVertex a, PictureVertex b) const
{
    for (PictureVertex* const vertex : {&a, &b})
    {
        if (!m_options.ShowEdges)
            vertex->normal = {};
        if (!m_options.ShowColorEdges)
            vertex->color = {};
    }
    return PictureEdges::MakeSide(a, b);
}

Dual::SurfaceKind SurfacePainter::FindKind(const qdvVertexData& data, const Point& place) const
{
    qdvVertexData known = data;
    // A part of the workpiece takes its chunk from the whole one, and this must happen before
    // IsShown asks whether that chunk is hidden.
    if (&m_workpiece != &m_whole)
        known.chunkId = FindSurfaceData(m_whole, place, data.normal).chunkId;
    // Measured only on demand: where a move has cut and no deviation is known yet.
    if (m_look.visualizer.ShowsDeviation() && known.HasMove() && !known.HasDeviation())
        m_look.sources.measure(place, known);
    return IsShown(known) && m_look.settings.space.Contains(place) ? FindKindOfData(known, place) : Dual::kHidden;
}

Dual::SurfaceKind SurfacePainter::FindKindOfData(const qdvVertexData& data, const Point& place) const
{
    using Options = VerifierUtil::RenderOptions;
    const auto [color, isOfFace] = m_look.visualizer.GetVertexColor(data, place, m_look.sources);
    SurfaceLook look{.color = m_color.value_or(color), .isOfFace = isOfFace && m_options.requestedAttributes == 0};
    const bool showsMoves = m_look.visualizer.drawMode == kMoveColors;
    // The move is looked up only if an attribute or the colouring by moves needs it. It can be
    // null either way, so each use below checks it or passes it on as a pointer.
    const qdvToolMove* const move = m_options.requestedAttributes == 0 && !showsMoves
                                        ? nullptr
                                        : m_look.sources.simulation.GetMoveList().FindMove(data.GetMove());
    if (move && (showsMoves || m_options.requestedAttributes & Options::RequestOperationIdAttributes))
        look.operation = move->GetParameters().operation;
    if (move && m_options.requestedAttributes & Options::RequestToolIdAttributes)
        look.tool = m_look.sources.simulation.GetToolList().GetToolOfMove(*move).GetCustomId();
    if (move && m_options.requestedAttributes & Options::RequestModeIdAttributes)
        look.mode = static_cast<std::int32_t>(move->GetParameters().moveId);
    // Fields that nobody requested keep their defaults, so places that differ only there hand
    // equal looks to m_kinds.
    if (m_options.requestedAttributes & Options::RequestChunkIdAttributes)
        look.chunk = data.chunkId;
    if (m_options.requestedAttributes & Options::RequestCollisionAttributes)
        look.isCollision = ShowsCollision(data, move, m_look.sources.collisionColors);
    // Has to follow the steps above, because it reads the fields they fill.
    if (m_options.colorAttribute != 0)
        look.color = GetAttributeColor(m_options.colorAttribute, data, look);
    return m_kinds.Find(look);
}

/// The host hides chunks; settings for debugging hide what lies outside a box, and what no move has touched.
bool SurfacePainter::IsShown(const qdvVertexData& data) const
{
    return (!m_look.settings.hidesInitialSurface || data.HasMove()) &&
           !m_look.sources.hiddenChunks.contains(data.chunkId);
}
} // namespace Verifier
