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
/// The separate pieces of the current stock. They are only searched when they are needed.
class StockChunks
{
public:
    using Chunk = qdvChunkDetection::Chunk;
    using Handler = misc::qdAutoPointer<VerifierUtil::qdvChunkDetectionHandler>;
    using Point = cadcam::qdTPoint3d<float>;

    /// `engine` is passed to the host's handler when chunks have appeared or disappeared.
    StockChunks(qdKinetraVerifier& engine, const CallLock& lock, CurrentStock& stock, CurrentSimulation& simulation)
        : m_engine(engine), m_lock(lock), m_stock(stock), m_simulation(simulation)
    {
    }

    // These first search for chunks if the stock has changed. There must be a stock.
    std::vector<std::int32_t> FindIds(); ///< fast after a change that has separated nothing
    void BringUpToDate();
    const std::vector<Chunk>& Get();    ///< by id
    const Chunk* Find(std::int32_t id); ///< null if there is none
    std::set<std::int32_t> FindAt(const std::vector<Point>& positions, float tolerance);

    // The ids belong to the state of the stock. Chunks get them when they are first searched.
    std::uint64_t Renumber();                  ///< numbers chunks from 1 on, the largest first; returns their number
    void KeepIds();                            ///< stores the ids in the simulation, before it is saved
    void KeepIdsToRepeat();                    ///< the same before it is repeated; the host may stop that
    void RestoreIds();                         ///< takes those that the simulation has stored, once somebody needs them
    void PrepareIds();                         ///< does the long part of that, which the host may stop
    void ReadIds();                            ///< takes those that the nails show, after going back without a history
    void CopyIdsTo(qdvWorkpiece& other) const; ///< to another stock with the same material

    void SetHandler(const Handler& handler);
    const Handler& GetHandler() const { return m_handler; }

    /// Calls the host's handler if chunks have appeared or disappeared. Changes that the handler itself makes aren't
    /// reported.
    void ReportChanges();

    /// Deletes the chunks (or all others), and returns how many. This is repeated when the moves are simulated again.
    std::uint64_t Remove(const std::set<std::int32_t>& ids, ChunkSelection selection);

    // Hidden chunks are missing in pictures and meshes.
    bool SetVisible(std::int32_t id, bool isVisible); ///< returns whether that changes anything
    void ShowAll() { m_detection.ShowAll(); }
    const std::set<std::int32_t>& GetHidden() const { return m_detection.GetHiddenChunks(); }

    /// Adds the debug drawings that settings ask for.
    void AddDebugShapes(qdvDebugDrawGroup& group);

    void OnStockChanged() { m_isUpToDate = false; }
    void OnOtherStock(); ///< must be called for another stock, or if it was created again

private:
    void Update(qdvChunkDetection::Numbering numbering, const std::map<std::int32_t, std::int32_t>& newIds = {},
        qdvChunkDetection::Splinters fate = qdvChunkDetection::Splinters::Go);
    bool HaveIds() const;
    bool HaveSameIds();
    void ReadMaterial();
    bool AreStillThere(const PlacesOfChunks& places);
    const ChunkIdsEvent* FindKeptIds() const;
    void ForgetLastIds();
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
