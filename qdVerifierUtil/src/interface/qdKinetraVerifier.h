#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/qdExport.h"
#include "platform/qdWindowHandle.h"

#include <cstdint>
#include <iosfwd>
#include <list>
#include <utility>
#include <vector>

class qdKinetraVerifierColorScheme;
class qdKinetraVerifierProgressHandler;
class qdThreadHandlerInterface;

namespace misc
{
class qdBinInputStream;
class qdBinOutputStream;
class qdLogger;
class qdstring;
} // namespace misc

namespace MATH
{
template <class T>
struct Frame;
}

namespace cadcam
{
template <class T>
struct qdTPoint3d;
template <class T>
class qd2dContour;
template <class T>
class qd2dPolyLine;
template <class T, int Rows, int Columns>
class qdMatrix;
template <class T>
class qdTMesh;
class qdTool;
struct qdToolPartSelector;
} // namespace cadcam

namespace VerifierUtil
{
enum QDV_ERRORCODE : std::int32_t;
enum WorkpieceRepresentations : std::int32_t;
enum TurningRotaryAxis : std::int32_t;
enum TurningSpindleMode : std::int32_t;
using StockSpindleAxis = TurningRotaryAxis;
using StockSpindleMode = TurningSpindleMode;
enum WorkpieceDrawModes : std::int32_t;
enum class GougeExcessReportMode : std::int32_t;
enum class SelectionMode : std::uint32_t;
class NotificationHandler;
class RefineNotifier;
class StaticSimulationData;
class qdExperimentalMethods;
class qdMove;
class qdPolyLine3dTreeNode;
class qdvAbstractRendererBase;
class qdvChunkDetectionHandler;
class qdvMoveFinishedHandler;
class qdvResettable;
struct Color;
struct CuttingResult_TransformationInfo;
struct DebugCompareStockResult;
struct DebugCompareStockSettings;
struct GougeReport;
struct MeshCollisionReport;
struct RefineBox;
struct RenderOptions;
struct TargetData;
struct ToolChunkCollisions;
struct VerificationResult;
struct qdCutMaterialTextureHandlerParameters;
struct qdCuttingResultEntry;
struct qdLabelAppearance;
struct qdLabelTextMask;
struct qdMotions;
struct qdSetCustomToolParameters;
struct qdSetToolParameters;
struct qdSimulateMotionOptions;
struct qdSimulateMotionResults;
struct qdvCollisionColorMode;
struct qdvExperimentalSettings;
struct qdvToolBehavior;
} // namespace VerifierUtil

/// The one interface through which a host drives an engine. `CreateVerifier` hands one out. Angles are in degrees, and
/// failures are exceptions derived from `misc::qdException`; a failed call leaves the engine usable. "Accessing QD_NULL
/// pointer" mostly means that there is no stock, or that a mesh or a tool is null, and "Uninitialized bounding box
/// used" that a mesh is empty or has a coordinate that isn't a number.
///
/// All lengths are in one unit, which the host chooses. Most take millimetres, and so do the defaults. The engine
/// converts nothing, whatever units a tool or a mesh names: their `SetUnits` does.
///
/// Calls may come from any thread, but those on one engine must not overlap. Different engines may work at the same
/// time, also with the same tools and meshes, as long as the host leaves these as they are.
class QD_API qdKinetraVerifier
{
public:
    using Point = cadcam::qdTPoint3d<float>;
    using Frame = MATH::Frame<float>;
    using Contour = cadcam::qd2dContour<float>;
    using MeshPointer = misc::qdAutoPointer<cadcam::qdTMesh<float>>;
    using ToolPointer = misc::qdAutoPointer<const cadcam::qdTool>;
    using AngleIntervals = std::vector<std::vector<std::pair<float, float>>>; ///< from and to, per slice of the tool

    virtual ~qdKinetraVerifier() = default;

    // The stock: its model, precision and geometry. Model and precision hold for the next stock that is set, and a new
    // stock discards the moves that wait and selects tool 0.
    /// The default, the height field, is the fastest, but it knows no undercuts, no turning (it cuts a wrong shape and
    /// warns once through `OnWarning`), no wires, no collision meshes, no additive moves beside the stock and no mesh
    /// booleans that leave a hollow. `QDV_FM_DEXELBLOCK` can do it all.
    virtual VerifierUtil::QDV_ERRORCODE ForceDataModel(VerifierUtil::WorkpieceRepresentations model) = 0;
    virtual VerifierUtil::WorkpieceRepresentations GetDataModel() const = 0;
    virtual VerifierUtil::WorkpieceRepresentations GetCurrentStockDataModel() const = 0;
    /// Distance of the grid's lines, 1 at first; half takes 4 times the memory.
    virtual void SetPrecision(float precision) = 0;
    virtual float GetPrecision() const = 0;
    virtual float GetCurrentStockPrecision() const = 0;
    /// Of pictures, and of meshes: 1 shows the surface as it is, 2 to 5 let it stray by 0.1, 0.2, 0.4 and 0.8 of the
    /// precision.
    virtual void SetMeshQuality(int quality) = 0;
    virtual void GetMeshQuality(int& quality) = 0;
    virtual void SetMeshExportQuality(int quality) = 0; ///< the coarser of this and a tolerance holds
    virtual int GetMeshExportQuality() = 0;
    /// The stock is the volume that the meshes enclose, and keeps no hold on them. Places of the stock count as one
    /// when they are no farther apart than the tolerance; a negative one takes that of `SetInitialStockTolerance`.
    /// Patches of a scan that overlap must be fused first, or stock is missing. The two corners span the space into
    /// which additive moves may build; `{}` and `{}` leave none beside the stock.
    virtual void SetMesh(MeshPointer mesh, float tolerance, const Point& boxCorner, const Point& oppositeBoxCorner) = 0;
    virtual void SetMeshes(const std::vector<MeshPointer>& meshes, float tolerance, const Point& boxCorner,
        const Point& oppositeBoxCorner) = 0;
    /// The base point is the centre of one end. From there the body goes along the axis.
    virtual void SetStockCylinder(float length, float radius, const Point& basePoint, const Point& axis,
        const Point& boxCorner, const Point& oppositeBoxCorner) = 0;
    virtual void SetStockCube(
        const Point& corner, const Point& oppositeCorner, const Point& boxCorner, const Point& oppositeBoxCorner) = 0;
    virtual bool HasStock() const = 0;
    virtual void ResimulateStock() = 0; ///< with the model and precision set last, after `LoadStock` the stock's own
    virtual void SetConstrainBox(bool enable, Point p1, Point p2) = 0; ///< cuts new stocks off until `Reset`
    virtual void SetCheckStock(bool check) = 0; ///< repairs new stocks of `QDV_FM_DEXELBLOCK` whose directions disagree
    virtual bool GetCheckStock() = 0;
    virtual void RepairStock() = 0;
    virtual void GetConstrainBox(bool& enabled, Point& p1, Point& p2) const = 0;

