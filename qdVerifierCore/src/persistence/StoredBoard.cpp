#include "qdVerifierCore/src/persistence/StoredBoard.h"

#include "qdVerifierCore/src/persistence/ProgressSection.h"
#include "qdVerifierCore/src/persistence/StoredReference.h"
#include "qdVerifierCore/src/workpiece/qdvListSurface.h"

#include <boost/serialization/map.hpp>

#include <algorithm>
#include <ranges>
#include <unordered_map>

namespace Verifier
{
namespace
{
constexpr std::uint64_t kWeight = 300;

StoredNail Store(const qdvNail& nail)
{
    StoredNail stored;
    for (const qdvSurfaceElement& point : nail)
        stored.points.push_back({point});
    return stored;
}

qdvNail GetNail(const StoredNail& stored)
{
    qdvNail nail;
    for (const StoredNailPoint& point : stored.points)
        nail.push_back(point.point);
    return nail;
}

struct StoredNailPlace
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        SerializeAll(archive, i, j);
    }

    std::int32_t i;
    std::int32_t j;
};

struct StoredVertexIdCreator
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        archive& next;
    }

    std::uint64_t next = 0;
};

/// What owns the history.
struct StoredNailRestore
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        if constexpr (Archive::is_saving::value)
            archive << static_cast<const StoredNailHistory*>(history.get());
        else
            history =
                static_cast<qdVerifierBIArchive&>(archive).template LoadShared<std::shared_ptr<StoredNailHistory>>();
    }

    std::shared_ptr<StoredNailHistory>& history;
};

std::shared_ptr<StoredNailHistory> MakeHistory(qdvListSurface& surface, const StoredBoard& board)
{
    std::vector<NailFieldRestore::Interval> intervals = surface.GetRestore().GetHistory();
    if (intervals.empty())
        return {};
    auto history = std::make_shared<StoredNailHistory>();
    history->board = &board;
    const auto rowLength = static_cast<std::size_t>(board.grid.first.count);
    for (const auto& [time, oldNails] : intervals)
    {
        StoredNailChanges& changes = history->points[time];
        for (const auto& [index, nail] : oldNails)
        {
            StoredNailChange& change = changes.emplace_back();
            change.i = static_cast<std::int32_t>(index % rowLength);
            change.j = static_cast<std::int32_t>(index / rowLength);
            change.nail = std::make_shared<StoredNail>(Store(nail));
        }
    }
    return history;
}

/// Finds how the nails were at every restore point, from the last one back to the first.
class HistoryReader
{
public:
    explicit HistoryReader(const StoredBoard& board) : m_board(board) {}

    /// None when they can't be found: older versions didn't write down every change.
    std::vector<NailFieldRestore::Interval> Read()
    {
        std::vector<NailFieldRestore::Interval> intervals;
        for (const auto& [time, changes] : m_board.history->points | std::views::reverse)
        {
            std::map<std::size_t, qdvNail> oldNails;
            for (const StoredNailChange& change : changes | std::views::reverse)
                if (!Undo(change, oldNails))
                    return {};
            NailFieldRestore::Difference& difference = intervals.emplace_back(time).oldNails;
            for (auto& [index, nail] : oldNails)
                difference.push_back({index, std::move(nail)});
            for (const NailFieldRestore::OldNail& old : difference)
                m_later[old.index] = &old.nail;
        }
        std::ranges::reverse(intervals);
        return intervals;
    }

private:
    bool Undo(const StoredNailChange& change, std::map<std::size_t, qdvNail>& oldNails) const
    {
        const auto& [first, second] = m_board.grid;
        if (change.i < 0 || change.i >= first.count || change.j < 0 || change.j >= second.count)
            return false;
        const std::size_t index = static_cast<std::size_t>(first.count) * change.j + change.i;
        if (change.kind == StoredNailChange::WholeNail)
        {
            if (!change.nail)
                return false;
            qdvNail nail = GetNail(*change.nail);
            CheckNail(nail);
            oldNails.insert_or_assign(index, IsFull(nail) ? qdvNail::MakeView(m_board.fullNail) : std::move(nail));
            return true;
        }
        if (change.kind != StoredNailChange::OneCut)
            return true;
        auto old = oldNails.find(index);
        if (old == oldNails.end())
            old = oldNails.emplace(index, GetLaterNail(index)).first;
        return UndoCut(change, old->second);
    }

    /// At the next restore point, or now.
    const qdvNail& GetLaterNail(std::size_t index) const
    {
        const auto later = m_later.find(index);
        return later == m_later.end() ? m_board.nails[index] : *later->second;
    }

