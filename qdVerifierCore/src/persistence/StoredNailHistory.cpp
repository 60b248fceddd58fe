/*
 * Saves which nails changed between restore points and, after loading, works out how they were at
 * each of them. Writing starts with Boost objects and turns to plain bytes once a nail with points
 * has set framedNailClass. Reading makes the same switch, so ReadFramed pairs with WriteFramed,
 * and ReadBytes with WriteBytes. StoredNailHistory::Read then lets a HistoryReader walk from the
 * latest point to the earliest, since undoing a cut needs the nail as it was after the cut. One
 * change that can't be undone leaves the whole result empty.
 */
#include "qdVerifierCore/src/persistence/StoredNailHistory.h"

#include "qdVerifierCore/src/persistence/StoredGrid.h"
#include "qdVerifierCore/src/persistence/StoredPointers.h"

#include <boost/serialization/map.hpp>

#include <algorithm>
#include <ranges>

namespace Verifier
{
namespace
{
struct StoredNailPlace
{
    auto GetFields() { return std::tie(i, j); }

    std::int32_t i = 0;
    std::int32_t j = 0;
};

/// A change as an object among others, with all that the library says of it.
struct FramedNailChange
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        SerializeAll(archive, place, kind);
        if (kind == StoredNailChange::OneCut)
            SerializeAll(archive, cut.effect, cut.low, cut.high, cut.lowData, cut.highData);
        if (kind == StoredNailChange::WholeNail)
            SerializeShared(archive, nail);
    }

    StoredNailPlace place;
    std::int32_t kind = StoredNailChange::WholeNail;
    std::shared_ptr<StoredNail> nail;
    StoredNailChange::Cut cut;
};

void WriteFramed(qdVerifierBOArchive& archive, const StoredNailPlace& place, const qdvNail& nail)
{
    const auto stored = std::make_shared<StoredNail>(nail);
    // Boost knows objects behind pointers by their addresses. If this nail were freed now, a later
    // one at the same address could pass for one already written.
    archive.kept.push_back(stored);
    const FramedNailChange change{place, StoredNailChange::WholeNail, stored, {}};
    archive << change;
    // An empty nail writes no point, so the class of the points would still lack its frame. Only a
    // nail with points ends the framed part.
    if (!nail.empty())
        archive.framedNailClass = archive.GetLastClassId();
}

// Lays out what ReadBytes and ReadNail expect, in their order: place, kind, class, object id,
// point count, version, points. Needs framedNailClass to be set. Every nail uses up one object id,
// just as ReadNail takes one to compare.
void WriteBytes(
    NailPointWriter& writer, qdVerifierBOArchive& archive, const StoredNailPlace& place, const qdvNail& nail)
{
    writer.Write(place.i);
    writer.Write(place.j);
    writer.Write(std::int32_t{StoredNailChange::WholeNail});
    writer.Write(*archive.framedNailClass);
    writer.Write(archive.TakeObjectId());
    writer.Write(std::uint64_t{nail.size()});
    writer.Write(std::uint32_t{kNailVersion});
    for (const qdvSurfaceElement& point : nail)
        writer.WritePoint(point);
}

StoredNailChange ReadFramed(qdVerifierBIArchive& archive)
{
    const std::size_t objectCount = archive.GetObjectCount();
    FramedNailChange framed;
    archive >> framed;
    StoredNailChange change{framed.place.i, framed.place.j, framed.kind, framed.nail != nullptr, {}, {}};
    if (framed.nail)
        change.nail = framed.nail->GetNail();
    if (change.kind == StoredNailChange::OneCut)
        change.cut = std::make_unique<StoredNailChange::Cut>(framed.cut);
    // Bytes may follow only after a nail with points that raised the object count by exactly one,
    // because ReadNail reckons with one id for each nail. Otherwise the next change is read framed
    // again.
    if (!change.nail.empty() && archive.GetObjectCount() == objectCount + 1)
        archive.framedNailClass = archive.GetLastClassId();
    return change;
}

bool ReadNail(qdVerifierBIArchive& archive, qdvNail& nail)
{
    constexpr std::int16_t kNone = -1;
    std::int16_t classId = kNone;
    archive >> classId;
    // This class id stands for a null pointer, after which neither an object id nor points follow.
    if (classId == kNone)
        return false;
    std::uint32_t objectId = 0;
    boost::serialization::collection_size_type size(0);
    std::uint32_t version = 0;
    archive >> objectId >> size >> version;
    // The nail must be a new object of the known class with the very next id. A reference to an
    // earlier nail doesn't pass.
    CheckStored(classId == *archive.framedNailClass && objectId == archive.TakeObjectId() && version <= kNailVersion);
    for (std::size_t i = 0; i < size; ++i)
        nail.push_back(ReadNailPoint(archive, version));
    return true;
}

