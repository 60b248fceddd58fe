#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/triangulation/RefineBlocks.h"

#include <functional>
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
    };

    /// The finest ones come last.
    const std::vector<Part>& Get() const { return m_parts; }
    bool IsEmpty() const { return m_parts.empty(); }

    /// Only if there are parts.
    const RefineBlocks& GetBlocks() const { return m_blocks; }

    /// Who shows the block: the number of a part, from 1 on, or 0 for the stock.
    std::int32_t FindOwner(const RefineBlocks::Place& block) const
    {
        return m_owners.empty() ? 0 : m_owners[m_blocks.GetNumber(block)];
    }

    /// Shows all that lies in its box.
    void Add(const qdvExtFieldWorkpiece& whole, const Part& part);

    /// Forgets what no longer belongs to the stock.
    void Update(const qdvWorkpiece& whole);
    void Clear();

    bool HasNews() const { return m_hasNews; }

    /// Whether anything is shown by another one than at the last call.
    bool TakeNews() { return std::exchange(m_hasNews, false); }

    /// Where other stocks are shown than earlier.
    std::vector<AlignedBox> FindChanges(const FineParts& earlier) const;

    /// The same with copies of the stocks that have lost something, as far as they lie in a part of space.
    FineParts CopyWith(const std::function<void(qdvExtFieldWorkpiece&)>& change, const AlignedBox& space) const;

private:
    const qdvExtFieldWorkpiece* FindStock(std::size_t block) const;
    bool SetOwner(const RefineBlocks::Range& blocks, std::int32_t owner);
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

/// A stock that only has the nails which pass the box. That takes less time than a copy of all of them.
misc::qdAutoPointer<qdvExtFieldWorkpiece> CopyNails(
    const qdvExtFieldWorkpiece& stock, const geom::TAlignedBox3<float>& box);
} // namespace Verifier
