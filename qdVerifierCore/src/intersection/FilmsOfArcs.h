#pragma once

#include "qdVerifierCore/SolidIntersection/src/EarlierCuts.h"
#include "qdVerifierCore/SolidIntersection/src/Leftovers.h"
#include "qdVerifierCore/src/intersection/qdvMoveSpindle.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/state/qdvEventList.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <boost/smart_ptr/intrusive_ptr.hpp>

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <vector>

namespace Verifier
{
/// Remembers on which arcs tools have cut, and where. Several threads may ask at the same time.
class PassedArcs
{
public:
    using Box = geom::TAlignedBox3<float>;

    /// The indices of the arcs from the move `first` up to `next` (without it) that may have passed a place with the
    /// same spindle, the latest first. Those don't count after which a tool has added material there.
    std::vector<std::uint64_t> Find(const qdvSimulationList& list, std::uint64_t first, std::uint64_t next,
        const qdvWorkpiece& stock, const Box& place, const qdvMoveSpindle& spindle);

    /// What an arc has truly cut. It is made once for all moves and threads that ask for it in short order.
    using Cuts = std::shared_ptr<const SI::EarlierCuts>;
    Cuts GetCuts(std::uint64_t arc, const std::function<Cuts()>& make);

private:
    struct Passage
    {
        boost::intrusive_ptr<qdvToolMove> move;
        std::uint64_t index;
        Box space;
        qdvMoveSpindle spindle;
        bool isFilled; ///< the tool added material there
    };

    void ForgetChangedMoves(const qdvSimulationList& list);
    void Append(const qdvSimulationList& list, std::uint64_t index, const qdvWorkpiece& stock);

    static constexpr std::size_t kGroup = 32;

    std::mutex m_mutex;
    std::vector<Passage> m_passages;
    std::vector<Box> m_groups;                ///< around each `kGroup` passages
    std::uint64_t m_next = 0;                 ///< the first move that wasn't looked at
    boost::intrusive_ptr<qdvToolMove> m_last; ///< the move before it
    std::map<std::uint64_t, Cuts> m_cuts;
};

/// Most arcs are cut as straight pieces, which leave a film where the tool has truly been between their ends. A rapid
/// move may pass through it.
class FilmsOfArcs final : public SI::Leftovers
{
public:
    /// Only moves before `next` count.
    FilmsOfArcs(const qdvSimulationList& list, std::uint64_t next, const qdvWorkpiece& stock);

    /// More than this isn't left by arcs.
    static float GetThickest(const qdvWorkpiece& stock);

    bool Contain(const Vector& from, const Vector& to) const override; ///< only for milling

    /// As `PassedArcs::Find`.
    std::vector<std::uint64_t> Find(const PassedArcs::Box& place, const qdvMoveSpindle& spindle) const;

    /// An arc as straight pieces, and what cut there.
    struct Arc
    {
        std::vector<const qdvToolElement*> elements;
        qdvMoveIntersection::LinearizedToolTrace way;
    };
    Arc Follow(std::uint64_t move, float deviation) const;

private:
    PassedArcs::Cuts MakeCuts(std::uint64_t move) const;

    const qdvSimulationList& m_list;
    const std::uint64_t m_next;
    const qdvWorkpiece& m_stock;
    const std::vector<qdvEventList::Addition> m_additions;
};
} // namespace Verifier
