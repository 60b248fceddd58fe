/*
 * Cuts the parts of a tool at heights where a neighbour begins or ends. `Split` hands the tool to
 * a `Splitter`, which puts the solids of all four groups into one list sorted by height. Two walks
 * over that list follow: the first compares revolved parts and meshes with one another, the second
 * cuts what goes on above extruded solids, pieces from the first walk included. Heights are
 * compared in tool coordinates, but a solid is cut in its own, so the offset of its placement is
 * taken off before the cut.
 */
#include "qdVerifierCore/src/tooltraces/qdvToolSplitter.h"

#include "foundation/qdException.h"
#include "geometry2d/split/qd2dContourSplit.h"
#include "qdVerifierCore/src/bodies/CheckExtent.h"
#include "qdVerifierCore/src/bodies/MeshSplitter.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElementType.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdverifiermath/qdMatrix.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"
#include "tools/parts/qdToolPartDefinition.h"
#include "tools/qdGenericTool.h"

#include <algorithm>
#include <cmath>

namespace Verifier::qdvToolSplitter
{
namespace
{
using Solid = cadcam::qdSolidDefinition<double>;
using SolidPointer = misc::qdAutoPointer<const Solid>;
using RevolvedSolid = cadcam::qdRevolvedSolidDefinition<double>;
using MeshSolid = cadcam::qdMeshSolidDefinition<double>;
using ExtrudedSolid = cadcam::qdExtrudedSolidDefinition<double>;
using Mesh = cadcam::qdTMesh<double>;
using Contour = cadcam::qd2dContour<double>;
using GenericTool = cadcam::qdGenericTool;
using Point = cadcam::qdTPoint3d<float>;

/// Both or none.
struct Pieces
{
    // Callers test this one alone, since it is set exactly when the other is.
    SolidPointer lower;
    SolidPointer upper;
};

Pieces SplitRevolvedSolid(const RevolvedSolid& solid, double height)
{
    const Contour& profile = solid.GetProfile();
    const auto box = profile.GetBoundingBox();
    const cadcam::qd2dLine<double> cut({box.GetMinX() - 1, height}, {box.GetMaxX() + 1, height});
    Contour above;
    Contour below;
    intersect::qd2dContourSplit<double> split(above, below, cut, intersect::ImpossibleSplitOption::AddToSecond);
    profile.AcceptVisitor(split);
    if (above.IsEmpty() || below.IsEmpty())
        return {};
    return {misc::MakeAutoPointer<RevolvedSolid>(below, solid.GetUnits()),
        misc::MakeAutoPointer<RevolvedSolid>(above, solid.GetUnits())};
}

/// A mesh that can't be cut stays whole.
Pieces SplitMeshSolid(const MeshSolid& solid, double height)
{
    const auto below = misc::MakeAutoPointer<Mesh>(solid.GetUnits());
    const auto above = misc::MakeAutoPointer<Mesh>(solid.GetUnits());
    try
    {
        MeshSplitter::SplitMeshAtZ(solid.GetMesh(), static_cast<float>(height), *below, *above);
    }
    catch (const misc::qdException&)
    {
        LogLine() << "WARNING: splitting tool mesh failed!";
        return {};
    }
    if (below->GetTrianglesCount() == 0 || above->GetTrianglesCount() == 0)
        return {};
    return {misc::MakeAutoPointer<MeshSolid>(below), misc::MakeAutoPointer<MeshSolid>(above)};
}

// Extruded solids, like anything else that is neither revolved nor a mesh, give no pieces.
Pieces SplitSolidAtZ(const Solid& solid, double height)
{
    if (const auto* const revolved = dynamic_cast<const RevolvedSolid*>(&solid))
        return SplitRevolvedSolid(*revolved, height);
    const auto* const mesh = dynamic_cast<const MeshSolid*>(&solid);
    return mesh ? SplitMeshSolid(*mesh, height) : Pieces();
}

/// By the corners of the solid at that height; -1 when there are none.
double GetRadiusAtZ(const Solid& solid, double height)
{
    constexpr double kSameHeight = 1e-5;
    double radius = -1;
    const auto addCorner = [&](double cornerRadius, double cornerHeight)
    {
        if (std::abs(cornerHeight - height) < kSameHeight)
            radius = std::max(radius, cornerRadius);
    };

    if (const auto* const revolved = dynamic_cast<const RevolvedSolid*>(&solid))
        for (const Contour::Element& element : revolved->GetProfile().GetElements())
            addCorner(element->GetStartPoint().x, element->GetStartPoint().y);
    // The larger coordinate counts, not the distance from the axis: (3, 4) gives 4.
    // `GetHalfWidth`, with which the result is compared, measures along x and y too.
    if (const auto* const mesh = dynamic_cast<const MeshSolid*>(&solid))
        for (const auto& point : mesh->GetMesh().GetPoints())
            addCorner(std::max(std::abs(point.x), std::abs(point.y)), point.z);
    return radius;
}

/// A part of the tool, or a piece of one.
struct Record
{
    // Members are set in the order of their declaration: the box needs the solid, and the bottom
    // needs both the box and the placement. The box asks `this->solid`, because the parameter of
    // that name has been moved from.
    Record(SolidPointer solid, qdvToolElementType type, misc::qdAutoPointer<GenericTool::Placement> placement)
        : solid(std::move(solid)),
          type(type),
          placement(std::move(placement)),
          box(this->solid->GetBoundingBox()),
          bottom(box.GetMinimum().z + GetOffset())
    {
    }

