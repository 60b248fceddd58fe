#include "tests/qdVerifierCore/src/engine/programs/JudgeSurface.h"

#include "meshes/TriangleTree.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/stockmesh/ExportStock.h"
#include "qdVerifierCore/src/triangulation/reduction/CutEachOther.h"
#include "qdVerifierUtil/src/interface/qdPolyLine3dTreeNode.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "tests/meshes/MeshTesting.h"
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"

#include <map>
#include <optional>
#include <random>
#include <span>
#include <tuple>

namespace Verifier::Programs
{
namespace
{
using cadcam::FloatMesh;
using cadcam::FloatPoint;
using cadcam::TriangleTree;
using MeshPointer = qdKinetraVerifier::MeshPointer;
using Triangle = std::array<Vector, 3>;

constexpr double kRounding = 2e-3;     ///< of places that are up to 2000 away
constexpr double kSectionStray = 0.05; ///< in nail distances
constexpr double kOfSurfaces = 0.05;   ///< in nail distances: how deep they may cut themselves
constexpr double kPartStray = 3e-3;    ///< in nail distances: parts of the surface are simplified on their own
constexpr double kSplinter = 0.5;      ///< in nail distances cubed: whatever is smaller may count as that much

std::vector<TriangleTree::Triangle> GetTriangles(const FloatMesh& mesh)
{
    std::vector<TriangleTree::Triangle> triangles;
    for (std::size_t i = 0; i < mesh.GetTrianglesCount(); ++i)
        triangles.push_back(
            {{mesh.GetTriangleVertex(i, 0), mesh.GetTriangleVertex(i, 1), mesh.GetTriangleVertex(i, 2)}, 0});
    return triangles;
}

/// Two bodies may meet in an edge, which then has four triangles.
bool IsClosed(const FloatMesh& mesh)
{
    std::vector<std::pair<std::uint32_t, std::uint32_t>> edges;
    std::vector<std::pair<std::uint32_t, std::uint32_t>> opposites;
    for (const auto& [a, b, c] : GetCorners(mesh))
    {
        edges.insert(edges.end(), {{a, b}, {b, c}, {c, a}});
        opposites.insert(opposites.end(), {{b, a}, {c, b}, {a, c}});
    }
    std::ranges::sort(edges);
    std::ranges::sort(opposites);
    return edges == opposites;
}

/// Whoever joins triangles finds each side once in both directions, or as often.
std::optional<FloatPoint> FindOpenSide(std::vector<std::array<FloatPoint, 2>> sides)
{
    const auto getKey = [](const std::array<FloatPoint, 2>& side)
    { return std::tuple(side[0].x, side[0].y, side[0].z, side[1].x, side[1].y, side[1].z); };
    std::vector<std::array<FloatPoint, 2>> opposites;
    for (const auto& [from, to] : sides)
        opposites.push_back({to, from});
    std::ranges::sort(sides, {}, getKey);
    std::ranges::sort(opposites, {}, getKey);
    const auto [open, opposite] = std::ranges::mismatch(sides, opposites);
    return open == sides.end() ? std::nullopt : std::optional((*open)[0]);
}

/// The sum of all triangles, each as its normal with the length of its area: what a cut has left open, turned round.
Vector GetAreas(const FloatMesh& mesh)
{
    Vector sum;
    for (const TriangleTree::Triangle& triangle : GetTriangles(mesh))
    {
        const auto [a, b, c] = triangle.GetExactCorners();
        sum += Cross(b - a, c - a) / 2;
    }
    return sum;
}

/// From an origin near the mesh, as floats are too coarse for the volume of what lies far away.
double GetVolume(const FloatMesh& mesh, const Vector& origin)
{
    double volume = 0;
    for (const TriangleTree::Triangle& triangle : GetTriangles(mesh))
    {
        const auto [a, b, c] = triangle.GetExactCorners();
        volume += Dot(a - origin, Cross(b - origin, c - origin)) / 6;
    }
    return volume;
}

double GetArea(const FloatMesh& mesh)
{
    double area = 0;
    for (const TriangleTree::Triangle& triangle : GetTriangles(mesh))
    {
        const auto [a, b, c] = triangle.GetExactCorners();
        area += Length(Cross(b - a, c - a)) / 2;
    }
    return area;
}

/// Whether a surface that is nearly square to an axis comes near a plane that is.
bool RunsAlong(const FloatMesh& mesh, int axis, double level, double distance)
{
    constexpr double kNearlySquare = 0.9;
    return std::ranges::any_of(GetTriangles(mesh),
        [&](const TriangleTree::Triangle& triangle)
        {
            const auto [low, high] =
                std::ranges::minmax({triangle.corners[0][axis], triangle.corners[1][axis], triangle.corners[2][axis]});
            return low < level + distance && high > level - distance &&
                   std::abs(triangle.GetNormal()[axis]) > kNearlySquare;
        });
}

/// Of all lines in which a plane square to an axis cuts the mesh.
double GetLengthAt(const FloatMesh& mesh, int axis, double level)
{
    double length = 0;
    for (const TriangleTree::Triangle& triangle : GetTriangles(mesh))
    {
        const Triangle corners = triangle.GetExactCorners();
        std::vector<Vector> ends;
        for (int i = 0; i < 3; ++i)
        {
            const Vector& from = corners[i];
            const Vector& to = corners[(i + 1) % 3];
            if ((from[axis] < level) != (to[axis] < level))
                ends.push_back(from + (to - from) * ((level - from[axis]) / (to[axis] - from[axis])));
        }
        if (!ends.empty())
            length += Length(ends.front() - ends.back());
    }
    return length;
}

/// Of what nested lines bound that lie square to an axis.
double GetArea(const std::vector<VerifierUtil::qdPolyLine3dTreeNode>& region, int axis)
{
    double sum = 0;
    for (const auto& node : region)
    {
        const auto& points = node.polyLine.GetPoints();
        Vector area;
        for (std::size_t i = 1; i < points.size(); ++i)
            area += Cross(Vector(points[i - 1] - points[0]), Vector(points[i] - points[0])) / 2;
        sum += std::abs(area[axis]) - GetArea(node.children, axis);
    }
    return sum;
}

/// Measures the triangles that hosts get to draw, and only those again that have changed.
class Picture : public VerifierUtil::qdvAbstractRenderer
{
public:
    struct Size
    {
        Vector areas; ///< see `GetAreas`
        double volume = 0;
        std::vector<std::array<FloatPoint, 2>> sides{}; ///< of the triangles
    };

