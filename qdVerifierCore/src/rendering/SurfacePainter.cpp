#include "qdVerifierCore/src/rendering/SurfacePainter.h"

#include "qdVerifierCore/src/rendering/GetShownSpace.h"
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
        { return corner.color == middle.color && Dot(corner.normal, middle.normal) > kSameDirection; });
}
} // namespace

SurfacePainter::SurfacePainter(const qdvWorkpiece& workpiece, const qdvWorkpiece& whole,
    const qdvVertexDataVisualizer& visualizer, const qdvVertexDataVisualizer::Sources& sources)
    : m_workpiece(workpiece),
      m_whole(whole),
      m_visualizer(visualizer),
      m_sources(sources),
      m_fine(workpiece.GetPrecision()),
      m_coarse(std::max(m_fine, workpiece.GetMaxExtent() / kParts)),
      m_hidesInitialSurface(qdDebugSettings::GetHideInitialSurface()),
      m_shownSpace(GetShownSpace())
{
}

void SurfacePainter::Paint(const Corners& corners, Picture& picture) const
{
    const Point normal = Normalized(Cross(corners[1] - corners[0], corners[2] - corners[0]));
    Split({MakeVertex(corners[0], normal), MakeVertex(corners[1], normal), MakeVertex(corners[2], normal)}, normal,
        picture);
}

qdvVertexData SurfacePainter::FindData(const Point& place, const Point& faceNormal) const
{
    qdvVertexData data = FindSurfaceData(m_workpiece, place, faceNormal);
    if (&m_workpiece != &m_whole)
    {
        const qdvVertexData known = FindSurfaceData(m_whole, place, faceNormal);
        data.chunkId = known.chunkId;
        data.gougeExcess = known.gougeExcess;
    }
    return data;
}

PictureVertex SurfacePainter::MakeVertex(const Point& place, const Point& faceNormal) const
{
    constexpr float kSmooth = 0.9f; // the cosine of the largest angle between a triangle and the surface it shows
    qdvVertexData data = FindData(place, faceNormal);
    if (!(Dot(data.normal, faceNormal) > kSmooth))
        data.normal = faceNormal;
    return {place, data.normal, m_visualizer.GetVertexColor(data, place, m_sources)};
}

/// Returns whether the whole triangle has come to the picture as it is.
bool SurfacePainter::Split(const Triangle& triangle, const Point& normal, Picture& picture) const
{
    const auto& [a, b, c] = triangle;
    const std::array<float, 3> lengths{
        Length(b.position - a.position), Length(c.position - b.position), Length(a.position - c.position)};
    const auto longest = std::ranges::max_element(lengths) - lengths.begin();
    const bool isUniform = a.color == b.color && b.color == c.color;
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
    const qdvVertexData data = FindData((a.position + b.position + c.position) / 3, normal);
    return (!m_hidesInitialSurface || data.HasMove()) && !m_sources.hiddenChunks.contains(data.chunkId);
}
} // namespace Verifier