    // The shift along z, which leads from the solid's own heights to those in the tool.
    double GetOffset() const { return (*placement)(2, 3); }
    double GetTop() const { return box.GetMaximum().z + GetOffset(); }
    double GetHalfWidth() const
    {
        const auto size = box.GetSize();
        return std::max(size.x, size.y) / 2;
    }

    /// Wires have no ends, but they do have a height.
    bool HasHeight() const { return box.IsInitialized() && box.GetMaximum().z != box.GetMinimum().z; }

    SolidPointer solid;
    qdvToolElementType type;
    misc::qdAutoPointer<GenericTool::Placement> placement;
    cadcam::qd3dBoundingBox<double> box; ///< without the placement
    double bottom;                       ///< where the record stands in the order of heights
    bool isReplaced = false;             ///< another record stands for the same solid
};

template <class Kind>
bool IsKind(const Record& record)
{
    return dynamic_cast<const Kind*>(record.solid.Get());
}

bool CanBeSplit(const Record& record)
{
    return IsKind<RevolvedSolid>(record) || IsKind<MeshSolid>(record);
}

/// Heights that differ by less count as one.
double GetMargin(const Record& a, const Record& b)
{
    // Taken from the taller of both: heights of 50 and 20 give a margin of 0.5.
    constexpr double kShareOfHeight = 0.01;
    return std::max(a.GetTop() - a.bottom, b.GetTop() - b.bottom) * kShareOfHeight;
}

/// Whether the first record ends inside the second one.
bool EndsInside(const Record& a, const Record& b, double margin)
{
    // With a from 0 to 30 and b from 20 to 60 the margin is 0.4, and the differences of 10 and 30
    // both reach it.
    return a.GetTop() - b.bottom >= margin && b.GetTop() - a.GetTop() >= margin;
}

// Keeps the records sorted at all times. In a pair formed by the walks, the first record therefore
// has the lower or the same bottom, and the tests need to look just one way.
class Splitter
{
public:
    explicit Splitter(const GenericTool& tool) : m_units(tool.GetUnits())
    {
        AddParts(qdvToolElementType::Flute, tool.GetCuttingParts());
        AddParts(qdvToolElementType::Shaft, tool.GetNonCuttingParts());
        AddParts(qdvToolElementType::Arbor, tool.GetArborParts());
        AddParts(qdvToolElementType::Holder, tool.GetHolderParts());
    }

    void SplitOverlappingParts();
    void SplitAtExtrudedTops();

    bool IsAnythingSplit() const { return m_isAnythingSplit; }
    misc::qdAutoPointer<GenericTool> CreateNewTool() const;

private:
    template <class Parts>
    void AddParts(qdvToolElementType type, const Parts& parts)
    {
        for (const auto& [part, placement] : parts)
        {
            const Record record(SolidPointer(part, &part->GetSolidDefinition()), type, placement);
            if (IsKind<MeshSolid>(record) && record.box.IsInitialized())
                CheckExtent({Point(record.box.GetMinimum()), Point(record.box.GetMaximum())}, "Tool meshes");
            Insert(record);
        }
    }

    // Wraps the solids of one type in parts again, with their old placements. Replaced records are
    // left out, or their solids would be in the tool twice.
    template <class Part>
    GenericTool::PlacedParts<Part> GetParts(qdvToolElementType type) const
    {
        GenericTool::PlacedParts<Part> parts;
        for (const Record& record : m_records)
            if (record.type == type && !record.isReplaced)
                parts.emplace_back(misc::MakeAutoPointer<Part>(*record.solid), record.placement);
        return parts;
    }

    void SplitPair(const Record& a, const Record& b);
    void ReplaceIfNarrower(const Record& record, const Pieces& pieces, const Record& other);
    void Replace(const Record& record, const Pieces& pieces);

    std::vector<Record>::iterator Find(const Record& record);
    void Insert(const Record& record);