    // The stock as a closed mesh. With a file's name it goes to that STL file, and only a reduced mesh of a
    // `QDV_FM_DEXELBLOCK` comes back, too. If wanted, files of that model that aren't reduced have the colours of the
    // picture; others have none. A tolerance above 0 reduces it: so far may it stray. With 0 its faces still stray by
    // up to a twentieth of the precision, on height fields by a fifth, walls of a `QDV_FM_EXTFIELD` by half, and its
    // edges by a third. While the user has zoomed in, it is only what is shown. While the spindle is explicitly on, it
    // is, as in pictures, the body that the turning stock passes, without milled holes: switch to the automatic mode
    // first. Round stocks on a spindle come with flat sides, which without a tolerance may stray as far as the
    // precision.
    virtual MeshPointer GetMesh(const misc::qdstring* fileName, float tolerance, bool withColors) const = 0;
    /// These two are surfaces, open where the level or the box cuts them.
    virtual MeshPointer GetMeshAboveZLevel(float z, float tolerance) const = 0;
    virtual MeshPointer GetMeshInBoundingBox(
        const Point& corner, const Point& oppositeCorner, float tolerance) const = 0;
    virtual MeshPointer GetChunkMesh(int chunkId, const misc::qdstring* fileName, float tolerance) const = 0;
    virtual MeshPointer GetOriginalStockMesh(const misc::qdstring* fileName) const = 0;
    virtual void SetForceWatertightTriangulation(bool enable) = 0; ///< no effect: meshes are always closed
    virtual bool GetForceWatertightTriangulation() const = 0;
    virtual void SetMeshImportSmoothNormals(bool enable) = 0;
    virtual bool GetMeshImportSmoothNormals() const = 0;

    // Tools. The indices of the cut tool count from the first tool of the latest `SetTools` or `SetTool`. Each call
    // replaces the tools before. For a tapped hole a drill goes first and then a tap, which leaves a plain hole of its
    // diameter: threads that one sees come from `ThreadCut`s, or from a thread mill on `CircularSweepCut`s.
    virtual void SetTool(ToolPointer tool, int customId) = 0;
    /// All at once: colours follow the order of these calls, so a tool that is set again gets another one.
    virtual void SetTools(const std::vector<VerifierUtil::qdSetToolParameters>& tools) = 0;
    /// Of the tools that are drawn. What they cut has the colours of `GetColorScheme`.
    virtual void SetToolColor(Point flute, Point shaft, Point arbor, Point holder, float alpha) = 0;
    virtual void SetToolColor(float red, float green, float blue, float alpha) = 0; ///< only of the flute
    virtual void SetToolVisibility(bool visible) = 0; ///< of all tools of the latest call that have moved; off at first
    virtual void SetCustomToolDrawingPosition(const Frame& position) = 0;
    virtual void EnableCustomToolDrawingPosition(bool enable) = 0;
    /// Drawn instead of all others while the custom position is enabled, and only there: the host moves it. Needs
    /// `SetToolVisibility`, too.
    virtual void SetCustomToolDrawing(ToolPointer tool) = 0;
    virtual void SetCustomTools(const std::vector<VerifierUtil::qdSetCustomToolParameters>& tools) = 0;

    // What the next moves belong to.
    virtual void SetOperation(int operation) = 0;
    /// Feed and speed only go into the log.
    virtual VerifierUtil::QDV_ERRORCODE SetFeed(float feed) = 0;
    virtual VerifierUtil::QDV_ERRORCODE SetSpindleSpeed(float speed) = 0;

    // Turning. The spindle turns the stock about X, Y or Z through the origin. While it is on, all but threads and
    // eccentric pins is cut all around the stock; in the automatic mode only by turning tools. A stock that these only
    // check stands still if its box lies beside the axis, like a steady rest. "StockSpindle" and "Turning" mean the
    // same.
    virtual void SetStockSpindleMode(VerifierUtil::StockSpindleMode mode) = 0;
    virtual VerifierUtil::StockSpindleMode GetStockSpindleMode() const = 0;
    virtual void ResetStockSpindleAutoMode() = 0; ///< forgets that the last cut was turned; the mode stays
    /// A new stock that is round finds the axis itself. Any other, such as a mesh of a piece that has been milled,
    /// keeps the one that is set, and that is X at first: set it before the piece is handed over.
    virtual void SetStockSpindleAxis(VerifierUtil::StockSpindleAxis axis) = 0;
    virtual VerifierUtil::StockSpindleAxis GetStockSpindleAxis() const = 0;
    virtual void SetTurningRotaryAxis(VerifierUtil::TurningRotaryAxis axis) = 0;
    virtual VerifierUtil::TurningRotaryAxis GetTurningRotaryAxis() const = 0;
    virtual void SetTurningSpindleMode(VerifierUtil::TurningSpindleMode mode) = 0;
    virtual VerifierUtil::TurningSpindleMode GetTurningSpindleMode() const = 0;
    virtual void ResetTurningSpindleAutoMode() = 0;
    virtual bool GetStockIsRotationalSymmetric() = 0;
    /// Of all that the turning stock passes. In all contours x runs along the axis, and y is the distance from it.
    virtual misc::qdAutoPointer<std::list<cadcam::qd2dPolyLine<float>>> GetRotationalProfileLinearized(
        float tolerance) = 0;
    virtual misc::qdAutoPointer<std::list<Contour>> GetRotationalProfile(float tolerance) = 0;
    /// The contour may be open only at y = 0.
    virtual void SetStockRevolved(const Contour& contour, VerifierUtil::TurningRotaryAxis axis,
        const Point& additiveCorner1, const Point& additiveCorner2) = 0;

