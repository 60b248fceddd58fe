#pragma once

#include "qdVerifierGeom/qd3dBoundingBox.h"

namespace Verifier
{
struct OverlayState;

/// Chooses the part of the stock that the picture shows.
class StockClipWindow
{
public:
    explicit StockClipWindow(OverlayState& state) : m_state(state) {}

    void Draw(bool& isOpen);

private:
    using Point = cadcam::qdTPoint3d<float>;

    void Apply(bool isClipped);

    OverlayState& m_state;
    cadcam::qd3dBoundingBox<float> m_stockBox; ///< for which the limits were set
    Point m_minimum;
    Point m_maximum;
};
} // namespace Verifier