    explicit Picture(const Vector& origin) : m_origin(origin) {}

    void DeleteGroup(std::uint32_t group) override { m_groups.erase(group); }
    void UpdateTrianglesBasic(
        std::uint32_t group, const VerifierUtil::qdvRenderTriangle* triangles, std::size_t count) override
    {
        Size& size = m_groups[group] = {};
        for (const VerifierUtil::qdvRenderTriangle& triangle : std::span(triangles, count))
        {
            const Vector a = Vector(triangle.positions[0]) - m_origin;
            const Vector b = Vector(triangle.positions[1]) - m_origin;
            const Vector c = Vector(triangle.positions[2]) - m_origin;
            size.areas += Cross(b - a, c - a) / 2;
            size.volume += Dot(a, Cross(b, c)) / 6;
            for (int i = 0; i < 3; ++i)
                size.sides.push_back({triangle.positions[i], triangle.positions[(i + 1) % 3]});
        }
    }
    void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine*, std::size_t) override {}

    Size Measure() const
    {
        Size sum;
        for (const auto& [group, size] : m_groups)
        {
            sum.areas += size.areas;
            sum.volume += size.volume;
            sum.sides.insert(sum.sides.end(), size.sides.begin(), size.sides.end());
        }
        return sum;
    }

private:
    Vector m_origin;
    std::map<std::uint32_t, Size> m_groups;
};

class Judge
{
public:
    Judge(const Program& program, unsigned number) : m_program(program), m_random(number), m_picture(program.origin) {}

    std::string FindFault()
    {
        m_program.Simulate(m_engine, L"4");
        m_engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
        if (m_program.pause == Pause::Zoom)
            m_engine.DecreaseZoom();
        m_engine.MarkChunks();                                      // which takes splinters
        m_precision = m_engine.GetActiveWorkpiece().GetPrecision(); // often more than wanted
        m_nails = ReadNails(m_engine, m_program.origin);
        if (std::string fault = FindFaultInAnswers(); !fault.empty())
            return fault;
        if (std::string fault = FindFaultWhileTurning(); !fault.empty())
            return fault + " while it turns";
        const bool canRefine = m_program.model != VerifierUtil::QDV_FM_FIELD &&
                               std::ranges::none_of(m_program.switches, [](const Switch* option)
                                   { return std::string(option->text).starts_with("SetNoCutHistory"); });
        if (!canRefine)
            return {};
        const VerifierUtil::RefineBox part = PickPart();
        m_engine.Refine({part});
        m_isRefined = true;
        const std::string fault = FindFaultInAnswers();
        return fault.empty() ? fault
                             : fault + "\nrefined by " + std::to_string(part.factor) + " from " +
                                   Print({part.minimum[0], part.minimum[1], part.minimum[2]}) + " to " +
                                   Print({part.maximum[0], part.maximum[1], part.maximum[2]});
    }

private:
    double Pick(double low, double high) { return std::uniform_real_distribution(low, high)(m_random); }

