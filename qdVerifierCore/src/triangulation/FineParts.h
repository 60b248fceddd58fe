#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/triangulation/RefineBlocks.h"

#include <functional>
#include <span>
#include <vector>

namespace Verifier
{
class qdvWorkpiece;

/// Parts of a stock that were simulated with a finer grid. Each block of the stock is shown by one of them or by the
/// stock itself. When the stock changes there, it is the stock again. Stocks that turn have none.
class FineParts
{
public:
    using AlignedBox = geom::TAlignedBox3<float>;

    struct Part
    {
        AlignedBox box; ///< of whole blocks
        std::int32_t factor;
        misc::qdAutoPointer<qdvExtFieldWorkpiece> stock;
        std::uint64_t moveCount;       ///< that it has followed
        std::uint64_t changeCount = 0; ///< of its stock, as it was last seen
    };

    /// Lets the stocks of the parts follow all moves since then, as far as they show anything there. Returns up to
    /// which.
    using Follow = std::function<std::uint64_t(const FineParts&)>;

    /// The finest ones come last.
    const std::vector<Part>& Get() const { return m_parts; }
    bool IsEmpty() const { return m_parts.empty(); }

    /// Only if there are parts.
    const RefineBlocks& GetBlocks() const { return m_blocks; }

    /// Who shows the block: the number of a part, from 1 on, or 0 for the stock.
    std::int32_t FindOwner(const RefineBlocks::Place& block) const
    {
        return m_owners.empty() ? 0 : m_owners[m_blocks.GetAll().GetNumber(block)];
    }

    /// What the stock (0) or one of the parts shows in blocks that the box reaches, or almost.
    AlignedBox FindShown(std::int32_t owner, const AlignedBox& box) const;
    bool Shows(const Part& part, const AlignedBox& box) const;

    /// Shows all that lies in its box.
    void Add(const qdvExtFieldWorkpiece& whole, const Part& part, const Follow& follow);

    /// Forgets what no longer belongs to the stock.
    void Update(const qdvWorkpiece& whole, const Follow& follow);
    void Clear();

    /// Forgets what later moves have cut. To be called when only so many of them are left.
    void GoBack(std::uint64_t moveCount);

    bool HasNews() const { return m_hasNews; }

    /// Whether anything is shown by another one than at the last call.
    bool TakeNews() { return std::exchange(m_hasNews, false); }

    /// Where other stocks are shown than earlier, or these have changed.
    std::vector<AlignedBox> FindChanges(const FineParts& earlier) const;

private:
    const qdvExtFieldWorkpiece* FindShown(const RefineBlocks::Place& block) const; ///< null for the whole stock
    bool SetOwner(const RefineBlocks::Range& blocks, std::int32_t owner);
    void Forget(std::span<const AlignedBox> changes);
    void DropUnseen();

    std::vector<Part> m_parts;
    RefineBlocks m_blocks;
    std::vector<std::int32_t> m_owners;    ///< by block, if there are parts
    const qdvWorkpiece* m_whole = nullptr; ///< only to compare
    std::uint64_t m_lastChange = 0;        ///< of that stock
    bool m_hasNews = false;
};

/// Empties the box; its sides don't lie on nails.
void RemoveBox(qdvExtFieldWorkpiece& stock, const geom::TAlignedBox3<float>& box);
} // namespace Verifier
