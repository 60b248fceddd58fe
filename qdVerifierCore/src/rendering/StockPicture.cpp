#include "qdVerifierCore/src/rendering/StockPicture.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdOpenMPParams.h"
#include "qdVerifierCore/src/refine/FineParts.h"
#include "qdVerifierCore/src/rendering/SurfacePainter.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"
#include "qdVerifierCore/src/turning/GetTurningSection.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>
#include <numeric>
#include <tuple>
#include <unordered_map>

namespace Verifier
{
namespace
{
using Point = cadcam::qdTPoint3d<float>;
using Corners = qdvTriangulator::Triangle;

struct CornersHash
{
    std::size_t operator()(const Corners& corners) const
    {
        std::size_t hash = 0;
        for (const Point& corner : corners)
            for (const float coordinate : {corner.x, corner.y, corner.z})
                hash = hash * 31 + std::hash<float>()(coordinate);
        return hash;
    }
};

/// The columns of the stock that have changed since it was drawn.
class ChangedSpace
{
public:
    explicit ChangedSpace(qdvWorkpiece& workpiece)
    {
        constexpr std::int32_t kMargin = 2; // nails from which colours are taken
        const auto& [x, y, z] = workpiece.GetScaling();
        for (const qdvSubVolume& subVolume : workpiece.GetSubVolumeList())
            if (subVolume.isChanged)
                m_columns.push_back({x.GetCoordinate(subVolume.x0 - kMargin), x.GetCoordinate(subVolume.x1 + kMargin),
                    y.GetCoordinate(subVolume.y0 - kMargin), y.GetCoordinate(subVolume.y1 + kMargin)});
    }

    bool Overlaps(const Corners& corners) const
    {
        const auto& [a, b, c] = corners;
        const auto [left, right] = std::minmax({a.x, b.x, c.x});
        const auto [front, back] = std::minmax({a.y, b.y, c.y});
        return std::ranges::any_of(m_columns, [&](const Column& column)
            { return right >= column.left && left <= column.right && back >= column.front && front <= column.back; });
    }

private:
    struct Column
    {
        float left;
        float right;
        float front;
        float back;
    };
    std::vector<Column> m_columns;
};

/// What the last picture shows of the stock where that is as it was.
class LastPicture
{
public:
    /// Knows nothing when the surface is empty.
    LastPicture(const Picture& picture, const std::vector<Corners>& surface, std::span<const std::uint32_t> ends,
        qdvWorkpiece& workpiece)
        : m_picture(picture), m_ends(ends), m_changedSpace(workpiece)
    {
        for (std::size_t i = 0; i < surface.size(); ++i)
            m_triangles.emplace(surface[i], i);
    }

    /// Appends what shows a triangle of the surface; returns whether it is known.
    bool CopyTo(Picture& picture, const Corners& corners) const
    {
        const auto known = m_triangles.find(corners);
        if (known == m_triangles.end() || m_changedSpace.Overlaps(corners))
            return false;
        const std::size_t i = known->second;
        picture.insert(picture.end(), m_picture.begin() + (i == 0 ? 0 : m_ends[i - 1]), m_picture.begin() + m_ends[i]);
        return true;
    }

private:
    const Picture& m_picture;
    std::span<const std::uint32_t> m_ends;
    ChangedSpace m_changedSpace;
    std::unordered_map<Corners, std::size_t, CornersHash> m_triangles;
};

/// The surface of the stock, of which each stretch has its painter.
class Surface
{
public:
    explicit Surface(int quality) : m_quality(quality) {}

    /// The painter may need the shape.
    void Add(const misc::qdAutoPointer<qdvExtFieldWorkpiece>& shape, const SurfacePainter& painter)
    {
        Add(*shape, painter);
        m_shapes.push_back(shape);
    }
    void Add(qdvWorkpiece& shape, const SurfacePainter& painter)
    {
        qdvTriangulator::Create(shape, qdvTriangulator::GetTolerance(shape, m_quality))
            ->Triangulate([this](std::span<const Corners> triangles)
                { m_triangles.insert(m_triangles.end(), triangles.begin(), triangles.end()); });
        m_painters.push_back(painter);
        m_ends.push_back(m_triangles.size());
    }

    const std::vector<Corners>& GetTriangles() const { return m_triangles; }
    std::vector<Corners> TakeTriangles() { return std::move(m_triangles); }