    // Gouge and excess against target meshes. An index of -1 means all targets, but `GetTarget` gives the first one and
    // the thresholds are those last set for all. Lists and pictures measure by themselves.
    /// A height field has no undercuts: with `pullDown` it is compared with the target as seen from above, closed
    /// downwards.
    virtual VerifierUtil::QDV_ERRORCODE SetTarget(MeshPointer mesh, bool pullDown) = 0;
    virtual MeshPointer GetTarget(int id) const = 0;
    /// With `multiBody` each target is a body of its own. Without it, what lies in two of them is hollow.
    virtual VerifierUtil::QDV_ERRORCODE SetTargets(
        const std::vector<VerifierUtil::TargetData>& targets, bool pullDown, bool multiBody) = 0;
    virtual void ClearTargets() = 0;
    /// Targets are hidden until all (-1) are shown. Other ids only take single ones out.
    virtual VerifierUtil::QDV_ERRORCODE SetTargetVisibility(bool visible, int id) = 0;
    virtual void SetTargetColor(float red, float green, float blue, float alpha, int id) = 0;
    virtual std::uint64_t GetTargetCount() const = 0;
    virtual void CalculateGougeExcess() = 0; ///< only chooses when to wait
    virtual float GetDeviationOffset() const = 0;
    /// Subtracted in lists, labels and `WDM_DEVIATION_OFFSETED`, but not in picks and `WDM_DEVIATION`.
    virtual void SetDeviationOffset(float offset) = 0;
    /// Gouges have deviations and thresholds below 0, excesses above.
    virtual float GetGougeThreshold(int id) const = 0;
    virtual void SetGougeThreshold(float threshold, int id) = 0;
    virtual float GetExcessThreshold(int id) const = 0;
    virtual void SetExcessThreshold(float threshold, int id) = 0;
    virtual void ShowGougeLabels(bool show) = 0;
    virtual void ShowExcessLabels(bool show) = 0;
    /// Height fields then measure gouges that are deeper than the precision straight up. Others ignore it.
    virtual void EnableZGouge(bool enable) = 0;
    virtual bool IsZGougeEnabled() const = 0;
    virtual void SetMaxGougeExcessReportSize(int size) = 0;
    virtual int GetMaxGougeExcessReportSize() const = 0;
    virtual void SetGougeReportMode(const VerifierUtil::GougeExcessReportMode& mode) = 0;
    virtual VerifierUtil::GougeExcessReportMode GetGougeReportMode() const = 0;
    virtual void SetExcessReportMode(const VerifierUtil::GougeExcessReportMode& mode) = 0;
    virtual VerifierUtil::GougeExcessReportMode GetExcessReportMode() const = 0;
    /// Height fields list only gouges that moves have made, none that were already in a stock from `SetMesh`.
    virtual std::vector<VerifierUtil::GougeReport> GetGougeList() = 0;
    /// The threshold counts before the offset is subtracted, and stays set for all targets.
    virtual VerifierUtil::QDV_ERRORCODE GetGougeList(
        float threshold, std::vector<VerifierUtil::GougeReport>& report) = 0;
    virtual std::vector<VerifierUtil::GougeReport> GetExcessList() = 0;
    virtual VerifierUtil::QDV_ERRORCODE GetExcessList(
        float threshold, std::vector<VerifierUtil::GougeReport>& report) = 0;
    virtual float GetTargetTolerance() const = 0; ///< another name of the cutting tolerance
    virtual void SetTargetTolerance(float tolerance) = 0;
    /// How far the cut of a flute or a shaft may stray where its axis turns within a move. 0, the default, stands for
    /// half the precision.
    virtual float GetCuttingTolerance() const = 0;
    virtual void SetCuttingTolerance(float tolerance) = 0;

    // The identity of the next moves, carried into results and reports.
    virtual void SetMoveID(float id) = 0; ///< up to 16,777,216; 0 for moves without one
    virtual void SetMoveID(int id) { SetMoveID(static_cast<float>(id)); }
    virtual void SetMoveDescription(const misc::qdstring& description) = 0;

    // Chunks: the separate pieces of material.
    virtual std::uint64_t MarkChunks() = 0; ///< numbers them anew from 1 and returns how many there are
    virtual std::uint64_t GetChunks(std::vector<int>& ids) = 0;
    virtual std::uint64_t GetNumberOfChunks() = 0;
    virtual std::uint64_t FindChunksAtPositions(
        const std::vector<Point>& positions, float tolerance, std::vector<int>& ids) = 0;
    /// These four return how many chunks went.
    virtual std::uint64_t DeleteChunk(int id) = 0;
    virtual std::uint64_t DeleteChunks(const std::vector<int>& ids) = 0;
    virtual std::uint64_t DeleteChunksNotTouching(const std::vector<Point>& positions, float tolerance) = 0;
    virtual std::uint64_t DeleteChunksTouching(const std::vector<Point>& positions, float tolerance) = 0;
    /// Of the material.
    virtual void GetCurrentStockBoundingBox(Point& minimum, Point& maximum) = 0;
    /// Of the space that the engine keeps for the stock, which may be a little larger.
    virtual void GetWorldBoundingBox(Point& minimum, Point& maximum) = 0;
    virtual void EnableIncrementalChunkDetection(
        misc::qdAutoPointer<VerifierUtil::qdvChunkDetectionHandler> handler) = 0;
    virtual void DisableIncrementalChunkDetection() = 0;
    virtual bool IsIncrementalChunkDetectionEnabled() = 0;

    // Tolerances: how deep a part may enter the material before it counts as a collision.
    virtual void SetCollisionTolerance(float tolerance) = 0; ///< of all parts, first 0.0001 of the stock's longest side
    virtual float GetCollisionTolerance() const = 0;
    virtual void SetFluteCollisionTolerance(float tolerance) = 0;
    virtual float GetFluteCollisionTolerance() const = 0;
    virtual void SetShaftCollisionTolerance(float tolerance) = 0;
    virtual float GetShaftCollisionTolerance() const = 0;
    virtual void SetArborCollisionTolerance(float tolerance) = 0;
    virtual float GetArborCollisionTolerance() const = 0;
    virtual void SetHolderCollisionTolerance(float tolerance) = 0;
    virtual float GetHolderCollisionTolerance() const = 0;
    /// First 0.000001 of the longest side. What the straight pieces of an arc have left, where the tool should have
    /// been, never counts.
    virtual void SetRapidCollisionTolerance(float tolerance) = 0;
    virtual float GetRapidCollisionTolerance() const = 0;
    /// A length: so far behind a cut a rapid move may still touch the material.
    virtual void SetRapidAccelerationTolerance(float tolerance) = 0;
    virtual float GetRapidAccelerationTolerance() const = 0;
    virtual float GetInitialStockTolerance() const = 0;
    virtual void SetInitialStockTolerance(float tol) = 0; ///< first 0.001 of the longest side

    // Safety distances: how near a part may come to the material. They count where `IsSafetyDistanceChecked` says so.
    virtual void SetSafetyDistance(float distance) = 0; ///< of all parts, also where one had its own
    virtual float GetSafetyDistance() const = 0;
    virtual void SetFluteSafetyDistance(float distance) = 0;
    virtual float GetFluteSafetyDistance() const = 0;
    virtual void SetShaftSafetyDistance(float distance) = 0;
    virtual float GetShaftSafetyDistance() const = 0;
    virtual void SetArborSafetyDistance(float distance) = 0;
    virtual float GetArborSafetyDistance() const = 0;
    virtual void SetHolderSafetyDistance(float distance) = 0;
    virtual float GetHolderSafetyDistance() const = 0;

