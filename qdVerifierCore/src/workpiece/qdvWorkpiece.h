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
#include "qdVerifierCore/src/workpiece/StockChanges.h"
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
#include <set>
#include <span>
#include <string>
#include <utility>
#include <vector>

namespace Verifier
{
/// What the simulation of moves stores with a stock for the following moves. Only `simulation/` knows its content.
class qdvMoveMemory
{
public:
    virtual ~qdvMoveMemory() = default;
    virtual void PrepareForDivisionCount(std::int32_t count) = 0;
};

/// What the search for separate pieces stores with a stock. Only `chunks/` knows its content.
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

    /// This stock if its nails can have several intervals of material; null for a height field.
    virtual qdvExtFieldWorkpiece* FindExtended() { return nullptr; }
    const qdvExtFieldWorkpiece* FindExtended() const { return const_cast<qdvWorkpiece*>(this)->FindExtended(); }
    bool IsExtendedModel() const { return FindExtended() != nullptr; }
    VerifierUtil::WorkpieceRepresentations GetRepresentation() const; ///< the kind of stock, in the host's terms

    /// The boards that have nails. The board along Z always exists and comes last.
    std::span<qdvBoard* const> GetBoards() { return m_boards; }
    std::span<const qdvBoard* const> GetBoards() const { return m_boards; }
    qdvBoard& GetBoard(std::uint32_t direction) { return *m_boards[HasLevelNails() ? direction : 0]; }
    /// The board whose nails meet a surface with this normal most directly.
    const qdvBoard& GetSteepestBoard(const Point& normal) const;
    bool HasLevelNails() const { return m_boards.size() > 1; } ///< whether there are nails along X and Y, too

    /// How the stock turns; height fields never do.
    qdvTurningSpindleState& GetSpindleState() { return m_spindleState; }
    const qdvTurningSpindleState& GetSpindleState() const { return m_spindleState; }

    /// How a stock is filled; must be set before that.
    struct Filling
    {
        bool looksRound = false; ///< smooth normals where neighbouring triangles of a mesh nearly lie in a plane
        bool isHealed = false;   ///< repairs nails afterwards, for meshes with defects
    };
    void SetFilling(const Filling& filling) { m_filling = filling; }
    const Filling& GetFilling() const { return m_filling; }

    /// Creates the grid for a new stock and fills it. The grid also covers `additiveBox`, where material will be added
    /// later. If `workspace` is set, it bounds everything.
    void Initialize(const VerifierUtil::qdvInitStockGeometry& geometry, float tolerance, const Box& workspace,
        float precision, const Box& additiveBox);

    /// Creates an empty grid for the box `world`. `stock` is the part of it that will be filled, if there is space
    /// beside.
    virtual void InitializeSaveWorld(const Box& world, float precision, bool snapToBorder, const Box& stock = {}) = 0;

    /// Throws if there is no grid yet.
    void FillWith(const GeometryPointer& geometry, float tolerance);

    /// Fills this stock as the other one was at its beginning, within a box.
    void InitializePart(const qdvWorkpiece& whole, const Box& box, float precision);
    virtual void SetInitialGeometryPointer(GeometryPointer geometry);

    /// Finds out how high the stock was before it was cut, if it doesn't know that. `combine` must add and subtract the
    /// same meshes as the host did. Only height fields store that.
    virtual void FindUncut(const std::function<void(qdvWorkpiece& uncut)>& combine) {}

    /// Used while loading a stock, after its nails.
    void RestoreInitialState(GeometryPointer geometry, float materialVolume, float epsilon);

    /// Throws if the stock was never initialised.
    const VerifierUtil::qdvInitStockGeometry& GetInitialGeometry() const;
    bool HasInitialGeometry() const { return !m_initialGeometry.IsNull(); }
    const GeometryPointer& GetInitialGeometryPointer() const { return m_initialGeometry; }
    bool HadFlatTop() const; ///< when it was made

    /// Where the line between two coordinates on an axis leaves the box of the initial geometry, as a share of its
    /// length; nothing if it doesn't.
    std::optional<float> FindInitialSide(int axis, float from, float to) const;

    /// The axes X, Y and Z of the grid. Throws if the stock was never initialised.
    const std::array<Scaling, 3>& GetScaling() const;

