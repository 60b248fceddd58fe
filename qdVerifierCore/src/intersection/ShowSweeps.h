#pragma once

#include "geometry2d/regions/qd2dRegion.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdverifiermath/Frame.h"

#include <optional>
#include <span>

namespace Verifier
{
/// Shapes for whoever looks for a fault in how moves cut. They appear when their settings want them, and stay until the
/// engine is reset.
namespace qdvMoveIntersection
{
struct LinearizedToolTrace;
struct Parameters;

/// What an element takes beside an axis that something turns about: red when it met material.
void ShowTurnedRegion(
    const cadcam::qd2dRegion& region, const qdvSpindleAxis& axis, const Parameters& parameters, bool hasCut);

/// An element whose body sweeps such a region, at both ends of its way. ExportMeshTools writes it to a file, too.
void ShowTurnedBody(const qdvGeneralLinearToolTrace& way, const Parameters& parameters);

/// An element of revolution where its last pass has ended, red when that was a check.
void ShowRevolvedElement(const MATH::Frame<float>& end, const Parameters& parameters);

/// The box around what a mesh sweeps, green when it met material, and the mesh at both ends of its way.
void ShowMeshSweep(const qdvGeneralLinearToolTrace& way, const Parameters& parameters, bool hasCut);

/// The way of a wheel along a thread, and the wheel after each piece of it.
void ShowGrinding(const LinearizedToolTrace& segments, const Parameters& parameters);

/// A way that was searched for collisions, and the tool where the first one begins.
void ShowCollision(const qdvTool& tool, std::span<const qdvGeneralLinearToolTrace> way,
    const std::optional<MATH::Frame<float>>& collision);
} // namespace qdvMoveIntersection
} // namespace Verifier