    // Moves and their results. A frame places the tool tip, in the coordinates of the stock: what the machine turns
    // below the tool turns the frame the other way. On the way from one to the other the axis of the tool turns evenly,
    // by the shortest way. Half a turn has none and needs two moves: on a single one, a round tool is only at its ends.
    // Single cuts return whether the move did something to the stock, not whether all is well. The last bit of a move
    // may be cut with the next one, and count there, until `ForceCorrectMaterialRemovalFlag`.
    virtual bool Cut(const Frame& start, const Frame& end) = 0;
    virtual void SetCurrentCutTool(std::uint64_t index) = 0;
    virtual ToolPointer GetCurrentCutTool() const = 0;
    /// Where its last move ends, even if that still waits, and the origin before the first. The tool is drawn there.
    virtual Frame GetCurrentCutToolPosition() const = 0;
    /// Called after each single move and after each batch.
    virtual void RegisterMoveFinishedHandler(VerifierUtil::qdvMoveFinishedHandler* handler) = 0;
    virtual void UnregisterMoveFinishedHandler(VerifierUtil::qdvMoveFinishedHandler* handler) = 0;
    /// Of the last single move: those of buffered ones come with `SimulateBufferedCuts`. Where it collided, only
    /// `FindToolCollisionTime` tells, before the move is made.
    virtual void GetVerificationResult(VerifierUtil::VerificationResult& result) = 0;
    virtual std::uint32_t GetVerificationResult() = 0; ///< only its collision flags
    virtual void ForceCorrectMaterialRemovalFlag(bool force) = 0;
    /// It keeps the tool, behaviour, id and rapid mode that hold now. Single cuts throw while it waits.
    virtual void BufferedCut(const Frame& start, const Frame& end) = 0;
    /// One result for each move, in order. Those without one, after a stop, still wait.
    virtual void SimulateBufferedCuts(std::vector<VerifierUtil::VerificationResult>& results) = 0;
    virtual void DiscardBufferedCuts() = 0;
    virtual void SetCollidingChunksEnabled(bool enable) = 0;
    virtual bool GetCollidingChunksEnabled() const = 0;
    /// Needs `SetCollidingChunksEnabled` and `EnableIncrementalChunkDetection` before the move.
    virtual void GetCollidingChunks(std::vector<VerifierUtil::ToolChunkCollisions>& result) = 0;
    /// To be called after the last move: what still waits is cut now. That is what rapid moves, and parts that both cut
    /// and are checked, have left within the collision tolerance.
    virtual void OnSimulationEnded() = 0;
    virtual void OnSimulationStopped() = 0; ///< for a pause: cuts nothing that waits

    // What each part of a tool does. By default the flute cuts and nothing else is looked at.
    /// For every tool, also later ones, or for the current one only, until tools are set again. Most hosts want this:
    /// the flute removes material, and shaft, arbor and holder are checked for collisions.
    virtual void SetToolBehavior(const VerifierUtil::qdvToolBehavior& behavior, bool cutToolOnly) = 0;
    virtual void GetToolBehavior(VerifierUtil::qdvToolBehavior& behavior, bool cutToolOnly) = 0;
    /// Older switches that `SetToolBehavior` replaces. A part with a move mode is checked for collisions, and mills
    /// away what it hits: with `holder` the holder mills, too. A cutting part removes material without being checked.
    virtual VerifierUtil::QDV_ERRORCODE SetMoveModes(bool flute, bool shaft, bool arbor, bool holder) = 0;
    virtual VerifierUtil::QDV_ERRORCODE SetMoveModes(bool flute, bool arbor, bool holder) = 0;
    virtual void SetMoveModesForCutToolOnly(bool flute, bool shaft, bool arbor, bool holder) = 0;
    virtual VerifierUtil::QDV_ERRORCODE GetMoveModes(bool& flute, bool& shaft, bool& arbor, bool& holder) = 0;
    virtual VerifierUtil::QDV_ERRORCODE SetCuttingPart(bool flute, bool shaft, bool arbor, bool holder) = 0;
    virtual void SetCuttingPartForCutToolOnly(bool flute, bool shaft, bool arbor, bool holder) = 0;
    virtual VerifierUtil::QDV_ERRORCODE GetCuttingPart(bool& flute, bool& shaft, bool& arbor, bool& holder) = 0;
    /// Whether the next moves are rapid. They remove material, too, but a flute that meets any has collided.
    virtual VerifierUtil::QDV_ERRORCODE SetRapidMode(bool rapid) = 0;

    // Booleans between the stock and a solid; they return whether the stock changed.
    virtual bool BooleanUnify(MeshPointer mesh) = 0;
    virtual bool BooleanSubtract(MeshPointer mesh) = 0;
    /// Keeps what lies inside the turned contour. Height fields throw.
    virtual bool BooleanIntersect(const Contour& contour, VerifierUtil::TurningRotaryAxis axis) = 0;

    // Moves along arcs, and thread cuts.
    /// Counterclockwise about the normal, by less than a full turn; an end at the start is no turn at all. Full circles
    /// are `CircularSweepCut`s. An end at another height or distance from the centre makes a helix or a spiral, so the
    /// host has to find out itself that a program's centre is wrong. A centre in one of the ends throws.
    ///
    /// The frame turns evenly and the shortest way, unlike on straight moves. So the way of the tool's axis hangs on
    /// how the frames are turned about it, and a tilted tool that goes around with the arc, as along a cone, needs two
    /// moves from half a circle on.
    virtual bool CircularCut(const Frame& start, const Frame& end, const Point& center, const Point& normal) = 0;
    virtual void BufferedCircularCut(
        const Frame& start, const Frame& end, const Point& center, const Point& normal) = 0;
    /// By any angle, counterclockwise about the normal. The tool keeps its orientation. Height (along the normal) and
    /// radius change evenly by so much on the whole way.
    virtual bool CircularSweepCut(const Frame& start, float sweepAngle, const Point& center, const Point& normal,
        float height, float radiusChange) = 0;
    virtual void BufferedCircularSweepCut(const Frame& start, float sweepAngle, const Point& center,
        const Point& normal, float height, float radiusChange) = 0;
    /// With a `qdContourTurningTool` that has the outline of the groove. Height fields throw. The stock turns only as
    /// far as it takes to bring the tool from one frame to the other, by the shorter way.
    virtual bool ThreadCut(const Frame& start, const Frame& end) = 0;
    /// Once round for every pitch of the way. Along the spindle's axis a positive pitch gives a right-hand thread;
    /// against it, so mostly towards the chuck, a negative one does. The offset is a way that counts as gone before: a
    /// run-out with another pitch goes on in the same thread when it is the number of turns so far times the new pitch.
    /// Without helix the tool leaves only a ring for every pitch.
    virtual bool ThreadCut(const Frame& start, const Frame& end, float pitch, float startOffset, bool helix) = 0;
    virtual void BufferedThreadCut(const Frame& start, const Frame& end) = 0;
    virtual void BufferedThreadCut(
        const Frame& start, const Frame& end, float pitch, float startOffset, bool helix) = 0;

