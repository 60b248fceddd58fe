/*
 * Shows the debug overlay and hands window messages to it while its setting isn't 0. Drawing the
 * windows or the engagement map creates the overlay on first need, whereas messages and other
 * shapes only reach one that exists.
 */
#include "diagnostics/qdvHostEngine.h"

#include "diagnostics/Overlay.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
// Defaulted here, where Overlay is a complete type, as the unique_ptr needs.
qdvHostEngine::qdvHostEngine() = default;
qdvHostEngine::~qdvHostEngine() = default;

bool qdvHostEngine::DrawDebugOverlay(HWND)
{
    if (qdDebugSettings::GetDebugOverlay() == 0)
        return false;
    // This may not get the lock. The overlay is drawn all the same, but learns of it.
    const auto hold = TryToHold();
    const qdvGlobalDataScope globalData(GetGlobalData());
    return GetOverlay().Draw(hold.owns_lock());
}

std::int64_t qdvHostEngine::IterateDebugOverlay(std::uint32_t message, std::uint64_t wParam, std::int64_t lParam)
{
    Overlay* const overlay = FindOverlay();
    return qdDebugSettings::GetDebugOverlay() == 0 || !overlay ? 0 : overlay->HandleMessage(message, wParam, lParam);
}

void qdvHostEngine::DrawShapesOfOverlay()
{
    const bool wantsMap =
        qdDebugSettings::GetDebugEngagementProjection() != 0 || qdDebugSettings::GetDebugEngagementResults() != 0;
    // With the overlay off, the map can still be drawn without its windows.
    if (qdDebugSettings::GetDebugOverlay() == 0 && wantsMap && GetCurrentMoveParameters().IsEngagementTrackingEnabled())
        GetOverlay().DrawEngagementMap();
    else if (Overlay* const overlay = FindOverlay())
        overlay->DrawShapes();
}

Overlay& qdvHostEngine::GetOverlay()
{
    const std::lock_guard lock(m_overlayMutex);
    if (!m_overlay)
        m_overlay = std::make_unique<Overlay>(*this);
    return *m_overlay;
}

Overlay* qdvHostEngine::FindOverlay() const
{
    const std::lock_guard lock(m_overlayMutex);
    return m_overlay.get();
}
} // namespace Verifier
