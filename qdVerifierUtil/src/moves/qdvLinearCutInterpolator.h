#pragma once

#include "qdVerifierUtil/src/moves/qdvCutInterpolator.h"

namespace VerifierUtil
{
/// Straight on, also beyond the ends; the tool axis goes along the shortest great circle.
class qdvLinearCutInterpolator : public qdvCutInterpolator
{
public:
    qdvLinearCutInterpolator(const Frame& start, const Frame& end) : m_start(start), m_end(end) {}

    Frame GetFrame(float t) const override;
    float GetLength() const override { return Length(m_end.position - m_start.position); }

private:
    Frame m_start;
    Frame m_end;
};
} // namespace VerifierUtil
