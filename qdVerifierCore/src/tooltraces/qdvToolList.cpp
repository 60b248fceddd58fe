/*
 * Keeps null pointers from being appended and checks each index before a tool is looked up, also
 * when it comes from a move.
 */
#include "qdVerifierCore/src/tooltraces/qdvToolList.h"

#include "foundation/Require.h"
#include "qdVerifierCore/src/tooltraces/qdvToolMove.h"

namespace Verifier
{
qdvToolList::qdvToolList() : qdvRestorableList("Verifier::qdvToolList") {}

void qdvToolList::AppendTool(const misc::qdAutoPointer<qdvTool>& tool)
{
    misc::Require(tool, "Verifier::qdvToolList::AppendTool: Can't append null-pointer to tool-list!");
    Append(tool);
}

qdvTool& qdvToolList::GetTool(std::uint64_t index) const
{
    misc::Require(index < GetCount(), "Could not get tool-entry from tool-list! Index is not valid!");
    // Being const protects only the list; the tools lie behind pointers, and callers may change
    // them.
    return *GetItems()[index];
}

qdvTool& qdvToolList::GetToolOfMove(const qdvToolMove& move) const
{
    return GetTool(move.GetParameters().cutToolIndex);
}
} // namespace Verifier
