#pragma once

namespace Verifier
{
class qdvToolTrace;
struct SelectedMove;

/// What the details of a move show in their collapsing sections.
namespace MoveSections
{
/// What each part of the tool was to do, and how near it may come to the material.
void DrawTool(const SelectedMove& selected);

void DrawTrace(const qdvToolTrace& trace);

/// What the simulation of the move told.
void DrawResults(const SelectedMove& selected);
} // namespace MoveSections
} // namespace Verifier
