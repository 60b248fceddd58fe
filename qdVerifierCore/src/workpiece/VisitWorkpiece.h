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
    constexpr bool kIsConst = std::is_const_v<Workpiece>;
    if (workpiece.IsExtendedModel())
        onExtField(
            static_cast<std::conditional_t<kIsConst, const qdvExtFieldWorkpiece, qdvExtFieldWorkpiece>&>(workpiece));
    else
        onField(static_cast<std::conditional_t<kIsConst, const qdvFieldWorkpiece, qdvFieldWorkpiece>&>(workpiece));
}
} // namespace Verifier
