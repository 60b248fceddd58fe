/*
 * Rebuilds a stock from the plain binary form of old versions. LoadOldStock reads the header text
 * and picks ReadModel, for a grid told by box and precision, or ReadCountedModel, for one told by
 * its nails along each axis. Both collect the nails in vectors first, lay the grid afterwards and
 * hand the nails over once their number fits. The stream is read value by value, so the order of
 * the reads is the format itself and mustn't change.
 */
#include "qdVerifierCore/src/persistence/OldStock.h"

#include "foundation/Require.h"
#include "foundation/streams/qdBIBasicTypes.h"
#include "qdVerifierCore/src/persistence/StoredNail.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"

#include <cmath>

namespace Verifier
{
namespace
{
using Reader = misc::qdBIBasicTypes;
using Point = qdvWorkpiece::Point;
using Box = cadcam::qd3dBoundingBox<float>;
using Scaling = qdvWorkpiece::Scaling;
using StockPointer = misc::qdAutoPointer<qdvWorkpiece>;

float ReadFinite(Reader& reader)
{
    // Keeps NaN and infinity out of all boxes and nails. An infinite precision, for example, would
    // pass the later test for being above zero.
    const auto value = reader.Read<float>();
    CheckStored(std::isfinite(value));
    return value;
}

Point ReadPoint(Reader& reader)
{
    // The locals fix the order x, y, z in the stream. As arguments of an ordinary call, the three
    // reads could happen in any order.
    const float x = ReadFinite(reader);
    const float y = ReadFinite(reader);
    return {x, y, ReadFinite(reader)};
}

Box MakeBox(const Point& corner, const Point& oppositeCorner)
{
    const VerifierUtil::qdvInitStockCube cube(corner, oppositeCorner); // which sorts them
    return {cube.GetMinimum(), cube.GetMaximum()};
}

qdvSurfaceElement ReadNailPoint(Reader& reader)
{
    constexpr float kMostMoves = 1e9f;
    qdvSurfaceElement point;
    point.height = ReadFinite(reader);
    point.data.normal = ReadPoint(reader);
    const float move = ReadFinite(reader);
    // The move is stored as a float. Converting one beyond the range of std::int32_t is undefined,
    // and this limit lies well below 2147483647.
    CheckStored(std::abs(move) <= kMostMoves);
    point.data.SetMove(static_cast<std::int32_t>(move));
    point.data.SetFlags(qdvVertexData::FlagMarked, reader.Read<bool>());
    point.data.gougeExcess = reader.Read<std::int32_t>(); // a number of which only the bits count
    return point;
}

std::size_t ReadNailCount(Reader& reader)
{
    const std::size_t count = reader.ReadSize();
    LogLine() << "nSurfaceSize: " << count;
    return count;
}

/// Over a box that is told as a corner and a size.
struct Grid
{
    // The stream has the precision first, then the corner, then the size. A negative size is fine,
    // as MakeBox sorts: a corner at 10 with a size of -4 spans 6 to 10.
    explicit Grid(Reader& reader) : precision(ReadFinite(reader))
    {
        const Point corner = ReadPoint(reader);
        world = MakeBox(corner, corner + ReadPoint(reader));
        CheckStored(precision > 0);
    }

    /// Throws for a grid that is far too large for the nails.
    void Lay(qdvWorkpiece& stock, std::size_t nailCount) const
    {
        constexpr std::uint64_t kMostBytesOfNail = 1000;
        // Compares before InitializeSaveWorld lays anything. An estimate of 5000000 bytes needs at
        // least 5000 nails; with 4999 the grid is refused.
        misc::Require(stock.GetMemoryEstimate(precision, world) / kMostBytesOfNail <= nailCount,
            "Cannot deserialize ListSurface: Different nailcount.");
        stock.InitializeSaveWorld(world, precision, false);
    }

