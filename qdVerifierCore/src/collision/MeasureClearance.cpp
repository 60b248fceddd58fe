/*
 * Measures a placed mesh against the stock where the two can come within reach of each other. It
 * first narrows the work to a box, then lets one meter take in both the mesh inside the material
 * and the surface of the stock near it. Triangles of the stock are moved into the frame of the
 * mesh, so that its tree can be used as it is.
 */
#include "qdVerifierCore/src/collision/MeasureClearance.h"

#include "qdVerifierCore/src/collision/ClearanceMeter.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>

namespace Verifier
{
std::vector<Clearance> MeasureClearance(
    qdvExtFieldWorkpiece& workpiece, const cadcam::TriangleTree& mesh, const MATH::Frame<float>& placement, float reach)
{
    using Point = cadcam::qdTPoint3d<float>;
    using Box = qdvListSurface::AlignedBox;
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
        // With material from 0 to 100, a width of 2 and a triangle from 95 to 130, the box is 93
        // to 132, of which 93 to 100 counts.
        box = box.Grown(width);
        if (!box.Overlaps(material))
            continue;
        box.Intersect(material);
        region.Extend(box);
    }
    if (!region.IsValid())
        return {};

    const MATH::Frame<float> toMesh = placement.Inverse();
    const auto place = [&toMesh](const ClearanceMeter::Corners& triangle, const ClearanceMeter::Measure& measure)
    {
        ClearanceMeter::Corners placed;
        std::ranges::transform(triangle, placed.begin(),
            [&](const auto& corner) { return cadcam::TriangleTree::ExactPoint(toMesh.Transform(Point(corner))); });
        measure(triangle, placed);
    };
    ClearanceMeter meter(workpiece, reach);
    meter.MeasureInside(mesh, placement);
    meter.MeasureSurface(region.Grown(workpiece.GetNailTolerance()), mesh, place);
    return meter.GetAll();
}
} // namespace Verifier
