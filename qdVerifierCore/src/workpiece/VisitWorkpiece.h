#pragma once

#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"

#include <type_traits>

namespace Verifier
{
/// Calls the function for the stock's kind, height field or extended field, and returns its result.
template <class Workpiece, class FieldFunction, class ExtFieldFunction>
auto VisitWorkpiece(Workpiece& workpiece, const FieldFunction& onField, const ExtFieldFunction& onExtField)
{
    using Field = std::conditional_t<std::is_const_v<Workpiece>, const qdvFieldWorkpiece, qdvFieldWorkpiece>;
    auto* const extended = workpiece.FindExtended();
    return extended ? onExtField(*extended) : onField(static_cast<Field&>(workpiece));
}
} // namespace Verifier
