#include "qdVerifierCore/src/persistence/StoredWorkpiece.h"

#include "foundation/qdNotBuiltYet.h"
#include "foundation/streams/qdMultiSectionProgressWrapper.h"
#include "qdVerifierCore/src/persistence/StoredInitialStock.h"
#include "qdVerifierCore/src/persistence/StoredNails.h"
#include "qdVerifierCore/src/persistence/StoredSpindleState.h"
#include "qdVerifierCore/src/persistence/StoredTurnedNails.h"
#include "qdVerifierCore/src/persistence/StoredValues.h"
#include "qdVerifierCore/src/turning/IntersectRevolved.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"

#include <boost/serialization/export.hpp>
#include <boost/serialization/vector.hpp>

#include <algorithm>
#include <ranges>

namespace Verifier
{
namespace
{
using Scaling = qdvWorkpiece::Scaling;
using Box = qdvWorkpiece::Box;
using Point = qdvWorkpiece::Point;

/// Reports the items of a loop to the host.
class ProgressSection
{
public:
    template <class Archive>
    ProgressSection(const Archive& archive, std::uint64_t count, std::uint64_t weight)
        : m_progress(archive.GetProgress())
    {
        if (m_progress)
            m_progress->BeginSection(count, weight);
    }
    ~ProgressSection()
    {
        if (m_progress)
            m_progress->EndSection();
    }
    void Step()
    {
        if (m_progress)
            m_progress->Step(1);
    }

private:
    misc::qdBOBoostArchive::Progress m_progress;
};

struct StoredGrid
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        SerializeAll(archive, first, second);
    }

    /// Throws for a grid that no stock can have.
    void Check() const
    {
        for (const Scaling& axis : {first, second})
            if (axis.count < 2 || !(axis.spacing > 0) ||
                !std::isfinite(axis.spacing * static_cast<float>(axis.count)) || !std::isfinite(axis.start) ||
                !std::isfinite(axis.length))
                ThrowUnknownFormat();
    }
    std::uint64_t GetNailCount() const { return static_cast<std::uint64_t>(first.count) * second.count; }

    Scaling first;
    Scaling second;
};

struct StoredField
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        SerializeAll(archive, grid, origin);
    }

    StoredGrid grid;
    StoredOrigin origin;
};

/// What both models have. The values without a name are kept for other readers of the file.
struct StoredWorkpiece
{
    StoredWorkpiece() = default;
    explicit StoredWorkpiece(const qdvWorkpiece& workpiece)
        : initialMaterialVolume(workpiece.GetInitialMaterialVolume()),
          epsilon(workpiece.GetEpsilon()),
          requestedPrecision(workpiece.GetRequestedPrecision()),
          precision(workpiece.GetPrecision()),
          stockBox(workpiece.GetStockBox()),
          size(workpiece.GetSize()),
          initialStock(workpiece.HasInitialGeometry() ? workpiece.GetInitialGeometry().Clone() : InitialStockPointer()),
          grid{workpiece.GetScaling()[0], workpiece.GetScaling()[1]},
          workspace(workpiece.GetWorkspace())
    {
    }

    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        constexpr unsigned int kVersion = 6;
        if (version != kVersion)
            QD_NOT_BUILT_YET("stocks of older files");
        float countX = static_cast<float>(grid.first.count);
        float countY = static_cast<float>(grid.second.count);
        std::uint64_t unnamed = 0;
        float unnamedLength = 5;
        bool firstFlag = false;
        bool canBeRefined = true;
        std::int32_t unnamedNumber = 1;
        SerializeAll(archive, initialMaterialVolume, epsilon, requestedPrecision, precision, stockBox, size);
        if constexpr (Archive::is_saving::value)
            SaveInitialStock(static_cast<qdVerifierBOArchive&>(archive), initialStock);
        else
            initialStock = LoadInitialStock(static_cast<qdVerifierBIArchive&>(archive));
        SerializeAll(
            archive, unnamed, grid, countX, countY, unnamedLength, workspace, firstFlag, canBeRefined, unnamedNumber);
    }

    void Check() const
    {
        if (!std::isfinite(initialMaterialVolume) || !std::isfinite(epsilon) || !(requestedPrecision > 0) ||
            !stockBox.IsInitialized())
            ThrowUnknownFormat();
    }

    void RestoreTo(qdvWorkpiece& workpiece) const
    {
        if (!workspace.IsInitialized())
            workpiece.ResetWorkspace();
        workpiece.RestoreInitialState(initialStock, initialMaterialVolume, epsilon);
    }

    float initialMaterialVolume = 0;
    float epsilon = 0;
    float requestedPrecision = 0;
    float precision = 0;
    Box stockBox;
    Point size;
    InitialStockPointer initialStock;
    StoredGrid grid;
    Box workspace;
};