StoredNailChange ReadBytes(qdVerifierBIArchive& archive)
{
    StoredNailChange change;
    archive >> change.i >> change.j >> change.kind;
    if (change.kind == StoredNailChange::WholeNail)
        change.hasNail = ReadNail(archive, change.nail);
    else if (change.kind == StoredNailChange::OneCut)
    {
        change.cut = std::make_unique<StoredNailChange::Cut>();
        auto& [effect, low, high, lowData, highData] = *change.cut;
        archive >> effect >> low >> high >> lowData >> highData;
    }
    return change;
}

/// Steps from the present nails back to those at every restore point.
class HistoryReader
{
public:
    HistoryReader(const StoredGrid& grid, const std::vector<qdvNail>& nails, const qdvNail& fullNail)
        : m_grid(grid), m_nails(nails), m_fullNail(fullNail)
    {
    }

    /// Returns whether all changes could be undone.
    bool AddEarlierPoint(std::int64_t time, std::vector<StoredNailChange> changes)
    {
        // Checked before any index is computed, since GetLaterNail uses the index on the present
        // nails.
        for (const StoredNailChange& change : changes)
            if (change.i < 0 || change.i >= m_grid.first.count || change.j < 0 || change.j >= m_grid.second.count)
                return false;
        const auto getIndex = [this](const StoredNailChange& change) { return GetIndex(change); };
        // Brings the changes of each nail together. The sort has to be stable, because the order
        // of changes within a nail decides how they are undone.
        if (!std::ranges::is_sorted(changes, {}, getIndex))
            std::ranges::stable_sort(changes, {}, getIndex);

        NailFieldRestore::Interval interval{time, {}};
        interval.oldNails.reserve(changes.size());
        // From the back, the newest change of a nail comes first. Cuts at nails 7, 9 and 7 are
        // sorted to 7, 7, 9, then undone as 9, the second 7 and the first 7, which gives two old
        // nails.
        for (StoredNailChange& change : changes | std::views::reverse)
        {
            const std::size_t index = GetIndex(change);
            // Only a cut needs the later nail to work on. A whole nail replaces what is there, so
            // an empty one will do at the start.
            if (interval.oldNails.empty() || interval.oldNails.back().index != index)
                interval.oldNails.push_back(
                    {index, change.kind == StoredNailChange::OneCut ? GetLaterNail(index) : qdvNail()});
            if (!Undo(change, interval.oldNails.back().nail))
                return false;
        }
        // Going backwards gave falling indices, but the lower_bound in GetLaterNail needs rising
        // ones.
        std::ranges::reverse(interval.oldNails);
        m_intervals.push_back(std::move(interval));
        return true;
    }

    std::vector<NailFieldRestore::Interval> TakeIntervals()
    {
        std::ranges::reverse(m_intervals);
        return std::move(m_intervals);
    }

private:
    std::size_t GetIndex(const StoredNailChange& change) const
    {
        // Reverses the split made when saving: with 100 nails in a row, index 250 is stored as i =
        // 50 and j = 2, and 100 * 2 + 50 gives 250 again.
        return static_cast<std::size_t>(m_grid.first.count) * change.j + change.i;
    }

    bool Undo(StoredNailChange& change, qdvNail& nail) const
    {
        if (change.kind == StoredNailChange::OneCut)
            return UndoCut(*change.cut, nail);
        if (change.kind != StoredNailChange::WholeNail)
            return true;
        if (!change.hasNail)
            return false;
        // Equal heights pass this check, on which the two points of an emptied nail rely. They are
        // recognised below and become an empty nail that keeps its last cut.
        CheckNail(change.nail);
        if (IsFull(change.nail))
            nail = qdvNail::MakeView(m_fullNail);
        else if (change.nail.size() == 2 && change.nail.front().height == change.nail.back().height)
            nail = MakeEmptiedNail(change.nail.front().data);
        else
            nail = std::move(change.nail);
        return true;
    }

    /// At the next restore point, or now.
    qdvNail GetLaterNail(std::size_t index) const
    {
        // The interval added last belongs to the next restore point. A nail missing there didn't
        // change before the point after it, so the search goes on towards the present.
        for (const auto& [time, oldNails] : m_intervals | std::views::reverse)
        {
            const auto old = std::ranges::lower_bound(oldNails, index, {}, &NailFieldRestore::OldNail::index);
            if (old != oldNails.end() && old->index == index)
                return old->nail;
        }
        return m_nails[index];
    }

    bool IsFull(const qdvNail& nail) const
    {
        const auto isSame = [](const qdvSurfaceElement& a, const qdvSurfaceElement& b)
        { return a.height == b.height && a.data == b.data; };
        return !nail.empty() && std::ranges::equal(nail, m_fullNail, isSame);
    }