    // Collision meshes: bodies that must not touch the stock, such as parts of the machine. Tools go through them. A
    // vice that no tool may hit is the stock of a second engine, whose tools are checked and remove nothing.
    /// The smallest distance that isn't kept is reported; 0 is contact. Without any the mesh isn't checked.
    virtual int AddCollisionMesh(
        MeshPointer mesh, const std::vector<float>& safetyDistances, const Frame& position) = 0;
    virtual int AddCollisionMesh(MeshPointer mesh, float safetyDistance, const Frame& position) = 0;
    virtual void RemoveCollisionMesh(int id) = 0;
    virtual void ClearCollisionMeshes() = 0;
    virtual void EnableCollisionMesh(int id, bool enable) = 0;
    virtual void EnableAllCollisionMeshes(bool enable) = 0;
    virtual void MoveCollisionMesh(int id, const Frame& position) = 0;
    virtual void SetCollisionMeshColor(int id, float red, float green, float blue, float alpha) = 0;
    virtual void SetSafetyDistances(int id, const std::vector<float>& safetyDistances) = 0;
    virtual bool CheckCollisionMeshes() = 0; ///< after each move of machine or stock: cuts don't
    virtual void GetCollidingMeshes(std::vector<int>& ids) = 0;
    virtual void GetCollidingMeshes(std::vector<VerifierUtil::MeshCollisionReport>& reports) = 0;
    virtual bool GetDrawCollisionMeshes() = 0;
    virtual void SetDrawCollisionMeshes(bool draw) = 0; ///< off at first; never drawn while the host blends

    // Moves as objects, and several tools and meshes moving together.
    virtual bool SimulateMove(const VerifierUtil::qdMove& move) = 0;
    virtual void BufferMove(const VerifierUtil::qdMove& move) = 0;
    /// Returns whether something collided, not whether it cut. All motions need the same number of frames.
    virtual bool SimulateMotion(const VerifierUtil::qdMotions& motions,
        const VerifierUtil::qdSimulateMotionOptions& options, VerifierUtil::qdSimulateMotionResults& results) = 0;

    /// How much of a move is free of collisions: 0 nothing, 1 all but its end, 3e38 the whole move. The tolerance is a
    /// length. Nothing is cut on the way: a shaft that follows its flute into solid material collides here, though not
    /// when the move is made. What comes nearer than its safety distance has collided, too, even where
    /// `IsSafetyDistanceChecked` is off. Threads throw.
    virtual float FindToolCollisionTime(const VerifierUtil::qdMove& move, float tolerance) = 0;
    virtual float FindToolCollisionTime(const Frame& start, const Frame& end, float tolerance) = 0;

    /// Takes away the stock, the tools, the moves and the collision meshes, and ends what was said for moves to come,
    /// such as their ids, the rapid mode and the tracking of volumes and engagement. The spindle is in its automatic
    /// mode again, and wires have no guides. Other settings stay, and so do the targets.
    virtual VerifierUtil::QDV_ERRORCODE Reset() = 0;
    /// The same, but the stock is there again as it was set, and collision meshes stay. The tools don't. Throws without
    /// a stock.
    virtual void ResetToInitialStock() = 0;
    /// Draws into the current OpenGL context (no core profile, see `Render`), which the host has set up before:
    ///
    ///     glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    ///     glEnable(GL_DEPTH_TEST);
    ///     glMatrixMode(GL_PROJECTION);
    ///     glLoadIdentity();
    ///     glOrtho(-100, 100, -75, 75, -1000, 1000); // millimetres to the left, right, below, above, near and far
    ///     glMatrixMode(GL_MODELVIEW);
    ///     glLoadIdentity();
    ///     glRotated(-50, 1, 0, 0); // where the host looks from
    ///     glEnable(GL_LIGHTING);
    ///     glEnable(GL_LIGHT0);
    ///     glEnable(GL_COLOR_MATERIAL); // or everything is grey
    ///
    /// Cut surfaces have the colours of their tools. Until `SetMeshColor` uncut stock is black, or invisible where the
    /// host blends. Without a current context it only logs a warning. In the middle of a call the stock looks as before
    /// it: for a live picture, hand in the moves in batches and draw after each.
    virtual void Draw() = 0;

    // Refinement: the stock simulated again at finer precision. Height fields stay as they are, and so does a stock
    // that turns, until `SetStockSpindleMode` switches its spindle off. Only `Refine` waits until it is done, and
    // throws if the progress handler stops it. Delays are milliseconds without a call.
    virtual void SetRefineNotifier(const misc::qdAutoPointer<VerifierUtil::RefineNotifier>& notifier) = 0;
    virtual void Refine(const std::vector<VerifierUtil::RefineBox>& boxes) = 0;
    virtual void StartRefine(const std::vector<VerifierUtil::RefineBox>& boxes, int delay) = 0;
    virtual void StopRefine() = 0;
    virtual bool IsAutoRefine() const = 0;
    virtual void StartAutoRefine(int delay, const std::vector<VerifierUtil::RefineBox>& boxes) = 0;
    virtual void UpdateAutoRefineLayout(const std::vector<VerifierUtil::RefineBox>& boxes) = 0;
    virtual void StopAutoRefine() = 0;