/// The nails of a height field. Loading lays the grid first.
struct StoredHeightField
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        constexpr unsigned int kVersion = 13;
        if (version != kVersion)
            QD_NOT_BUILT_YET("height fields of older files");
        qdvHeightField2d& heights = workpiece.GetHeightField();
        StoredField field{{heights.GetAxisX(), heights.GetAxisY()}, {}};
        std::uint64_t count = heights.GetNailCount();
        SerializeAll(archive, field, count);
        if constexpr (Archive::is_saving::value)
            SaveNails(archive, heights);
        else
            LoadNails(archive, field.grid, count);
    }

    static void SaveNails(misc::qdBOBoostArchive& archive, const qdvHeightField2d& heights)
    {
        ProgressSection progress(archive, heights.GetNailCount(), kWeight);
        NailPointWriter writer(archive);
        for (std::size_t i = 0; i < heights.GetNailCount(); ++i)
        {
            writer.WritePoint(heights.GetNail(i));
            progress.Step();
        }
        writer.Flush();
    }

    void LoadNails(misc::qdBIBoostArchive& archive, const StoredGrid& grid, std::uint64_t count)
    {
        grid.Check();
        if (grid.GetNailCount() != count)
            ThrowUnknownFormat();
        workpiece.InitializeWorldFromScaling(
            grid.first, grid.second, common.stockBox, common.workspace, common.requestedPrecision);
        ProgressSection progress(archive, count, kWeight);
        for (std::size_t i = 0; i < count; ++i)
        {
            const qdvSurfaceElement nail = ReadNailPoint(archive);
            workpiece.GetHeightField().SetNail(i, nail.height, nail.data);
            progress.Step();
        }
    }

    static constexpr std::uint64_t kWeight = 900;

    qdvFieldWorkpiece& workpiece;
    const StoredWorkpiece& common;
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

