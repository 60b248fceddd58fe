#pragma once

#include "diagnostics/OverlayWindow.h"
#include "diagnostics/PictureShapes.h"

namespace Verifier
{
/// Chooses the part of the stock that the picture shows, for all engines. The picture shows the limits.
class StockClipWindow final : public OverlayWindow
{
public:
    explicit StockClipWindow(OverlayState& state) : OverlayWindow(state, "Stock Display Clipping", 0) {}

    bool IsAvailable() const override;

private:
    using Point = cadcam::qdTPoint3d<float>;

    void DrawContent() override;
    bool IsWholeStock() const { return m_minimum == m_stockMinimum && m_maximum == m_stockMaximum; }
    void Apply() const;
    void DrawLimits();

    Point m_stockMinimum; ///< for which the limits were set
    Point m_stockMaximum;
    Point m_minimum;
    Point m_maximum;
    PictureShapes m_shapes;
};
} // namespace Verifier
