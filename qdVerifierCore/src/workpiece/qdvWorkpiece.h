#pragma once

#include "foundation/CheckMemoryStatus.h"
#include "foundation/qdAutoPointer.h"
#include "meshes/Declarations.h"
#include "meshes/FractedDeclaration.h"
#include "qdVerifierCore/src/nails/NailOps.h"
#include "qdVerifierCore/src/nails/NailVolumes.h"
#include "qdVerifierCore/src/nails/qdvFieldInterleaving.h"
#include "qdVerifierCore/src/nails/qdvRegion.h"
#include "qdVerifierCore/src/nails/qdvSlices.h"
#include "qdVerifierCore/src/workpiece/qdvTurningSpindleState.h"
#include "qdVerifierGeom/Everywhere.h"
#include "qdVerifierUtil/src/Declarations.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"

#include <array>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

namespace Verifier
{
/// What moves leave with a stock for the moves that follow. Only those who simulate them know what it is.
class qdvMoveMemory
{
public:
    virtual ~qdvMoveMemory() = default;
    virtual void PrepareForDivisionCount(std::int32_t count) = 0;
};

/// What is known of the separate pieces of a stock. Only those who look for them know what it is.
class qdvPieceMemory
{
public:
    virtual ~qdvPieceMemory() = default;
};

/// The stock: a box of space with a grid of nails that hold the material.
///
/// The host's thread works with it. During a cut each thread changes the nails of its own slice only, and what the
/// slices collected reaches the stock with `FlushChanges`, which all queries call first.
class qdvWorkpiece
{
public:
    using Box = geom::TAlignedBox3<float>;
    using Point = cadcam::qdTPoint3d<float>;
    using Scaling = VerifierUtil::qdFieldCoordinateScaling;
    using MeshPointer = misc::qdAutoPointer<cadcam::qdTMesh<float>>;
    using GeometryPointer = misc::qdAutoPointer<VerifierUtil::qdvInitStockGeometry>;

    virtual ~qdvWorkpiece();

    /// This stock for work that needs nails with several stretches of material. Height fields have none: null.
    virtual qdvExtFieldWorkpiece* FindExtended() { return nullptr; }
    const qdvExtFieldWorkpiece* FindExtended() const { return const_cast<qdvWorkpiece*>(this)->FindExtended(); }
    bool IsExtendedModel() const { return FindExtended() != nullptr; }
    VerifierUtil::WorkpieceRepresentations GetRepresentation() const; ///< as hosts choose it

    /// The nails, one board for each direction in which there are some. Those along Z are always there and come last.
    std::span<qdvBoard* const> GetBoards() { return m_boards; }
    std::span<const qdvBoard* const> GetBoards() const { return m_boards; }
    qdvBoard& GetBoard(std::uint32_t direction) { return *m_boards[HasLevelNails() ? direction : 0]; }
    const qdvBoard& GetSteepestBoard(const Point& normal) const; ///< whose nails best meet surfaces that look there
    bool HasLevelNails() const { return m_boards.size() > 1; }   ///< along X and Y

    /// How it turns; height fields never do.
    qdvTurningSpindleState& GetSpindleState() { return m_spindleState; }
    const qdvTurningSpindleState& GetSpindleState() const { return m_spindleState; }

    /// How a stock is filled. To be chosen before.
    struct Filling
    {
        bool looksRound = false; ///< where triangles of meshes bend softly
        bool isHealed = false;   ///< meshes may be poor
    };
    void SetFilling(const Filling& filling) { m_filling = filling; }
    const Filling& GetFilling() const { return m_filling; }

    /// Builds the grid for a new stock and fills it. An additive box makes room for material to come; a set workspace
    /// bounds everything.
    void Initialize(const VerifierUtil::qdvInitStockGeometry& geometry, float tolerance, const Box& workspace,
        float precision, const Box& additiveBox);

    /// Builds an empty grid for a box of space, and for a stock with room beside it.
    virtual void InitializeSaveWorld(const Box& world, float precision, bool snapToBorder, const Box& stock = {}) = 0;

