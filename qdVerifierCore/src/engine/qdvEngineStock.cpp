#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

namespace Verifier
{
void qdvEngine::SetStockInternal(const misc::qdAutoPointer<qdvWorkpiece>& stock, bool)
{
    m_workpiece = stock;
    // QD_NOT_BUILT_YET: a new simulation for the new stock
    m_parameters.InvalidateDisplay(qdvParameters::DisplayEvent::StockChanged);
}

void qdvEngine::SetConstrainBox(bool enable, Point p1, Point p2)
{
    Call([&] { m_constrainBox = enable ? cadcam::qd3dBoundingBox<float>(p1, p2) : cadcam::qd3dBoundingBox<float>(); });
}

void qdvEngine::GetConstrainBox(bool& enabled, Point& p1, Point& p2) const
{
    Call(
        [&]
        {
            enabled = m_constrainBox.IsInitialized();
            if (!enabled)
                return;
            p1 = m_constrainBox.GetMinimum();
            p2 = m_constrainBox.GetMaximum();
        });
}

void qdvEngine::SetProgressHandler(qdKinetraVerifierProgressHandler* handler)
{
    Call(
        [&]
        {
            m_progressHandler = handler;
            if (m_workpiece)
                m_workpiece->SetProgressHandler(handler);
        });
}
} // namespace Verifier
