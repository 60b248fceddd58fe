#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/chunks/ChunkIdsEvent.h"
#include "qdVerifierCore/src/chunks/DeleteOrKeepChunksEvent.h"
#include "qdVerifierCore/src/chunks/qdvChunkDetection.h"
#include "qdVerifierUtil/src/Declarations.h"

#include <set>
#include <vector>

class qdKinetraVerifier;

namespace Verifier
{
/// The separate pieces of the current stock, which are looked for only when somebody wants to know them.
class StockChunks
{
public:
    using Chunk = qdvChunkDetection::Chunk;
    using Handler = misc::qdAutoPointer<VerifierUtil::qdvChunkDetectionHandler>;
    using Point = cadcam::qdTPoint3d<float>;

    /// The host's handler gets the engine when chunks came or went.
    StockChunks(qdKinetraVerifier& engine, const CallLock& lock, CurrentStock& stock, CurrentSimulation& simulation)
        : m_engine(engine), m_lock(lock), m_stock(stock), m_simulation(simulation)
    {
    }

    // All that is asked here is brought up to date before. There must be a stock.
    std::vector<std::int32_t> FindIds(); ///< quickly after a change that has parted nothing
    void BringUpToDate();
    const std::vector<Chunk>& Get();    ///< by id
    const Chunk* Find(std::int32_t id); ///< null when there is none
    std::set<std::int32_t> FindAt(const std::vector<Point>& positions, float tolerance);

    // Their ids belong to the state of the stock. Before anybody asks for chunks, they have none.
    std::uint64_t Renumber();                  ///< from 1 on, the largest first; returns how many there are
    void KeepIds();                            ///< in the simulation, which is about to be saved
    void RestoreIds();                         ///< that the simulation has kept, which has come back with its stock
    void CopyIdsTo(qdvWorkpiece& other) const; ///< another stock of the same material

    void SetHandler(const Handler& handler);
    const Handler& GetHandler() const { return m_handler; }

    /// Tells the host's handler that chunks came or went. What the handler itself changes then isn't told.
    void ReportChanges();

    /// Returns how many went. The same go when the moves are simulated again.
    std::uint64_t Remove(const std::set<std::int32_t>& ids, ChunkSelection selection);

    // Hidden chunks are missing in pictures and meshes.
    bool SetVisible(std::int32_t id, bool isVisible); ///< returns whether that changes anything
    void ShowAll() { m_detection.ShowAll(); }
    const std::set<std::int32_t>& GetHidden() const { return m_detection.GetHiddenChunks(); }

    /// What settings show of them.
    void AddDebugShapes(qdvDebugDrawGroup& group);

    void OnStockChanged() { m_isUpToDate = false; }
    void OnOtherStock(); ///< or one that was made anew

private:
    void Update(qdvChunkDetection::Numbering numbering, const std::map<std::int32_t, std::int32_t>& newIds = {},
        qdvChunkDetection::Splinters fate = qdvChunkDetection::Splinters::Go);
    bool HaveSameIds();
    bool AreStillThere(const PlacesOfChunks& places);
    const ChunkIdsEvent* FindKeptIds() const;
    PlacesOfChunks GetPlaces();
    void SetIds(const PlacesOfChunks& places);
    bool IsWanted() const;

    qdKinetraVerifier& m_engine;
    const CallLock& m_lock;
    Handler m_handler;
    CurrentStock& m_stock;
    CurrentSimulation& m_simulation;
    qdvChunkDetection m_detection;
    bool m_isUpToDate = true;
    bool m_haveIds = false;
    bool m_isReporting = false;
};
} // namespace Verifier
