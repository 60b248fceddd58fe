#include "qdVerifierCore/src/rendering/SurfacePainter.h"

#include "qdVerifierCore/src/rendering/CornerNormals.h"
#include "qdVerifierCore/src/rendering/GetAttributeColor.h"
#include "qdVerifierCore/src/rendering/GetShownSpace.h"
#include "qdVerifierCore/src/rendering/IsCollisionMark.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <ranges>

namespace Verifier
{
namespace
{
using Point = SurfacePainter::Point;
using Triangle = Picture::value_type;

constexpr Point kUp{0, 0, 1};     ///< to ask a height field for the nail at a place
constexpr float kDiagonal = 1.5f; ///< of a cell of the grid, in its sides: nothing is known between its corners
constexpr float kParts = 128;     ///< of the stock; colours that come and go within one may be missed

/// Whether the surface goes on from one place to the other as it is.
bool IsAlike(const PictureVertex& a, const PictureVertex& b)
{
    return a.kind == b.kind && !PictureEdges::IsSharp(a.normal, b.normal);
}

/// The corner that is unlike both others while those are alike, or at least of one kind.
std::optional<int> FindOddCorner(const Triangle& triangle)
{
    const auto& [a, b, c] = triangle;
    const auto find = [](const std::array<bool, 3>& isAlike) // by the opposite corner
    {
        return std::ranges::count(isAlike, true) == 1
                   ? std::optional(static_cast<int>(std::ranges::find(isAlike, true) - isAlike.begin()))
                   : std::nullopt;
    };
    const std::optional<int> odd = find({IsAlike(b, c), IsAlike(c, a), IsAlike(a, b)});
    return odd ? odd : find({b.kind == c.kind, c.kind == a.kind, a.kind == b.kind});
}

/// Where three kinds meet, the deepest cut was the last.
Triangle MakeUniform(Triangle triangle)
{
    const PictureVertex lowest = std::ranges::min(triangle, {}, [](const PictureVertex& v) { return v.position.z; });
    for (PictureVertex& vertex : triangle)
    {
        vertex.kind = lowest.kind;
        vertex.color = lowest.color;
    }
    return triangle;
}

/// Where on the way from one place to the other it passes the edge at which their surfaces meet: from 0 to 1. Next to a
/// steep surface that is nearly at the upper end, though the edge lies above the lower one.
float FindMeeting(const PictureVertex& a, const PictureVertex& b)
{
    constexpr float kParallel = 0.05f; // the sine of the angle between the surfaces
    constexpr float kAlongEdge = 0.1f;
    const Point way = b.position - a.position;
    const Point along = Normalized(Point{way.x, way.y, 0});
    const auto toProfile = [&along](const Point& vector)
    { return cadcam::qdTPoint2d<float>(Dot(vector, along), vector.z); };
    const auto line = toProfile(way);
    const auto ofA = toProfile(a.normal);
    const auto ofB = toProfile(b.normal);
    const float sine = ofA.x * ofB.y - ofA.y * ofB.x;
    const float angle = Length(Cross(a.normal, b.normal));
    if (angle < kParallel || std::abs(sine) < kAlongEdge * angle)
        return 0.5f;
    const float share = Dot(ofB, line) * (ofA.x * line.y - ofA.y * line.x) / (sine * Dot(line, line));
    return std::clamp(share, 0.0f, 1.0f);
}

/// The surface as it is at one place, at another one.
PictureVertex MoveTo(const Point& position, const PictureVertex& from)
{
    PictureVertex vertex = from;
    vertex.position = position;
    return vertex;
}

/// Where a place in a triangle gets when the triangle's corners move.
Point MoveWithTriangle(const Point& place, const std::array<Point, 3>& from, const std::array<Point, 3>& to)
{
    if (const auto corner = std::ranges::find(from, place); corner != from.end())
        return to[corner - from.begin()];
    const auto getArea = [](const Point& a, const Point& b, const Point& c) // from above
    { return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x); };
    const auto& [a, b, c] = from;
    return (to[0] * getArea(place, b, c) + to[1] * getArea(place, c, a) + to[2] * getArea(place, a, b)) /
           getArea(a, b, c);
}

/// Turns normals towards that of the triangle where they belong to another surface, which only meets it there.
Triangle FitNormals(Triangle triangle, const Point& normal)
{
    for (PictureVertex& vertex : triangle)
        if (vertex.normal == Point() || PictureEdges::IsSharp(vertex.normal, normal))
            vertex.normal = normal;
    return triangle;
}

/// Whether a triangle shows all that can be seen in its halves.
bool LooksAlike(const Triangle& triangle, const PictureVertex& middle)
{
    constexpr float kSameDirection = 0.9999f;
    return std::ranges::all_of(triangle, [&](const PictureVertex& corner)
        { return corner.kind == middle.kind && Dot(corner.normal, middle.normal) > kSameDirection; });
}
} // namespace

