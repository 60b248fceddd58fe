/*
 * Turns an error number into an exception with a readable text, by looking the number up in a
 * single table and handing both to the base class.
 */
#include "qdVerifierUtil/src/interface/qdVerifierException.h"

namespace
{
// A new value of `Error` needs a row here, or its exception carries only the fallback text. The
// rows 3316 to 3320 have no enumerator, so those codes come in as plain numbers.
constexpr misc::qdMessageRow kMessages[] = {
    {3310, L"2d contour for revolved stock contains invalid element."},
    {3311, L"Contour with mix of arcs/lines and subcontours found."},
    {3312, L"2d contour for revolved stock is not continuous."},
    {3313, L"2d contour for revolved stock has self-intersections."},
    {3314, L"2d contour for revolved stock must satisfy y>=0."},
    {3315, L"2d contour for revolved stock may only be open at y=0."},
    {3316, L"found no end of infinite intersections (odd)."},
    {3317, L"found no end of infinite intersections (even)."},
    {3318, L"unidentified intersection type."},
    {3319, L"Odd number of intersections."},
    {3320, L"Could not determine intersection multiplicity."},
    {3321, L"SetStockRevolved: Could not process empty contour."},
    {3323, L"Found an open polyline. Cannot check if points are inside / outside of this polyline."},
    {3325, L"Out of memory."},
    {3326, L"Invalid restore point."},
    {4624, L"Cannot enable eccentric tool spindle axis with zero axis direction."},
};
}

// A code without a row, such as 3322, keeps its number.
qdVerifierException::qdVerifierException(std::uint32_t code, const misc::qdException* previous)
    : qdExceptionBase(code, misc::FindMessage(kMessages, code, L"Unknown error."), previous)
{
}
