#include "qdVerifierCore/src/rendering/SurfacePainter.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/rendering/CornerNormals.h"
#include "qdVerifierCore/src/rendering/ShowsCollision.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/triangulation/moves/SweptPlaces.h"
#include "qdVerifierCore/src/workpiece/FindSmoothNormal.h"
#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"

#include <algorithm>

namespace Verifier
{
namespace
{
/// One of five colours for the value of an attribute, see `VerifierUtil::RenderOptions`.
qdvColorData GetAttributeColor(std::uint32_t attribute, const qdvVertexData& data, const SurfaceLook& look)
{
    using Options = VerifierUtil::RenderOptions;
    static const std::array kColors{qdvColorData::FromFloats(0.82f, 0.067f, 0.255f, 1),
        qdvColorData::FromFloats(0, 0.695f, 0.349f, 1), qdvColorData::FromFloats(0, 0.682f, 0.859f, 1),
        qdvColorData::FromFloats(0.953f, 0.467f, 0.201f, 1), qdvColorData::FromFloats(1, 0.769f, 0.145f, 1)};
    constexpr auto kCount = static_cast<std::int32_t>(kColors.size());
    constexpr float kStepsPerUnit = 100; // each step of the deviation has a colour
    constexpr float kMost = 1e9f;
    const auto get = [](std::int32_t value) { return kColors[(value % kCount + kCount) % kCount]; };
    switch (attribute)
    {
    case Options::RequestDeviationAttributes:
        if (!data.HasDeviation())
            return look.color;
        return get(static_cast<std::int32_t>(std::clamp(data.GetDeviation() * kStepsPerUnit, -kMost, kMost)));
    case Options::RequestOperationIdAttributes:
        return get(look.operation);
    case Options::RequestCollisionAttributes:
        return get(look.isCollision ? 0 : -1);
    case Options::RequestChunkIdAttributes:
        return get(look.chunk);
    case Options::RequestToolIdAttributes:
        return get(look.tool);
    case Options::RequestModeIdAttributes:
        return get(look.mode);
    default:
        misc::ThrowException("VerifierUtil::qdvAbstractRendererImplementationBase::ColorForAttribute: "
                             "unknown visualization attribute set!");
    }
}

/// Finds the normals with which a surface's corners are lit. The first of these that has an answer tells it:
/// 1. In boards the nails around the corner, if they agree (`FindEvenNormal`).
/// 2. Where there are only upright nails, the move that has cut a steep wall there (`SweptPlaces::FindLight`).
/// 3. A smooth surface through the ends of the nails around (`FindSmoothNormal`), given its rough direction.
class SurfaceLight
{
public:
    using Point = SurfacePainter::Point;
    using Normals = std::array<Point, 3>;

    SurfaceLight(const Dual::Surface& surface, float tolerance, const qdvWorkpiece& stock, const PictureLook& look)
        : m_surface(surface), m_stock(stock), m_swept(look.toolWays), m_smooth(surface.vertices.size())
    {
        if (!surface.known.empty())
        {
            const std::vector<char> areEven = surface.FindEvenVertices(); // nails would tell no other normal there
            for (std::size_t i = 0; i < m_smooth.size(); ++i)
                if (areEven[i])
                    m_smooth[i] = {surface.known[i].normal, surface.known[i].normal};
            return;
        }
        m_corners.emplace(surface, look.settings.edges, tolerance, stock);
        m_even.resize(surface.vertices.size());
    }

    /// Returns the normals of a triangle's corners.
    Normals Find(std::size_t triangle)
    {
        Normals normals;
        for (int i = 0; i < 3; ++i)
            normals[i] = m_corners ? FindOnBoards(triangle, i) : FindInField(m_surface.triangles[triangle].corners[i]);
        const Normals ofNails = normals;
        for (int i = 0; m_corners && i < 3; ++i)
            normals[i] = m_corners->Fit(triangle, i, ofNails);
        if (m_swept.HasRoundings())
            FollowRounding(triangle, normals);
        return normals;
    }

private:
    struct Answer
    {
        Point rough; ///< the normal for which a vertex was asked last
        Point exact;
        bool isOfFillet = false;
    };

    Point FindOnBoards(std::size_t triangle, int corner)
    {
        constexpr float kAlike = 0.3f; // turn: triangles beyond an edge ask for a normal of their own
        const auto& [corners, normal, kind] = m_surface.triangles[triangle];
        const Point& position = m_surface.vertices[corners[corner]];
        Answer& even = m_even[corners[corner]];
        if (Length(even.rough - normal) > kAlike)
            even = {normal, FindEvenNormal(m_stock, position, normal).value_or(Point())};
        if (even.exact != Point())
            return even.exact;
        const auto [rough, beyond, radius] = m_corners->Find(triangle, corner);
        Answer& smooth = m_smooth[corners[corner]];
        if (rough != smooth.rough || (radius != 0 && !smooth.isOfFillet))
        {
            const auto light = FindOnWall(position, rough);
            smooth = {
                rough, light ? *light : FindSmoothNormal(m_stock, position, rough, beyond, radius, false), radius != 0};
        }
        return smooth.exact;
    }

