#pragma once

#include "foundation/qdAutoPointer.h"
#include "meshes/TriangleTree.h"
#include "qdVerifierCore/src/collision/MeasureClearance.h"
#include "qdVerifierCore/src/triangulation/colors/qdvColorData.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

#include <functional>
#include <map>
#include <optional>
#include <vector>

namespace Verifier
{
/// The fixtures, clamps and other meshes around the stock, each with distances that the stock must keep. A mesh is
/// measured again only when something has changed that matters to it.
class qdvMeshCollisionChecker
{
public:
    using MeshPointer = misc::qdAutoPointer<cadcam::qdTMesh<float>>;
    using Frame = MATH::Frame<float>;
    using Reports = std::vector<VerifierUtil::MeshCollisionReport>;

    /// What of the meshes can be kept and brought back. Nothing else belongs to them for good.
    struct Registry
    {
        struct Entry
        {
            MeshPointer mesh;
            std::vector<float> safetyDistances;
            Frame placement;
            bool isEnabled = true;
        };

        int nextId = 1;
        std::map<int, Entry> meshes{}; ///< by id
    };

    qdvMeshCollisionChecker() = default;
    explicit qdvMeshCollisionChecker(const Registry& registry); ///< throws as `AddMesh`
    Registry GetRegistry() const;

    /// Copies the mesh and returns its id: 1, 2, 3 ... Throws for an unsound mesh or a negative distance.
    int AddMesh(const MeshPointer& mesh, const std::vector<float>& safetyDistances, const Frame& placement);
    void RemoveMesh(int id) { m_meshes.erase(id); } ///< unless there is none
    void ClearMeshes() { m_meshes.clear(); }        ///< ids go on counting

    // All throw when there is no such mesh.
    void EnableMesh(int id, bool enable) { GetMesh(id).isEnabled = enable; }
    void MoveMesh(int id, const Frame& placement);
    void SetMeshColor(int id, const qdvColorData& color) { GetMesh(id).color = color; }
    void SetSafetyDistances(int id, const std::vector<float>& safetyDistances);

    void EnableAllMeshes(bool enable);

    /// Those that are enabled, unless a setting wants to see only one. A mesh that collides is red until it moves or
    /// the stock changes.
    using Visitor = std::function<void(const cadcam::qdTMesh<float>&, const qdvColorData&, const Frame&)>;
    void VisitShownMeshes(const Visitor& visit) const;

    /// After material went, only meshes that came too near need a new look; after anything else all do.
    void OnStockChanged(bool onlyRemoved);

    /// One report for every mesh that the stock comes as near to as one of its distances, which is the smallest such
    /// distance; or one for every chunk that does so. Throws for a height field.
    Reports CheckMeshes(qdvWorkpiece& workpiece, bool reportsChunks);

    /// The same for one mesh. Throws when it can't be checked.
    Reports CheckMesh(qdvWorkpiece& workpiece, int id, bool reportsChunks);

    /// Throws as that would; or else returns the stock.
    qdvExtFieldWorkpiece& RequireCheckableMesh(qdvWorkpiece& workpiece, int id);

private:
    struct Mesh
    {
        MeshPointer mesh;
        cadcam::TriangleTree triangles;
        std::vector<float> safetyDistances;
        Frame placement;
        bool isEnabled = true;
        qdvColorData color{255, 255, 255, 255};
        std::optional<std::vector<Clearance>> clearances{}; ///< within the largest distance, once measured
    };

    Mesh& GetMesh(int id);
    void NoticeConditions(const qdvWorkpiece& workpiece);
    static void CheckDistances(const std::vector<float>& safetyDistances);
    float GetDistanceInForce(float distance) const;
    std::optional<std::size_t> FindViolatedDistance(const Mesh& mesh) const;
    std::vector<Clearance> Measure(qdvExtFieldWorkpiece& stock, const Mesh& mesh) const;
    static void ShowCheck(int id, const Mesh& mesh, bool collides);
    void AddReports(qdvExtFieldWorkpiece& stock, int id, Mesh& mesh, bool reportsChunks, Reports& reports) const;

    std::map<int, Mesh> m_meshes;
    int m_nextId = 1;

    /// What else decides how the meshes are measured, as it was at the last look.
    struct Conditions
    {
        std::optional<VerifierUtil::TurningRotaryAxis> turningAxis{}; ///< about which the stock turns
        float distanceForAll = 0;                                     ///< from the settings

        bool operator==(const Conditions&) const = default;
    };
    Conditions m_conditions;
};
} // namespace Verifier