/// The restore points of a board: nails as they were.
struct StoredNailRestore
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        constexpr std::int16_t kNone = -1;
        constexpr std::int16_t kWholeNails = -2;
        std::int16_t kind = history.empty() ? kNone : kWholeNails;
        archive& kind;
        if (kind == kNone)
            return;
        if (kind != kWholeNails)
            QD_NOT_BUILT_YET("restore points that tell every single cut, as older files have them");
        if constexpr (Archive::is_saving::value)
            Save(archive);
        else
            Load(archive);
    }

    void Save(misc::qdBOBoostArchive& archive) const
    {
        NailPointWriter writer(archive);
        writer.Write(std::uint64_t{history.size()});
        for (const auto& [time, oldNails] : history)
        {
            writer.Write(time);
            writer.Write(std::uint64_t{oldNails.size()});
            for (const auto& [index, nail] : oldNails)
            {
                writer.Write(std::uint64_t{index});
                writer.Write(nail.IsView());
                writer.Write(nail.IsView() ? std::uint64_t{0} : std::uint64_t{nail.size()});
                if (!nail.IsView())
                    for (const qdvSurfaceElement& point : nail)
                        writer.WritePoint(point);
            }
        }
        writer.Flush();
    }

    /// The counts only say how often to go on reading.
    void Load(misc::qdBIBoostArchive& archive)
    {
        for (std::uint64_t count = Read<std::uint64_t>(archive); count > 0; --count)
        {
            auto& [time, oldNails] = history.emplace_back();
            time = Read<std::int64_t>(archive);
            for (std::uint64_t nailCount = Read<std::uint64_t>(archive); nailCount > 0; --nailCount)
            {
                const auto index = Read<std::uint64_t>(archive);
                if (Read<std::uint8_t>(archive) != 0)
                    fullNails.emplace_back(history.size() - 1, oldNails.size());
                auto& [storedIndex, nail] = oldNails.emplace_back();
                storedIndex = index;
                for (std::uint64_t size = Read<std::uint64_t>(archive); size > 0; --size)
                    nail.push_back(ReadNailPoint(archive));
                CheckNail(nail);
            }
        }
    }

    template <class T>
    static T Read(misc::qdBIBoostArchive& archive)
    {
        T value{};
        archive.load_binary(&value, sizeof value);
        return value;
    }

    /// For old nails that showed the full one, which is known only later.
    void ShowFullNail(const qdvNail& fullNail)
    {
        for (const auto& [interval, position] : fullNails)
            history[interval].oldNails[position].nail = qdvNail::MakeView(fullNail);
    }

    std::vector<NailFieldRestore::Interval> history;
    std::vector<std::pair<std::size_t, std::size_t>> fullNails; ///< by interval and position
};

/// A board of nails, which loading keeps until the stock can be built.
struct StoredBoard
{
    StoredBoard() = default;
    StoredBoard(qdvListSurface& surface, bool savesRestorePoints)
        : grid{surface.GetFirstAxis(), surface.GetSecondAxis()},
          base(surface.GetBase()),
          length(surface.GetLength()),
          saved(&surface)
    {
        if (savesRestorePoints)
            restore.history = surface.GetRestore().GetHistory();
    }

    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        constexpr unsigned int kVersion = 13;
        if (version != kVersion)
            QD_NOT_BUILT_YET("nail boards of older files");
        Point size{grid.first.length, grid.second.length, length};
        Point minimum{grid.first.start, grid.second.start, base};
        const Point maximum = minimum + size;
        float countX = static_cast<float>(grid.first.count);
        float countY = static_cast<float>(grid.second.count);
        float unnamed = 0;
        float largest = std::max({std::abs(minimum.x), std::abs(minimum.y), std::abs(minimum.z), std::abs(maximum.x),
            std::abs(maximum.y), std::abs(maximum.z)});
        std::int32_t subVolumeSize = 16;
        bool flag = false;
        StoredNail full;
        StoredNail empty;
        StoredVertexIdCreator ids;
        if (saved)
            for (const qdvSurfaceElement& point : saved->GetFullNail())
                full.points.push_back({point});

