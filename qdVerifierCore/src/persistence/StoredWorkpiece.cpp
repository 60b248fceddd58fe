/*
 * Writes stocks through a pointer to their base class and reads them back as one of two models, a
 * height field or a set of boards with the state of turning. StoredWorkpiece carries what both
 * have in common and comes first in either layout. Loading reads and checks these values, builds
 * the workpiece's world from the stored axes, fills in the nails and then sets the initial state.
 * This order matters, since the nails need a world of the right size. Branches on the class
 * versions keep older layouts readable.
 */
#include "qdVerifierCore/src/persistence/StoredWorkpiece.h"

#include "qdVerifierCore/src/persistence/ProgressSection.h"
#include "qdVerifierCore/src/persistence/StoredBoard.h"
#include "qdVerifierCore/src/persistence/StoredInitialStock.h"
#include "qdVerifierCore/src/persistence/StoredMeshes.h"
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
using Box = cadcam::qd3dBoundingBox<float>;
using Point = qdvWorkpiece::Point;

struct StoredField
{
    auto GetFields() { return std::tie(grid, origin); }

    StoredGrid grid;
    StoredOrigin origin;
};

/// What both models have. The values without a name are kept for other readers of the file.
struct StoredWorkpiece
{
    StoredWorkpiece() = default;
    // Takes the values to be written. The grid consists of the first two axes; what lies along the
    // third is left to the model's own data.
    explicit StoredWorkpiece(const qdvWorkpiece& workpiece)
        : initialMaterialVolume(workpiece.GetInitialMaterialVolume()),
          epsilon(workpiece.GetEpsilon()),
          requestedPrecision(workpiece.GetRequestedPrecision()),
          precision(workpiece.GetPrecision()),
          stockBox(workpiece.GetStockBox()),
          size(workpiece.GetSize()),
          initialStock(workpiece.GetInitialGeometryPointer()),
          grid{workpiece.GetScaling()[0], workpiece.GetScaling()[1]},
          workspace(workpiece.GetWorkspace())
    {
    }

    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        // The nameless values are locals: saving writes what they are set to, and loading reads
        // into them to move past those bytes. The counts repeat those of the grid as floats.
        float countX = static_cast<float>(grid.first.count);
        float countY = static_cast<float>(grid.second.count);
        std::uint64_t unnamed = 0;
        float unnamedLength = 5;
        if (version == 0)
            LoadOldSizes(archive);
        else
            SerializeAll(archive, initialMaterialVolume, epsilon, requestedPrecision, precision, stockBox, size);
        // The branch has to be chosen at compile time, as each cast fits one direction of archive.
        if constexpr (Archive::is_saving::value)
            SaveInitialStock(static_cast<qdVerifierBOArchive&>(archive), initialStock);
        else
            initialStock = LoadInitialStock(static_cast<qdVerifierBIArchive&>(archive));
        SerializeAll(archive, unnamed, grid, countX, countY, unnamedLength);
        if (version == 0)
            LoadOldWorkspace(archive);
        else
            archive& workspace;
        SerializeLaterValues(archive, version);
    }

    /// What came and went with the versions.
    template <class Archive>
    void SerializeLaterValues(Archive& archive, unsigned int version)
    {
        bool unusedFlag = false;
        bool canBeRefined = true;
        std::int32_t unnamedNumber = 1;
        // Versions up to 3 have two flags here, versions 2 and 3 a mesh after them, and version 3
        // one more flag behind the mesh. Version 4 has that last flag alone, and version 6 a flag,
        // canBeRefined and a number.
        if (version <= 3)
            SerializeAll(archive, unusedFlag, unusedFlag);
        if constexpr (Archive::is_loading::value)
            if (version == 2 || version == 3)
                archive >> static_cast<qdVerifierBIArchive&>(archive).stockMesh;
        SerializeAll(archive, When(version >= 3, unusedFlag), When(version >= 5, canBeRefined),
            When(version >= 6, unnamedNumber));
    }

    template <class Archive>
    void LoadOldSizes(Archive& archive)
    {
        bool unusedFlag = false;
        Point minimum;
        // Version 0 gives a corner and a size instead of a box, and one precision for both values.
        SerializeAll(archive, initialMaterialVolume, unusedFlag, epsilon, requestedPrecision, size, minimum);
        precision = requestedPrecision;
        // Sorting the corners keeps the box valid for a negative size: a minimum of 5 and a size
        // of -2 span 3 to 5.
        stockBox = {Minimum(minimum, minimum + size), Maximum(minimum, minimum + size)};
    }

    template <class Archive>
    void LoadOldWorkspace(Archive& archive)
    {
        bool isDefined = false;
        Point corner;
        Point oppositeCorner;
        // The corners are in the file even when the flag says that there is no workspace, so they
        // are read in either case. They may come in any order.
        SerializeAll(archive, isDefined, corner, oppositeCorner);
        workspace = isDefined ? Box(Minimum(corner, oppositeCorner), Maximum(corner, oppositeCorner)) : Box();
    }

    void Check() const
    {
        // Has to pass before a world is built from these values. A precision that is not a number
        // fails the comparison as zero does.
        CheckStored(std::isfinite(initialMaterialVolume) && std::isfinite(epsilon) && requestedPrecision > 0 &&
                    stockBox.IsInitialized());
    }

    void RestoreTo(qdvWorkpiece& workpiece) const
    {
        // The world was initialized with this empty box, so the workpiece has to be told that it
        // has no workspace. That is why this runs after the world is built.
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

struct StoredHeightField
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        // On saving the axes come from the workpiece. On loading they are overwritten by those of
        // the file, and the workpiece gets them later, in RestoreNails.
        qdvHeightField2d& heights = workpiece.GetHeightField();
        StoredField field{{heights.GetAxisX(), heights.GetAxisY()}, {}};
        archive& field;
        if constexpr (Archive::is_saving::value)
            SaveNails(archive, heights);
        else
        {
            // The grid's nail count is what the nails are measured against, so it is checked
            // before they are read. Below version 2 the nails are a vector of objects, from then
            // on a count and plain points.
            field.grid.Check();
            RestoreNails(field.grid, version >= 2 ? LoadNails(archive, version, field.grid) : LoadNailObjects(archive));
        }
    }

    static void SaveNails(misc::qdBOBoostArchive& archive, const qdvHeightField2d& heights)
    {
        ProgressSection progress(archive, heights.GetNailCount(), kBoardSteps);
        NailPointWriter writer(archive);
        // Written with the width that LoadNails reads. The points follow in index order, which is
        // how RestoreNails puts them back.
        writer.Write(std::uint64_t{heights.GetNailCount()});
        for (std::size_t i = 0; i < heights.GetNailCount(); ++i)
        {
            writer.WritePoint(heights.GetNail(i));
            progress.Step();
        }
        // Has to come before anything else goes into the archive, or points still held by the
        // writer would land behind it.
        writer.Flush();
    }

    /// The count only sizes what has arrived.
    static std::vector<StoredNailPoint> LoadNails(
        misc::qdBIBoostArchive& archive, unsigned int version, const StoredGrid& grid)
    {
        std::uint64_t count = 0;
        archive >> count;
        // Refuses a count that doesn't fit the grid before the loop relies on it.
        CheckStored(count == grid.GetNailCount());
        std::vector<StoredNailPoint> nails;
        ProgressSection progress(archive, count, 3 * kBoardSteps);
        while (nails.size() < count)
        {
            nails.push_back({LoadNailPoint(archive, version)});
            progress.Step();
        }
        return nails;
    }

    static std::vector<StoredNailPoint> LoadNailObjects(misc::qdBIBoostArchive& archive)
    {
        std::vector<StoredNailPoint> nails;
        archive >> nails;
        return nails;
    }

    void RestoreNails(const StoredGrid& grid, const std::vector<StoredNailPoint>& nails)
    {
        // Needed for the older layout, whose vector brings a length of its own that nothing has
        // compared with the grid yet.
        CheckStored(nails.size() == grid.GetNailCount());
        // Gives the height field its size, so it has to precede SetNail.
        workpiece.InitializeWorldFromScaling(
            grid.first, grid.second, common.stockBox, common.workspace, common.requestedPrecision);
        for (std::size_t i = 0; i < nails.size(); ++i)
            workpiece.GetHeightField().SetNail(i, nails[i].point.height, nails[i].point.data);
    }

    // Both are references, so an object of this type must not outlive the call that serializes the
    // workpiece.
    qdvFieldWorkpiece& workpiece;
    const StoredWorkpiece& common;
};

