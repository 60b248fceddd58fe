#pragma once

#include "qdVerifierUtil/src/interface/qdExperimentalTypes.h"

#include <map>

namespace Verifier
{
class qdvSimulationList;

/// Tools by index, and straight moves by the host's numbers.
struct ToolsAndMoves
{
    std::map<std::int32_t, VerifierUtil::ToolRecord> tools;
    std::map<std::int32_t, VerifierUtil::MoveRecord> moves;
};

ToolsAndMoves DescribeToolsAndMoves(const qdvSimulationList& simulation);

/// The host's numbers are whole ones, but come as floats.
std::int32_t ToMoveNumberOfHost(float moveId);
} // namespace Verifier
