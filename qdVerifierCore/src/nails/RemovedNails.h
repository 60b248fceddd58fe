#pragma once

#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"

#include <array>
#include <cstdint>

namespace Verifier
{
/// What was taken from the nails of each direction, and how much material that was.
class RemovedNails
{
public:
    using Scalings = std::array<VerifierUtil::qdFieldCoordinateScaling, 3>;

    /// The share tells how much of a cell the nail stands for.
    void Add(std::uint32_t direction, float length, float share)
    {
        m_lengths[direction] += static_cast<double>(length) * share;
        m_cells[direction] += share;
    }

    void Add(const RemovedNails& others)
    {
        for (std::size_t i = 0; i < m_lengths.size(); ++i)
        {
            m_lengths[i] += others.m_lengths[i];
            m_cells[i] += others.m_cells[i];
        }
    }

    bool IsEmpty() const { return m_lengths == std::array<double, 3>{}; }

    float EstimateVolume(const Scalings& scalings) const;

private:
    std::array<double, 3> m_lengths{};
    std::array<double, 3> m_cells{};
};
} // namespace Verifier
