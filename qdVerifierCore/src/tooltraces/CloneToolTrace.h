#pragma once

#include <memory>

namespace Verifier
{
class qdvToolTrace;

/// Copies a trace whose kind the caller doesn't know.
std::unique_ptr<qdvToolTrace> CloneToolTrace(const qdvToolTrace& trace);
} // namespace Verifier