    /// Throws when there is no grid yet.
    void FillWith(const GeometryPointer& geometry, float tolerance);

    /// What another stock began as, as far as it lies in a box.
    void InitializePart(const qdvWorkpiece& whole, const Box& box, float precision);
    virtual void SetInitialGeometryPointer(GeometryPointer geometry);

    /// For a stock that was loaded, after its nails.
    void RestoreInitialState(GeometryPointer geometry, float materialVolume, float epsilon);

    /// Throws when the stock was never initialised.
    const VerifierUtil::qdvInitStockGeometry& GetInitialGeometry() const;
    bool HasInitialGeometry() const { return !m_initialGeometry.IsNull(); }
    const GeometryPointer& GetInitialGeometryPointer() const { return m_initialGeometry; }

    /// Which share of the way between two places on an axis lies in the box of that geometry, if it leads out of it.
    std::optional<float> FindInitialSide(int axis, float from, float to) const;

    /// The axes X, Y and Z of the grid; throws for a stock that was not initialised.
    const std::array<Scaling, 3>& GetScaling() const;

    /// Those that the boards were built with. Nails along Z alone end at the two places of the third one.
    std::array<Scaling, 3> GetNailAxes() const;
    const NailVolumes& GetNailVolumes() const { return m_nailVolumes; }
    std::int32_t GetNailCountX() const { return m_axes[0].count; }
    std::int32_t GetNailCountY() const { return m_axes[1].count; }
    float GetMinNailDistance() const;
    float GetPrecision() const { return m_precision; } ///< the largest distance of two nails
    float GetRequestedPrecision() const { return m_requestedPrecision; }

    const Box& GetStockBox() const { return m_stockBox; }
    const Point& GetSize() const { return m_size; }
    const Box& GetWorkspace() const { return m_workspace; }
    void ResetWorkspace() { m_workspace = {}; }

    /// Where material can be. Outer nails may lie beyond it.
    const Box& GetSpace() const { return m_workspace.IsValid() ? m_workspace : m_stockBox; }

    float GetMaterialVolume();
    float GetInitialMaterialVolume() const { return m_initialMaterialVolume; }

    /// Lets nails of different directions agree again where they contradict each other in a region. Returns how many
    /// have changed.
    virtual std::size_t Heal(const Box&) { return 0; }

    /// The box of all material; empty when there is none.
    Box GetMaterialBox();

    /// How far the material goes whose nails fill a box.
    Box GetReach(Box nails) const;

    /// Bytes that a stock would take.
    virtual std::uint64_t GetMemoryEstimate(float precision, const Box& box) const = 0;

    /// Whether the machine has them. A set workspace bounds the stock.
    MemoryVerdict CheckMemory(float precision, const Box& box, const Box& workspace) const;

    /// The smallest and largest stored deviation from the targets.
    std::pair<float, float> GetDeviationExtent() const;

    void ResetNailData(); ///< forgets moves, chunks and deviations
    void ResetGougeExcess();

    /// Which measurement the deviations at the nail points are of, 0 for none, and the change up to which all points
    /// have theirs.
    struct MeasuredDeviations
    {
        std::uint64_t measurement = 0;
        std::uint64_t changeCount = 0;

        friend bool operator==(const MeasuredDeviations&, const MeasuredDeviations&) = default;
    };
    const MeasuredDeviations& GetMeasuredDeviations() const { return m_measuredDeviations; }
    void SetMeasuredDeviations(const MeasuredDeviations& deviations) { m_measuredDeviations = deviations; }

    qdvMoveMemory* GetMoveMemory() const { return m_moveMemory.get(); } ///< null before the first move
    void SetMoveMemory(std::unique_ptr<qdvMoveMemory> memory) { m_moveMemory = std::move(memory); }

    /// Null before somebody looks for pieces, and when all may have changed.
    qdvPieceMemory* GetPieceMemory() const { return m_pieceMemory.get(); }
    void SetPieceMemory(std::unique_ptr<qdvPieceMemory> memory) { m_pieceMemory = std::move(memory); }

