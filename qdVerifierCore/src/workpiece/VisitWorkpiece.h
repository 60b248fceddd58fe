#pragma once

#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"

#include <type_traits>

namespace Verifier
{
/// Calls the function that fits the model of the stock.
template <class Workpiece, class FieldFunction, class ExtFieldFunction>
void VisitWorkpiece(Workpiece& workpiece, const FieldFunction& onField, const ExtFieldFunction& onExtField)
{
    using Field = std::conditional_t<std::is_const_v<Workpiece>, const qdvFieldWorkpiece, qdvFieldWorkpiece>;
    if (auto* const extended = workpiece.FindExtended())
        onExtField(*extended);
    else
        onField(static_cast<Field&>(workpiece));
}
} // namespace Verifier