    /// Returns the normal of a steep wall, if only the moves know it: upright nails meet it once every few grooves.
    std::optional<Point> FindOnWall(const Point& position, const Point& rough) const
    {
        if (m_stock.HasLevelNails() || !m_swept.LightsWalls() || std::abs(rough.z) >= SweptPlaces::kSlope)
            return std::nullopt;
        const std::uint32_t moveWord = FindSurfaceData(m_stock, position, rough).moveWord;
        return m_swept.FindLightOfWall(position, rough, moveWord, m_stock.GetPrecision());
    }

    Point FindInField(std::uint32_t vertex)
    {
        const Point& position = m_surface.vertices[vertex];
        const Point& rough = m_surface.known[vertex].normal;
        Answer& smooth = m_smooth[vertex];
        if (rough == smooth.rough)
            return smooth.exact;
        const bool isOnSlope = m_surface.known[vertex].goesOn;
        const auto light = m_swept.FindLight(position, rough, {m_stock.GetPrecision()});
        Point exact = light ? light->normal : rough;
        if (!light || !light->isOfOnePass)
            exact = FindSmoothNormal(m_stock, position, isOnSlope ? exact : rough, {}, 0, isOnSlope);
        if (rough.z > 0) // nothing hangs over in height fields
            exact = Normalized(Point(exact.x, exact.y, std::max(exact.z, 0.0f)));
        smooth = {rough, exact};
        return exact;
    }

    /// Few nails meet a small rounding. They tell well to which side it looks, but only the tool's outline how steeply.
    void FollowRounding(std::size_t triangle, Normals& normals) const
    {
        constexpr float kSmall = 3; // nail distances; nails tell enough of larger ones
        const auto& [corners, normal, kind] = m_surface.triangles[triangle];
        const auto& vertices = m_surface.vertices;
        const Point middle = (vertices[corners[0]] + vertices[corners[1]] + vertices[corners[2]]) / 3;
        const auto rounding = m_swept.FindRounding(middle, normal, 0, 0.3f);
        if (!rounding || rounding->arc->GetRadius() >= kSmall * m_stock.GetPrecision())
            return;
        for (int i = 0; Point & own : normals)
        {
            const Point exact = std::get<1>(rounding->FindNearest(vertices[corners[i++]]));
            own = Normalized(Point(own.x, own.y, 0)) * std::hypot(exact.x, exact.y) + Point(0, 0, exact.z);
        }
    }

