#pragma once

#include "qdVerifierCore/src/nails/NailVolumes.h"
#include "qdVerifierCore/src/nails/qdvMoveConstantVertexData.h"

namespace Verifier
{
/// Adds up the volumes that moves remove from a stock.
class RemovedVolumes
{
public:
    virtual ~RemovedVolumes() = default;

    virtual const NailVolumes& GetNails() const = 0;

    /// May be called by any thread, and long after the move: parts that cut and are also checked for collisions leave
    /// some material for later. Moves whose volume nobody wants are ignored.
    virtual void Add(std::int32_t move, double volume) = 0;
};

/// The volume that one pass of a tool part removes. The destructor adds it to the move.
class RemovedVolume
{
public:
    explicit RemovedVolume(const qdvMoveConstantVertexData& stamp)
        : m_all(stamp.removed), m_nails(m_all ? &m_all->GetNails() : nullptr), m_move(stamp.move)
    {
    }
    RemovedVolume& operator=(RemovedVolume&&) = delete;
    ~RemovedVolume()
    {
        if (m_all && m_volume != 0)
            m_all->Add(m_move, m_volume);
    }

    /// Null if nobody wants to know the volume of this move.
    const NailVolumes* GetNails() const { return m_nails; }
    void Add(double volume) { m_volume += volume; }

private:
    RemovedVolumes* m_all;
    const NailVolumes* m_nails;
    std::int32_t m_move;
    double m_volume = 0;
};
} // namespace Verifier
