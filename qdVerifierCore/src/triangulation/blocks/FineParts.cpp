/*
 * Keeps track of which blocks of a workpiece are shown by a finer stock. `m_owners` has a number
 * for each block: 0 for the whole workpiece, n for `m_parts[n - 1]`. So whenever parts are
 * inserted or dropped, the owners must be renumbered with them. Changes of the whole give blocks
 * back to it, parts that own no block any more are dropped, and `m_hasNews` notes what alters the
 * picture. `RemoveBox` stands apart and cuts a box out of all nails of a stock.
 */
#include "qdVerifierCore/src/triangulation/blocks/FineParts.h"

#include "qdVerifierCore/src/nails/NailOps.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>
#include <map>

namespace Verifier
{
void FineParts::Add(const qdvExtFieldWorkpiece& whole, const Part& part, const Follow& follow)
{
    // Older changes of the whole must be dealt with before the new part takes its blocks, or they
    // would take these away again.
    Update(whole, follow);
    if (m_parts.empty())
    {
        m_blocks = RefineBlocks(whole);
        m_owners.assign(m_blocks.GetAll().GetCount(), 0);
    }
    // Parts stay sorted by factor, a new one behind its equals. With factors 2, 4 and 8, another 4
    // becomes number 3, and blocks of the former number 3 now belong to 4.
    const auto place = std::ranges::upper_bound(m_parts, part.factor, {}, &Part::factor);
    const auto number = static_cast<std::int32_t>(place - m_parts.begin()) + 1;
    for (std::int32_t& owner : m_owners)
        owner += owner >= number;
    m_parts.insert(place, part);
    SetOwner(m_blocks.FindBlocks(part.box), number);
    DropUnseen();
    Update(whole, follow);
}

void FineParts::Update(const qdvWorkpiece& whole, const Follow& follow)
{
    // Parts belong to one workpiece, known by its address, and are all given up when another one
    // comes or the spindle is on.
    if (m_whole != &whole || whole.GetSpindleState().IsOn())
        Clear();
    m_whole = &whole;
    if (!m_parts.empty())
        Forget(whole.GetChangesSince(m_lastChange));
    // Noted even without parts, so that a part added later doesn't lose blocks to changes made
    // before it.
    m_lastChange = whole.GetChangeCount();
    if (m_parts.empty())
        return;
    const std::uint64_t moveCount = follow(*this);
    for (Part& part : m_parts)
    {
        part.moveCount = moveCount;
        const std::uint64_t changeCount = part.stock->GetChangeCount();
        m_hasNews |= std::exchange(part.changeCount, changeCount) != changeCount;
    }
}

geom::TAlignedBox3<float> FineParts::FindShown(std::int32_t owner, const AlignedBox& box) const
{
    AlignedBox shown;
    // The result surrounds whole blocks, so it may reach beyond the box and cover blocks of other
    // owners in between. It stays invalid if the owner has none here.
    m_blocks.FindBlocks(box.Grown(m_blocks.GetSpacing()))
        .ForEach(
            [&](const RefineBlocks::Place& block)
            {
                if (FindOwner(block) == owner)
                    shown.Extend(m_blocks.GetBox({block, block}));
            });
    return shown;
}

bool FineParts::Shows(const Part& part, const AlignedBox& box) const
{
    // The number comes from the address, so `part` must be an element of `m_parts`, not a copy.
    const auto number = static_cast<std::int32_t>(&part - m_parts.data()) + 1;
    return part.box.Overlaps(box.Grown(m_blocks.GetSpacing())) && FindShown(number, box).IsValid();
}

void FineParts::GoBack(std::uint64_t moveCount)
{
    std::vector<AlignedBox> changes;
    for (Part& part : m_parts)
    {
        if (part.moveCount <= moveCount)
            continue;
        part.moveCount = moveCount;
        for (const qdvListSurface& board : part.stock->GetSurfaces())
            for (std::int32_t j = 0; j < board.GetSecondAxis().count; ++j)
            {
                // Each row of nails gets a box of its own, so that changes in distant rows don't
                // take the blocks between them. For a `moveCount` of 10, points made by move 10 or
                // later count, those of move 9 don't.
                AlignedBox change;
                for (std::int32_t i = 0; i < board.GetFirstAxis().count; ++i)
                    for (const auto& [height, data] : board.GetNail(i, j))
                        if (data.GetMove() >= static_cast<std::int64_t>(moveCount))
                            change.Extend(board.ToStock(i, j, height));
                if (change.IsValid())
                    changes.push_back(change);
            }
    }
    // Only after the loop, since this may drop parts from the list that it walks through.
    Forget(changes);
}

/// Nails beside a change show a little of it.
void FineParts::Forget(std::span<const AlignedBox> changes)
{
    constexpr float kReach = 2;
    bool hasLess = false;
    // Unlike `||`, this calls `SetOwner` for every change, even once a block is known to be lost.
    for (const AlignedBox& change : changes)
        hasLess |= SetOwner(m_blocks.FindBlocks(change.Grown(kReach * m_blocks.GetSpacing())), 0);
    if (hasLess)
        DropUnseen();
}

void FineParts::Clear()
{
    m_hasNews |= !m_parts.empty();
    m_parts.clear();
    m_owners.clear();
}

bool FineParts::SetOwner(const RefineBlocks::Range& blocks, std::int32_t owner)
{
    bool isNew = false;
    blocks.ForEach([&](const RefineBlocks::Place& block)
        { isNew |= std::exchange(m_owners[m_blocks.GetAll().GetNumber(block)], owner) != owner; });
    m_hasNews |= isNew;
    return isNew;
}

void FineParts::DropUnseen()
{
    // If of three parts only 1 and 3 own blocks, the flags 0, 1, 0, 1 become the new numbers 0, 1,
    // 0, 2, and blocks of part 3 pass to 2. The order by factor is kept.
    std::vector<std::int32_t> numbers(m_parts.size() + 1, 0); // at first whether the part shows anything
    for (const std::int32_t owner : m_owners)
        numbers[owner] = 1;
    numbers[0] = 0;
    std::vector<Part> seen;
    for (std::size_t i = 1; i < numbers.size(); ++i)
        if (numbers[i] != 0)
        {
            seen.push_back(std::move(m_parts[i - 1]));
            numbers[i] = static_cast<std::int32_t>(seen.size());
        }
    m_parts = std::move(seen);
    if (m_parts.empty())
        m_owners.clear();
    for (std::int32_t& owner : m_owners)
        owner = numbers[owner];
}

const qdvExtFieldWorkpiece* FineParts::FindShown(const RefineBlocks::Place& block) const
{
    const std::int32_t owner = FindOwner(block);
    return owner == 0 ? nullptr : m_parts[owner - 1].stock.Get();
}

std::vector<geom::TAlignedBox3<float>> FineParts::FindChanges(const FineParts& earlier) const
{
    // Blocks that went from the same stock to the same other one share a box, which may also cover
    // unchanged blocks between them. Null stands for the whole workpiece.
    std::map<std::pair<const qdvExtFieldWorkpiece*, const qdvExtFieldWorkpiece*>, AlignedBox> changes;
    const RefineBlocks& blocks = IsEmpty() ? earlier.m_blocks : m_blocks;
    if (!IsEmpty() || !earlier.IsEmpty())
        blocks.GetAll().ForEach(
            [&](const RefineBlocks::Place& block)
            {
                if (const std::pair shown(earlier.FindShown(block), FindShown(block)); shown.first != shown.second)
                    changes[shown].Extend(blocks.GetBox({block, block}));
            });
    std::vector<AlignedBox> boxes;
    for (const auto& [shown, box] : changes)
        boxes.push_back(box);
    // A part known before may have been cut since then without any block changing its owner, so
    // its own changes are added.
    for (const Part& part : m_parts)
        if (const auto known = std::ranges::find(earlier.m_parts, part.stock, &Part::stock);
            known != earlier.m_parts.end())
            std::ranges::copy(part.stock->GetChangesSince(known->changeCount), std::back_inserter(boxes));
    return boxes;
}

void RemoveBox(qdvExtFieldWorkpiece& stock, const geom::TAlignedBox3<float>& box)
{
    for (qdvListSurface& board : stock.GetSurfaces())
    {
        const auto range = board.ToBoard(box);
        board.FindNails(range).ForEach([&](std::int32_t i, std::int32_t j)
            { NailOps::SubtractDefault(board.GetNailForChange(board.GetIndex(i, j)), range.min.z, range.max.z); });
    }
    // Done once after all boards, and even if the box met no nail.
    stock.InvalidateEverything();
}
} // namespace Verifier