    void Paint(std::size_t triangle, Picture& picture) const
    {
        const auto stretch = std::ranges::upper_bound(m_ends, triangle) - m_ends.begin();
        m_painters[stretch].Paint(m_triangles[triangle], picture);
    }

private:
    int m_quality;
    std::vector<Corners> m_triangles;
    std::vector<misc::qdAutoPointer<qdvExtFieldWorkpiece>> m_shapes;
    std::vector<SurfacePainter> m_painters;
    std::vector<std::size_t> m_ends; ///< of the painters' stretches
};

/// Fine parts stand for what lies in their boxes.
Surface CreateSurface(qdvWorkpiece& workpiece, const FineParts& fineParts, int quality,
    const qdvVertexDataVisualizer& visualizer, const qdvVertexDataVisualizer::Sources& sources)
{
    Surface surface(quality);
    const auto section = GetTurningSection(workpiece);
    if (fineParts.Get().empty() && !section.IsValid())
    {
        surface.Add(workpiece, {workpiece, workpiece, visualizer, sources});
        return surface;
    }
    const auto add = [&](const misc::qdAutoPointer<qdvExtFieldWorkpiece>& shape)
    {
        if (section.IsValid())
            RemoveBox(*shape, section);
        surface.Add(shape, {*shape, workpiece, visualizer, sources});
    };
    const auto rest = dynamic_cast<const qdvExtFieldWorkpiece&>(workpiece).Clone();
    for (const FineParts::Part& part : fineParts.Get())
        RemoveBox(*rest, part.box);
    add(rest);
    for (const FineParts::Part& part : fineParts.Get())
        add(section.IsValid() ? part.stock->Clone() : part.stock);
    return surface;
}

constexpr std::size_t kPortion = 256; ///< triangles of the surface that one thread paints at a time

/// The ends, which count within each portion, count in the whole picture then.
Picture Join(const std::vector<Picture>& portions, std::span<std::uint32_t> ends)
{
    Picture picture;
    picture.reserve(std::transform_reduce(portions.begin(), portions.end(), std::size_t(0), std::plus(),
        [](const Picture& portion) { return portion.size(); }));
    for (const Picture& portion : portions)
    {
        const auto ofPortion = ends.first(std::min(kPortion, ends.size()));
        for (std::uint32_t& end : ofPortion)
            end += static_cast<std::uint32_t>(picture.size());
        ends = ends.subspan(ofPortion.size());
        picture.insert(picture.end(), portion.begin(), portion.end());
    }
    return picture;
}
} // namespace

void StockPicture::Update(qdvWorkpiece& workpiece, const FineParts& fineParts, int quality,
    const qdvVertexDataVisualizer& visualizer, const qdvVertexDataVisualizer::Sources& sources, bool hasOtherColors)
{
    Surface surface = CreateSurface(workpiece, fineParts, quality, visualizer, sources);
    const std::vector<Corners>& triangles = surface.GetTriangles();
    if (hasOtherColors)
        m_surface.clear();
    const LastPicture lastPicture(m_picture, m_surface, m_ends, workpiece);

    std::vector<Picture> portions((triangles.size() + kPortion - 1) / kPortion);
    std::vector<std::uint32_t> ends(triangles.size());
    misc::ParallelFor(qdOpenMPParams::GetThreadCount(), static_cast<std::int32_t>(portions.size()),
        [&](std::int32_t portion)
        {
            Picture& picture = portions[portion];
            const std::size_t first = portion * kPortion;
            for (std::size_t i = first; i < std::min(first + kPortion, triangles.size()); ++i)
            {
                if (!lastPicture.CopyTo(picture, triangles[i]))
                    surface.Paint(i, picture);
                ends[i] = static_cast<std::uint32_t>(picture.size());
            }
        });
    m_picture = Join(portions, ends);
    m_surface = surface.TakeTriangles();
    m_ends = std::move(ends);
    workpiece.MarkDrawn();
}

StockPicture::Edges StockPicture::FindEdges(const VerifierUtil::RenderOptions& options) const
{
    Edges edges;
    if (options.ShowEdges)
        AddSharpEdges(edges);
    if (options.ShowColorEdges)
        AddColorEdges(edges);
    return edges;
}

void StockPicture::AddSharpEdges(Edges& edges) const
{
    constexpr float kSharp = 0.8f; // the cosine of the angle between two faces
    struct Face
    {
        Edge edge;
        Point normal;
    };
    std::vector<Face> faces;
    faces.reserve(3 * m_surface.size());
    const auto isBefore = [](const Point& a, const Point& b)
    { return std::tie(a.x, a.y, a.z) < std::tie(b.x, b.y, b.z); };
    for (const Corners& corners : m_surface)
    {
        const Point normal = Normalized(Cross(corners[1] - corners[0], corners[2] - corners[0]));
        for (int i = 0; i < 3; ++i)
        {
            const Point& a = corners[i];
            const Point& b = corners[(i + 1) % 3];
            faces.push_back({isBefore(a, b) ? Edge{a, b} : Edge{b, a}, normal});
        }
    }
    std::ranges::sort(faces, [&](const Face& a, const Face& b)
        { return a.edge[0] == b.edge[0] ? isBefore(a.edge[1], b.edge[1]) : isBefore(a.edge[0], b.edge[0]); });

    for (std::size_t first = 0; first < faces.size();)
    {
        std::size_t end = first + 1;
        bool isSharp = false;
        for (; end < faces.size() && faces[end].edge == faces[first].edge; ++end)
            isSharp |= Dot(faces[end].normal, faces[first].normal) < kSharp;
        if (isSharp)
            edges.push_back(faces[first].edge);
        first = end;
    }
}

/// Such triangles are small, and one corner of them has another colour than the others.
void StockPicture::AddColorEdges(Edges& edges) const
{
    for (const auto& triangle : m_picture)
        for (int i = 0; i < 3; ++i)
        {
            const PictureVertex& a = triangle[(i + 1) % 3];
            const PictureVertex& b = triangle[(i + 2) % 3];
            if (a.color == b.color && a.color != triangle[i].color)
                edges.push_back({a.position, b.position});
        }
}
} // namespace Verifier