    VerifierUtil::RefineBox PickPart()
    {
        constexpr double kFinest = 0.1;
        VerifierUtil::RefineBox part{
            {}, {}, static_cast<std::int32_t>(Pick(2, std::min(5.0, 1 + m_precision / kFinest))), 0};
        for (int i = 0; i < 3; ++i)
        {
            const auto [low, high] = std::minmax({Pick(-4, kSize + 4), Pick(-4, kSize + 4)});
            part.minimum[i] = static_cast<float>(m_program.origin[i] + low);
            part.maximum[i] = static_cast<float>(m_program.origin[i] + high);
        }
        return part;
    }

    std::string FindFaultInAnswers()
    {
        const MeshPointer whole = m_engine.GetMesh(nullptr, 0, false);
        if (std::string fault = FindFaultInMesh(*whole); !fault.empty())
            return "the mesh " + fault;
        if (std::string fault = CompareWithNails(*whole); !fault.empty())
            return "the mesh " + fault;
        if (std::string fault = FindFaultInBoxes(*whole); !fault.empty())
            return fault;
        if (std::string fault = FindFaultInPicture(*whole); !fault.empty())
            return fault;
        if (std::string fault = FindFaultInChunks(*whole); !fault.empty())
            return fault;
        const double tolerance = m_precision * std::array{0.03, 0.2, 1.0}[static_cast<int>(Pick(0, 3))];
        const MeshPointer reduced = m_engine.GetMesh(nullptr, static_cast<float>(tolerance), false);
        std::string fault = FindFaultInMesh(*reduced);
        if (fault.empty())
            fault = CompareReduced(*whole, *reduced, tolerance);
        return fault.empty() ? fault : "the mesh with a tolerance of " + Print(tolerance) + ' ' + fault;
    }

    std::string FindFaultWhileTurning()
    {
        if (m_program.model != VerifierUtil::QDV_FM_DEXELBLOCK)
            return {};
        m_engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
        const MeshPointer whole = m_engine.GetMesh(nullptr, 0, false);
        constexpr double kOfProfiles = 0.2; // two of their lines may stray by half of it each
        std::string fault = FindFaultInMesh(*whole, kOfProfiles);
        if (fault.empty())
            fault = FindFaultInBoxes(*whole);
        if (fault.empty())
            fault = FindFaultInPicture(*whole);
        m_engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
        return fault;
    }

    /// How deep it may cut itself is told in nail distances.
    std::string FindFaultInMesh(const FloatMesh& mesh, double deepest = kOfSurfaces) const
    {
        if (!IsClosed(mesh))
            return "is open";
        const qdvWorkpiece::Box box = GetShownBox(m_engine.GetActiveWorkpiece());
        for (const auto& point : mesh.GetPoints())
            for (int i = 0; i < 3; ++i)
                if (point[i] < box.min[i] - kRounding || point[i] > box.max[i] + kRounding)
                    return "leaves the stock at " + Print(Vector(point) - m_program.origin);
        const auto& points = mesh.GetPoints();
        const auto getPlaces = [&](const Dual::Corners& corners) {
            return Triangle{Vector(points[corners[0]]), Vector(points[corners[1]]), Vector(points[corners[2]])};
        };
        for (const auto& [first, second] : Dual::FindCuts(Dual::ToSurface(mesh)))
        {
            const Triangle triangle = getPlaces(first);
            const Triangle other = getPlaces(second);
            const double depth = cadcam::GetDepthOfCut(triangle, other);
            if (depth > std::max(deepest * m_precision, kRounding))
                return "cuts itself by " + Print(depth) + " at " + Print(triangle[0]);
        }
        return {};
    }

    /// Whether the stock is thinner than the nails' distance: its rim is anywhere between them.
    static bool IsSliver(double volume, double layer) { return 2 * volume < layer; }