    /// The axes that the boards were created with. If there are only nails along Z, the third one has two lines: the
    /// ends of the nails.
    std::array<Scaling, 3> GetNailAxes() const;
    const NailVolumes& GetNailVolumes() const { return m_nailVolumes; }
    std::int32_t GetNailCountX() const { return m_axes[0].count; }
    std::int32_t GetNailCountY() const { return m_axes[1].count; }
    float GetMinNailDistance() const;
    float GetPrecision() const { return m_precision; } ///< the greatest distance between neighbouring nails
    float GetRequestedPrecision() const { return m_requestedPrecision; }

    const Box& GetStockBox() const { return m_stockBox; }
    const Point& GetSize() const { return m_size; }
    const Box& GetWorkspace() const { return m_workspace; }
    void ResetWorkspace() { m_workspace = {}; }

    /// The box in which material can be. The outermost nails may stand outside.
    const Box& GetSpace() const { return m_workspace.IsValid() ? m_workspace : m_stockBox; }

    float GetMaterialVolume();
    float GetInitialMaterialVolume() const { return m_initialMaterialVolume; }

    /// Repairs places in a region where nails of different directions contradict each other. Returns how many nails
    /// have changed.
    virtual std::size_t Heal(const Box&) { return 0; }

    /// The box of all material; empty if there is none.
    Box GetMaterialBox();

    /// How far material reaches whose outermost nails fill the box.
    Box GetReach(Box nails) const;

    /// How much memory a stock would need, in bytes.
    virtual std::uint64_t GetMemoryEstimate(float precision, const Box& box) const = 0;

    /// Whether the machine has enough memory for a stock. If `workspace` is set, it bounds the stock.
    MemoryVerdict CheckMemory(float precision, const Box& box, const Box& workspace) const;

    /// The smallest and largest stored deviation from the targets.
    std::pair<float, float> GetDeviationExtent() const;

    void ResetNailData();                     ///< forgets moves, chunks and deviations
    void ForgetMoves(std::int32_t first = 0); ///< surfaces of later ones stay cut, by a move that nobody knows
    void ForgetChunks(const std::set<std::int32_t>& ids); ///< they get new ids when somebody searches for them
    void ResetGougeExcess();

    /// Tells which measurement the deviations stored at the nail points belong to (0 for none), and up to which change
    /// of the stock they are complete.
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

    /// Null before the first search for pieces, and if all may have changed since.
    qdvPieceMemory* GetPieceMemory() const { return m_pieceMemory.get(); }
    void SetPieceMemory(std::unique_ptr<qdvPieceMemory> memory) { m_pieceMemory = std::move(memory); }

    // Cutting: call `PrepareForDivisionCount` before it, and at the end `FlushChanges` and then `ReleaseScratch`.
    // Meanwhile the ends of movements may be left to be cut with the next move. `FinishMove` cuts them, and
    // `PrepareSlice` those of one slice.
    void PrepareForDivisionCount(std::int32_t count);
    void PrepareForMarks(); ///< call this before moves that mark collisions
    void PrepareSlice(const qdvFieldInterleaving& slice);
    void FinishMove();
    void ReleaseScratch();
    void FlushChanges();

    /// The box of what was cut in a slice since the last call. Height fields don't store that.
    Box TakeCutBox(const qdvFieldInterleaving& slice);

    /// Must be called after every move that has cut. The space contains all that it has changed, and what is still to
    /// be cut at its end.
    void MarkChanged(ChangedSpace space);
    void MarkChangedInBox(const Box& box) { MarkChanged({box}); }

    // Forget what is stored about nails. To be called when these have changed in other ways than by moves.
    void InvalidateRegion(const Box& box);
    void InvalidateEverything();

    /// Must be called if material in the box was added or removed.
    void ExtendCachedRegions(const Box& box);
    void RebuildNailGroups();

    /// The bounds of a slice's material; invalid if there is none. They are stored until nails change. If the slice has
    /// every n-th row, they may be too large.
    Box ComputeBoundingBox(const qdvFieldInterleaving& slice);
    Box GetLastComputedBoundingBox(const qdvFieldInterleaving& slice);

    // Questions about regions. They are answered for groups of nails, so they are fast and on the safe side: a region
    // that is called free is free, and returned boxes contain all material of the region. Boxes are invalid if there is
    // no material. Several threads may ask at once.
    bool IsFreeOfMaterial(const qdvRegion& region, const qdvFieldInterleaving& slice);
    Box GetMaterialBoundingBox(const qdvRegion& region, const qdvFieldInterleaving& slice);

