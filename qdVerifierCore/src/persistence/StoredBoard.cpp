/*
 * Carries a board of nails from a surface into an archive and back. For saving, a StoredBoard is
 * made from the surface and keeps a pointer to it, so the surface has to live until the archive is
 * written. Loading reads the frame, the full and the empty nail, the ids, the history and the
 * nails in the order of saving, and checks them. The nails and restore points then wait in the
 * StoredBoard until RestoreTo moves them into a surface, which works once.
 */
#include "qdVerifierCore/src/persistence/StoredBoard.h"

#include "qdVerifierCore/src/nails/qdvListSurface.h"
#include "qdVerifierCore/src/persistence/ProgressSection.h"
#include "qdVerifierCore/src/persistence/StoredPointers.h"
#include "qdVerifierCore/src/persistence/StoredReference.h"

#include <algorithm>

namespace Verifier
{
namespace
{
// A place in the format only: saving writes 0, and loading drops what it reads.
struct StoredVertexIdCreator
{
    auto GetFields() { return std::tie(next); }

    std::uint64_t next = 0;
};

/// What owns the history.
struct StoredNailRestore
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        SerializeShared(archive, history);
    }

    // A reference, so that loading through this temporary object fills the history of the board
    // itself.
    std::shared_ptr<StoredNailHistory>& history;
};

std::shared_ptr<StoredNailHistory> MakeHistory(qdvListSurface& surface, const StoredBoard& board)
{
    // Without intervals there is no history at all, and a null pointer is stored.
    const auto intervals = surface.GetRestore().GetHistory();
    if (intervals.empty())
        return {};
    auto history = std::make_shared<StoredNailHistory>();
    // Points back to the board that is being built. A copy of the board would share this history,
    // which still names the first one.
    history->board = &board;
    for (const auto& [time, oldNails] : intervals)
        history->points[time] = {oldNails, static_cast<std::size_t>(board.grid.first.count), {}};
    return history;
}

/// Empty nails need no size. Its place tells which cut has emptied them, which other readers pass over.
std::uint64_t GetSizeField(const qdvNail& nail)
{
    // The flags go into the upper 32 bits and the move into the lower ones: flags of 2 and a move
    // word of 5 give 2 * 2^32 + 5 = 8589934597. MakeEmptyNail takes this apart again.
    const qdvVertexData lastCut = nail.GetLastCut();
    if (lastCut.HasMove())
        return std::uint64_t{lastCut.flags & ~qdvVertexData::FlagExtraValue} << 32 | lastCut.moveWord;
    return nail.IsView() ? 0 : nail.size();
}

qdvNail MakeEmptyNail(std::uint64_t sizeField)
{
    // A field that holds no move gives a plain empty nail.
    qdvVertexData lastCut;
    lastCut.moveWord = static_cast<std::uint32_t>(sizeField);
    lastCut.flags = static_cast<std::uint32_t>(sizeField >> 32);
    return lastCut.HasMove() ? MakeEmptiedNail(lastCut) : qdvNail();
}

/// First the sizes of all nails; those that show the full one have none.
void SaveNails(misc::qdBOBoostArchive& archive, const std::vector<qdvNail>& nails)
{
    ProgressSection progress(archive, nails.size(), kBoardSteps);
    NailPointWriter writer(archive);
    // The layout is the count, one size field per nail, and then for each nail two flags and its
    // points. LoadNails and LoadNail depend on this order.
    writer.Write(std::uint64_t{nails.size()});
    for (const qdvNail& nail : nails)
        writer.Write(GetSizeField(nail));
    for (const qdvNail& nail : nails)
    {
        writer.Write(nail.IsView());
        writer.Write(!nail.IsView() && nail.empty());
        if (!nail.IsView())
            for (const qdvSurfaceElement& point : nail)
                writer.WritePoint(point);
        progress.Step();
    }
    // Whatever the writer still holds has to go out before other values follow in the archive.
    writer.Flush();
}

/// Of a board of any version.
qdvNail LoadNail(misc::qdBIBoostArchive& archive, unsigned int version, const qdvNail& fullNail, std::uint64_t size)
{
    // Three layouts: versions 0 and 1 have a StoredNail, versions 2 to 4 have the size behind the
    // two flags, and from version 5 on the size comes from the table that LoadNails has read.
    constexpr unsigned int kFirstInOnePiece = 2;
    constexpr unsigned int kLastWithSizeInPlace = 4;
    bool showsFull = false;
    bool isEmpty = false;
    archive >> showsFull >> isEmpty;
    if (showsFull)
        return qdvNail::MakeView(fullNail);
    // Here the size field is no size, but the last cut, or 0 from boards without a table.
    if (isEmpty)
        return MakeEmptyNail(size);
    qdvNail nail;
    if (version < kFirstInOnePiece)
    {
        StoredNail stored;
        archive >> stored;
        nail = stored.GetNail();
    }
    else
    {
        if (version <= kLastWithSizeInPlace)
            archive >> size;
        // The points are added one by one, without reserving room, since the size comes from the
        // file and may be wrong.
        for (; size > 0; --size)
            nail.push_back(ReadNailPoint(archive, version));
    }
    CheckNail(nail);
    return nail;
}

