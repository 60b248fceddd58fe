#include "qdVerifierCore/src/collision/MeasureClearance.h"

#include "qdVerifierCore/src/collision/MeasureNails.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

namespace Verifier
{
std::vector<Clearance> MeasureClearance(
    qdvExtFieldWorkpiece& workpiece, const cadcam::TriangleTree& mesh, const MATH::Frame<float>& placement, float reach)
{
    using Point = cadcam::qdTPoint3d<float>;
    using Box = qdvListSurface::AlignedBox;
    workpiece.FlushChanges();
    const Box material = workpiece.GetLastComputedBoundingBox({}); // or more
    if (!material.IsValid())
        return {};

    const float width = reach + workpiece.GetPrecision(); // there is some material around the nails
    Box region;                                           // what of the material anything of the mesh can reach
    for (const cadcam::TriangleTree::Triangle& triangle : mesh.GetTriangles())
    {
        Box box;
        for (const Point& corner : triangle.corners)
            box.Extend(placement.Transform(corner));
        box = box.Grown(width);
        if (!box.Overlaps(material))
            continue;
        box.Intersect(material);
        region.Extend(box);
    }
    if (!region.IsValid())
        return {};

    const MATH::Frame<float> toMesh = placement.Inverse();
    const auto place = [&toMesh](MaterialAroundNails::ConvexBody& body, auto& placed)
    {
        for (const Point& corner : body.GetCorners())
            placed.emplace_back(toMesh.Transform(corner));
    };
    return MeasureNails(workpiece, region.Grown(workpiece.GetNailTolerance()), mesh, place, reach);
}
} // namespace Verifier