    /// The number of changes so far, to be passed to these functions later.
    std::uint64_t GetChangeCount() const { return m_changes.GetCount(); }
    std::vector<Box> GetChangesSince(std::uint64_t changeCount) const { return m_changes.GetBoxesSince(changeCount); }
    ChangedSpace GetSpaceChangedSince(std::uint64_t changeCount) const { return m_changes.GetSpaceSince(changeCount); }

    /// The box of all changes since then, with all heights for a height field. Invalid if there was none.
    Box GetBoxChangedSince(std::uint64_t changeCount) const;

    // Restore points, identified by a time. Height fields have none, and throw if one is created. Call `FlushChanges`
    // before.
    virtual void CreateRestorePoint(std::int64_t time) = 0;
    virtual bool HasRestorePoint(std::int64_t) const { return false; }
    virtual bool HasChangesSinceRestorePoint() const { return false; }

    /// If there is no such point, it throws and changes nothing.
    virtual void Restore(std::int64_t time);
    virtual void RemoveRestorePoint(std::int64_t) {}
    virtual void RemoveAllRestorePoints() {}

    /// Coordinates of the stock that are closer than this count as equal. The value only grows until it is reset.
    float GetEpsilon() const { return m_epsilon; }
    void ResetEpsilon(float requested);
    void UpdateEpsilon(float requested);

    /// A tolerance for coordinates: `factor` times the largest coordinate of the stock.
    float GetRelativeEpsilon(float factor = NailOps::kCoordinateError) const;
    float GetRelativeEpsilonOfInitialGeometry(float factor = NailOps::kCoordinateError) const;
    float GetMaxExtent() const;
    float GetNailTolerance() const;

    /// The handler belongs to the host. Long work asks it whether to stop.
    void SetProgressHandler(qdKinetraVerifierProgressHandler* handler) { m_progressHandler = handler; }
    qdKinetraVerifierProgressHandler* GetProgressHandler() const { return m_progressHandler; }

protected:
    /// `model` is named in error messages.
    qdvWorkpiece(const std::string& model, bool canTurn);
    qdvWorkpiece& operator=(qdvWorkpiece&&) = delete;

    /// Moves all nails a little away from their grid lines, by another distance on each axis. So tools at round
    /// coordinates never just touch them, also not along a diagonal.
    static std::array<Scaling, 3> StandAside(std::array<Scaling, 3> axes);

    /// Must be called when the grid is created. An axis without nails has the count 0. The outermost nails may stand
    /// outside the workspace.
    void InitializeBase(
        const std::array<Scaling, 3>& axes, const Box& gridBox, const Box& workspace, float requestedPrecision);

    /// Copies everything from another stock except its material.
    void CopyDefinition(const qdvWorkpiece& source);

    /// Must be called before a grid is created: until that is done, the stock has none.
    void ForgetGrid() { m_isInitialized = false; }

    virtual void Fill(const VerifierUtil::qdvInitStockGeometry& geometry);

    /// Called when all nails that no move has cut are as high as the uncut stock.
    virtual void NoteUncut() {}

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

    /// Material on the outermost nails counts up to the sides of the workspace. Where these are farther away than the
    /// stock's sides, but no nail stands between, this moves them to the stock's sides.
    void LeaveOutMargins();
    Box MeasureBounds(const qdvFieldInterleaving& slice);
    void MarkNailsChanged(const Box& box);
    void ChangeAllPoints(const std::function<void(qdvVertexData&)>& change);
    void CountChange(ChangedSpace space);

    /// Stored bounds of a slice's material.
    struct Bounds
    {
        explicit Bounds(const qdvFieldInterleaving& slice) : slice(slice) {}

        std::mutex mutex;
        qdvFieldInterleaving slice; ///< strips with the same number may have other rows
        std::optional<Box> box;
    };

    const std::string m_model;
    bool m_isInitialized = false;
    Filling m_filling;
    std::array<Scaling, 3> m_axes;
    NailVolumes m_nailVolumes;
    qdvSlices<Bounds> m_bounds;
    Box m_cutSinceFlush; ///< contains all that is still to be cut by `FlushChanges`
    StockChanges m_changes;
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

/// The number of nails for an axis of this length. Throws if such a grid can't be built.
std::int32_t NailCount(float length, float precision);

/// An estimate of it, also for grids that can't be built.
double EstimateNailCount(float length, float precision);

/// Converts a number of bytes; larger numbers than fit give the greatest one.
std::uint64_t ToByteCount(double bytes);
} // namespace Verifier