    /// Surfaces pass between the nails, but not far from where these and the tools say, if both say the same.
    std::string CompareWithNails(const FloatMesh& mesh) const
    {
        const TriangleTree tree(GetTriangles(mesh));
        if (tree.IsEmpty())
            return {};
        const bool hasThreeBoards = m_program.model == VerifierUtil::QDV_FM_DEXELBLOCK;
        // In nail distances.
        constexpr double kFarthest = 0.5;
        constexpr double kLowest = 0.75; // hollow, and piece that only upright nails know: others may go
        constexpr double kFilm = 0.05;   // collides with nothing, and nails beside it don't know it
        for (const Nail& nail : m_nails)
            for (std::size_t i = 1; i < nail.points.size(); ++i)
            {
                const bool isThere = i % 2 == 1;
                const double length = nail.points[i] - nail.points[i - 1];
                if (length <= (isThere && hasThreeBoards ? kFilm : kLowest) * m_precision)
                    continue;
                Vector place = m_program.origin + nail.foot;
                place[nail.direction] = m_program.origin[nail.direction] + (nail.points[i - 1] + nail.points[i]) / 2;
                if (tree.IsInside(place, {0, 1, 2}) != isThere && !tree.FindNearest(place, kFarthest * m_precision) &&
                    m_program.FindMaterial(place - m_program.origin, kFilm / 2 * m_precision) == isThere)
                    return (isThere ? "has no material at " : "has material at ") + Print(place - m_program.origin);
            }
        // Walls that no nail meets end a tip anywhere. A single upright nail can't tell it from a crest, which passes
        // on up to the nail across the cell.
        const double farthestCorner = hasThreeBoards ? 1.25 : 1.42;
        if (m_program.model != VerifierUtil::QDV_FM_FIELD)
            for (const auto& point : mesh.GetPoints())
                if (const Vector place = Vector(point) - m_program.origin;
                    m_program.FindMaterial(place, farthestCorner * m_precision))
                    return "has a corner far from all surfaces at " + Print(place);
        const double volume = GetVolume(mesh, m_program.origin);
        const double expected = m_engine.GetCurrentStockVolume();
        const double layer = m_precision * GetArea(mesh);
        const bool isSliver = IsSliver(expected, layer);
        const bool isFiner = m_isRefined && !hasThreeBoards; // of a small circle, nails may find an eighth more
        double share = hasThreeBoards ? 0.1 : 0.125;         // one wall may be half of it off
        if (isSliver || isFiner)
            share = isSliver && isFiner ? 0.5 : 0.25; // columns of nails may hold next to nothing, as finer ones know
        if (std::abs(volume - expected) > share * layer + kSplinter * std::pow(m_precision, 3))
            return "encloses " + Print(volume) + " instead of " + Print(expected);
        return {};
    }

    /// What lies on both sides of a plane, and the section there.
    std::string FindFaultInBoxes(const FloatMesh& whole)
    {
        const int axis = static_cast<int>(Pick(0, 3));
        const auto level = static_cast<float>(m_program.origin[axis] + Pick(0, kSize));
        Vector origin = m_program.origin;
        origin[axis] = level; // from there, parts enclose the same without a lid
        if (RunsAlong(whole, axis, level, kRounding + kSectionStray * m_precision)) // then it may belong to either side
            return {};
        const qdvWorkpiece::Box box = GetShownBox(m_engine.GetActiveWorkpiece());
        const FloatPoint beside{1, 1, 1};
        const FloatPoint low = box.min - beside;
        const FloatPoint high = box.max + beside;
        FloatPoint middle = high;
        middle[axis] = level;
        const MeshPointer below = m_engine.GetMeshInBoundingBox(low, middle, 0);
        middle = low;
        middle[axis] = level;
        const MeshPointer above = m_engine.GetMeshInBoundingBox(middle, high, 0);
        const std::string plane = std::string(" at ") + "XYZ"[axis] + ' ' + Print(level - m_program.origin[axis]);
        const double volume = GetVolume(whole, origin);
        const double sum = GetVolume(*below, origin) + GetVolume(*above, origin);
        if (std::abs(sum - volume) > kPartStray * m_precision * GetArea(whole))
            return "meshes in boxes enclose " + Print(sum) + " instead of " + Print(volume) + ", cut" + plane;
        FloatPoint normal;
        normal[axis] = 1;
        const double area = GetArea(m_engine.GetIntersectionPlanesStock(normal, {level})->front(), axis);
        const double expected = -GetAreas(*below)[axis];
        constexpr double kOfFlattest = 3; // the plane has a thickness, which counts twice there, and outlines stray
        if (std::abs(area - expected) >
            kRounding + kOfFlattest * kSectionStray * m_precision * GetLengthAt(whole, axis, level))
            return "the section has an area of " + Print(area) + " instead of " + Print(expected) + plane;
        return {};
    }

