#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/history/qdvRestorableList.h"
#include "qdVerifierCore/src/names/Declarations.h"

namespace Verifier
{
/// All tools that a simulation ever used. Moves name their tool by the index in this list.
class qdvToolList : public qdvRestorableList<misc::qdAutoPointer<qdvTool>>
{
public:
    qdvToolList();

    std::uint64_t GetCount() const { return GetItems().size(); }
    bool IsEmpty() const { return GetItems().empty(); }

    void AppendTool(const misc::qdAutoPointer<qdvTool>& tool);

    /// Both throw for an index outside the list.
    qdvTool& GetTool(std::uint64_t index) const;
    qdvTool& GetToolOfMove(const qdvToolMove& move) const;
};
} // namespace Verifier
