#pragma once

#include "cadio/moves/qdMoveAttributeValues.h"

#include <optional>

namespace cadcam
{
/// What a toolpath file can attach to single moves. It gives most of it no name.
struct qdTPMoveAttributes
{
    std::optional<qdMovePairValue> pair;
    std::optional<qdMoveLatePairValue> latePair;
    std::optional<double> firstNumber;
    bool isMarked = false;
    std::optional<double> secondNumber;
    std::optional<qdMoveFourFlagsValue> fourFlags;
    std::optional<qdMoveFlagSetValue> flagSet;
    std::optional<qdMoveAdaptiveRoughReport> adaptiveRoughReport;
};
} // namespace cadcam