    // A cut: `PrepareForDivisionCount` before it, and at the end `FlushChanges` and then `ReleaseScratch`. Until then
    // ends of ways may wait. `FinishMove` cuts them, and `PrepareSlice` those of one slice.
    void PrepareForDivisionCount(std::int32_t count);
    void PrepareForMarks(); ///< before moves that mark what they cut
    void PrepareSlice(const qdvFieldInterleaving& slice);
    void FinishMove();
    void ReleaseScratch();
    void FlushChanges();

    /// What cuts have changed in a slice since the last call, if its nails tell that: height fields don't.
    Box TakeCutBox(const qdvFieldInterleaving& slice);

    /// To be called after every move that has cut, with a box that holds all it has done and will still do when it is
    /// flushed.
    void MarkChangedInBox(const Box& box);

    /// What is kept of a region and no longer true when its nails change; the flags combine.
    enum InvalidateFlags : std::uint32_t
    {
        InvalidateBounds = 1, ///< of the whole grid
        InvalidateSliceBounds = 2,
        InvalidateGroups = 16, ///< of the whole grid
        InvalidateSliceGroups = 32
    };
    static constexpr std::uint32_t kInvalidateAll =
        InvalidateBounds | InvalidateSliceBounds | InvalidateGroups | InvalidateSliceGroups;
    void InvalidateRegion(const Box& box, std::uint32_t flags);
    void InvalidateEverything(std::uint32_t flags = kInvalidateAll);

    /// There may now be material in the box, or less than before.
    void ExtendCachedRegions(const Box& box);
    void RebuildNailGroups();

    /// The exact bounds of a slice's material; not valid when there is none. They are kept until they are invalidated.
    /// A height field only has those of all slices together.
    Box ComputeBoundingBox(const qdvFieldInterleaving& slice);
    Box GetLastComputedBoundingBox(const qdvFieldInterleaving& slice);

    // Questions about regions, answered for groups of nails, also to several threads at once: a region called free is
    // free, and no material of the region lies outside the boxes. Boxes of no material aren't valid.
    bool IsFreeOfMaterial(const qdvRegion& region, const qdvFieldInterleaving& slice);
    Box GetMaterialBoundingBox(const qdvRegion& region, const qdvFieldInterleaving& slice);

    /// Counts all changes, so that one can ask where there were any since then.
    std::uint64_t GetChangeCount() const { return m_changeCount; }
    std::vector<Box> GetChangesSince(std::uint64_t changeCount) const;

    /// Around all of them, whatever their height; not valid when there is none.
    Box GetBoxChangedSince(std::uint64_t changeCount) const;

    // Restore points by time. Only the extended model has them; the other one refuses to make any. `FlushChanges` comes
    // first.
    virtual void CreateRestorePoint(std::int64_t time) = 0;
    virtual bool HasRestorePoint(std::int64_t) const { return false; }
    virtual bool HasChangesSinceRestorePoint() const { return false; }

    /// Throws before any change when there is no such point.
    virtual void Restore(std::int64_t time);
    virtual void RemoveRestorePoint(std::int64_t) {}
    virtual void RemoveAllRestorePoints() {}

    /// How near two coordinates of the stock may be to count as one. It only grows until it is reset.
    float GetEpsilon() const { return m_epsilon; }
    void ResetEpsilon(float requested);
    void UpdateEpsilon(float requested);

    /// A share of the largest coordinate. Nearer ones are the same, unless somebody asks for another share.
    float GetRelativeEpsilon(float factor = NailOps::kRounding) const;
    float GetRelativeEpsilonOfInitialGeometry(float factor = NailOps::kRounding) const;
    float GetMaxExtent() const;
    float GetNailTolerance() const;

    /// Stays with the host, which is asked whether long work should stop.
    void SetProgressHandler(qdKinetraVerifierProgressHandler* handler) { m_progressHandler = handler; }
    qdKinetraVerifierProgressHandler* GetProgressHandler() const { return m_progressHandler; }

