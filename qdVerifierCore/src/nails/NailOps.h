#pragma once

#include "qdVerifierCore/src/nails/qdvNail.h"

#include <functional>
#include <utility>

namespace Verifier
{
struct qdvNailSetParameters;
}

/// Changes of one nail. The two data records of a cut describe the surface that it leaves at its lower and upper end;
/// the operations may adjust them. One thread at a time works on a nail.
namespace Verifier::NailOps
{
/// The points [first, last) of a nail.
using Range = std::pair<qdvNail::iterator, qdvNail::iterator>;
using RangeObserver = std::function<void(Range)>;

/// Removes the material between two heights. Returns whether the nail changed.
bool Subtract(qdvNail& nail, float low, float high, qdvVertexData& lowData, qdvVertexData& highData,
    const qdvNailSetParameters& parameters);

/// Fills the nail between two heights. The observer sees the points that are about to change.
bool Add(qdvNail& nail, float low, float high, qdvVertexData& lowData, qdvVertexData& highData,
    const qdvNailSetParameters& parameters, const RangeObserver& observer = {});

/// Reports what `Subtract` would take and changes nothing.
bool ReportSubtract(qdvNail& nail, float low, float high, qdvVertexData& lowData, qdvVertexData& highData,
    const qdvNailSetParameters& parameters, const RangeObserver& observer = {});

/// A removal that belongs to no move.
bool SubtractDefault(qdvNail& nail, float low, float high);

/// Cuts away what lies outside two heights.
void ClipNailPoints(qdvNail& nail, float minimum, float maximum);

/// Whether a removal makes sense: not upside down, and with normals that point out of the material. Slight faults are
/// mended.
bool CheckSubtractInterval(float low, float& high, qdvVertexData& lowData, qdvVertexData& highData);

/// The points that a removal takes or moves.
Range FindAffectedRange(qdvNail& nail, float low, float high, float tolerance);

/// Extends a range to whole intervals of material.
Range WidenToWholeIntervals(Range range, qdvNail& nail);

bool IsInsideMaterial(const qdvNail& nail, float height);

void FlipNormal(qdvSurfaceElement& point);
inline bool HasDownwardNormal(const qdvSurfaceElement& point)
{
    return point.data.normal.z < 0;
}
} // namespace Verifier::NailOps
