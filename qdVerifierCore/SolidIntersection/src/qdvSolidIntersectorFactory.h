#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorCollection.h"

namespace cadcam
{
template <class T>
class qd2dContour;
}

namespace Verifier
{
class qdvHeightField2d;
class qdvListSurface;
class qdvRevolvedToolElementProfileData;

/// Makes the intersectors that cut a tool element.
namespace qdvSolidIntersectorFactory
{
/// For a tool that stands upright over a height field: one intersector for every part of the profile that is wider than
/// those below it. The options' offset grows or shrinks the parts. Throws for a profile that is not convex from below.
misc::qdAutoPointer<qdvSolidIntersectorCollection> CreateOld3axIntersectors(
    const qdvSolidIntersectorStaticOptions& options, const cadcam::qd2dContour<double>& profile,
    qdvHeightField2d& field);

/// For any tool over a height field: one intersector for every convex solid of the element.
misc::qdAutoPointer<qdvSolidIntersectorCollection> CreateOneSidedIntersector(
    const qdvSolidIntersectorStaticOptions& options, const qdvRevolvedToolElementProfileData& profile,
    qdvHeightField2d& field);

/// The same for the nails of the extended model.
misc::qdAutoPointer<qdvSolidIntersectorCollection> CreateTwoSidedIntersectors(
    const qdvSolidIntersectorStaticOptions& options, const qdvRevolvedToolElementProfileData& profile,
    qdvListSurface& board);

/// How far walls may be from the concave arcs that they stand for, on a grid of that spacing.
double GetContourTolerance(float spacing, float cuttingTolerance);
} // namespace qdvSolidIntersectorFactory
} // namespace Verifier
