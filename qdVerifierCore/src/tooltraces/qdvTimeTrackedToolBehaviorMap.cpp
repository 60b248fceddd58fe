#include "qdVerifierCore/src/tooltraces/qdvTimeTrackedToolBehaviorMap.h"

#include "foundation/qdException.h"

namespace Verifier
{
namespace
{
const VerifierUtil::qdvToolBehavior& Defined(const VerifierUtil::qdvToolBehavior* behavior, const char* message)
{
    if (!behavior)
        misc::ThrowException(message);
    return *behavior;
}
} // namespace

qdvTimeTrackedToolBehaviorMap::qdvTimeTrackedToolBehaviorMap()
    : m_newTool("Verifier::qdvTimeTrackedToolBehaviorMap::TimeTrackedMap")
{
}

bool qdvTimeTrackedToolBehaviorMap::SetBehavior(
    std::int32_t toolIndex, std::uint64_t moveIndex, const Behavior& behavior)
{
    return m_tools.try_emplace(toolIndex, m_newTool).first->second.SetValue(moveIndex, behavior);
}

auto qdvTimeTrackedToolBehaviorMap::Get(std::int32_t toolIndex, std::uint64_t moveIndex) const -> const Behavior&
{
    const auto tool = m_tools.find(toolIndex);
    return Defined(tool == m_tools.end() ? nullptr : tool->second.FindValue(moveIndex),
        "Verifier::qdvTimeTrackedToolBehaviorMap::Get: Tool behavior is not defined yet.");
}

auto qdvTimeTrackedToolBehaviorMap::GetLast(std::int32_t toolIndex) const -> const Behavior&
{
    const auto tool = m_tools.find(toolIndex);
    return Defined(tool == m_tools.end() ? nullptr : tool->second.FindLastValue(),
        "Verifier::qdvTimeTrackedToolBehaviorMap::GetLast: Tool behavior is not defined yet.");
}

void qdvTimeTrackedToolBehaviorMap::DiscardFrom(std::uint64_t moveIndex)
{
    for (auto& [toolIndex, history] : m_tools)
        history.DiscardFrom(moveIndex);
}

void qdvTimeTrackedToolBehaviorMap::Clear()
{
    m_tools.clear();
    m_newTool.Clear();
}

void qdvTimeTrackedToolBehaviorMap::CreateRestorePoint(std::int64_t time)
{
    m_newTool.CreateRestorePoint(time);
    for (auto& [toolIndex, history] : m_tools)
        history.CreateRestorePoint(time);
}

void qdvTimeTrackedToolBehaviorMap::Restore(std::int64_t time)
{
    m_newTool.Restore(time);
    for (auto& [toolIndex, history] : m_tools)
        history.Restore(time);
}

void qdvTimeTrackedToolBehaviorMap::RemoveRestorePoint(std::int64_t time)
{
    m_newTool.RemoveRestorePoint(time);
    for (auto& [toolIndex, history] : m_tools)
        history.RemoveRestorePoint(time);
}

void qdvTimeTrackedToolBehaviorMap::RemoveAllRestorePoints()
{
    m_newTool.RemoveAllRestorePoints();
    for (auto& [toolIndex, history] : m_tools)
        history.RemoveAllRestorePoints();
}

bool qdvTimeTrackedToolBehaviorMap::HasChangesSinceRestorePoint() const
{
    return std::ranges::any_of(m_tools, [](const auto& tool) { return tool.second.HasChangesSinceRestorePoint(); });
}
} // namespace Verifier