SurfacePainter::SurfacePainter(const qdvWorkpiece& workpiece, const qdvWorkpiece& whole,
    const qdvVertexDataVisualizer& visualizer, const qdvVertexDataVisualizer::Sources& sources,
    const VerifierUtil::RenderOptions& options, SurfaceKinds& kinds)
    : m_workpiece(workpiece),
      m_whole(whole),
      m_visualizer(visualizer),
      m_sources(sources),
      m_options(options),
      m_kinds(kinds),
      m_fine(kDiagonal * workpiece.GetPrecision()),
      m_coarse(std::max(m_fine, workpiece.GetMaxExtent() / kParts)),
      m_hidesInitialSurface(qdDebugSettings::GetHideInitialSurface()),
      m_shownSpace(GetShownSpace())
{
    if (const auto* const field = dynamic_cast<const qdvFieldWorkpiece*>(&workpiece))
        m_walls.emplace(field->GetHeightField());
    if (m_options.colorAttribute == 0)
        return;
    GetAttributeColor(m_options.colorAttribute, {}, {}); // refuses what is none before several threads ask
    m_options.requestedAttributes |= m_options.colorAttribute;
}

void SurfacePainter::Paint(const Dual::Surface& surface, float tolerance, PaintedSurface& picture) const
{
    std::optional<CornerNormals> normals; // height fields have no kinds and other normals
    if (!m_walls)
        normals.emplace(surface, tolerance, m_workpiece.GetPrecision());
    for (std::size_t i = 0; i < surface.triangles.size(); ++i)
    {
        const auto& [a, b, c] = surface.triangles[i].corners;
        const std::array corners{surface.vertices[a], surface.vertices[b], surface.vertices[c]};
        if (normals)
        {
            PaintWhole(corners, surface.triangles[i].kind, *normals, i, picture);
            continue;
        }
        const Point normal = Normalized(Cross(corners[1] - corners[0], corners[2] - corners[0]));
        if (normal.z <= 0)
            PaintWall(corners, normal, picture);
        else if (m_walls->StandBetween(corners))
            PaintWall(corners, Normalized(Point{normal.x, normal.y, 0}), picture);
        else
            PaintSlope(corners, normal, picture);
    }
}

void SurfacePainter::PaintWhole(const std::array<Point, 3>& corners, Dual::SurfaceKind kind,
    const CornerNormals& normals, std::size_t triangle, PaintedSurface& picture) const
{
    Triangle painted;
    for (int i = 0; i < 3; ++i)
    {
        std::optional<Point> normal = normals.Find(triangle, i);
        if (!normal)
            normal = normals.Fit(triangle, FindNormal(corners[i], normals.GetFaceNormal(triangle)));
        painted[i] = {corners[i], *normal, {}};
        SetKind(painted[i], kind);
    }
    picture.triangles.push_back(painted);
    AddSides(painted, picture);
}

/// What is known of a place may belong to another surface, which only meets the one with that normal there.
SurfacePainter::Point SurfacePainter::FindNormal(const Point& place, const Point& normal) const
{
    const Point known = Normalized(FindSurfaceData(m_workpiece, place, normal).normal);
    return known == Point() || PictureEdges::IsSharp(known, normal) ? normal : known;
}

/// The same for a wall, whose corners lie on nails.
SurfacePainter::Point SurfacePainter::FindWallNormal(
    const Point& corner, const Point& normal, Dual::SurfaceKind kind) const
{
    constexpr float kSteep = 0.75f; // a round slope may become a wall within a cell
    const PictureVertex known = MakeVertex(corner, IsWall(normal) ? kUp : normal);
    const bool fits = !PictureEdges::IsSharp(known.normal, normal) ||
                      (IsWall(normal) && IsWall(known.normal) && Dot(known.normal, normal) > kSteep);
    if (fits && known.kind == kind && known.normal != Point())
        return known.normal;
    return IsWall(normal) ? m_walls->FindNormal(corner, normal).value_or(normal) : normal;
}

/// It looks like the cut at its foot, which made it.
void SurfacePainter::PaintWall(const std::array<Point, 3>& corners, const Point& normal, PaintedSurface& picture) const
{
    const PictureVertex foot = MakeVertex((corners[0] + corners[1] + corners[2]) / 3, normal);
    const auto [low, high] = std::minmax({corners[0].z, corners[1].z, corners[2].z});
    const bool isHigh = normal.z == 0 && high - low > m_fine; // then it is upright whatever its foot says
    Triangle wall;
    for (std::size_t i = 0; i < wall.size(); ++i)
    {
        wall[i] = MoveTo(m_walls->Move(corners[i]), foot);
        wall[i].normal = FindWallNormal(corners[i], normal, foot.kind);
        if (isHigh)
            wall[i].normal = Normalized(Point{wall[i].normal.x, wall[i].normal.y, 0});
    }
    if (!IsShown(wall, normal))
        return;
    picture.triangles.push_back(wall);
    AddSides(wall, picture);
}