    bool IsFull(const qdvNail& nail) const
    {
        const auto isSame = [](const qdvSurfaceElement& a, const qdvSurfaceElement& b)
        { return a.height == b.height && a.data == b.data; };
        return !nail.empty() && std::ranges::equal(nail, m_board.fullNail, isSame);
    }

    static bool UndoCut(const StoredNailChange& change, qdvNail& nail)
    {
        const qdvSurfaceElement low{change.low, change.lowData.data, {}};
        const qdvSurfaceElement high{change.high, change.highData.data, {}};
        const bool isAtLow =
            change.effect == StoredNailChange::LoweredEnd || change.effect == StoredNailChange::SplitInterval;
        const auto point =
            std::ranges::lower_bound(nail, isAtLow ? change.low : change.high, {}, &qdvSurfaceElement::height);
        const auto pointCount = nail.end() - point;
        switch (change.effect)
        {
        case StoredNailChange::RaisedStart:
        case StoredNailChange::LoweredEnd:
            if (pointCount < 1)
                return false;
            *point = isAtLow ? high : low;
            break;
        case StoredNailChange::TookInterval:
            nail.insert(point, {low, high});
            break;
        case StoredNailChange::SplitInterval:
            if (pointCount < 2)
                return false;
            nail.erase(point, point + 2);
            break;
        }
        return std::ranges::is_sorted(nail, {}, &qdvSurfaceElement::height);
    }

    const StoredBoard& m_board;
    std::unordered_map<std::size_t, const qdvNail*> m_later; ///< that changed since the restore point in question
};

/// First the sizes of all nails; those that show the full one have none.
void SaveNails(misc::qdBOBoostArchive& archive, const std::vector<qdvNail>& nails)
{
    ProgressSection progress(archive, nails.size(), kWeight);
    NailPointWriter writer(archive);
    writer.Write(std::uint64_t{nails.size()});
    for (const qdvNail& nail : nails)
        writer.Write(nail.IsView() ? std::uint64_t{0} : std::uint64_t{nail.size()});
    for (const qdvNail& nail : nails)
    {
        writer.Write(nail.IsView());
        writer.Write(!nail.IsView() && nail.empty());
        if (!nail.IsView())
            for (const qdvSurfaceElement& point : nail)
                writer.WritePoint(point);
        progress.Step();
    }
    writer.Flush();
}

/// Reads the nails of a board of any version.
class NailLoader
{
public:
    NailLoader(misc::qdBIBoostArchive& archive, unsigned int version, const qdvNail& fullNail)
        : m_archive(archive), m_version(version), m_fullNail(fullNail)
    {
    }

    /// The count only sizes what has arrived.
    std::vector<qdvNail> Load(std::uint64_t count)
    {
        constexpr unsigned int kFirstWithSizes = 5;
        std::vector<std::uint64_t> sizes;
        while (m_version >= kFirstWithSizes && sizes.size() < count)
        {
            constexpr std::uint64_t kBlock = (1 << 20) / sizeof(std::uint64_t);
            const std::size_t first = sizes.size();
            sizes.resize(first + std::min(kBlock, count - first));
            m_archive.load_binary(&sizes[first], (sizes.size() - first) * sizeof(std::uint64_t));
        }
        std::vector<qdvNail> nails;
        ProgressSection progress(m_archive, count, kWeight);
        while (nails.size() < count)
        {
            nails.push_back(LoadNail(sizes.empty() ? 0 : sizes[nails.size()]));
            progress.Step();
        }
        return nails;
    }

private:
    qdvNail LoadNail(std::uint64_t size)
    {
        bool showsFull = false;
        bool isEmpty = false;
        m_archive >> showsFull >> isEmpty;
        if (showsFull)
            return qdvNail::MakeView(m_fullNail);
        qdvNail nail;
        if (!isEmpty)
            nail = m_version < kFirstInOnePiece ? LoadObject() : LoadPoints(size);
        CheckNail(nail);
        return nail;
    }

    qdvNail LoadObject()
    {
        StoredNail stored;
        m_archive >> stored;
        return GetNail(stored);
    }

    qdvNail LoadPoints(std::uint64_t size)
    {
        constexpr unsigned int kLastWithSizeInPlace = 4;
        if (m_version <= kLastWithSizeInPlace)
            m_archive >> size;
        qdvNail nail;
        for (; size > 0; --size)
            nail.push_back(ReadNailPoint(m_archive, m_version));
        return nail;
    }

    static constexpr unsigned int kFirstInOnePiece = 2;

    misc::qdBIBoostArchive& m_archive;
    unsigned int m_version;
    const qdvNail& m_fullNail;
};