    // Expects the nail as it was right after the cut, with its points sorted, and puts the
    // material back.
    static bool UndoCut(const StoredNailChange::Cut& cut, qdvNail& nail)
    {
        using Cut = StoredNailChange::Cut;
        const qdvSurfaceElement low{cut.low, cut.lowData.data};
        const qdvSurfaceElement high{cut.high, cut.highData.data};
        // Looks for the point that the cut left behind. A start raised from 0 to 3 is found at 3
        // and set back to 0; an end lowered from 10 to 7 is found at 7 and set back to 10.
        const bool isAtLow = cut.effect == Cut::LoweredEnd || cut.effect == Cut::SplitInterval;
        const auto point = std::ranges::lower_bound(nail, isAtLow ? cut.low : cut.high, {}, &qdvSurfaceElement::height);
        const auto pointCount = nail.end() - point;
        switch (cut.effect)
        {
        case Cut::RaisedStart:
        case Cut::LoweredEnd:
            if (pointCount < 1)
                return false;
            *point = isAtLow ? high : low;
            break;
        // Nothing of the interval is left to find, so the search only gives the place: 4 and 6 go
        // into {0, 2, 8, 10} before the 8.
        case Cut::TookInterval:
            nail.insert(point, {low, high});
            break;
        case Cut::SplitInterval:
            if (pointCount < 2)
                return false;
            // A cut from 4 to 6 had made {0, 4, 6, 10} of {0, 10}. Without the inner two points it
            // is one interval again.
            nail.erase(point, point + 2);
            break;
        }
        // The search also stops at a higher point when the exact height is missing. If the points
        // end up out of order, the cut doesn't fit this nail.
        return std::ranges::is_sorted(nail, {}, &qdvSurfaceElement::height);
    }

    // The reader only refers to these three, so they must outlive it.
    const StoredGrid& m_grid;
    const std::vector<qdvNail>& m_nails;
    const qdvNail& m_fullNail;
    std::vector<NailFieldRestore::Interval> m_intervals; ///< from the latest on
};
} // namespace

std::vector<NailFieldRestore::Interval> StoredNailHistory::Read(
    const StoredGrid& grid, const std::vector<qdvNail>& nails, const qdvNail& fullNail)
{
    HistoryReader reader(grid, nails, fullNail);
    // The loaded changes are moved out, so a second call would find the points without their
    // changes.
    for (auto& [time, changes] : points | std::views::reverse)
        if (!reader.AddEarlierPoint(time, std::move(changes.loaded)))
            return {};
    return reader.TakeIntervals();
}
} // namespace Verifier

namespace boost::serialization
{
using namespace Verifier;

/// Once the classes in the changes have had their frames, only bytes follow: the library would take a minute for a
/// large stock. A nail that a cut has emptied has a stretch without length, which tells of the cut.
void serialize(misc::qdBOBoostArchive& output, StoredNailChanges& changes, unsigned int)
{
    // The cast doesn't check, so the archive must really be a qdVerifierBOArchive.
    auto& archive = static_cast<qdVerifierBOArchive&>(output);
    archive << collection_size_type(changes.saved->size()) << item_version_type(0);
    NailPointWriter writer(archive);
    for (const auto& [index, nail] : *changes.saved)
    {
        const StoredNailPlace place{
            static_cast<std::int32_t>(index % changes.rowLength), static_cast<std::int32_t>(index / changes.rowLength)};
        const qdvVertexData lastCut = nail.GetLastCut();
        const qdvNail emptied = lastCut.HasMove() ? qdvNail{{0, lastCut}, {0, lastCut}} : qdvNail();
        const qdvNail& stored = lastCut.HasMove() ? emptied : nail;
        // WriteFramed goes straight to the archive, past the buffer of `writer`. The order still
        // holds, because framedNailClass stays set once it is, and no framed nail can follow
        // buffered bytes.
        if (archive.framedNailClass)
            WriteBytes(writer, archive, place, stored);
        else
            WriteFramed(archive, place, stored);
    }
    writer.Flush();
}

void serialize(misc::qdBIBoostArchive& input, StoredNailChanges& changes, unsigned int)
{
    auto& archive = static_cast<qdVerifierBIArchive&>(input);
    collection_size_type count;
    item_version_type version;
    archive >> count >> version;
    // ReadFramed may set framedNailClass, so the choice is made anew for each change.
    for (std::size_t i = 0; i < count; ++i)
        changes.loaded.push_back(archive.framedNailClass ? ReadBytes(archive) : ReadFramed(archive));
}

/// After the points comes what could be redone.
void serialize(misc::qdBOBoostArchive& archive, StoredNailHistory& history, unsigned int)
{
    const std::vector<std::pair<std::int64_t, StoredNailChanges>> none;
    archive << std::as_const(history.points) << none;
}

void serialize(misc::qdBIBoostArchive& archive, StoredNailHistory& history, unsigned int)
{
    std::vector<std::pair<std::int64_t, StoredNailChanges>> unused;
    // The second list must be read although it is dropped, or what follows in the archive would be
    // read from the wrong place.
    archive >> history.points >> unused;
}
} // namespace boost::serialization