/// Its corners move to the walls beside it, and so does all in it.
void SurfacePainter::PaintSlope(const std::array<Point, 3>& corners, const Point& normal, PaintedSurface& picture) const
{
    Triangle painted{MakeVertex(corners[0], kUp), MakeVertex(corners[1], kUp), MakeVertex(corners[2], kUp)};
    PaintedSurface parts;
    Split(painted, normal, parts);
    if (parts.triangles.empty())
        return;
    const std::array<Point, 3> places{m_walls->Move(corners[0]), m_walls->Move(corners[1]), m_walls->Move(corners[2])};
    if (places != corners)
    {
        for (PictureVertex& vertex : parts.triangles | std::views::join)
            vertex.position = MoveWithTriangle(vertex.position, corners, places);
        for (Point& end : parts.edges | std::views::join)
            end = MoveWithTriangle(end, corners, places);
        for (std::size_t i = 0; i < painted.size(); ++i)
            painted[i].position = places[i];
    }
    picture.triangles.insert(picture.triangles.end(), parts.triangles.begin(), parts.triangles.end());
    picture.edges.insert(picture.edges.end(), parts.edges.begin(), parts.edges.end());
    AddSides(FindOddCorner(painted) ? painted : FitNormals(painted, normal), picture);
}

void SurfacePainter::AddSides(const Triangle& triangle, PaintedSurface& picture) const
{
    Triangle seen = triangle;
    for (PictureVertex& vertex : seen)
    {
        if (!m_options.ShowEdges)
            vertex.normal = {};
        if (!m_options.ShowColorEdges)
            vertex.color = {};
    }
    for (std::size_t i = 0; i < seen.size(); ++i)
        picture.sides.push_back(PictureEdges::MakeSide(seen[i], seen[(i + 1) % seen.size()]));
}

void SurfacePainter::SetKind(PictureVertex& vertex, Dual::SurfaceKind kind) const
{
    vertex.kind = kind;
    vertex.color = m_kinds.Get(kind).color;
}

Dual::SurfaceKind SurfacePainter::FindKind(const qdvVertexData& data, const Point& place) const
{
    qdvVertexData known = data;
    TakeFromWhole(known, place, data.normal);
    return IsShown(known) && m_shownSpace.Contains(place) ? FindKindOfData(known, place) : Dual::kHidden;
}

Dual::SurfaceKind SurfacePainter::FindKindOfData(const qdvVertexData& data, const Point& place) const
{
    using Options = VerifierUtil::RenderOptions;
    SurfaceLook look{.color = m_color ? *m_color : m_visualizer.GetVertexColor(data, place, m_sources)};
    const bool showsMoves = m_visualizer.drawMode == kMoveColors;
    const qdvToolMove* const move = m_options.requestedAttributes == 0 && !showsMoves
                                        ? nullptr
                                        : m_sources.simulation.GetMoveList().FindMove(data.GetMove());
    if (move && (showsMoves || m_options.requestedAttributes & Options::RequestOperationIdAttributes))
        look.operation = move->GetParameters().operation;
    if (move && m_options.requestedAttributes & Options::RequestToolIdAttributes)
        look.tool = m_sources.simulation.GetToolList().GetToolOfMove(*move).GetCustomId();
    if (move && m_options.requestedAttributes & Options::RequestModeIdAttributes)
        look.mode = static_cast<std::int32_t>(move->GetParameters().moveId);
    if (m_options.requestedAttributes & Options::RequestChunkIdAttributes)
        look.chunk = data.chunkId;
    if (m_options.requestedAttributes & Options::RequestCollisionAttributes)
        look.isCollision = IsCollisionMark(data, m_sources.simulation);
    if (m_options.colorAttribute != 0)
        look.color = GetAttributeColor(m_options.colorAttribute, data, look);
    return m_kinds.Find(look);
}

qdvVertexData SurfacePainter::FindData(const Point& place, const Point& faceNormal) const
{
    qdvVertexData data = FindSurfaceData(m_workpiece, place, faceNormal);
    TakeFromWhole(data, place, faceNormal);
    return data;
}

void SurfacePainter::TakeFromWhole(qdvVertexData& data, const Point& place, const Point& normal) const
{
    if (&m_workpiece == &m_whole)
        return;
    data.chunkId = FindSurfaceData(m_whole, place, normal).chunkId;
}

PictureVertex SurfacePainter::MakeVertex(const Point& place, const Point& faceNormal) const
{
    const qdvVertexData data = FindData(place, faceNormal);
    PictureVertex vertex{place, Normalized(data.normal), {}};
    SetKind(vertex, FindKindOfData(data, place));
    return vertex;
}