    measures::qdMeasurable::Units m_units;
    std::vector<Record> m_records; ///< by bottom, then by top
    bool m_isAnythingSplit = false;
};

/// Pieces take their places in the list while it is being walked, so that they are compared as well.
void Splitter::SplitOverlappingParts()
{
    // The sum on the left avoids the wrap-around that `size() - 1` would have for an empty list.
    // The pair is copied, because a cut changes the vector and would leave references dangling.
    for (std::size_t i = 0; i + 1 < m_records.size(); ++i)
        for (std::size_t j = i + 1; j < m_records.size(); ++j)
            SplitPair(Record(m_records[i]), Record(m_records[j]));
}

void Splitter::SplitPair(const Record& a, const Record& b)
{
    // Pairs with an extruded solid are left to `SplitAtExtrudedTops`.
    if (a.isReplaced || b.isReplaced || !CanBeSplit(a) || !CanBeSplit(b))
        return;

    const double margin = GetMargin(a, b);
    // With a from 0 to 100 and b from 30 to 60 the margin is 1. So a is to be cut at 30, while b
    // stays whole, as it ends below the top of a.
    const bool startsInsideA = b.bottom - a.bottom >= margin && a.GetTop() - b.bottom >= margin;
    const Pieces piecesOfA = startsInsideA ? SplitSolidAtZ(*a.solid, b.bottom - a.GetOffset()) : Pieces();
    if (EndsInside(a, b, margin))
        ReplaceIfNarrower(b, SplitSolidAtZ(*b.solid, a.GetTop() - b.GetOffset()), a);
    // This works after b was replaced too: the pieces were made before, and `Find` searches by
    // content, not by index.
    ReplaceIfNarrower(a, piecesOfA, b);

    // What couldn't be cut at the bottom of the other part may still be cut at its top.
    if (startsInsideA && !piecesOfA.lower && a.GetTop() >= b.GetTop() + margin)
    {
        // In the example above, a now stands as if it began at 30. Reaching higher, it is put
        // behind b, and in that new pair it is b that ends inside a, which offers a cut at 60. The
        // marked record stays in the list but takes no part in further cuts.
        Find(a)->isReplaced = true;
        Record moved = a;
        moved.bottom = b.bottom;
        Insert(moved);
    }
}

/// Inserts are never cut, but what goes on above them is.
void Splitter::SplitAtExtrudedTops()
{
    // Widths don't matter here: with an insert from 0 to 5 and a shaft from 2 to 80, the shaft is
    // cut at 5. The pieces end or begin at that height, so the same insert doesn't cut them again.
    for (std::size_t i = 0; i + 1 < m_records.size(); ++i)
        for (std::size_t j = i + 1; j < m_records.size(); ++j)
        {
            const Record a = m_records[i];
            const Record b = m_records[j];
            if (!a.isReplaced && !b.isReplaced && IsKind<ExtrudedSolid>(a) && EndsInside(a, b, GetMargin(a, b)))
                Replace(b, SplitSolidAtZ(*b.solid, a.GetTop() - b.GetOffset()));
        }
}

/// Only a wider part that begins inside the other one needs to be in pieces.
void Splitter::ReplaceIfNarrower(const Record& record, const Pieces& pieces, const Record& other)
{
    if (!pieces.lower || other.GetHalfWidth() > record.GetHalfWidth())
        return;
    // Looks at the end where the part begins. If the other half width is 10, a part of 20 that
    // starts with 5 is cut, but one that starts with 15 isn't. Without corners there, the radius
    // is -1 and the part stays whole.
    const double radius = GetRadiusAtZ(*pieces.lower, pieces.lower->GetBoundingBox().GetMinimum().z);
    if (radius >= 0 && radius < other.GetHalfWidth())
        Replace(record, pieces);
}

void Splitter::Replace(const Record& record, const Pieces& pieces)
{
    if (!pieces.lower)
        return;
    // The record has to be in the list, as there is no test for the end.
    m_records.erase(Find(record));
    // Pieces get boxes and bottoms of their own, even if the record had been moved up before.
    Insert(Record(pieces.lower, record.type, record.placement));
    Insert(Record(pieces.upper, record.type, record.placement));
    m_isAnythingSplit = true;
}

std::vector<Record>::iterator Splitter::Find(const Record& record)
{
    // A moved record shares solid and offset with the one it stands for, so the mark is what tells
    // them apart.
    return std::ranges::find_if(m_records,
        [&record](const Record& other)
        {
            return other.solid == record.solid && other.GetOffset() == record.GetOffset() &&
                   other.isReplaced == record.isReplaced;
        });
}

void Splitter::Insert(const Record& record)
{
    // A part without height has no place in the order, and a new tool is built without it.
    if (!record.HasHeight())
        return;
    const auto isHigher = [&record](const Record& other)
    { return record.bottom < other.bottom || (record.bottom == other.bottom && record.GetTop() < other.GetTop()); };
    m_records.insert(std::ranges::find_if(m_records, isHigher), record);
}

misc::qdAutoPointer<GenericTool> Splitter::CreateNewTool() const
{
    return misc::MakeAutoPointer<GenericTool>(GetParts<cadcam::qdHolderDefinition<double>>(qdvToolElementType::Holder),
        GetParts<cadcam::qdArborDefinition<double>>(qdvToolElementType::Arbor),
        GetParts<cadcam::qdNonCuttingPartDefinition<double>>(qdvToolElementType::Shaft),
        GetParts<cadcam::qdCuttingPartDefinition<double>>(qdvToolElementType::Flute), m_units);
}
} // namespace

bool Split(misc::qdAutoPointer<cadcam::qdGenericTool>& tool)
{
    Splitter splitter(*tool);
    splitter.SplitOverlappingParts();
    splitter.SplitAtExtrudedTops();
    if (splitter.IsAnythingSplit())
        tool = splitter.CreateNewTool();
    return splitter.IsAnythingSplit();
}
} // namespace Verifier::qdvToolSplitter