struct StoredRenderManager
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        Point unusedPoint;
        // Version 0 has the first flag twice, with two points behind the first one. The later
        // value stays.
        SerializeAll(
            archive, When(version == 0, firstFlag, unusedPoint, unusedPoint), subVolumeSize, firstFlag, secondFlag);
    }

    std::int32_t subVolumeSize = 16;
    bool firstFlag = false;
    bool secondFlag = false;
};

/// How the stock turns.
struct StoredRotationalField
{
    StoredRotationalField() = default;
    explicit StoredRotationalField(const qdvTurningSpindleState& state) : axis(state.GetTurningAxis()), spindle(state)
    {
    }

    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        // Version 0 stored these marks as bits and later versions as bytes. The two vector types
        // have different layouts, so the old ones are read into vectors of their own and dropped.
        std::vector<bool> oldPlaces;
        std::vector<bool> oldRadii;
        SerializeAll(archive, nails, isMissingMilling, isMissingTurning, axis, When(version == 0, oldPlaces, oldRadii),
            When(version > 0, placesToUpdate, radiiToUpdate), spindle);
    }

    /// The other nails may have been turned after those of the boards.
    void RestoreTo(qdvExtFieldWorkpiece& workpiece) const
    {
        spindle.RestoreTo(workpiece.GetSpindleState());
        // Stocks written here have no such nails, so for them the spindle is all there is to
        // restore. With nails, the boards are cut only if they lack the turning.
        if (!nails || !isMissingTurning)
            return;
        // Tested here because the number from the file is about to become an axis.
        CheckStored(axis >= 0 && axis <= 2);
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

// These numbers go into the files. Whoever changes a layout has to raise its number and keep a
// branch for the old one, or stored stocks are read out of step.
BOOST_CLASS_VERSION(Verifier::StoredWorkpiece, 6)
BOOST_CLASS_VERSION(Verifier::StoredHeightField, Verifier::kNailVersion)
BOOST_CLASS_VERSION(Verifier::StoredRenderManager, 1)
BOOST_CLASS_VERSION(Verifier::StoredRotationalField, 1)
BOOST_CLASS_VERSION(Verifier::qdvExtFieldWorkpiece, 1)

namespace boost::serialization
{
using namespace Verifier;

template <class Archive>
void serialize(Archive& archive, qdvFieldWorkpiece& workpiece, unsigned int)
{
    // No base object is serialized, so Boost has to be told of the relation in this way to store
    // the model through a pointer to qdvWorkpiece.
    void_cast_register<qdvFieldWorkpiece, qdvWorkpiece>();
    StoredWorkpiece common;
    if (Archive::is_saving::value)
        common = StoredWorkpiece(workpiece);
    archive& common;
    // Comes before the height field, whose loading builds the world from these values.
    if (Archive::is_loading::value)
        common.Check();
    StoredHeightField heightField{workpiece, common};
    bool flag = false;
    SerializeAll(archive, heightField, flag);
    // Comes last, when the world and its nails are in place.
    if (Archive::is_loading::value)
        common.RestoreTo(workpiece);
}

void save(misc::qdBOBoostArchive& archive, const qdvExtFieldWorkpiece& workpiece, unsigned int)
{
    // The boards and the choice of restore points belong to the engine's own archive type, so the
    // workpiece must be written to one of that type.
    auto& engineArchive = static_cast<qdVerifierBOArchive&>(archive);
    auto& surfaces = const_cast<qdvExtFieldWorkpiece&>(workpiece);
    const StoredWorkpiece common(workpiece);
    archive << common << StoredRenderManager();
    // The boards go out as z, x, y, the order in which load reads them.
    for (const std::uint32_t direction : {2, 0, 1})
    {
        qdvListSurface& surface = surfaces.GetSurface(direction);
        // The stored board is kept in the archive under the address of its surface, so it outlives
        // this function and can be looked up there.
        std::shared_ptr<const StoredBoard>& board = engineArchive.boards[&surface];
        board = std::make_shared<StoredBoard>(surface, engineArchive.savesRestorePoints);
        archive << *board;
    }
    // The last three values are the two flags and hasThreeDirections of load.
    archive << StoredRotationalField(workpiece.GetSpindleState()) << false << false << workpiece.HasLevelNails();
}

void load(misc::qdBIBoostArchive& archive, qdvExtFieldWorkpiece& workpiece, unsigned int version)
{
    StoredWorkpiece common;
    StoredRenderManager renderManager;
    StoredBoard z;
    StoredBoard x;
    StoredBoard y;
    StoredRotationalField rotationalField;
    bool firstFlag = false;
    bool secondFlag = false;
    bool hasThreeDirections = false;
    // Version 0 has the state of turning before the boards and an extra flag behind the common
    // values. Everything is read into locals, so the workpiece is touched only after the checks
    // below.
    if (version == 0)
        archive >> common >> firstFlag >> renderManager >> rotationalField >> z >> x >> y;
    else
        archive >> common >> renderManager >> z >> x >> y >> rotationalField;
    archive >> firstFlag >> secondFlag >> hasThreeDirections;
    if (version == 0)
    {
        Box unusedBox;
        archive >> unusedBox;
        // With the nails dropped, RestoreTo brings back the spindle alone for version 0.
        rotationalField.nails = {};
    }
    common.Check();
    z.grid.Check();

    // Each board names the axes that follow its own.
    const Scaling heights{2, z.length, z.length, z.base};
    // The board of z names x and y, that of x names y and z, and that of y names z and x. With z
    // alone, its nails give the third axis as two lines one length apart: a base of -5 and a
    // length of 20 give -5 and 15.
    const std::array<Scaling, 3> axes{z.grid.first, z.grid.second, hasThreeDirections ? x.grid.second : heights};
    // An axis that two boards share must be the same in both, or their nails would not describe
    // one stock.
    CheckStored(
        !hasThreeDirections || (x.grid.first == axes[1] && y.grid.first == axes[2] && y.grid.second == axes[0]));
    workpiece.Set3Ortho(hasThreeDirections);
    // The surfaces get their axes here, before the boards are restored into them.
    workpiece.InitializeWorldFromScaling(axes, common.workspace, common.requestedPrecision);
    const auto getTimes = [](const StoredBoard& board)
    { return board.restorePoints | std::views::transform(&NailFieldRestore::Interval::time); };
    // A restore point is usable when the boards agree on its time. If z has points at 3 and 7 but
    // x has one at 3 alone, all three boards lose theirs.
    if (hasThreeDirections &&
        !(std::ranges::equal(getTimes(x), getTimes(z)) && std::ranges::equal(getTimes(y), getTimes(z))))
        for (StoredBoard* board : {&x, &y, &z}) // points that hold for a part of the stock only
            board->restorePoints.clear();
    z.RestoreTo(workpiece.GetSurface(2));
    // With one direction the boards of x and y have been read to keep the place in the file, but
    // are not used.
    if (hasThreeDirections)
    {
        x.RestoreTo(workpiece.GetSurface(0));
        y.RestoreTo(workpiece.GetSurface(1));
    }
    common.RestoreTo(workpiece);
    // Has to be last: it may cut the turned shape out of the boards, which must hold their nails
    // by then.
    rotationalField.RestoreTo(workpiece);
}

template <class Archive>
void serialize(Archive& archive, qdvExtFieldWorkpiece& workpiece, unsigned int version)
{
    void_cast_register<qdvExtFieldWorkpiece, qdvWorkpiece>();
    // Saving and loading differ too much for one function, so Boost picks save or load by the
    // direction of the archive.
    split_free(archive, workpiece, version);
}
} // namespace boost::serialization

// These names are in the files and tell Boost which model to create behind a base pointer. They
// must stay as they are even if the classes are renamed.
BOOST_CLASS_EXPORT_GUID(Verifier::qdvFieldWorkpiece, "qdvFieldWorkpiece")
BOOST_CLASS_EXPORT_GUID(Verifier::qdvExtFieldWorkpiece, "qdvExtFieldWorkpiece")

namespace Verifier
{
void SaveWorkpiece(qdVerifierBOArchive& archive, const WorkpiecePointer& workpiece)
{
    archive << workpiece;
}

// The archive's class name decides which model comes back. For some stored versions this also
// leaves a mesh in archive.stockMesh, on which the loading of old targets relies.
WorkpiecePointer LoadWorkpiece(qdVerifierBIArchive& archive)
{
    WorkpiecePointer workpiece;
    archive >> workpiece;
    return workpiece;
}
} // namespace Verifier
