#include "qdVerifierCore/src/rendering/SurfacePainter.h"

#include "qdVerifierCore/src/rendering/GetAttributeColor.h"
#include "qdVerifierCore/src/rendering/GetShownSpace.h"
#include "qdVerifierCore/src/rendering/IsCollisionMark.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>

namespace Verifier
{
namespace
{
constexpr float kParts = 128; ///< of the stock; colours that come and go within one may be missed

/// Whether a triangle shows all that can be seen in its halves.
bool LooksAlike(const Picture::value_type& triangle, const PictureVertex& middle)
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
      m_fine(workpiece.GetPrecision()),
      m_coarse(std::max(m_fine, workpiece.GetMaxExtent() / kParts)),
      m_hidesInitialSurface(qdDebugSettings::GetHideInitialSurface()),
      m_shownSpace(GetShownSpace())
{
    if (m_options.colorAttribute != 0)
        GetAttributeColor(m_options.colorAttribute, {}, {}); // refuses what is none before several threads ask
}

void SurfacePainter::Paint(const qdvTriangulator::Triangle& triangle, Picture& picture) const
{
    const auto& [corners, kind] = triangle;
    const Point normal = Normalized(Cross(corners[1] - corners[0], corners[2] - corners[0]));
    Triangle painted{MakeVertex(corners[0], normal), MakeVertex(corners[1], normal), MakeVertex(corners[2], normal)};
    if (kind == Dual::kAnyKind)
    {
        Split(painted, normal, picture);
        return;
    }
    const qdvColorData color = m_kinds.Get(kind).color;
    for (PictureVertex& vertex : painted)
    {
        vertex.color = color;
        vertex.kind = kind;
    }
    picture.push_back(painted);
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
    SurfaceLook look{.color = m_visualizer.GetVertexColor(data, place, m_sources)};
    const qdvToolMove* const move =
        m_options.Needs(~0u) ? m_sources.simulation.GetMoveList().FindMove(data.GetMove()) : nullptr;
    if (move && m_options.Needs(Options::RequestOperationIdAttributes))
        look.operation = move->GetParameters().operation;
    if (move && m_options.Needs(Options::RequestToolIdAttributes))
        look.tool = m_sources.simulation.GetToolList().GetToolOfMove(*move).GetCustomId();
    if (move && m_options.Needs(Options::RequestModeIdAttributes))
        look.mode = static_cast<std::int32_t>(move->GetParameters().moveId);
    if (m_options.Needs(Options::RequestChunkIdAttributes))
        look.chunk = data.chunkId;
    if (m_options.Needs(Options::RequestCollisionAttributes))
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
    const qdvVertexData known = FindSurfaceData(m_whole, place, normal);
    data.chunkId = known.chunkId;
    data.gougeExcess = known.gougeExcess;
}

PictureVertex SurfacePainter::MakeVertex(const Point& place, const Point& faceNormal) const
{
    constexpr float kSmooth = 0.9f; // the cosine of the largest angle between a triangle and the surface it shows
    qdvVertexData data = FindData(place, faceNormal);
    if (!(Dot(data.normal, faceNormal) > kSmooth))
        data.normal = faceNormal;
    const Dual::SurfaceKind kind = FindKindOfData(data, place);
    return {place, data.normal, m_kinds.Get(kind).color, kind};
}

/// Returns whether the whole triangle has come to the picture as it is.
bool SurfacePainter::Split(const Triangle& triangle, const Point& normal, Picture& picture) const
{
    const auto& [a, b, c] = triangle;
    const std::array<float, 3> lengths{
        Length(b.position - a.position), Length(c.position - b.position), Length(a.position - c.position)};
    const auto longest = std::ranges::max_element(lengths) - lengths.begin();
    const bool isUniform = a.kind == b.kind && b.kind == c.kind;
    if (lengths[longest] <= (isUniform ? m_coarse : m_fine))
    {
        const bool isShown = IsShown(triangle, normal);
        if (isShown)
            picture.push_back(triangle);
        return isShown;
    }
    const PictureVertex& from = triangle[longest];
    const PictureVertex& to = triangle[(longest + 1) % 3];
    const PictureVertex& opposite = triangle[(longest + 2) % 3];
    const PictureVertex middle = MakeVertex((from.position + to.position) * 0.5f, normal);
    const std::size_t first = picture.size();
    const bool isFirstWhole = Split({from, middle, opposite}, normal, picture);
    const bool isSecondWhole = Split({middle, to, opposite}, normal, picture);
    if (!isUniform || !isFirstWhole || !isSecondWhole || !LooksAlike(triangle, middle))
        return false;
    picture.resize(first);
    picture.push_back(triangle);
    return true;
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
