#include "qdVerifierCore/src/rendering/StockPicture.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdOpenMPParams.h"
#include "qdVerifierCore/src/rendering/FindSurfaceData.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"

namespace Verifier
{
Picture MakeStockPicture(
    qdvWorkpiece& workpiece, const qdvVertexDataVisualizer& visualizer, const qdvVertexDataVisualizer::Sources& sources)
{
    using Point = cadcam::qdTPoint3d<float>;
    constexpr float kSmooth = 0.9f; // the cosine of the largest angle between a triangle and the surface it shows

    Picture picture;
    qdvTriangulator::Create(workpiece, 0)
        ->Triangulate(
            [&picture](std::span<const qdvTriangulator::Triangle> triangles)
            {
                for (const auto& [a, b, c] : triangles)
                {
                    const Point normal = Normalized(Cross(b - a, c - a));
                    picture.push_back({{{a, normal, {}}, {b, normal, {}}, {c, normal, {}}}});
                }
            });

    constexpr std::size_t kPortion = 1024;
    const auto portionCount = static_cast<std::int32_t>((picture.size() + kPortion - 1) / kPortion);
    misc::ParallelFor(qdOpenMPParams::GetThreadCount(), portionCount,
        [&](std::int32_t portion)
        {
            const std::size_t first = portion * kPortion;
            for (std::size_t i = first; i < std::min(first + kPortion, picture.size()); ++i)
                for (PictureVertex& vertex : picture[i])
                {
                    const qdvVertexData data = FindSurfaceData(workpiece, vertex.position, vertex.normal);
                    vertex.color = visualizer.GetVertexColor(data, sources);
                    if (Dot(data.normal, vertex.normal) > kSmooth)
                        vertex.normal = data.normal;
                }
        });
    return picture;
}
} // namespace Verifier