        SerializeAll(archive, size, grid, countX, countY, minimum, unnamed, largest, subVolumeSize, flag, full, empty,
            ids, restore);
        if constexpr (Archive::is_saving::value)
            SaveNails(archive);
        else
        {
            base = minimum.z;
            length = size.z;
            for (const StoredNailPoint& point : full.points)
                fullNail.push_back(point.point);
            CheckNail(fullNail);
            restore.ShowFullNail(fullNail);
            LoadNails(archive);
        }
    }

    /// First the sizes of all nails; those that show the full one have none.
    void SaveNails(misc::qdBOBoostArchive& archive) const
    {
        const std::vector<qdvNail>& all = saved->GetNails();
        ProgressSection progress(archive, all.size(), kWeight);
        NailPointWriter writer(archive);
        writer.Write(std::uint64_t{all.size()});
        for (const qdvNail& nail : all)
            writer.Write(nail.IsView() ? std::uint64_t{0} : std::uint64_t{nail.size()});
        for (const qdvNail& nail : all)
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

    /// The count only sizes what has arrived.
    void LoadNails(misc::qdBIBoostArchive& archive)
    {
        std::uint64_t count = 0;
        archive >> count;
        if (count != 0)
            grid.Check();
        if (count != grid.GetNailCount() || (count != 0 && !(length > 0)))
            ThrowUnknownFormat();
        std::vector<std::uint64_t> sizes;
        while (sizes.size() < count)
        {
            constexpr std::uint64_t kBlock = (1 << 20) / sizeof(std::uint64_t);
            const std::size_t first = sizes.size();
            sizes.resize(first + std::min(kBlock, count - first));
            archive.load_binary(&sizes[first], (sizes.size() - first) * sizeof(std::uint64_t));
        }
        ProgressSection progress(archive, count, kWeight);
        for (const std::uint64_t size : sizes)
        {
            nails.push_back(LoadNail(archive, size));
            progress.Step();
        }
    }

    qdvNail LoadNail(misc::qdBIBoostArchive& archive, std::uint64_t size) const
    {
        bool showsFull = false;
        bool isEmpty = false;
        archive >> showsFull >> isEmpty;
        if (showsFull)
            return qdvNail::MakeView(fullNail);
        qdvNail nail;
        for (; size > 0 && !isEmpty; --size)
            nail.push_back(ReadNailPoint(archive));
        CheckNail(nail);
        return nail;
    }

    void RestoreTo(qdvListSurface& surface)
    {
        surface.SetNails(std::move(fullNail), std::move(nails));
        surface.SetRestoreHistory(std::move(restore.history));
    }

    static constexpr std::uint64_t kWeight = 300;

    StoredGrid grid;
    float base = 0;
    float length = 0;
    const qdvListSurface* saved = nullptr;
    qdvNail fullNail;
    std::vector<qdvNail> nails;
    StoredNailRestore restore;
};

struct StoredRenderManager
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        SerializeAll(archive, unnamed, firstFlag, secondFlag);
    }

    std::int32_t unnamed = 0;
    bool firstFlag = false;
    bool secondFlag = false;
};

/// How the stock turns.
struct StoredRotationalField
{
    StoredRotationalField() = default;
    explicit StoredRotationalField(const qdvTurningSpindleState& state)
        : axis(state.GetTurningAxis()),
          spindle{axis, state.WasLastChangeTurning(), state.IsStockRotational(), 0, state.GetMode()}
    {
    }

    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        SerializeAll(archive, nails, isMissingMilling, isMissingTurning, axis, placesToUpdate, radiiToUpdate, spindle);
    }

    /// The other nails may have been turned after those of the boards.
    void RestoreTo(qdvExtFieldWorkpiece& workpiece) const
    {
        spindle.RestoreTo(workpiece.GetSpindleState());
        if (!nails || !isMissingTurning)
            return;
        if (axis < 0 || axis > 2)
            ThrowUnknownFormat();
        IntersectRevolved(workpiece, nails->GetRegion(), static_cast<VerifierUtil::TurningRotaryAxis>(axis), {});
    }

    misc::qdAutoPointer<StoredTurnedNails> nails;
    bool isMissingMilling = true;  ///< in the nails of its own
    bool isMissingTurning = false; ///< in the boards
    std::int32_t axis = 0;
    std::vector<unsigned char> placesToUpdate;
    std::vector<unsigned char> radiiToUpdate;
    StoredSpindleState spindle;
};
} // namespace
} // namespace Verifier

BOOST_CLASS_VERSION(Verifier::StoredWorkpiece, 6)
BOOST_CLASS_VERSION(Verifier::StoredHeightField, 13)
BOOST_CLASS_VERSION(Verifier::StoredBoard, 13)
BOOST_CLASS_VERSION(Verifier::StoredRenderManager, 1)
BOOST_CLASS_VERSION(Verifier::StoredRotationalField, 1)
BOOST_CLASS_VERSION(Verifier::qdvExtFieldWorkpiece, 1)