    // How the stock is drawn. Colour components go from 0 to 1.
    virtual void SetDrawMode(VerifierUtil::WorkpieceDrawModes mode) = 0; ///< first `WDM_TOOL`
    virtual VerifierUtil::WorkpieceDrawModes GetDrawMode() = 0;
    virtual int SetMeshRenderMode(int mode) = 0; ///< 1 shows edges, 0 hides them; returns the other one
    virtual void ForceRedraw() = 0;
    virtual VerifierUtil::QDV_ERRORCODE SetWorkpieceVisibility(bool visible) = 0;
    virtual void SetMeshColor(float red, float green, float blue, float alpha) = 0;
    virtual void GetMeshColor(float& red, float& green, float& blue, float& alpha) = 0;
    /// Of all that a colliding move has cut, or with `SetMarkCollidingElementsOnly` only of what collided.
    virtual void SetCollisionColor(float red, float green, float blue, float alpha) = 0;
    /// `WDM_DEVIATION` is green between -1 and 1, with other colours from there on. They begin at 0.05 after
    /// `GetColorScheme(VerifierUtil::WDM_DEVIATION)->ScaleValues(0.05f)`. Of `WDM_TOOL`, `SetItemData(i, i, red, green,
    /// blue)` colours what tool i cuts, counted from 0 over all `SetTools`. The engine owns the scheme.
    virtual qdKinetraVerifierColorScheme* GetColorScheme(VerifierUtil::WorkpieceDrawModes mode) = 0;
    virtual void GetColorSchemeExtent(VerifierUtil::WorkpieceDrawModes mode, float& minimum, float& maximum) = 0;
    virtual void SetSharpEdgeColor(float red, float green, float blue, float alpha) = 0;
    virtual void GetSharpEdgeColor(float& red, float& green, float& blue, float& alpha) = 0;
    virtual void SetShowColorEdges(bool show) = 0;
    virtual void GetShowColorEdges(bool& show) = 0;
    virtual void SetProjectedCollisionColor(bool enable) = 0;
    virtual void GetProjectedCollisionColor(bool& enabled) const = 0;
    virtual void SetMarkCollidingElementsOnly(bool enable) = 0;
    virtual void GetMarkCollidingElementsOnly(bool& enabled) const = 0;
    virtual void SetCollisionColorMode(const VerifierUtil::qdvCollisionColorMode& mode) = 0;
    virtual void GetCollisionColorMode(VerifierUtil::qdvCollisionColorMode& mode) = 0;
    virtual bool IsOwnerDraw() const = 0;   ///< always true
    virtual void SetVSync(bool enable) = 0; ///< of the current OpenGL context
    virtual void GetVSync(bool& enabled) const = 0;
    /// Only the stock, and each time only what has changed since. Ends all sections. Null is the same as `Draw`.
    virtual void Render(VerifierUtil::qdvAbstractRendererBase* renderer) = 0;
    /// Copied; null ends it. Textures show in `WDM_TEXTURE` and `WDM_WDM_TEXTURE_PLUS_COLLISIONS`.
    virtual void SetTextureHandler(VerifierUtil::qdCutMaterialTextureHandlerParameters* parameters) = 0;
    virtual void RegisterResettable(VerifierUtil::qdvResettable* object) = 0;
    virtual void UnregisterResettable(VerifierUtil::qdvResettable* object) = 0;

    // Section planes. What lies where normal · point >= -distance is shown, for a normal of length 1, which the engine
    // makes of any other. So {0, 0, -1} with 10 takes away what lies above z = 10. Without caps one looks into the
    // hollow surface; two planes take away only the wedge behind both, or all that is behind either. Tools stay whole,
    // and so do meshes for the host.
    virtual void SetSectionPlane(Point normal, float distance, bool enable) = 0;
    virtual void GetSectionPlane(Point& normal, float& distance, bool& enabled) = 0;
    virtual void SetSecondarySectionPlane(const Point& normal, const float& distance, const bool& enable) = 0;
    virtual void GetSecondarySectionPlane(Point& normal, float& distance, bool& enabled) = 0;
    virtual void SetSectionParameters(
        const Point& color, const float& alpha, const bool& hasCaps, const bool& isWedge) = 0;
    virtual void GetSectionParameters(Point& color, float& alpha, bool& hasCaps, bool& isWedge) = 0;

    // Picking in the view, zoom, measured points and labels.
    /// At first a pick pins a label to the stock: `PickOnly` just answers.
    virtual void SetSelectionMode(VerifierUtil::SelectionMode mode) = 0;
    virtual VerifierUtil::SelectionMode GetSelectionMode() = 0;
    /// Of the last picture: x counts from the window's left edge, and y is the viewport's height - 1 - the pixel's row,
    /// counted from the window's lower edge. Where the viewport fills the window, that is the way from its top. False
    /// on the background, and on tools and caps of sections unless the stock's surface is right there. The projection
    /// isn't used.
    virtual bool Select(int x, int y, Point& point, float& deviation, float& moveId,
        const cadcam::qdMatrix<float, 4, 4>& projection) = 0;
    /// The same pixels, and the outputs of `SelectSurfaceInfo3d`.
    virtual bool SelectSurfaceInfo(int x, int y, const cadcam::qdMatrix<float, 4, 4>& projection, Point* point,
        Point* normal, float* moveId, float* deviation, int* partId, int* toolId) = 0;
    /// Of the surface nearest to a place; false when there is none that near. A tenth of the precision is always
    /// allowed, and at upright walls, unless the stock is a `QDV_FM_DEXELBLOCK`, most of it. The point is one where the
    /// stock is measured, up to two precisions along the surface. Any output may be null. The part is the number of its
    /// chunk, and the tool its custom id. Move and tool are -1 where nothing has cut, and the target is 127 where there
    /// is none.
    virtual bool SelectSurfaceInfo3d(const Point& position, Point* point, Point* normal, float* moveId,
        float* deviation, int* partId, int* toolId, bool* isCut, bool* flagged, int* targetId, bool* hasDeviation,
        bool* hasChunk, float maxAllowedDistance) = 0;
    /// To the box picked in `ZoomBoxCorner` mode, or in `ZoomIn` mode to what is visible. A cut ends the zoom.
    virtual void IncreaseZoom() = 0;
    virtual void DecreaseZoom() = 0;
    virtual void IncreaseZoomToBB(const Point& minimum, const Point& maximum) = 0;
    virtual void ClearMeasurementPoints(int index) = 0; ///< -1 for all, here and below
    virtual void AddPartPoint(const Point& point) = 0;
    virtual void ClearPartsPoints(int index) = 0;
    virtual void ClearMeasurementDistances(int index) = 0;
    virtual void SetLabelBackColor(const Point& color) = 0;
    virtual void SetLabelTextColor(const Point& color) = 0;
    virtual void SetLabelTransparency(float transparency) = 0; ///< 0 is opaque
    /// An alpha of 0 is opaque here, too.
    virtual void SetGougeLabelColors(VerifierUtil::Color text, VerifierUtil::Color back) = 0;
    virtual void SetExcessLabelColors(VerifierUtil::Color text, VerifierUtil::Color back) = 0;
    virtual void SetPointLabelColors(VerifierUtil::Color text, VerifierUtil::Color back) = 0;
    virtual void SetDistanceLabelColors(VerifierUtil::Color text, VerifierUtil::Color back) = 0;
    virtual void SetLabelTextMask(const VerifierUtil::qdLabelTextMask& mask) = 0;
    virtual void SetLabelAppearance(VerifierUtil::qdLabelAppearance appearance) = 0;
    virtual VerifierUtil::QDV_ERRORCODE SetMeasurementVisibility(bool visible) = 0;

    // Measures of the stock. Where all lines of the grid run along Z, an upright wall may count half their distance
    // off, and in `QDV_FM_EXTFIELD` nearly a whole one next to the sides that the stock began with.
    virtual float GetInitialStockVolume() const = 0;
    virtual float GetCurrentStockVolume() const = 0;
    virtual std::uint64_t GetTrianglesDrawn() const = 0;
    /// Where normal · point is the offset: the outer lines for each one.
    virtual misc::qdAutoPointer<std::vector<std::vector<VerifierUtil::qdPolyLine3dTreeNode>>>
    GetIntersectionPlanesStock(const Point& normal, const std::vector<float>& offsets) = 0;
    /// How high the stock is above the level within a region, and where. -3e38 when there is none. The direction points
    /// up, out of the stock, and the level counts along it from the origin.
    virtual float GetRemainingStockHeight(const Point& direction, const float& level,
        const std::vector<VerifierUtil::qdPolyLine3dTreeNode>& region, Point& point) = 0;

