#include "qdVerifierCore/src/tooltraces/qdvToolList.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/tooltraces/qdvToolMove.h"

namespace Verifier
{
qdvToolList::qdvToolList() : qdvRestorableList("Verifier::qdvToolList") {}

void qdvToolList::AppendTool(const misc::qdAutoPointer<qdvTool>& tool)
{
    if (!tool)
        misc::ThrowException("Verifier::qdvToolList::AppendTool: Can't append null-pointer to tool-list!");
    Append(tool);
}

qdvTool& qdvToolList::GetTool(std::uint64_t index) const
{
    if (index >= GetCount())
        misc::ThrowException("Could not get tool-entry from tool-list! Index is not valid!");
    return *GetItems()[index];
}

qdvTool& qdvToolList::GetToolOfMove(const qdvToolMove& move) const
{
    return GetTool(move.GetParameters().cutToolIndex);
}
} // namespace Verifier
