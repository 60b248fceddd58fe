#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/triangulation/blocks/RefineBlocks.h"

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
        AlignedBox box; ///< around whole blocks
        std::int32_t factor;
        misc::qdAutoPointer<qdvExtFieldWorkpiece> stock;
        std::uint64_t moveCount;       ///< up to which the part was simulated
        std::uint64_t changeCount = 0; ///< the change count of its stock when it was last looked at
    };

    /// Simulates in the stocks of the parts all moves that they lack and that change what they show. Returns the number
    /// of moves up to which they are simulated now.
    using Follow = std::function<std::uint64_t(const FineParts&)>;

    /// The finest ones come last.
    const std::vector<Part>& Get() const { return m_parts; }
    bool IsEmpty() const { return m_parts.empty(); }

    /// The blocks, which are known only if there are parts.
    const RefineBlocks& GetBlocks() const { return m_blocks; }

    /// Which stock shows a block: 0 is the whole stock, and 1 the first part.
    std::int32_t FindOwner(const RefineBlocks::Place& block) const
    {
        return m_owners.empty() ? 0 : m_owners[m_blocks.GetAll().GetNumber(block)];
    }

    /// The box around the blocks that the whole stock (0) or a part shows, among those that `box` reaches or nearly
    /// reaches.
    AlignedBox FindShown(std::int32_t owner, const AlignedBox& box) const;
    bool Shows(const Part& part, const AlignedBox& box) const;

    /// Adds a part, which shows all that lies in its box from now on.
    void Add(const qdvExtFieldWorkpiece& whole, const Part& part, const Follow& follow);

    /// Lets the parts follow new moves, and forgets those that no longer fit the stock.
    void Update(const qdvWorkpiece& whole, const Follow& follow);
    void Clear();

    /// Forgets parts that later moves have cut, when the simulation goes back to this number of moves.
    void GoBack(std::uint64_t moveCount);

    bool HasNews() const { return m_hasNews; }

    /// Whether another stock shows anything than at the last call.
    bool TakeNews() { return std::exchange(m_hasNews, false); }

    /// The boxes where another stock shows the surface than in an earlier state, or where that stock has changed.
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

/// Removes all material in a box, whose sides must not lie on nails.
void RemoveBox(qdvExtFieldWorkpiece& stock, const geom::TAlignedBox3<float>& box);
} // namespace Verifier