    // Recording every call, and replaying it. A log that can't be written stops no host: `IsRecording` tells.
    virtual void StartRecord(misc::qdBinOutputStream& stream) = 0; ///< the stream must live until `StopRecord`
    virtual void StartRecord(misc::qdstring fileName) = 0;         ///< replaces a file of that name
    virtual void StartRecord() = 0;                                ///< into a new file in the folder of the logs
    virtual void SetRecordFlushing(bool enable) = 0;               ///< set before it starts, logs survive a crash
    virtual void StopRecord() = 0;
    virtual bool IsRecording() = 0;
    virtual void OpenPlayer(misc::qdBinInputStream& stream) = 0;
    virtual void OpenPlayer(misc::qdstring fileName) = 0;
    virtual bool IsPlaying() = 0;
    virtual misc::qdstring PlayNextStep() = 0; ///< empty at the end
    virtual void ClosePlayer() = 0;

    // Saving and loading. The static data, which may be null, stays with the host instead of going into the file. All
    // discard the moves that wait, saving too.
    virtual VerifierUtil::StaticSimulationData GetStaticSimulationData() const = 0;
    /// As saved come the stock with its model and precision, tools, moves and restore points, tolerances, safety
    /// distances and tool behaviour, the spindle, targets, collision meshes, refinement, and the colours and quality of
    /// the picture. As set stay handlers, section planes, edges, labels, the thresholds and sizes of gouge lists, the
    /// quality of meshes for the host, and what was said for the next moves.
    virtual void LoadSimulation(
        misc::qdBinInputStream& stream, const VerifierUtil::StaticSimulationData* staticData) = 0;
    virtual void LoadSimulation(
        const misc::qdstring& fileName, const VerifierUtil::StaticSimulationData* staticData) = 0;
    virtual void SaveSimulation(
        misc::qdBinOutputStream& stream, const VerifierUtil::StaticSimulationData* staticData) = 0;
    virtual void SaveSimulation(
        const misc::qdstring& fileName, const VerifierUtil::StaticSimulationData* staticData) = 0;
    /// With files of `SaveStock` the engine keeps its tools and settings.
    virtual void LoadStock(misc::qdBinInputStream& stream, const VerifierUtil::StaticSimulationData* staticData) = 0;
    virtual void LoadStock(const misc::qdstring& fileName, const VerifierUtil::StaticSimulationData* staticData) = 0;
    /// A part for another set-up. Like `GetMesh` it forgets which move has made a face: who wants to know that in the
    /// second set-up turns the moves instead. Projects take `SaveSimulation`.
    virtual void SaveStock(misc::qdBinOutputStream& stream, const VerifierUtil::StaticSimulationData* staticData) = 0;
    virtual void SaveStock(const misc::qdstring& fileName, const VerifierUtil::StaticSimulationData* staticData) = 0;
    virtual void LoadParameters(const misc::qdstring& fileName) = 0;
    virtual void SaveParameters(const misc::qdstring& fileName) = 0;
    virtual void SerializeCurrentStock(misc::qdBinOutputStream& stream) = 0;
    virtual void SerializeCurrentStock(const misc::qdstring& fileName) = 0;
    virtual void DeserializeCurrentStock(misc::qdBinInputStream& stream) = 0;
    virtual void DeserializeCurrentStock(const misc::qdstring& fileName) = 0;
    virtual void SerializeSimulatedMoveList(misc::qdBinOutputStream& stream) = 0;
    virtual void SerializeSimulatedMoveList(const misc::qdstring& fileName) = 0;
    virtual void DeserializeSimulatedMoveList(misc::qdBinInputStream& stream) = 0;
    virtual void DeserializeSimulatedMoveList(const misc::qdstring& fileName) = 0;
    /// `GetExperimentalMethods` has restore points that need no stream. On height fields simulating again costs less.
    virtual void SaveRestorePoint(misc::qdBinOutputStream& stream) = 0;
    virtual void SaveRestorePoint(const misc::qdstring& fileName) = 0;
    /// Only in the engine that still has the moves of the point. A stream must stand where the point begins: rewind one
    /// that has just been written.
    virtual void LoadRestorePoint(misc::qdBinInputStream& stream) = 0;
    virtual void LoadRestorePoint(const misc::qdstring& fileName) = 0;

    // Chunks that move to another engine and back. Those that go there replace all that it had.
    virtual void SplitOffClampedChunks(
        const std::vector<Point>& clampPositions, float tolerance, qdKinetraVerifier& partner) = 0;
    virtual void SplitOffChunksWithIds(const std::vector<int>& ids, qdKinetraVerifier& partner) = 0;
    virtual void MergeChunksAfterSplit(qdKinetraVerifier& partner) = 0; ///< leaves nothing in the partner

    // No effect: engines find their threads themselves.
    virtual void ActivateThreads(qdThreadHandlerInterface& handler) = 0;
    virtual void ActivateThreads() = 0;
    virtual void SuspendThreads() = 0;

