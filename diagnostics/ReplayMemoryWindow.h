#pragma once

#include "diagnostics/OverlayWindow.h"

#include <memory>
#include <vector>

namespace Verifier
{
class qdvReplayProfile;

/// Shows how much memory the steps of a replayed log needed: a bar for each step that needed more or less than the one
/// before it.
class ReplayMemoryWindow final : public OverlayWindow
{
public:
    explicit ReplayMemoryWindow(OverlayState& state) : OverlayWindow(state, "ZRB Memory Usage", 400) {}

private:
    void DrawContent() override;
    void DrawHint() const;
    void TakeNewSteps();
    std::size_t DrawBars(float height) const;
    void DescribeBar(std::size_t bar) const;

    std::shared_ptr<const qdvReplayProfile> m_profile; ///< that the bars show
    std::size_t m_stepCount = 0;                       ///< that were looked at
    std::vector<std::size_t> m_bars;                   ///< their steps
    int m_firstBar = 0;                                ///< that is shown
};
} // namespace Verifier