    const Dual::Surface& m_surface;
    const qdvWorkpiece& m_stock;
    SweptPlaces m_swept;
    std::optional<CornerNormals> m_corners; ///< only for three boards
    std::vector<Answer> m_smooth;           ///< the last answer of `FindSmoothNormal` for each vertex
    std::vector<Answer> m_even;             ///< the last answer of `FindEvenNormal` for each vertex
};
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

PaintedSurface SurfacePainter::Paint(const Dual::Surface& surface, float tolerance) const
{
    const bool isField = !surface.known.empty();
    SurfaceLight light(surface, tolerance, m_workpiece, m_look);
    PaintedSurface picture;
    picture.triangles.reserve(surface.triangles.size());
    picture.sides.reserve(3 * surface.triangles.size());
    std::pair known(Dual::kHidden, qdvColorData()); // most neighbours have the same
    for (std::size_t i = 0; i < surface.triangles.size(); ++i)
    {
        const auto& [corners, normal, kind] = surface.triangles[i];
        const auto isShown = [&](std::uint32_t corner)
        { return m_look.settings.space.Contains(surface.vertices[corner]); };
        if (isField && !std::ranges::all_of(corners, isShown))
            continue;
        const auto normals = light.Find(i);
        if (known.first != kind)
            known = {kind, m_kinds.Get(kind).color};
        Picture::value_type& painted = picture.triangles.emplace_back();
        for (int corner = 0; corner < 3; ++corner)
            painted[corner] = {surface.vertices[corners[corner]], normals[corner], known.second, kind};
        if (!m_options.ShowEdges)
            continue;
        for (int corner = 0; corner < 3; ++corner)
            if (const int next = (corner + 1) % 3;
                !isField || (surface.known[corners[corner]].isOnEdge && surface.known[corners[next]].isOnEdge))
                picture.sides.push_back(MakeSide(painted[corner], painted[next]));
    }
    return picture;
}

bool SurfacePainter::IsInRoundEnd(const PictureEdges::Stroke& stroke) const
{
    constexpr float kOfColors = 1;  // the sharpness of strokes where colours meet
    constexpr float kLeast = 0.25f; // sine of the angle at which the stroke rises along the tool; floors have edges
    constexpr float kMost = 0.95f;  // sine of the same; small fillets between upright walls are shown as corners
    constexpr float kAlike = 0.3f;  // how much steeper one side may be than the other, seen from the tool
    constexpr float kNear = 0.5f;   // nail distances from the end of the move
    if (!stroke.isHollow || stroke.sharpness == kOfColors || !m_look.toolWays || !m_workpiece.HasLevelNails())
        return false;
    const auto& [from, to] = stroke.edge;
    const auto& [left, right] = stroke.faces;
    const auto isInEnd = [&](const Point& point) // nails next to a rim may meet the face beside it
    {
        const qdvVertexData data = FindSurfaceData(m_workpiece, point, Normalized(left + right));
        const qdvToolTrace* const trace = m_look.toolWays->FindCut(data.moveWord).trace;
        if (!trace)
            return false;
        const MATH::Frame<float> start = trace->GetStartPosition();
        const Point axis = start.GetAxis();
        const float rise = std::abs(Dot(Normalized(to - from), axis));
        if (rise < kLeast || rise > kMost || std::abs(Dot(left - right, axis)) > 2 * kAlike)
            return false;
        const Point move = trace->GetMoveVector();
        const Point across = move - axis * Dot(move, axis);
        const float length = Length(across);
        const float along = length > 0 ? Dot((from + to) / 2 - start.position, across) / length : 0;
        return std::min(along, length - along) < kNear * m_workpiece.GetPrecision();
    };
    return std::ranges::any_of(stroke.edge, isInEnd);
}

PictureEdges::Side SurfacePainter::MakeSide(PictureVertex a, PictureVertex b) const
{
    if (!m_options.ShowColorEdges)
        a.color = b.color = {};
    return PictureEdges::MakeSide(a, b);
}

Dual::SurfaceKind SurfacePainter::FindKind(const qdvVertexData& data, const Point& point) const
{
    qdvVertexData known = data;
    if (&m_workpiece != &m_whole)
        known.chunkId = FindSurfaceData(m_whole, point, data.normal).chunkId;
    if (m_look.visualizer.ShowsDeviation() && known.HasMove() && !known.HasDeviation())
        m_look.sources.measure(point, known);
    if (m_look.sources.hiddenChunks.contains(known.chunkId) || !m_look.settings.space.Contains(point) ||
        (m_look.settings.hidesInitialSurface && !known.HasMove()))
        return Dual::kHidden;
    if (m_look.visualizer.drawMode == kToolSides) // its colours depend on the point and the normal, too
        return FindKindOfData(known, point);
    const std::array<std::uint64_t, 6> asked{m_number, known.moveWord, static_cast<std::uint64_t>(known.chunkId),
        static_cast<std::uint64_t>(known.gougeExcess), known.extraValue, known.flags};
    constexpr std::uint32_t kMoves = 256; // as many as short ones meet a row of nails; the next row has them again
    thread_local std::array<std::pair<std::array<std::uint64_t, 6>, Dual::SurfaceKind>, kMoves> answers;
    auto& [question, answer] = answers[static_cast<std::uint32_t>(known.GetMove()) % kMoves];
    if (question != asked)
        std::tie(question, answer) = std::pair(asked, FindKindOfData(known, point));
    return answer;
}

Dual::SurfaceKind SurfacePainter::FindKindOfData(const qdvVertexData& data, const Point& point) const
{
    using Options = VerifierUtil::RenderOptions;
    const auto [color, isOfFace] = m_look.visualizer.GetVertexColor(data, point, m_look.sources);
    SurfaceLook look{.color = m_color.value_or(color), .isOfFace = isOfFace && m_options.requestedAttributes == 0};
    const bool showsMoves = m_look.visualizer.drawMode == kMoveColors;
    const qdvToolMove* const move = m_options.requestedAttributes == 0 && !showsMoves
                                        ? nullptr
                                        : m_look.sources.simulation.FindMoveOfNail(data.GetMove());
    if (move && (showsMoves || m_options.requestedAttributes & Options::RequestOperationIdAttributes))
        look.operation = move->GetParameters().operation;
    if (move && m_options.requestedAttributes & Options::RequestToolIdAttributes)
        look.tool = m_look.sources.simulation.GetCustomToolId(move->GetParameters());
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
} // namespace Verifier
