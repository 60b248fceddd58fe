#pragma once

#include "qdVerifierCore/src/history/ChangeMap.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"

#include <map>

namespace Verifier
{
/// Which behavior each tool of the tool list had from which move on.
class qdvTimeTrackedToolBehaviorMap
{
public:
    using Behavior = VerifierUtil::qdvToolBehavior;
    using History = ChangeMap<Behavior>;

    qdvTimeTrackedToolBehaviorMap();

    /// Lets the behavior hold from that move on; returns whether anything changed.
    bool SetBehavior(std::int32_t toolIndex, std::uint64_t moveIndex, const Behavior& behavior);

    /// Both throw for a tool that had no behavior by then. The references hold until the map changes.
    const Behavior& Get(std::int32_t toolIndex, std::uint64_t moveIndex) const;
    const Behavior& GetLast(std::int32_t toolIndex) const;

    const std::map<std::int32_t, History>& GetHistories() const { return m_tools; } ///< by tool

    /// The moves from that one on are gone: the last behaviors hold for the next one.
    void DiscardFrom(std::uint64_t moveIndex);
    void Clear();

    void CreateRestorePoint(std::int64_t time);
    void Restore(std::int64_t time);
    void RemoveRestorePoint(std::int64_t time);
    void RemoveAllRestorePoints();
    bool HasChangesSinceRestorePoint() const;

private:
    std::map<std::int32_t, History> m_tools;

    /// Never changes but has all restore points. New tools begin as its copy, so that they had no behavior at any.
    History m_newTool;
};
} // namespace Verifier