    float precision;
    Box world;
};

/// The nails come before the grid is laid: what a damaged file says of it must not size the memory.
void ReadNails(Reader& reader, const Grid& grid, qdvFieldWorkpiece& stock)
{
    const std::size_t count = ReadNailCount(reader);
    misc::Require(count != 0, "Load File corrupt.");
    // Nothing is reserved for the count, so the vector grows just with nails that were really read
    // and a false count claims no memory by itself.
    std::vector<qdvSurfaceElement> nails;
    while (nails.size() < count)
        nails.push_back(ReadNailPoint(reader));
    grid.Lay(stock, count);
    misc::Require(
        count == stock.GetHeightField().GetNailCount(), "Cannot deserialize FieldWorkpiece: Different nailcount.");
    // The counts are equal here, so each index is valid in both the vector and the height field.
    for (std::size_t i = 0; i < count; ++i)
        stock.GetHeightField().SetNail(i, nails[i].height, nails[i].data);
}

/// By their direction.
using NailsOfBoards = std::array<std::vector<qdvNail>, 3>;

NailsOfBoards ReadBoards(Reader& reader, bool hasThreeDirections)
{
    NailsOfBoards boards;
    // The stream has direction 2 first, then 0 and 1. Without three directions it has no counts
    // for the last two, so none may be read for them. Each nail then begins with its own number of
    // points.
    for (const std::uint32_t direction : {2, 0, 1})
        for (std::size_t count = direction == 2 || hasThreeDirections ? ReadNailCount(reader) : 0; count > 0; --count)
        {
            qdvNail& nail = boards[direction].emplace_back();
            for (std::size_t size = reader.ReadSize(); size > 0; --size)
                nail.push_back(ReadNailPoint(reader));
            CheckNail(nail);
        }
    return boards;
}

std::size_t CountNails(const NailsOfBoards& boards)
{
    return boards[0].size() + boards[1].size() + boards[2].size();
}

void SetNails(qdvExtFieldWorkpiece& stock, NailsOfBoards boards)
{
    for (qdvListSurface& surface : stock.GetSurfaces())
    {
        std::vector<qdvNail>& nails = boards[surface.GetDirection()];
        // Lay has seen the sum of all directions only as a lower limit. Here each direction must
        // match exactly, so that nails can't be missing in one and left over in another.
        misc::Require(nails.size() == surface.GetNailCount(), "Cannot deserialize ListSurface: Different nailcount.");
        surface.SetNails({}, std::move(nails));
    }
}

void ReadNails(Reader& reader, const Grid& grid, qdvExtFieldWorkpiece& stock)
{
    NailsOfBoards boards = ReadBoards(reader, stock.HasLevelNails());
    grid.Lay(stock, CountNails(boards));
    SetNails(stock, std::move(boards));
}

template <class Model>
StockPointer ReadModel(Reader& reader)
{
    const Point minimum = ReadPoint(reader);
    const Point maximum = ReadPoint(reader);
    const auto stock = misc::MakeAutoPointer<Model>();
    // This kind alone has a flag between the box and the grid. It is set before ReadNails asks the
    // stock which directions to read.
    if constexpr (std::is_same_v<Model, qdvExtFieldWorkpiece>)
        stock->Set3Ortho(reader.Read<bool>());
    const Grid grid(reader);
    ReadNails(reader, grid, *stock);
    const Point size = maximum - minimum;
    // These corners aren't sorted, so the product can be negative: a size of 10, 5, -2 gives -100,
    // and the volume is 100.
    stock->RestoreInitialState(misc::MakeAutoPointer<VerifierUtil::qdvInitStockCube>(minimum, maximum),
        std::abs(size.x * size.y * size.z), stock->GetEpsilon());
    return stock;
}

/// A grid that is told by its nails.
StockPointer ReadCountedModel(Reader& reader)
{
    const Point corner = ReadPoint(reader);
    const Box world = MakeBox(corner, ReadPoint(reader));
    const Point& start = world.GetMinimum();
    const Point size = world.GetMaximum() - start;
    const auto readAxis = [&reader](float axisStart, float length)
    {
        constexpr std::size_t kMostNails = 1 << 20;
        const std::size_t count = reader.ReadSize();
        CheckStored(count >= 2 && count <= kMostNails);
        // The nails stand at both ends of the axis, so there is one gap less than nails: 11 nails
        // over a length of 100 are 10 apart. With fewer than 2 the division would have no gap to
        // divide by.
        return Scaling{static_cast<std::int32_t>(count), length / static_cast<float>(count - 1), length, axisStart};
    };
    // Each axis is read in a statement of its own, to keep the order x, y, z in the stream.
    const Scaling x = readAxis(start.x, size.x);
    const Scaling y = readAxis(start.y, size.y);
    const Scaling z = readAxis(start.z, size.z);
    const auto stock = misc::MakeAutoPointer<qdvExtFieldWorkpiece>();
    stock->Set3Ortho(true);
    NailsOfBoards boards = ReadBoards(reader, true);
    // Stands before the grid is laid, so that the axis counts can't size the memory without nails
    // to match. The product is made in std::size_t, as two counts of 1048576 would overflow 32
    // bits. More nails than x times y are allowed here because the other directions are in the
    // sum; SetNails compares exactly.
    misc::Require(
        CountNails(boards) >= std::size_t(x.count) * y.count, "Cannot deserialize ListSurface: Different nailcount.");
    stock->InitializeWorldFromScaling({x, y, z}, world, std::max({x.spacing, y.spacing, z.spacing}));
    SetNails(*stock, std::move(boards));
    // The volume needs no std::abs here, since the corners come sorted from MakeBox.
    stock->RestoreInitialState(misc::MakeAutoPointer<VerifierUtil::qdvInitStockCube>(start, world.GetMaximum()),
        size.x * size.y * size.z, stock->GetEpsilon());
    return stock;
}
} // namespace

StockPointer LoadOldStock(Reader& reader)
{
    std::wstring header;
    reader.ReadNarrowOrWide(header);
    // The blank at the end belongs to each header, and the comparison is exact.
    if (header == L"Verifier field-workpiece ")
        return ReadModel<qdvFieldWorkpiece>(reader);
    if (header == L"Verifier ext-field-workpiece ")
        return ReadModel<qdvExtFieldWorkpiece>(reader);
    if (header == L"Verifier varnoth-kx-workpiece ")
        return ReadCountedModel(reader);
    misc::ThrowException("qdvWorkpiece::CreateFromStreamHeader: Unknown static workpiece-header!");
}
} // namespace Verifier