/// The values without a name are kept for other readers of the file.
struct BoardFrame
{
    explicit BoardFrame(const StoredBoard& board)
        : size{board.grid.first.length, board.grid.second.length, board.length},
          minimum{board.grid.first.start, board.grid.second.start, board.base},
          countX(static_cast<float>(board.grid.first.count)),
          countY(static_cast<float>(board.grid.second.count))
    {
        const auto maximum = minimum + size;
        for (const float value : {minimum.x, minimum.y, minimum.z, maximum.x, maximum.y, maximum.z})
            largest = std::max(largest, std::abs(value));
    }

    template <class Archive>
    void Serialize(Archive& archive, StoredGrid& grid, unsigned int version)
    {
        constexpr unsigned int kFirstWithLargest = 7;
        SerializeAll(archive, size, grid, countX, countY, minimum, unnamed);
        if (version >= kFirstWithLargest)
            archive& largest;
        SerializeAll(archive, subVolumeSize, flag);
    }

    cadcam::qdTPoint3d<float> size;
    cadcam::qdTPoint3d<float> minimum;
    float countX;
    float countY;
    float unnamed = 0;
    float largest = 0;
    std::int32_t subVolumeSize = 16;
    bool flag = false;
};
} // namespace

StoredBoard::StoredBoard(qdvListSurface& surface, bool savesRestorePoints)
    : grid{surface.GetFirstAxis(), surface.GetSecondAxis()},
      base(surface.GetBase()),
      length(surface.GetLength()),
      saved(&surface),
      full(Store(surface.GetFullNail()))
{
    if (savesRestorePoints)
        history = MakeHistory(surface, *this);
}

void StoredBoard::RestoreTo(qdvListSurface& surface)
{
    surface.SetNails(std::move(fullNail), std::move(nails));
    surface.SetRestoreHistory(std::move(restorePoints));
}
} // namespace Verifier

namespace boost::serialization
{
using namespace Verifier;

template <class Archive>
void serialize(Archive& archive, StoredNailChange& change, unsigned int)
{
    StoredNailPlace place{change.i, change.j};
    SerializeAll(archive, place, change.kind);
    change.i = place.i;
    change.j = place.j;
    if (change.kind == StoredNailChange::OneCut)
        SerializeAll(archive, change.effect, change.low, change.high, change.lowData, change.highData);
    if (change.kind != StoredNailChange::WholeNail)
        return;
    if constexpr (Archive::is_saving::value)
        archive << static_cast<const StoredNail*>(change.nail.get());
    else
        change.nail = static_cast<qdVerifierBIArchive&>(archive).template LoadShared<std::shared_ptr<StoredNail>>();
}

template <class Archive>
void serialize(Archive& archive, StoredNailHistory& history, unsigned int)
{
    std::vector<std::pair<std::int64_t, StoredNailChanges>> later; // what could be redone
    SerializeAll(archive, history.points, later);
}

template <class Archive>
void save_construct_data(Archive& archive, const StoredNailHistory* history, unsigned int)
{
    archive << history->board;
}

template <class Archive>
void load_construct_data(Archive& archive, StoredNailHistory* history, unsigned int)
{
    SkipReference(archive);
    new (history) StoredNailHistory();
}

void serialize(misc::qdBOBoostArchive& archive, StoredBoard& board, unsigned int version)
{
    const StoredVertexIdCreator ids;
    BoardFrame(board).Serialize(archive, board.grid, version);
    archive << board.full << board.empty << ids << StoredNailRestore{board.history};
    SaveNails(archive, board.saved->GetNails());
}

void serialize(misc::qdBIBoostArchive& archive, StoredBoard& board, unsigned int version)
{
    constexpr std::uint32_t kFirstFileWithIds = 494;
    constexpr unsigned int kFirstWithRestorePoints = 13;
    BoardFrame frame(board);
    frame.Serialize(archive, board.grid, version);
    board.base = frame.minimum.z;
    board.length = frame.size.z;
    archive >> board.full >> board.empty;
    board.fullNail = GetNail(board.full);
    CheckNail(board.fullNail);
    if (version >= 1 && archive.GetVersion() >= kFirstFileWithIds)
    {
        StoredVertexIdCreator ids;
        archive >> ids;
    }
    if (version >= kFirstWithRestorePoints)
    {
        StoredNailRestore restore{board.history};
        archive >> restore;
    }

    std::uint64_t count = 0;
    archive >> count;
    if (count != 0)
        board.grid.Check();
    if (count != board.grid.GetNailCount() || (count != 0 && !(board.length > 0)))
        ThrowUnknownFormat();
    board.nails = NailLoader(archive, version, board.fullNail).Load(count);
    if (board.history)
        board.restorePoints = HistoryReader(board).Read();
    board.history.reset();
}
} // namespace boost::serialization
