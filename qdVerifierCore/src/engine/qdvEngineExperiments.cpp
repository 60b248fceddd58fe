/*
 * Answers detailed questions about the stock, its chunks, the tools and the moves, and offers a
 * few calls that change the stock or the tool ids. Many of the calls need the extended field model
 * and get it through helpers that name the failing operation. They then walk its boards, whose
 * nails hold sorted pairs of heights where material begins and ends. Loops use the index of a move
 * in the list, while results carry the host's own move number, so the two must not be mixed up.
 */
#include "foundation/qdException.h"
#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/stockmesh/CreateMeshOfDefinition.h"
#include "qdVerifierCore/src/tooltraces/GetToolElementBehavior.h"
#include "qdVerifierCore/src/tooltraces/qdvLinearToolTrace.h"
#include "qdVerifierCore/src/triangulation/qdvSurfacePieces.h"
#include "qdVerifierCore/src/workpiece/InvertStock.h"
#include "qdVerifierCore/src/workpiece/NailDefects.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierGeom/TriangleQueries.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockMesh.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <string>

/// The calls of `qdExperimentalMethods`.
namespace Verifier
{
namespace
{
using Behavior = VerifierUtil::qdvToolElementBehavior;
using Contour = cadcam::qd2dContour<double>;
using Point = cadcam::qdTPoint3d<float>;

void Log(const VerifierUtil::qdvChunkInfo& info)
{
    const Point low = info.box.GetMinimum();
    const Point high = info.box.GetMaximum();
    LogLine() << "chunkInfo.GetNumberOfSurfacePoints()=" << info.surfacePointCount;
    LogLine() << "PP3(bbLower)=[" << low.x << "," << low.y << "," << low.z << "]";
    LogLine() << "PP3(bbUpper)=[" << high.x << "," << high.y << "," << high.z << "]";
    // NaN stands for a volume that isn't known.
    LogLine() << "chunkInfo.HasVolume()=" << !std::isnan(info.volume);
    LogLine() << "chunkInfo.GetVolume()=" << info.volume;
    LogLine() << "chunkInfo.GetUpperBoundForVolume()=" << info.upperBoundForVolume;
}

/// The index of a direction in `ChunkMovabilityRecord`; 6 for directions that it doesn't have.
std::size_t GetIndexOfDirection(const Point& direction)
{
    // Positive directions come first: +x, +y, +z are 0 to 2 and -x, -y, -z are 3 to 5. For {0, -1,
    // 0} four candidates fail before the match, which gives 4. A slanted direction such as {1, 1,
    // 0} runs through to 6.
    std::size_t index = 0;
    for (const float sign : {1.0f, -1.0f})
        for (const Point& axis : {Point{1, 0, 0}, Point{0, 1, 0}, Point{0, 0, 1}})
        {
            if (direction == axis * sign)
                return index;
            ++index;
        }
    return index;
}

/// For each move, whether it has made any surface of the stock within a box.
std::vector<bool> FindMovesOnSurface(
    const qdvExtFieldWorkpiece& stock, const geom::TAlignedBox3<float>& box, std::size_t moveCount)
{
    std::vector<bool> found(moveCount);
    for (const qdvListSurface& board : stock.GetSurfaces())
        for (std::int32_t j = 0; j < board.GetSecondAxis().count; ++j)
            for (std::int32_t i = 0; i < board.GetFirstAxis().count; ++i)
                for (const qdvSurfaceElement& point : board.GetNail(i, j))
                    if (point.data.HasMove() && static_cast<std::size_t>(point.data.GetMove()) < moveCount &&
                        box.Contains(board.ToStock(i, j, point.height)))
                        found[point.data.GetMove()] = true;
    return found;
}

/// How far a chunk can move along the nails of a board until it touches another one.
struct ChunkClearance
{
    VerifierUtil::ChunkMovability up{VerifierUtil::ChunkMovability::kUnlimited};
    VerifierUtil::ChunkMovability down{VerifierUtil::ChunkMovability::kUnlimited};
};

/// Returns the clearance of all chunks that have others above or below them. All material must belong to chunks.
std::map<std::int32_t, ChunkClearance> MeasureChunkClearances(const qdvListSurface& board)
{
    const auto limit = [](VerifierUtil::ChunkMovability& movability, float gap, std::int32_t obstacle)
    {
        // The comparison is strict, so among equal gaps the obstacle that was found first stays.
        if (gap < movability.distance)
            movability = {gap, obstacle};
    };
    std::map<std::int32_t, ChunkClearance> clearances;
    for (const qdvNail& nail : board.GetNails())
        for (std::size_t exit = 1; exit + 1 < nail.size(); exit += 2)
        {
            const std::int32_t lower = nail[exit].data.chunkId;
            const std::int32_t upper = nail[exit + 1].data.chunkId;
            // A chunk moves as a whole, so gaps between its own pieces don't limit it.
            if (lower == upper)
                continue;
            const float gap = nail[exit + 1].height - nail[exit].height;
            // One gap limits both neighbours: the lower chunk on its way up and the upper one on
            // its way down. The subscript creates a missing entry as unlimited in both directions.
            limit(clearances[lower].up, gap, upper);
            limit(clearances[upper].down, gap, lower);
        }
    return clearances;
}

std::uint32_t GetPartCode(const Behavior& behavior, bool isRapid)
{
    const bool cuts = behavior.GetMode(isRapid) == VerifierUtil::qdvMaterialMode::Cut;
    const bool mustNotTouch = behavior.IsCollisionChecked || isRapid;
    // Bit 0 says that the part cuts, bit 1 that it must not touch the stock. A part that cuts, in
    // a rapid move, gives 3.
    return (cuts ? 1u : 0u) | (mustNotTouch ? 2u : 0u);
}

misc::qdAutoPointer<Contour> MakeProfile(qdvTool::Elements elements, const qdvAdditionalToolData& toolData)
{
    const auto profile = misc::MakeAutoPointer<Contour>();
    for (const qdvToolElement& element : elements)
        if (toolData.HasToolElementProfileData(element.GetId()))
            profile->AddGeometries(Contour(toolData.GetToolElementProfileData(element.GetId())));
        else
            LogLine() << "WARNING: GetToolsAndMoves can't handle non-revolved solids!";
    // Elements without profile data are left out with a warning. The result may therefore be
    // empty, but it is still a contour and not null.
    return profile;
}

void AddProfile(VerifierUtil::ToolRecord& record, std::size_t part, const misc::qdAutoPointer<Contour>& profile)
{
    // Stored even when empty: a null profile means "not built yet" to DescribeToolsAndMoves, which
    // would otherwise build it again, and repeat its warnings, for each move.
    record.profiles[part] = profile;
    if (profile->IsEmpty())
        return;
    const auto corner = profile->GetBoundingBox().GetMaximum();
    // In a profile, x is the distance from the tool's axis and y the height, so the upper corner
    // of the box holds both maxima.
    record.maximumRadius = std::max(record.maximumRadius, static_cast<float>(corner.x));
    record.maximumHeight = std::max(record.maximumHeight, static_cast<float>(corner.y));
}

/// Converts the host's move number, which is an integer given as a float.
std::int32_t ToMoveNumberOfHost(float moveId)
{
    constexpr double kLowest = std::numeric_limits<std::int32_t>::min();
    constexpr double kHighest = std::numeric_limits<std::int32_t>::max();
    // Only NaN differs from itself, and it becomes 0. Converting a float beyond the integer's
    // range is undefined, so it is clamped first, in double because float can't represent the
    // highest integer exactly. For example, 3e9 becomes 2147483647.
    return moveId == moveId ? static_cast<std::int32_t>(std::clamp<double>(moveId, kLowest, kHighest)) : 0;
}

/// Describes all tools, by their index, and all straight moves, by the host's numbers.
void DescribeToolsAndMoves(const qdvSimulationList& simulation, std::map<std::int32_t, VerifierUtil::ToolRecord>& tools,
    std::map<std::int32_t, VerifierUtil::MoveRecord>& moves)
{
    std::map<std::int32_t, float> lengths; // length of each tool's path
    const qdvAdditionalToolData& toolData = simulation.GetAdditionalToolData();
    for (std::uint64_t index = 0; index < simulation.GetMoveList().GetCount(); ++index)
    {
        const auto [move, tool, behavior, parameters, number] = simulation.GetMove(index);
        const auto* trace = dynamic_cast<const qdvLinearToolTrace*>(&move.GetTrace());
        // Other traces get no record and add nothing to the path length of their tool.
        if (!trace)
            continue;
        const auto toolNumber = static_cast<std::int32_t>(simulation.GetToolNumber(move.GetParameters()));
        VerifierUtil::ToolRecord& toolRecord = tools[toolNumber];
        // Both references stay valid when later tools are added, since a std::map doesn't move its
        // elements.
        float& length = lengths[toolNumber];
        // Takes the length before this move is added. If a tool makes two moves of 10 and 5, their
        // records hold 0 and 10.
        VerifierUtil::MoveRecord record{trace->GetStartPosition(), trace->GetEndPosition(), toolNumber, length, 0};
        for (std::size_t part = 0; part < toolRecord.profiles.size(); ++part)
        {
            const Behavior& ofPart = GetToolElementBehavior(behavior, FromIndex(part));
            // Each part has two bits of its own in the code. Code 3 for the part with index 1 adds
            // 12.
            record.partCode |= GetPartCode(ofPart, move.GetParameters().isRapid) << (2 * part);
            const bool isUsed = ofPart.RemovesMaterial || ofPart.AddMaterial || ofPart.IsCollisionChecked;
            // A profile is built when the first move uses the part. Parts that no straight move
            // uses keep a null profile.
            if (isUsed && !toolRecord.profiles[part])
                AddProfile(toolRecord, part, MakeProfile(tool.GetElementsOfPart(FromIndex(part)), toolData));
        }
        length += Length(trace->GetMoveVector());
        // If two moves share a host's number, the later one replaces the earlier one.
        moves.insert_or_assign(ToMoveNumberOfHost(move.GetParameters().moveId), record);
    }
}

const qdvExtFieldWorkpiece& GetStockWithChunks(const CurrentStock& stock, const char* operation)
{
    const std::string name = operation;
    // Checked before Require so that a missing stock is reported with the name of the operation.
    if (!stock)
        misc::ThrowException(("Verifier::qdExperimental::Methods::" + name + ": " + name +
                              ": Need stock to be set and simulation list to be known")
                                 .c_str());
    return RequireExtended(stock.Require(), "Verifier::CalculateChunkClearanceInDirection: "
                                            "GetChunkClearanceInDirection not implemented for current workpiece type");
}

const qdvExtFieldWorkpiece& GetStockWithGroups(const CurrentStock& stock, const char* error)
{
    return RequireExtended(stock.Require(), error);
}
} // namespace

void qdvEngine::GetAllNails()
{
    if (!m_followers.rawNails.IsOn())
        return;
    m_followers.rawNails.SendAllNails(RequireExtended(
        m_stock.Require(), "Verifier::qdRawNailAccess::PutAllNailsToBuffer::Dispatcher::Visit: Not supported yet!"));
}

VerifierUtil::qdvChunkInfo qdvEngine::GetChunkInfo(std::int32_t id)
{
    const StockChunks::Chunk* const chunk = m_chunks.Find(id);
    // An unknown id gives a default record instead of an error.
    if (!chunk)
        return {};
    const Point size = chunk->box.GetSize();
    // The order of the arguments matters: std::max returns the first one if the comparison fails,
    // so NaN survives as "unknown" while a slightly negative volume becomes 0.
    const auto volume = static_cast<float>(std::max(chunk->volume, 0.0));
    qdvWorkpiece& stock = *m_stock;
    // The bound is the space that the chunk can fill at most: a ring while the spindle is on,
    // otherwise its box. A box of 2 by 3 by 4 gives 24.
    const float space =
        stock.GetSpindleState().IsOn() ? static_cast<float>(MeasureRing(stock, id)) : size.x * size.y * size.z;
    // The bound is raised to the volume if rounding has made it smaller. With a volume of NaN the
    // comparison fails and the space remains.
    const VerifierUtil::qdvChunkInfo info{true, chunk->surfacePointCount, chunk->box, std::max(space, volume), volume};
    if (qdDebugSettings::GetDebugChunks())
        Log(info);
    return info;
}

void qdvEngine::SetChunkVisible(std::int32_t id, bool visible)
{
    // Ids below 1 are ignored.
    if (id < 1)
        return;
    if (m_chunks.SetVisible(id, visible))
        m_display.ChangeLook();
}

VerifierUtil::ChunkMovability qdvEngine::GetChunkMovabilityInDirection(std::int32_t id, const Point& direction)
{
    const qdvExtFieldWorkpiece& stock = GetStockWithChunks(m_stock, "GetChunkMovabilityInDirection");
    // The stock is required before the direction is looked at, so a missing stock throws even for
    // a direction that isn't supported.
    const std::size_t index = GetIndexOfDirection(direction);
    // The remainder maps both signs to one axis: 1 and 4 both look for the board along y.
    const auto board =
        std::ranges::find(stock.GetSurfaces(), index % 3, [](const auto& each) { return each.GetDirection(); });
    // The test for 6 is needed although a board was searched for, because 6 % 3 is 0 and would
    // find the one along x.
    if (index >= 6 || board == stock.GetSurfaces().end() || !m_chunks.Find(id))
        return {};
    // The subscript gives an unlimited clearance if the chunk has no neighbour on this board.
    const ChunkClearance clearance = MeasureChunkClearances(*board)[id];
    return index < 3 ? clearance.up : clearance.down;
}

std::vector<VerifierUtil::ChunkMovabilityRecord> qdvEngine::GetChunkMovabilityAlongAllMainAxes()
{
    const qdvExtFieldWorkpiece& stock = GetStockWithChunks(m_stock, "GetChunkMovabilityAlongAllMainAxes");
    std::vector<VerifierUtil::ChunkMovabilityRecord> records;
    // Records are made from the list of chunks and not from the clearances, so chunks without
    // neighbours are reported, too.
    for (const StockChunks::Chunk& chunk : m_chunks.Get())
        records.push_back({chunk.id, {}});
    for (const qdvListSurface& board : stock.GetSurfaces())
    {
        auto clearances = MeasureChunkClearances(board);
        for (VerifierUtil::ChunkMovabilityRecord& record : records)
        {
            // Uses the numbering of GetIndexOfDirection: the positive direction at the board's
            // axis, the negative one three places later. Axes without a board keep the default.
            record.directions[board.GetDirection()] = clearances[record.chunkId].up;
            record.directions[board.GetDirection() + 3] = clearances[record.chunkId].down;
        }
    }
    return records;
}

std::int32_t qdvEngine::GetNumberOfNailDefects()
{
    qdvExtFieldWorkpiece* const stock = m_stock.FindExtended();
    if (!stock)
    {
        // A stock of another type is worth a message; having no stock simply gives 0.
        if (m_stock)
            LogLine() << "Exiting qdvEngine::GetNumberOfNailDefects - Workpiece not of type "
                         "qdvExtFieldWorkpiece";
        return 0;
    }
    return static_cast<std::int32_t>(CountNailDefects(*stock));
}

void qdvEngine::InvertStock()
{
    if (!m_stock)
        return;
    qdvExtFieldWorkpiece* const stock = m_stock.GetToChange().FindExtended();
    if (!stock)
    {
        LogLine() << "Warning: Can only invert 5x model!";
        return;
    }
    try
    {
        // The qualification is needed: inside the class, the plain name would find this method and
        // hide the free function.
        Verifier::InvertStock(*stock);
        m_simulation.OnStockInverted();
    }
    catch (const std::bad_alloc&)
    {
        // Memory can run out halfway, with some boards inverted and others not. The user is
        // therefore told how to get back to a consistent stock.
        const misc::qdException consequence(0, L"Parts of the stock are inverted. Call ResimulateStock to undo that.");
        qdvRuntime::ThrowOutOfMemory(&consequence);
    }
    m_stock.OnChanged();
    m_chunks.ReportChanges();
}

void qdvEngine::GetToolsAndMoves(
    std::map<std::int32_t, VerifierUtil::ToolRecord>& tools, std::map<std::int32_t, VerifierUtil::MoveRecord>& moves)
{
    tools.clear();
    moves.clear();
    DescribeToolsAndMoves(m_simulation.GetList(), tools, moves);
}

void qdvEngine::GetMoveIdsInBox(const Box& box, std::vector<std::int32_t>& ids)
{
    const qdvSimulationList& simulation = m_simulation.GetList();
    const qdvMoveList& moves = simulation.GetMoveList();
    // Widens the swept boxes, so that a move which misses the box by less than the margin still
    // counts.
    const float margin = m_stock->GetRelativeEpsilon();
    const EccentricSettings settings;
    qdvSweptBoxFinder finder;
    for (std::uint64_t index = 0; index < moves.GetCount(); ++index)
        for (const qdSweepBBox::Box& ofElement : finder.Find(simulation, index, *m_stock, true, settings))
            if (ofElement.Grown(margin).Overlaps(box))
                ids.push_back(ToMoveNumberOfHost(moves.GetMoveUnsafe(index).GetParameters().moveId));
}

void qdvEngine::GetMoveIdsInRendererGroup(std::int32_t group, std::vector<std::int32_t>& ids)
{
    ids.clear();
    const qdvExtFieldWorkpiece& stock =
        GetStockWithGroups(m_stock, "Verifier::qdExperimental::Methods::GetMoveIdsInRendererGroup: "
                                    "GetMoveIdsInRendererGroup() only supports 5axis model!");
    const geom::TAlignedBox3<float> box = m_display.FindBoxOfGroup(static_cast<std::uint32_t>(group));
    // A group without a valid box has nothing to search for, and the list stays empty.
    if (!box.IsValid())
        return;
    const qdvMoveList& moves = m_simulation.GetList().GetMoveList();
    // The group is known by its box alone, so moves that made neighbouring surface inside the same
    // box are found as well. The flags are per move, which lists a move once however many points
    // it has made.
    const std::vector<bool> isOnSurface = FindMovesOnSurface(stock, box, moves.GetCount());
    for (std::uint64_t index = 0; index < moves.GetCount(); ++index)
        if (isOnSurface[index])
            ids.push_back(ToMoveNumberOfHost(moves.GetMoveUnsafe(index).GetParameters().moveId));
}

std::vector<qdvEngine::MeshPointer> qdvEngine::GetInitialStockMeshes()
{
    if (!m_stock)
        return {};
    const VerifierUtil::qdvInitStockGeometry& definition = m_stock->GetInitialGeometry();
    // Meshes are copied from the definition, while a cube is turned into a mesh first. Other kinds
    // of definition give an empty list.
    if (const auto* meshes = dynamic_cast<const VerifierUtil::qdvInitStockMesh*>(&definition))
        return meshes->CopyMeshes();
    if (dynamic_cast<const VerifierUtil::qdvInitStockCube*>(&definition))
        return {CreateMeshOfDefinition(definition)};
    return {};
}

void qdvEngine::GetTriangleIdsInRendererGroup(std::int32_t group, std::vector<std::int32_t>& ids)
{
    ids.clear();
    // Called only for its checks, which throw without a suitable stock; the result isn't needed.
    GetStockWithGroups(m_stock, "Verifier::qdExperimental::Methods::GetTriangleIdsInRendererGroup: "
                                "GetTriangleIdsInRendererGroup() only support 5axis model!");
    const geom::TAlignedBox3<float> boxOfGroup = m_display.FindBoxOfGroup(static_cast<std::uint32_t>(group));
    if (!boxOfGroup.IsValid())
        return;
    const auto box = geom::OrientedBoxFromAlignedBox(boxOfGroup);
    // Counts through all meshes and also past triangles outside the box. If the first mesh has 12
    // triangles, the second one begins with id 12. The ids refer to the initial stock, not to the
    // machined surface.
    std::int32_t id = 0;
    for (const MeshPointer& mesh : GetInitialStockMeshes())
        for (const auto& triangle : mesh->GetTriangles())
        {
            const auto& [a, b, c] = triangle.vertexIndices;
            const auto& points = mesh->GetPoints();
            if (geom::TestTriangleBoxOverlap({points[a], points[b], points[c]}, box))
                ids.push_back(id);
            ++id;
        }
}

void qdvEngine::GetAllCustomToolIds(std::vector<std::int32_t>& ids)
{
    ids = m_simulation.GetList().GetCustomToolIds();
}

void qdvEngine::SetAllCustomToolIds(const std::vector<std::int32_t>& ids)
{
    qdvSimulationList& simulation = m_simulation.GetList();
    // Ids are replaced by position, so the caller must keep the size and order that
    // GetAllCustomToolIds has returned.
    if (ids.size() != simulation.GetCustomToolIds().size())
        misc::ThrowException("Verifier::qdExperimental::Methods::SetAllCustomToolIds: SetAllCustomToolIds: size of "
                             "toolId vector must match size of vector created by GetAllCustomToolIds");
    simulation.SetCustomToolIds(ids);
    m_display.ChangeLook(); // colours may depend on the tools
}

void qdvEngine::GetRemovedVolumesAndMoveIds(std::vector<float>& volumes, std::vector<float>& ids)
{
    volumes.clear();
    ids.clear();
    m_stock.Settle();
    const qdvMoveList& moves = m_simulation.GetList().GetMoveList();
    for (std::uint64_t index = 0; index < moves.GetCount(); ++index)
    {
        // Both lists get one entry per move, so the same index means the same move. The host's
        // number stays a float here and isn't converted.
        volumes.push_back(moves.GetMoveUnsafe(index).GetRemovedVolume());
        ids.push_back(moves.GetMoveUnsafe(index).GetParameters().moveId);
    }
    // Works on the complete list, so it has to follow the loop.
    qdvRemovedVolumeTracking::Settle(volumes);
}
} // namespace Verifier
