#pragma once

#include "qdVerifierCore/src/nails/NailVolumes.h"
#include "qdVerifierCore/src/nails/qdvMoveConstantVertexData.h"

namespace Verifier
{
/// Adds up what moves take from the nails of a stock.
class RemovedVolumes
{
public:
    virtual ~RemovedVolumes() = default;

    virtual const NailVolumes& GetNails() const = 0;

    /// Comes from any thread, also long after the move: checked flutes cut later. Moves that nobody asked about don't
    /// count.
    virtual void Add(std::int32_t move, double volume) = 0;
};

/// What one pass of a move takes from the nails. It is added up when the pass has ended.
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

    /// None when nobody counts the move.
    const NailVolumes* GetNails() const { return m_nails; }
    void Add(double volume) { m_volume += volume; }

private:
    RemovedVolumes* m_all;
    const NailVolumes* m_nails;
    std::int32_t m_move;
    double m_volume = 0;
};
} // namespace Verifier