/// Returns whether the whole triangle has come to the picture as it is.
bool SurfacePainter::Split(const Triangle& triangle, const Point& normal, PaintedSurface& picture) const
{
    const auto& [a, b, c] = triangle;
    const auto getLength = [](const PictureVertex& from, const PictureVertex& to)
    { return std::hypot(to.position.x - from.position.x, to.position.y - from.position.y); };
    const std::array<float, 3> lengths{getLength(a, b), getLength(b, c), getLength(c, a)};
    const auto longest = std::ranges::max_element(lengths) - lengths.begin();
    const bool isUniform = IsAlike(a, b) && IsAlike(b, c) && IsAlike(c, a);
    if (lengths[longest] <= (isUniform ? m_coarse : m_fine))
    {
        if (!IsShown(triangle, normal))
            return false;
        if (const std::optional<int> odd = FindOddCorner(triangle);
            odd && !IsRound(triangle[*odd], triangle[(*odd + 1) % 3]))
        {
            Cut(triangle, *odd, picture);
            return false;
        }
        picture.triangles.push_back(FitNormals(MakeUniform(triangle), normal));
        return true;
    }
    const PictureVertex& from = triangle[longest];
    const PictureVertex& to = triangle[(longest + 1) % 3];
    const PictureVertex& opposite = triangle[(longest + 2) % 3];
    const PictureVertex middle = MakeVertex((from.position + to.position) * 0.5f, kUp);
    const std::size_t first = picture.triangles.size();
    const bool isFirstWhole = Split({from, middle, opposite}, normal, picture);
    const bool isSecondWhole = Split({middle, to, opposite}, normal, picture);
    if (!isUniform || !isFirstWhole || !isSecondWhole || !LooksAlike(triangle, middle))
        return false;
    picture.triangles.resize(first);
    picture.triangles.push_back(FitNormals(triangle, normal));
    return true;
}

/// Whether a surface that turns much within a cell also does so beside it: then there is no edge.
bool SurfacePainter::IsRound(const PictureVertex& a, const PictureVertex& b) const
{
    constexpr float kEdge = 0.25f;
    constexpr float kShare = 0.125f;
    const auto getTurn = [](const Point& from, const Point& to) { return 1 - Dot(from, to); };
    const float turn = getTurn(a.normal, b.normal);
    const auto turnsBeyond = [&](const PictureVertex& from, const PictureVertex& to)
    { return getTurn(to.normal, MakeVertex(to.position * 2 - from.position, kUp).normal) > kShare * turn; };
    return a.kind == b.kind && turn < kEdge && (turnsBeyond(a, b) || turnsBeyond(b, a));
}

/// Separates the surface at one corner from that at the others, where they meet.
void SurfacePainter::Cut(const Triangle& triangle, int odd, PaintedSurface& picture) const
{
    const PictureVertex& corner = triangle[odd];
    const PictureVertex& next = triangle[(odd + 1) % 3];
    const PictureVertex& last = triangle[(odd + 2) % 3];
    const auto onNail = [this](const PictureVertex& vertex)
    { return MoveTo(m_walls->FindEnd(vertex.position), vertex); };
    const auto findPlace = [&](const PictureVertex& other)
    { return corner.position + (other.position - corner.position) * FindMeeting(onNail(corner), onNail(other)); };
    const Point atNext = findPlace(next);
    const Point atLast = findPlace(last);
    picture.triangles.push_back({corner, MoveTo(atNext, corner), MoveTo(atLast, corner)});
    picture.triangles.push_back({MoveTo(atNext, next), next, last});
    picture.triangles.push_back({MoveTo(atNext, next), last, MoveTo(atLast, last)});
    if ((m_options.ShowColorEdges && corner.color != next.color) ||
        (m_options.ShowEdges && PictureEdges::IsSharp(corner.normal, next.normal)))
        picture.edges.push_back({atNext, atLast});
}

/// The host hides chunks; settings for debugging hide what lies outside a box, and what no move has touched.
bool SurfacePainter::IsShown(const Triangle& triangle, const Point& normal) const
{
    const auto& [a, b, c] = triangle;
    if (!m_shownSpace.Contains(a.position) || !m_shownSpace.Contains(b.position) || !m_shownSpace.Contains(c.position))
        return false;
    if (!m_hidesInitialSurface && m_sources.hiddenChunks.empty())
        return true;
    return IsShown(FindData((a.position + b.position + c.position) / 3, normal));
}

bool SurfacePainter::IsShown(const qdvVertexData& data) const
{
    return (!m_hidesInitialSurface || data.HasMove()) && !m_sources.hiddenChunks.contains(data.chunkId);
}
} // namespace Verifier