/// The count only sizes what has arrived.
std::vector<qdvNail> LoadNails(
    misc::qdBIBoostArchive& archive, unsigned int version, const qdvNail& fullNail, std::uint64_t count)
{
    constexpr unsigned int kFirstWithSizes = 5;
    std::vector<std::uint64_t> sizes;
    while (version >= kFirstWithSizes && sizes.size() < count)
    {
        // This makes 131072 sizes, or 1 MiB, at a time. A count of 300000 is read in blocks of
        // 131072, 131072 and 37856, so a wrong count can't claim all its memory at once.
        constexpr std::uint64_t kBlock = (1 << 20) / sizeof(std::uint64_t);
        const std::size_t first = sizes.size();
        sizes.resize(first + std::min(kBlock, count - first));
        archive.load_binary(&sizes[first], (sizes.size() - first) * sizeof(std::uint64_t));
    }
    std::vector<qdvNail> nails;
    ProgressSection progress(archive, count, kBoardSteps);
    while (nails.size() < count)
    {
        // Boards before version 5 have no table and pass 0; LoadNail then finds the size in place
        // where it needs one.
        nails.push_back(LoadNail(archive, version, fullNail, sizes.empty() ? 0 : sizes[nails.size()]));
        progress.Step();
    }
    return nails;
}

/// The values without a name are kept for other readers of the file.
struct BoardFrame
{
    explicit BoardFrame(const StoredBoard& board)
        : size{board.grid.first.length, board.grid.second.length, board.length},
          minimum{board.grid.first.start, board.grid.second.start, board.base},
          countX(static_cast<float>(board.grid.first.count)),
          countY(static_cast<float>(board.grid.second.count))
    {
        // The largest absolute coordinate of the two corners: a minimum of (-10, -20, 0) and a
        // size of (100, 50, 30) give a maximum of (90, 30, 30), and so 90.
        const auto maximum = minimum + size;
        for (const float value : {minimum.x, minimum.y, minimum.z, maximum.x, maximum.y, maximum.z})
            largest = std::max(largest, std::abs(value));
    }

    template <class Archive>
    void Serialize(Archive& archive, StoredGrid& grid, unsigned int version)
    {
        constexpr unsigned int kFirstWithLargest = 7;
        SerializeAll(archive, size, grid, countX, countY, minimum, unnamed, When(version >= kFirstWithLargest, largest),
            subVolumeSize, flag);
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
      full(surface.GetFullNail())
{
    if (savesRestorePoints)
        history = MakeHistory(surface, *this);
}

void StoredBoard::RestoreTo(qdvListSurface& surface)
{
    // The full nail goes along with the nails, some of which may be views made from it.
    surface.SetNails(std::move(fullNail), std::move(nails));
    surface.SetRestoreHistory(std::move(restorePoints));
}
} // namespace Verifier

namespace boost::serialization
{
using namespace Verifier;

template <class Archive>
void save_construct_data(Archive& archive, const StoredNailHistory* history, unsigned int)
{
    // Boost calls this before it saves a history through a pointer, so the reference to the board
    // lies ahead of the history's own values.
    archive << history->board;
}

template <class Archive>
void load_construct_data(Archive& archive, StoredNailHistory* history, unsigned int)
{
    // Takes the reference out of the stream, where it would otherwise be read as the first value
    // of the history. Read gets the grid and the nails as arguments instead.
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
    // Of the frame only the height is taken over. The grid has been read into the board directly,
    // and the other values are dropped.
    board.base = frame.minimum.z;
    board.length = frame.size.z;
    archive >> board.full >> board.empty;
    // Must be there before the nails are loaded, because uncut nails become views of it.
    board.fullNail = board.full.GetNail();
    CheckNail(board.fullNail);
    // Both versions count: a board of version 1 in a file of version 493 still has no ids.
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
    // The sum is compared in place of the length, so a length that vanishes beside the base is
    // refused, too: at a base of 1e9 floats are 64 apart, and adding 1 changes nothing. A NaN
    // fails as well.
    CheckStored(count == board.grid.GetNailCount() && (count == 0 || board.base + board.length > board.base));
    board.nails = LoadNails(archive, version, board.fullNail, count);
    // The history is read against the finished nails, so it has to wait for them. Afterwards only
    // restorePoints is needed.
    if (board.history)
        board.restorePoints = board.history->Read(board.grid, board.nails, board.fullNail);
    board.history.reset();
}
} // namespace boost::serialization
