#pragma once

/// The tolerances of the swept solids. They only absorb rounding errors.
///
/// Tools often touch grid lines exactly, as programs use round numbers. That isn't decided here: nails stand 1.4 to 3.7
/// thousandths of their distance beside their grid lines, which is much more than any of these tolerances.
namespace Verifier::SI
{
/// How far each of two adjoining pieces of a surface, parts of a solid or steps of a move reaches into the other, so
/// that rounding leaves no nail between them. It is a share of the distance between nails, so it fits millimetres and
/// inches alike.
constexpr double kOverlap = 1e-4;

/// By how much a search for nails may exceed its range. The nails that it finds are measured afterwards.
constexpr double kSearchMargin = 1e-5;

/// The horizontal part that an exactly vertical path or axis gets, as a share of its length. Formulas divide by this
/// part; with 0, results that should only be very far away would be infinite or undefined.
constexpr double kUpright = 1e-9;

/// Paths with a shorter horizontal part count as vertical.
constexpr double kShortestPath = 1e-6;

/// Directions count as parallel, or as perpendicular, if the sine or the cosine of their angle is smaller. Formulas
/// would divide by it.
constexpr double kParallel = 1e-12;
} // namespace Verifier::SI