    /// Whether a mesh is nothing but an upright box.
    static bool IsBoxMesh(const cadcam::qdTMesh<float>& mesh);
    static bool IsBoxStock(const VerifierUtil::qdvInitStockMesh& stock);

protected:
    /// The errors name the model.
    qdvWorkpiece(const std::string& model, bool canTurn);
    qdvWorkpiece& operator=(qdvWorkpiece&&) = delete;

    /// Lets the nails of each axis stand aside by a distance of its own, so that nothing just touches them along a
    /// diagonal either.
    static std::array<Scaling, 3> StandAside(std::array<Scaling, 3> axes);

    /// To be called when the grid is built. Models without nails over an axis give it no count. The outermost nails may
    /// lie outside the workspace.
    void InitializeBase(
        const std::array<Scaling, 3>& axes, const Box& gridBox, const Box& workspace, float requestedPrecision);

    /// Takes over what is known of another stock besides its material.
    void CopyDefinition(const qdvWorkpiece& source);

    /// To be called when building a grid begins: until it is done, there is none.
    void ForgetGrid() { m_isInitialized = false; }

    virtual void Fill(const VerifierUtil::qdvInitStockGeometry& geometry);

    virtual void FillRevolved(const VerifierUtil::qdvInitStockRevolved& stock) = 0;
    virtual void FillOffsetMesh(const cadcam::qdTFractedMesh<float>& mesh) = 0;

    std::vector<qdvBoard*> m_boards;
    qdvTurningSpindleState m_spindleState;
    qdKinetraVerifierProgressHandler* m_progressHandler = nullptr;

private:
    void FillBox(const Box& box);
    void FillCylinder(const VerifierUtil::qdvInitStockCylinder& cylinder);
    void FillMeshes(const VerifierUtil::qdvInitStockMesh& stock);
    void PassNailToleranceOn();

    /// Material on the outermost nails seems to reach the sides of the workspace. So these come to the stock where no
    /// nail stands between them, unless others tell what is there.
    void LeaveOutMargins();
    Box MeasureBounds(const qdvFieldInterleaving& slice);
    void MarkNailsChanged(const Box& box, std::uint32_t flags);
    void ChangeAllPoints(const std::function<void(qdvVertexData&)>& change);
    void CountChange(const Box& box);

    /// Of a slice's material, once somebody has asked.
    struct Bounds
    {
        explicit Bounds(const qdvFieldInterleaving& slice) : slice(slice) {}

        std::mutex mutex;
        qdvFieldInterleaving slice; ///< strips with the same number may take other rows
        std::optional<Box> box;
    };

    /// With the number of the last one in its box.
    struct Change
    {
        Box box;
        std::uint64_t number;
    };

    const std::string m_model;
    bool m_isInitialized = false;
    Filling m_filling;
    std::array<Scaling, 3> m_axes;
    NailVolumes m_nailVolumes;
    qdvSlices<Bounds> m_bounds;
    Box m_cutSinceFlush; ///< what waits for being flushed lies here
    std::uint64_t m_changeCount = 0;
    std::vector<Change> m_changes; ///< in their order
    MeasuredDeviations m_measuredDeviations;
    float m_precision = 0;
    float m_requestedPrecision = 3e38f;
    Box m_stockBox;
    Point m_size;
    Box m_workspace;
    float m_initialMaterialVolume = 0;
    float m_epsilon = 0;
    GeometryPointer m_initialGeometry;
    std::unique_ptr<qdvMoveMemory> m_moveMemory;
    std::unique_ptr<qdvPieceMemory> m_pieceMemory;
};

/// How many nails an axis of that length takes. Throws when a grid of them can't be built.
std::int32_t NailCount(float length, float precision);

/// About the same, also for grids that can't be built.
double EstimateNailCount(float length, float precision);

/// However many bytes something would take.
std::uint64_t ToByteCount(double bytes);
} // namespace Verifier