    /// Its pieces fit together. It shows corners in place of small fillets.
    std::string FindFaultInPicture(const FloatMesh& whole)
    {
        m_engine.Render(&m_picture);
        const auto [areas, volume, sides] = m_picture.Measure();
        if (const auto open = FindOpenSide(sides); open && m_program.model == VerifierUtil::QDV_FM_FIELD)
            return "the picture has a side without a partner at " + Print(Vector(*open) - m_program.origin);
        const double area = GetArea(whole);
        const double expected = GetVolume(whole, m_program.origin);
        // In nail distances.
        const double layer = IsSliver(expected, m_precision * area) ? 0.1 : 0.03;
        constexpr double kGap = 0.01; // as long as the stock is wide
        if (Length(areas) > kRounding + kGap * m_precision * std::sqrt(area))
            return "the picture is open by " + Print(areas);
        if (std::abs(volume - expected) > layer * m_precision * area + kSplinter * std::pow(m_precision, 3))
            return "the picture encloses " + Print(volume) + " instead of " + Print(expected);
        return {};
    }

    std::string FindFaultInChunks(const FloatMesh& whole)
    {
        std::vector<int> ids;
        if (m_program.model == VerifierUtil::QDV_FM_FIELD || m_engine.GetChunks(ids) == 0)
            return {};
        constexpr double kOfWalls = 0.1; // they divide what finer parts join, straight between bent surfaces
        double sum = 0;
        for (const int id : ids)
        {
            const MeshPointer mesh = m_engine.GetChunkMesh(id, nullptr, 0);
            if (std::string fault = FindFaultInMesh(*mesh, m_isRefined ? kOfWalls : kOfSurfaces); !fault.empty())
                return "the mesh of a chunk " + fault;
            sum += GetVolume(*mesh, m_program.origin);
        }
        const double volume = GetVolume(whole, m_program.origin);
        if (std::abs(volume - sum) > kPartStray * m_precision * GetArea(whole))
            return "meshes of " + std::to_string(ids.size()) + " chunks enclose " + Print(sum) + " instead of " +
                   Print(volume);
        return {};
    }

    std::string CompareReduced(const FloatMesh& whole, const FloatMesh& reduced, double tolerance) const
    {
        const TriangleTree tree(GetTriangles(whole));
        const TriangleTree reducedTree(GetTriangles(reduced));
        const bool isField = m_program.model == VerifierUtil::QDV_FM_FIELD;
        const double share = isField ? 0.2 : 0.01; // by which meshes without a tolerance stray, too
        constexpr double kBetween = 1.05; // corners stay within the tolerance, what lies between them nearly so
        const double most = kBetween * tolerance + share * m_precision + kRounding;
        const auto findStray = [&](const TriangleTree& first, const TriangleTree& second) -> std::string
        {
            for (const TriangleTree::Triangle& triangle : first.GetTriangles())
            {
                const auto [a, b, c] = triangle.GetExactCorners();
                for (const Vector& place : {a, (a + b) / 2, (a + b + c) / 3})
                    if (!second.FindNearest(place, most))
                        return Print(place - m_program.origin);
            }
            return {};
        };
        if (const std::string place = findStray(reducedTree, tree); !place.empty())
            return "strays at " + place;
        if (isField) // films, which are no thicker than rounding makes them, only stay in whole meshes
            return {};
        if (const std::string place = findStray(tree, reducedTree); !place.empty())
            return "lacks what is at " + place;
        return {};
    }

    const Program& m_program;
    std::mt19937 m_random;
    Picture m_picture;
    qdvRecordedEngine m_engine;
    double m_precision = 0;
    bool m_isRefined = false;
    std::vector<Nail> m_nails;
};
} // namespace

std::string FindFaultInSurface(const Program& program, unsigned number)
{
    return program.moves.empty() ? "" : Judge(program, number).FindFault();
}
} // namespace Verifier::Programs