    // Engagement of the tool in the material, and removed volumes. Lists have one value for each move of the last call.
    // Angles are in radians here.
    /// Cuts append to the host's vectors until a call with three null ones: keep them alive.
    virtual void SetCuttingResultCallback_And_GetTransformationInfo(
        VerifierUtil::CuttingResult_TransformationInfo& info, cadcam::qdToolPartSelector parts,
        std::vector<VerifierUtil::qdCuttingResultEntry>* zResults,
        std::vector<VerifierUtil::qdCuttingResultEntry>* yResults,
        std::vector<VerifierUtil::qdCuttingResultEntry>* xResults) = 0;
    /// Measures in slices that are as high and wide as the precision, until there is another stock. That is what the
    /// volumes, the cutter depth and the angles by height and by radius tell. They count from the left of the way (0)
    /// over ahead to the right (pi). Shorter cuts of a grid's line than the minimum length don't count; the second one
    /// is for the middle of the tip. Does nothing without a stock. Turning tools are never measured, so even their
    /// volumes are 0 here: `GetRemovedVolumes` tells them.
    virtual void StartEngagementTracking(float precision, float minimumLength, float minimumBottomLength) = 0;
    virtual void StopEngagementTracking() = 0;
    virtual float GetEngagementPrecision() const = 0;
    /// The old spelling of `GetEngagementAngles`.
    virtual void GetEngagmentAngles(float& volume, AngleIntervals& byHeight, AngleIntervals& byRadius) = 0;
    virtual void GetEngagementAngles(std::vector<misc::qdAutoPointer<const cadcam::qd2dPolyLine<double>>>& profiles,
        std::vector<AngleIntervals>& angles) = 0;
    virtual void GetEngagementAngles(std::vector<AngleIntervals>& byHeight, std::vector<AngleIntervals>& byRadius) = 0;
    virtual void GetEngagementAngles(float& volume, AngleIntervals& byHeight, AngleIntervals& byRadius) = 0;
    virtual float GetCutterDepth() = 0;
    virtual void GetEngagementVolumes(std::vector<float>& volumes) = 0;
    /// Measures the next moves on the surface of the tool. That is what areas, widths, depths and the angles by profile
    /// tell: one list for each line of the profile, counted from ahead (0) to the left. They tell the contact at the
    /// end of a move, so hand in long ones in steps. Rapid moves and turning tools have none, and a checked flute
    /// throws. Numbers are minus infinity and profiles null for moves that weren't measured.
    virtual void EnableEngagementTracking(bool enable) = 0;
    virtual void GetEngagementAreas(std::vector<float>& areas) = 0;
    virtual void GetEngagementWidths(std::vector<float>& widths) = 0;
    /// From the tip to the highest contact, and while `StartEngagementTracking` is on, to that of the whole move.
    virtual void GetEngagementDepths(std::vector<float>& depths) = 0;
    /// Files don't tell what was measured: after `LoadSimulation` this is as the host had set it before.
    virtual void EnableVolumeTracking(bool enable) = 0;
    /// -1 for moves that weren't tracked. The others add up to what the stock has lost: what waits until a checked part
    /// has left it counts for the move that takes it away.
    virtual void GetRemovedVolumes(std::vector<float>& volumes) = 0;

    // Notifications, progress, logs and settings.
    virtual void SetNotificationHandler(const misc::qdAutoPointer<VerifierUtil::NotificationHandler>& handler) = 0;
    virtual const misc::qdAutoPointer<VerifierUtil::NotificationHandler>& GetNotificationHandler() const = 0;
    /// The host keeps the handler and takes it back with null before it dies. When its user stops a call, buffered
    /// moves go on waiting, pictures lack the stock, and setting a stock leaves none; meshes, files, booleans,
    /// lists of gouges and excess, and the search for chunks throw `qdAbortedOperationException`. So do single cuts
    /// that search first, as the stock was made anew or loaded and chunks had ids: then nothing is cut.
    ///
    /// To stop moves, it must not throw: all buffered ones go on waiting then, while what some have cut is gone, and
    /// nobody hears of collisions with that. `ResimulateStock` brings it back.
    ///
    /// Like renderers, streams and all that the host is asked for in the middle of a call, it may ask the engine, but
    /// what would change the engine throws. Handlers of finished moves and of chunks may do anything.
    virtual void SetProgressHandler(qdKinetraVerifierProgressHandler* handler) = 0;
    /// Never null, or `Reset`, `GetMesh` and others throw: one with a `qdNullTxtOutputStream` is silent.
    virtual void SetLogger(const misc::qdAutoPointer<misc::qdLogger>& logger) = 0;
    virtual bool SetDebugIniName(misc::qdstring name) = 0; ///< the settings file of the whole process
    /// With a file of `SaveStock`. The flag shows the differences in the next picture.
    virtual VerifierUtil::DebugCompareStockResult DebugCompareStock(
        const misc::qdstring& fileName, const VerifierUtil::DebugCompareStockSettings& settings, bool flag) = 0;
    virtual void LogCustomMessage(const misc::qdstring& message) = 0;
    /// They are `misc::float_exception`s, derived from `std::exception`.
    virtual void SetFloatingPointExceptionsEnabled(bool enable) = 0;
    virtual bool GetFloatingPointExceptionEnabled() = 0;
    /// Share of the machine's memory that all programs may use together, first 0.95, for all engines. Above it calls
    /// throw, but never saving.
    virtual void SetMaxMemoryLoad(float load) = 0;
    virtual float GetMaxMemoryLoad() const = 0;
    /// The two guides of a wire: planes with all points where normal · point is the first or the second number. A wire
    /// that leans in a move goes straight from start to end in both, as on the machine. Without them its axis turns
    /// evenly and its tip goes straight, which is another surface when it tilts. Only wires without end have guides.
    virtual void SetWirePlaneInterpolation(Point normal, float first, float second) = 0;
    virtual void SetNoCutHistory(bool enable) = 0; ///< saves memory; ends zoom, refinement and `ResimulateStock`
    virtual bool GetNoCutHistory() const = 0;
    /// Degrees between the ways of edge and tool, first 45. Only colours draw mode 15.
    virtual void SetClimbAndConventionalThreshold(float threshold) = 0;
    virtual float GetClimbAndConventionalThreshold() const = 0;
    /// Only with the setting `DebugOverlay`; the window isn't used. Another thread may replay a log meanwhile.
    virtual bool DrawDebugOverlay(HWND window) = 0;
    /// Any other call may be at work. Messages: 512 mouse moved (`lParam` is x + 65536 y), 513 to 521 its buttons, 522
    /// its wheel, 256 to 258 keys.
    virtual std::int64_t IterateDebugOverlay(std::uint32_t message, std::uint64_t wParam, std::int64_t lParam) = 0;
    virtual void GetExperimentalSettings(VerifierUtil::qdvExperimentalSettings& settings) const = 0;
    virtual void SetExperimentalSettings(const VerifierUtil::qdvExperimentalSettings& settings) = 0;
    /// For the whole process.
    virtual void SetDebugIniSetting(const misc::qdstring& name, const misc::qdstring& threshold) = 0;
    virtual misc::qdstring GetDebugIniSetting(const misc::qdstring& name) = 0;
    virtual VerifierUtil::qdExperimentalMethods& GetExperimentalMethods() = 0;
    virtual void SetDebugOutputStream(std::wostream& stream) = 0;
    virtual void SetDefaultDebugOutputStream(std::wostream& stream) = 0;
    virtual void ResetDefaultDebugOutputStream() = 0;
    virtual void SetRenderOptions(const VerifierUtil::RenderOptions& options) = 0;
    virtual void GetRenderOptions(VerifierUtil::RenderOptions& options) const = 0;

    virtual bool CanSetStock(const Point& p1, const Point& p2) const = 0; ///< whether the box has a volume

    // Cuts split into steps, handed out one by one.
    /// These two cut nothing: they return how many steps there are to fetch, and the host cuts them.
    virtual std::uint64_t InterpolateCut(float stepLength, const Frame& start, const Frame& end) = 0;
    virtual std::uint64_t InterpolateCircularCut(float stepLength, const Frame& start, const Frame& end,
        const Point& center, const Point& normal, float chordTolerance) = 0;
    virtual bool GetNextInterpolatedCutStep(Frame& from, Frame& to) = 0;
};
