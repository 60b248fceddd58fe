#pragma once

#include "geometry2d/regions/qd2dRegion.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdverifiermath/Frame.h"

#include <optional>
#include <span>

namespace Verifier
{
/// Debug drawings of what moves sweep (see `docs/finding-a-fault.md`). Each has a setting that turns it on. They stay
/// until the engine is reset.
namespace qdvMoveIntersection
{
struct LinearizedToolTrace;
struct Parameters;

/// The region that an element sweeps beside a turning axis; red if it met material.
void ShowTurnedRegion(
    const cadcam::qd2dRegion& region, const qdvSpindleAxis& axis, const Parameters& parameters, bool hasCut);

/// An element that sweeps such a region, at both ends of its movement. With `ExportMeshTools` it is also written to a
/// file.
void ShowTurnedBody(const qdvGeneralLinearToolTrace& way, const Parameters& parameters);

/// A revolved element at the end of its last movement; red if that was a collision check.
void ShowRevolvedElement(const MATH::Frame<float>& end, const Parameters& parameters);

/// The box around what a mesh sweeps, green if it met material, and the mesh at both ends of its movement.
void ShowMeshSweep(const qdvGeneralLinearToolTrace& way, const Parameters& parameters, bool hasCut);

/// The path of a grinding wheel along a thread, and the wheel after each piece of it.
void ShowGrinding(const LinearizedToolTrace& segments, const Parameters& parameters);

/// A movement that was searched for collisions, and the tool at the beginning of the first one.
void ShowCollision(const qdvTool& tool, std::span<const qdvGeneralLinearToolTrace> way,
    const std::optional<MATH::Frame<float>>& collision);
} // namespace qdvMoveIntersection
} // namespace Verifier
