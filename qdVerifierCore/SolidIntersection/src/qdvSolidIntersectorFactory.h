#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorCollection.h"

namespace Verifier
{
class qdvHeightField2d;
class qdvListSurface;
class qdvRevolvedToolElementProfileData;

/// Makes the intersectors that cut a tool element.
namespace qdvSolidIntersectorFactory
{
/// For a height field: one intersector for every convex solid of the element. The options' offset grows or shrinks
/// them.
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
