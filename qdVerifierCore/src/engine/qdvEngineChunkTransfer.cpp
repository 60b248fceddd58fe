#include "foundation/Require.h"
#include "qdVerifierCore/src/chunks/AddMaterialEvent.h"
#include "qdVerifierCore/src/engine/ChangeStock.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

/// Moving chunks to the stock of another engine and back. Both engines are locked meanwhile, in a way that can't
/// deadlock: one may be refining its stock, and another thread may be moving chunks in the other direction.
namespace Verifier
{
namespace
{
qdvExtFieldWorkpiece& GetExtFieldWorkpiece(const CurrentStock& stock)
{
    return RequireExtended(stock.Require(),
        "Verifier::qdvChunkSplitOff::GetExtFieldWorkpiece: MoveChunks not yet supported for "
        "3axis model!");
}

/// An event that adds material. If the same piece was moved away and back before, the stored material is used again.
misc::qdAutoPointer<SimulationEvent> MakeEvent(
    const qdvEventList& events, const misc::qdAutoPointer<qdvExtFieldWorkpiece>& material)
{
    for (const IndexedReplayEvent& item : events.GetItems())
        if (const auto* const known = dynamic_cast<const AddMaterialEvent*>(item.event.Get());
            known && known->Adds(*material))
            return item.event;
    return misc::MakeAutoPointer<AddMaterialEvent>(material);
}

/// Two engines have the same moves until one of them has got chunks of the other.
std::int32_t CountCommonMoves(const qdvMoveList& a, const qdvMoveList& b)
{
    const auto isSame = [](const auto& one, const auto& other)
    {
        return one->GetParameters().moveId == other->GetParameters().moveId &&
               one->GetTrace().GetStartPosition() == other->GetTrace().GetStartPosition() &&
               one->GetTrace().GetEndPosition() == other->GetTrace().GetEndPosition();
    };
    const auto common = std::ranges::mismatch(a.GetItems(), b.GetItems(), isSame);
    return static_cast<std::int32_t>(common.in1 - a.GetItems().begin());
}
} // namespace

/// Copies the stock, tools, moves, targets, fixtures and all settings of the host. This engine keeps its own handlers.
/// Restore points aren't copied. The source's chunks must be up to date.
void qdvEngine::CopySimulation(const qdvEngine& source)
{
    const auto workpiece = GetExtFieldWorkpiece(source.m_stock).Clone();
    const auto copy = [&]
    {
        ResetInternal();
        m_parameters = source.m_parameters;
        m_followers.chunkCollisions.SetEnabled(m_parameters.m_collidingChunksEnabled);
        m_gougeExcess.CopyTargets(source.m_gougeExcess);
        m_meshCollisionChecker = source.m_meshCollisionChecker;

        m_simulation.CopyFrom(source.m_simulation);
        m_tools.Select(source.m_tools.GetSelected());
        m_moves.GetOptions() = source.m_moves.GetOptions();
        workpiece->SetProgressHandler(m_stock.GetProgressHandler());
        ReplaceStock(workpiece);
        m_chunks.RestoreIds();
    };
    ReplaceOrEmpty(copy);
}

void qdvEngine::SplitOffChunks(const std::set<std::int32_t>& ids, qdvEngine& target)
{
    GetExtFieldWorkpiece(m_stock);
    m_stock.GetToChange();
    m_chunks.BringUpToDate();
    PrepareSnapshot();
    target.Change(
        [&]
        {
            target.CopySimulation(*this);
            target.m_chunks.Remove(ids, ChunkSelection::AllOthers);
        });
    m_chunks.Remove(ids, ChunkSelection::These);
}

/// Locks both engines and does the work. Throws if an engine is its own partner. Does nothing without a stock.
template <class Work>
void qdvEngine::ChangeBoth(qdKinetraVerifier& partner, const char* error, const Work& work)
{
    auto* const other = dynamic_cast<qdvEngine*>(&partner);
    misc::Require(other && other != this, error);
    const std::scoped_lock both(m_lock.GetMutex(), other->m_lock.GetMutex());
    Change(
        [&]
        {
            if (m_stock)
                work(*other);
        });
}

void qdvEngine::SplitOffClampedChunks(
    const std::vector<Point>& clampPositions, float tolerance, qdKinetraVerifier& partner)
{
    ChangeBoth(partner, "Invalid Verifier Object passed as splitOffTarget in SplitOffClampedChunks!",
        [&](qdvEngine& target)
        {
            m_stock.GetToChange();
            SplitOffChunks(m_chunks.FindAt(clampPositions, tolerance), target);
        });
}

void qdvEngine::SplitOffChunksWithIds(const std::vector<int>& ids, qdKinetraVerifier& partner)
{
    ChangeBoth(partner, "Invalid Verifier Object passed as splitOffTarget in SplitOffChunksWithIds!",
        [&](qdvEngine& target) {
            SplitOffChunks({ids.begin(), ids.end()}, target);
        });
}

void qdvEngine::MergeChunksAfterSplit(qdKinetraVerifier& partner)
{
    ChangeBoth(partner, "Invalid Verifier Object passed as verifierToBeMerged in MergeChunksAfterSplit!",
        [&](qdvEngine& other)
        {
            if (!other.m_stock)
                return;
            qdvExtFieldWorkpiece& workpiece = GetExtFieldWorkpiece(m_stock);
            m_stock.GetToChange();
            const std::vector<std::int32_t> ownIds = m_chunks.FindIds();
            other.Change(
                [&]
                {
                    other.m_stock.GetToChange();
                    other.m_chunks.BringUpToDate();
                });
            const auto material = GetExtFieldWorkpiece(other.m_stock).Clone();
            material->ResetGougeExcess(); // deviations belong to the other engine's targets
            material->ForgetMoves(
                CountCommonMoves(m_simulation.GetList().GetMoveList(), other.m_simulation.GetList().GetMoveList()));
            material->ForgetChunks({ownIds.begin(), ownIds.end()}); // both engines number new ones alike
            const auto add = [&]
            {
                AddMaterial(workpiece, *material);
                return true;
            };
            ChangeStock(m_simulation, MakeEvent(m_simulation.GetList().GetEventList(), material), add);
            m_stock.OnChanged();
            m_chunks.ReportChanges();
            other.Change([&] { other.m_chunks.Remove({}, ChunkSelection::AllOthers); });
        });
}
} // namespace Verifier