namespace boost::serialization
{
using namespace Verifier;

template <class Archive>
void serialize(Archive& archive, qdvFieldWorkpiece& workpiece, unsigned int)
{
    void_cast_register<qdvFieldWorkpiece, qdvWorkpiece>();
    StoredWorkpiece common;
    if (Archive::is_saving::value)
        common = StoredWorkpiece(workpiece);
    archive& common;
    if (Archive::is_loading::value)
        common.Check();
    StoredHeightField heightField{workpiece, common};
    bool flag = false;
    SerializeAll(archive, heightField, flag);
    if (Archive::is_loading::value)
        common.RestoreTo(workpiece);
}

void save(misc::qdBOBoostArchive& archive, const qdvExtFieldWorkpiece& workpiece, unsigned int)
{
    auto& surfaces = const_cast<qdvExtFieldWorkpiece&>(workpiece);
    const StoredWorkpiece common(workpiece);
    archive << common << StoredRenderManager();
    for (const std::uint32_t direction : {2, 0, 1})
    {
        const StoredBoard board(
            surfaces.GetSurface(direction), static_cast<qdVerifierBOArchive&>(archive).savesRestorePoints);
        archive << board;
    }
    archive << StoredRotationalField(workpiece.GetSpindleState()) << false << false << workpiece.Is3Ortho();
}

void load(misc::qdBIBoostArchive& archive, qdvExtFieldWorkpiece& workpiece, unsigned int version)
{
    if (version == 0)
        QD_NOT_BUILT_YET("stocks of older files");
    StoredWorkpiece common;
    StoredRenderManager renderManager;
    StoredBoard z;
    StoredBoard x;
    StoredBoard y;
    StoredRotationalField rotationalField;
    bool firstFlag = false;
    bool secondFlag = false;
    bool hasThreeDirections = false;
    archive >> common >> renderManager >> z >> x >> y >> rotationalField >> firstFlag >> secondFlag >>
        hasThreeDirections;
    common.Check();
    z.grid.Check();

    // Each board names the axes that follow its own.
    const Scaling heights{2, z.length, z.length, z.base};
    const std::array<Scaling, 3> axes{z.grid.first, z.grid.second, hasThreeDirections ? x.grid.second : heights};
    if (hasThreeDirections && (x.grid.first != axes[1] || y.grid.first != axes[2] || y.grid.second != axes[0]))
        ThrowUnknownFormat();
    workpiece.Set3Ortho(hasThreeDirections);
    workpiece.InitializeWorldFromScaling(axes, common.workspace, common.requestedPrecision);
    const auto getTimes = [](const StoredBoard& board)
    { return board.restore.history | std::views::transform(&NailFieldRestore::Interval::time); };
    if (hasThreeDirections &&
        !(std::ranges::equal(getTimes(x), getTimes(z)) && std::ranges::equal(getTimes(y), getTimes(z))))
        ThrowUnknownFormat();
    z.RestoreTo(workpiece.GetSurface(2));
    if (hasThreeDirections)
    {
        x.RestoreTo(workpiece.GetSurface(0));
        y.RestoreTo(workpiece.GetSurface(1));
    }
    common.RestoreTo(workpiece);
    rotationalField.RestoreTo(workpiece);
}

template <class Archive>
void serialize(Archive& archive, qdvExtFieldWorkpiece& workpiece, unsigned int version)
{
    void_cast_register<qdvExtFieldWorkpiece, qdvWorkpiece>();
    split_free(archive, workpiece, version);
}
} // namespace boost::serialization

BOOST_CLASS_EXPORT_GUID(Verifier::qdvFieldWorkpiece, "qdvFieldWorkpiece")
BOOST_CLASS_EXPORT_GUID(Verifier::qdvExtFieldWorkpiece, "qdvExtFieldWorkpiece")

namespace Verifier
{
void SaveWorkpiece(qdVerifierBOArchive& archive, const WorkpiecePointer& workpiece)
{
    archive << workpiece;
}

WorkpiecePointer LoadWorkpiece(qdVerifierBIArchive& archive)
{
    WorkpiecePointer workpiece;
    archive >> workpiece;
    return workpiece;
}
} // namespace Verifier
