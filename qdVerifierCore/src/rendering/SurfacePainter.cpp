#include "qdVerifierCore/src/rendering/SurfacePainter.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/rendering/CornerNormals.h"
#include "qdVerifierCore/src/rendering/ShowsCollision.h"
#include "qdVerifierCore/src/rendering/VertexNumbers.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/triangulation/moves/SweptPlaces.h"
#include "qdVerifierCore/src/workpiece/FindSmoothNormal.h"
#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"

#include <algorithm>
#include <unordered_map>

namespace Verifier
{
namespace
{
std::int32_t GetValue(std::uint32_t attribute, const qdvVertexData& data, const SurfaceLook& look)
{
    using Options = VerifierUtil::RenderOptions;
    constexpr float kStepsPerUnit = 100;
    constexpr float kMost = 1e9f;
    switch (attribute)
    {
    case Options::RequestDeviationAttributes:
        return static_cast<std::int32_t>(std::clamp(data.GetDeviation() * kStepsPerUnit, -kMost, kMost));
    case Options::RequestOperationIdAttributes:
        return look.operation;
    case Options::RequestCollisionAttributes:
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

/// Finds vertices where all triangles have the normal of the vertex. Nails wouldn't tell anything else there.
void FindPlanes(const Dual::Surface& surface, std::span<std::array<cadcam::qdTPoint3d<float>, 2>> found)
{
    constexpr float kFlat = 1e-4f;
    for (std::size_t i = 0; i < found.size(); ++i)
        found[i].fill(surface.known[i].normal);
    for (const Dual::Triangle& triangle : surface.triangles)
        for (const std::uint32_t corner : triangle.corners)
            if (Length(triangle.normal - surface.known[corner].normal) > kFlat)
                found[corner] = {};
}

/// Returns a hash for each triangle of its shape and place, and of those of some rings of triangles around it.
/// Triangles with the same hash in two pictures have the same surroundings, and so the same light.
std::vector<std::uint64_t> DescribeSurroundings(const Picture& triangles, int ringCount)
{
    using Numbers = std::vector<std::uint64_t>;
    VertexNumbers<cadcam::qdTPoint3d<float>> vertices(3 * triangles.size());
    std::vector<std::array<std::uint32_t, 3>> corners;
    Numbers places;
    Numbers found;
    const auto mix = [](std::uint64_t a, std::uint64_t b) { return (std::rotl(a, 23) ^ b) * 0x9e3779b97f4a7c15; };
    for (const auto& triangle : triangles)
    {
        std::uint64_t number = triangle.front().kind;
        for (int i = 0; auto& corner : corners.emplace_back())
        {
            const auto& position = triangle[i++].position;
            corner = vertices.Find(position, position);
            if (corner == places.size())
                places.push_back(cadcam::GetHash(position));
            number = mix(number, places[corner]);
        }
        found.push_back(number);
    }
    for (int ring = 0; ring < ringCount; ++ring)
    {
        Numbers around(places.size());
        for (std::size_t i = 0; i < found.size(); ++i)
            for (const std::uint32_t corner : corners[i])
                around[corner] += found[i] ^ found[i] >> 32;
        for (std::size_t i = 0; i < found.size(); ++i)
            for (const std::uint32_t corner : corners[i])
                found[i] = mix(found[i], around[corner]);
    }
    return found;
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
    return kColors[(GetValue(attribute, data, look) % kCount + kCount) % kCount];
}
} // namespace

SurfacePainter::SurfacePainter(
    const qdvWorkpiece& workpiece, const qdvWorkpiece& whole, const PictureLook& look, SurfaceKinds& kinds)
    : m_workpiece(workpiece), m_whole(whole), m_look(look), m_options(look.options), m_kinds(kinds)
{
    if (m_options.colorAttribute == 0)
        return;
    GetAttributeColor(m_options.colorAttribute, {}, {}); // throws here if it is unknown, not in several threads later
    m_options.requestedAttributes |= m_options.colorAttribute;
}

/// Finds the normals with which corners are lit. The first of these that has an answer tells it:
/// 1. The last picture, if the surface around the triangle is still the same.
/// 2. In three boards the nails around the corner, if they agree (`FindEvenNormal`); in height fields the move that has
///    made the place (`SweptPlaces::FindLight`).
/// 3. A smooth surface through the ends of the nails around (`FindSmoothNormal`). The triangles around the corner tell
///    its rough direction (`CornerNormals`).
void SurfacePainter::Paint(const Dual::Surface& surface, float tolerance, PaintedSurface& picture) const
{
    constexpr float kSmallRounding = 3; // in nail distances; nails tell enough of larger ones
    std::optional<CornerNormals> normals;
    const Picture earlier = std::exchange(picture.triangles, {});
    std::unordered_map<std::uint64_t, const Triangle*> lit; // triangles of the last picture, by their surroundings
    std::vector<std::uint64_t> surroundings;
    if (surface.known.empty())
        normals.emplace(surface, m_look.settings.edges, tolerance, m_workpiece);
    const int ringCount = normals ? 3 : 0; // in which `CornerNormals` looks around
    for (std::size_t i = 0; const std::uint64_t number : DescribeSurroundings(earlier, ringCount))
        lit[number] = &earlier[i++];
    if (!lit.empty())
    {
        Picture unlit;
        unlit.reserve(surface.triangles.size());
        for (const auto& [corners, normal, kind] : surface.triangles)
            for (int i = 0; PictureVertex & corner : unlit.emplace_back())
                corner = {surface.vertices[corners[i++]], {}, {}, kind};
        surroundings = DescribeSurroundings(unlit, ringCount);
    }
    std::vector<std::array<Point, 2>> found(
        surface.vertices.size()); // the last rough normal of vertices, and its exact one
    if (!normals)
        FindPlanes(surface, found);
    std::vector<std::array<Point, 2>> even(normals ? surface.vertices.size() : 0); // the same for `FindEvenNormal`
    const SweptPlaces swept(m_look.toolWays);
    std::vector<bool> areOfFillets(surface.vertices.size()); // vertices, once one of their triangles has found a fillet
    picture.triangles.reserve(surface.triangles.size());
    picture.sides.reserve(3 * surface.triangles.size());
    for (std::size_t i = 0; i < surface.triangles.size(); ++i)
    {
        const auto& [corners, normal, kind] = surface.triangles[i];
        const std::array places{
            surface.vertices[corners[0]], surface.vertices[corners[1]], surface.vertices[corners[2]]};
        if (!normals &&
            std::ranges::any_of(places, [this](const Point& place) { return !m_look.settings.space.Contains(place); }))
            continue;
        const auto findNormal = [&](int corner)
        {
            constexpr float kAlike = 0.3f; // turn: triangles beyond an edge ask for a normal of their own
            if (normals)
            {
                auto& [asked, ofNails] = even[corners[corner]];
                if (Length(asked - normal) > kAlike)
                {
                    asked = normal;
                    ofNails = FindEvenNormal(m_workpiece, places[corner], normal).value_or(Point());
                }
                if (ofNails != Point())
                    return ofNails;
            }
            const auto [rough, beyond, radius] =
                normals ? normals->Find(i, corner) : CornerNormals::Around{surface.known[corners[corner]].normal};
            auto& [last, smooth] = found[corners[corner]];
            if (rough != last || (radius != 0 && !areOfFillets[corners[corner]]))
            {
                last = rough;
                areOfFillets[corners[corner]] = radius != 0;
                const bool isOnSlope = !normals && surface.known[corners[corner]].goesOn;
                const auto light =
                    normals ? std::nullopt : swept.FindLight(places[corner], rough, m_workpiece.GetPrecision());
                smooth = light && light->isOfOnePass
                             ? light->normal
                             : FindSmoothNormal(m_workpiece, places[corner], light && isOnSlope ? light->normal : rough,
                                   beyond, radius, isOnSlope);
                if (!normals && rough.z > 0) // nothing hangs over in height fields
                    smooth = Normalized(Point(smooth.x, smooth.y, std::max(smooth.z, 0.0f)));
            }
            return smooth;
        };
        const qdvColorData color = m_kinds.Get(kind).color;
        const auto known = lit.empty() ? lit.end() : lit.find(surroundings[i]);
        const bool isLit = known != lit.end();
        Triangle painted;
        for (int corner = 0; corner < 3; ++corner)
            painted[corner] = {
                places[corner], isLit ? (*known->second)[corner].normal : findNormal(corner), color, kind};
        const std::array ofNails{painted[0].normal, painted[1].normal, painted[2].normal};
        for (int corner = 0; normals && !isLit && corner < 3; ++corner)
            painted[corner].normal = normals->Fit(i, corner, ofNails);
        if (!isLit && swept.HasRoundings())
            if (const auto rounding = swept.FindRounding((places[0] + places[1] + places[2]) / 3, normal, 0, 0.3f);
                rounding && rounding->arc->GetRadius() < kSmallRounding * m_workpiece.GetPrecision())
                for (PictureVertex& vertex : painted) // nails tell better which way it looks, but not how steep it is
                {
                    const Point there = std::get<1>(rounding->FindNearest(vertex.position));
                    vertex.normal =
                        Normalized(Point(vertex.normal.x, vertex.normal.y, 0)) * std::hypot(there.x, there.y) +
                        Point(0, 0, there.z);
                }
        picture.triangles.push_back(painted);
        for (int corner = 0; corner < 3; ++corner)
            if (const int next = (corner + 1) % 3;
                normals || (surface.known[corners[corner]].isOnEdge && surface.known[corners[next]].isOnEdge))
                picture.sides.push_back(MakeSide(painted[corner], painted[next]));
    }
}

bool SurfacePainter::IsInRoundEnd(const PictureEdges::Stroke& stroke) const
{
    constexpr float kOfColors = 1;  // the sharpness where they meet
    constexpr float kLeast = 0.25f; // the sine of its rise along the tool: floors of grooves have edges
    constexpr float kMost = 0.95f;  // small fillets between upright walls are shown as corners
    constexpr float kAlike = 0.3f;  // both sides, as steep to the tool
    constexpr float kNear = 0.5f;   // to the end, in nail distances
    if (!stroke.isHollow || stroke.sharpness == kOfColors || !m_look.toolWays || !m_workpiece.HasLevelNails())
        return false;
    const auto& [from, to] = stroke.edge;
    const auto& [left, right] = stroke.faces;
    const auto isInEnd = [&](const Point& place) // nails next to a rim may meet the face beside it
    {
        const qdvVertexData data = FindSurfaceData(m_workpiece, place, Normalized(left + right));
        const qdvToolTrace* const trace = m_look.toolWays->FindCut(data.moveWord).trace;
        if (!trace)
            return false;
        const MATH::Frame<float> start = trace->GetStartPosition();
        const Point axis = start.GetAxis();
        const float rise = std::abs(Dot(Normalized(to - from), axis));
        if (rise < kLeast || rise > kMost || std::abs(Dot(left - right, axis)) > 2 * kAlike)
            return false;
        const Point move = trace->GetMoveVector();
        const Point way = move - axis * Dot(move, axis);
        const float length = Length(way);
        const float along = length > 0 ? Dot((from + to) / 2 - start.position, way) / length : 0;
        return std::min(along, length - along) < kNear * m_workpiece.GetPrecision();
    };
    return std::ranges::any_of(stroke.edge, isInEnd);
}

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
    if (&m_workpiece != &m_whole)
        known.chunkId = FindSurfaceData(m_whole, place, data.normal).chunkId;
    if (m_look.visualizer.ShowsDeviation() && known.HasMove() && !known.HasDeviation())
        m_look.sources.measure(place, known);
    if (!IsShown(known) || !m_look.settings.space.Contains(place))
        return Dual::kHidden;
    if (m_look.visualizer.drawMode == kToolSides) // where the place and the normal matter, too
        return FindKindOfData(known, place);
    const std::array<std::uint64_t, 6> asked{m_number, known.moveWord, static_cast<std::uint64_t>(known.chunkId),
        static_cast<std::uint64_t>(known.gougeExcess), known.extraValue, known.flags};
    thread_local std::pair<std::array<std::uint64_t, 6>, Dual::SurfaceKind> last; // most neighbours have the same
    if (last.first != asked)
        last = {asked, FindKindOfData(known, place)};
    return last.second;
}

Dual::SurfaceKind SurfacePainter::FindKindOfData(const qdvVertexData& data, const Point& place) const
{
    using Options = VerifierUtil::RenderOptions;
    const auto [color, isOfFace] = m_look.visualizer.GetVertexColor(data, place, m_look.sources);
    SurfaceLook look{.color = m_color.value_or(color), .isOfFace = isOfFace && m_options.requestedAttributes == 0};
    const bool showsMoves = m_look.visualizer.drawMode == kMoveColors;
    const qdvToolMove* const move = m_options.requestedAttributes == 0 && !showsMoves
                                        ? nullptr
                                        : m_look.sources.simulation.FindMoveOfNail(data.GetMove());
    if (move && (showsMoves || m_options.requestedAttributes & Options::RequestOperationIdAttributes))
        look.operation = move->GetParameters().operation;
    if (move && m_options.requestedAttributes & Options::RequestToolIdAttributes)
        look.tool = m_look.sources.simulation.GetToolList().GetToolOfMove(*move).GetCustomId();
    if (move && m_options.requestedAttributes & Options::RequestModeIdAttributes)
        look.mode = static_cast<std::int32_t>(move->GetParameters().moveId);
    if (m_options.requestedAttributes & Options::RequestChunkIdAttributes)
        look.chunk = data.chunkId;
    if (m_options.requestedAttributes & Options::RequestCollisionAttributes)
        look.isCollision = ShowsCollision(data, move, m_look.sources.collisionColors);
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
