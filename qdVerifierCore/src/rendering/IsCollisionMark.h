#pragma once

namespace Verifier
{
class qdvSimulationList;
struct qdvVertexData;

/// Whether a part of the tool that must not touch anything was there.
bool IsCollisionMark(const qdvVertexData& data, const qdvSimulationList& simulation);
} // namespace Verifier
