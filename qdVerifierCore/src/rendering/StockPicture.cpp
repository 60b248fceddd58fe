#include "qdVerifierCore/src/rendering/StockPicture.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdOpenMPParams.h"
#include "qdVerifierCore/src/rendering/FindSurfaceData.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
namespace
{
using Point = cadcam::qdTPoint3d<float>;
using Triangle = std::array<PictureVertex, 3>;

/// Colours triangles, and cuts them into smaller ones where the colours change within them.
class Painter
{
public:
    Painter(const qdvWorkpiece& workpiece, const qdvVertexDataVisualizer& visualizer,
        const qdvVertexDataVisualizer::Sources& sources)
        : m_workpiece(workpiece),
          m_visualizer(visualizer),
          m_sources(sources),
          m_fine(workpiece.GetPrecision()),
          m_coarse(std::max(m_fine, workpiece.GetMaxExtent() / kParts)),
          m_hidesInitialSurface(qdDebugSettings::GetHideInitialSurface())
    {
        if (qdDebugSettings::GetClipDisplay())
            m_shownSpace = {{qdDebugSettings::GetDisplayMinX(), qdDebugSettings::GetDisplayMinY(),
                                qdDebugSettings::GetDisplayMinZ()},
                {qdDebugSettings::GetDisplayMaxX(), qdDebugSettings::GetDisplayMaxY(),
                    qdDebugSettings::GetDisplayMaxZ()}};
    }

    void Paint(const qdvTriangulator::Triangle& corners, Picture& picture) const
    {
        const Point normal = Normalized(Cross(corners[1] - corners[0], corners[2] - corners[0]));
        Split({MakeVertex(corners[0], normal), MakeVertex(corners[1], normal), MakeVertex(corners[2], normal)}, normal,
            picture);
    }

private:
    static constexpr float kFar = geom::TAlignedBox3<float>::kFar;
    static constexpr float kParts = 128; ///< of the stock; colours that come and go within one may be missed

    PictureVertex MakeVertex(const Point& place, const Point& faceNormal) const
    {
        constexpr float kSmooth = 0.9f; // the cosine of the largest angle between a triangle and the surface it shows
        const qdvVertexData data = FindSurfaceData(m_workpiece, place, faceNormal);
        const bool isSmooth = Dot(data.normal, faceNormal) > kSmooth;
        return {place, isSmooth ? data.normal : faceNormal, m_visualizer.GetVertexColor(data, m_sources)};
    }

    void Split(const Triangle& triangle, const Point& normal, Picture& picture) const
    {
        const auto& [a, b, c] = triangle;
        const std::array<float, 3> lengths{
            Length(b.position - a.position), Length(c.position - b.position), Length(a.position - c.position)};
        const auto longest = std::ranges::max_element(lengths) - lengths.begin();
        const bool isUniform = a.color == b.color && b.color == c.color;
        if (lengths[longest] <= (isUniform ? m_coarse : m_fine))
        {
            if (IsShown(triangle, normal))
                picture.push_back(triangle);
            return;
        }
        const PictureVertex& from = triangle[longest];
        const PictureVertex& to = triangle[(longest + 1) % 3];
        const PictureVertex& opposite = triangle[(longest + 2) % 3];
        const PictureVertex middle = MakeVertex((from.position + to.position) * 0.5f, normal);
        Split({from, middle, opposite}, normal, picture);
        Split({middle, to, opposite}, normal, picture);
    }

    /// Settings for debugging hide what lies outside a box, and what no move has touched.
    bool IsShown(const Triangle& triangle, const Point& normal) const
    {
        const auto& [a, b, c] = triangle;
        if (!m_shownSpace.Contains(a.position) || !m_shownSpace.Contains(b.position) ||
            !m_shownSpace.Contains(c.position))
            return false;
        return !m_hidesInitialSurface ||
               FindSurfaceData(m_workpiece, (a.position + b.position + c.position) / 3, normal).HasMove();
    }

    const qdvWorkpiece& m_workpiece;
    const qdvVertexDataVisualizer& m_visualizer;
    const qdvVertexDataVisualizer::Sources& m_sources;
    float m_fine;
    float m_coarse;
    bool m_hidesInitialSurface;
    geom::TAlignedBox3<float> m_shownSpace{{-kFar, -kFar, -kFar}, {kFar, kFar, kFar}};
};
} // namespace

Picture MakeStockPicture(
    qdvWorkpiece& workpiece, const qdvVertexDataVisualizer& visualizer, const qdvVertexDataVisualizer::Sources& sources)
{
    std::vector<qdvTriangulator::Triangle> triangles;
    qdvTriangulator::Create(workpiece, 0)
        ->Triangulate([&triangles](std::span<const qdvTriangulator::Triangle> more)
            { triangles.insert(triangles.end(), more.begin(), more.end()); });

    constexpr std::size_t kPortion = 256;
    const Painter painter(workpiece, visualizer, sources);
    std::vector<Picture> portions((triangles.size() + kPortion - 1) / kPortion);
    misc::ParallelFor(qdOpenMPParams::GetThreadCount(), static_cast<std::int32_t>(portions.size()),
        [&](std::int32_t portion)
        {
            const std::size_t first = portion * kPortion;
            for (std::size_t i = first; i < std::min(first + kPortion, triangles.size()); ++i)
                painter.Paint(triangles[i], portions[portion]);
        });

    Picture picture;
    for (const Picture& portion : portions)
        picture.insert(picture.end(), portion.begin(), portion.end());
    return picture;
}
} // namespace Verifier
