#pragma once

#include "qdVerifierCore/src/nails/qdvNailCallback.h"
#include "qdVerifierCore/src/tooltraces/qdvInterpolationInterval.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <array>
#include <cstdint>
#include <vector>

namespace Verifier
{
/// The axis along which nails run, and how the board's coordinates relate to X, Y and Z.
class NailDirection
{
public:
    /// `coordinate` is 0 for X, 1 for Y and 2 for Z; anything else throws. Heights on the nails are measured from
    /// `heightOffset`.
    NailDirection(std::uint32_t coordinate, float heightOffset);

    std::uint32_t GetCoordinate() const { return m_coordinate; }
    float GetHeightOffset() const { return m_heightOffset; }

    /// The board's two grid axes, then the nail axis.
    std::array<std::uint32_t, 3> GetAxisOrder() const
    {
        return {(m_coordinate + 1) % 3, (m_coordinate + 2) % 3, m_coordinate};
    }

private:
    std::uint32_t m_coordinate;
    float m_heightOffset;
};

/// Passes changes on to all callbacks. Each thread and each board has its own copy.
class qdvNailCallbackCaller
{
public:
    using Callbacks = std::vector<qdvAbstractNailCallback*>;

    qdvNailCallbackCaller(
        Callbacks callbacks, const NailDirection& direction, const qdvInterpolationInterval& interval = {});

    const NailDirection& GetDirection() const { return m_direction; }
    const qdvInterpolationInterval& GetInterval() const { return m_interval; }
    bool IsEmpty() const { return m_callbacks.empty(); }

    /// Announces a part of the movement on which the tool axis keeps its direction. `from` and `to` are positions of
    /// the tool's tip. Coordinates are those of the board.
    void BeginStep(const qdvInterpolationInterval& part, const cadcam::qdTPoint3d<float>& from,
        const cadcam::qdTPoint3d<float>& to, const cadcam::qdTPoint3d<float>& axis) const;

    /// Sets the nail for the next changes.
    void SetNail(std::uint32_t i, std::uint32_t j)
    {
        m_nailI = i;
        m_nailJ = j;
    }

    void NailChanged(const qdvNailChange& first, const qdvNailChange& second) const
    {
        NailChanged(m_nailI, m_nailJ, first, second);
    }
    void NailChanged(std::uint32_t i, std::uint32_t j, const qdvNailChange& first, const qdvNailChange& second) const
    {
        for (qdvAbstractNailCallback* callback : m_callbacks)
            callback->NailChanged(i, j, m_direction, first, second);
    }
    void NailChanged(const qdvNailChange& change) const { NailChanged(change, change); }

private:
    Callbacks m_callbacks; ///< not owned
    NailDirection m_direction;
    qdvInterpolationInterval m_interval;
    std::uint32_t m_nailI = 0;
    std::uint32_t m_nailJ = 0;
};
} // namespace Verifier
