#include "qdVerifierCore/src/rendering/StockPicture.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdOpenMPParams.h"
#include "qdVerifierCore/src/refine/FineParts.h"
#include "qdVerifierCore/src/rendering/FindSurfaceData.h"
#include "qdVerifierCore/src/rendering/GetShownSpace.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "settings/qdDebugSettings.h"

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
using Triangle = std::array<PictureVertex, 3>;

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

/// Colours triangles, and cuts them into smaller ones where the colours change within them.
class Painter
{
public:
    /// A fine part of the stock knows nothing of chunks and targets; the whole one does.
    Painter(const qdvWorkpiece& workpiece, const qdvWorkpiece& whole, const qdvVertexDataVisualizer& visualizer,
        const qdvVertexDataVisualizer::Sources& sources)
        : m_workpiece(workpiece),
          m_whole(whole),
          m_visualizer(visualizer),
          m_sources(sources),
          m_fine(workpiece.GetPrecision()),
          m_coarse(std::max(m_fine, workpiece.GetMaxExtent() / kParts)),
          m_hidesInitialSurface(qdDebugSettings::GetHideInitialSurface())
    {
    }

    void Paint(const Corners& corners, Picture& picture) const
    {
        const Point normal = Normalized(Cross(corners[1] - corners[0], corners[2] - corners[0]));
        Split({MakeVertex(corners[0], normal), MakeVertex(corners[1], normal), MakeVertex(corners[2], normal)}, normal,
            picture);
    }

private:
    static constexpr float kParts = 128; ///< of the stock; colours that come and go within one may be missed

    qdvVertexData FindData(const Point& place, const Point& faceNormal) const
    {
        qdvVertexData data = FindSurfaceData(m_workpiece, place, faceNormal);
        if (&m_workpiece != &m_whole)
        {
            const qdvVertexData known = FindSurfaceData(m_whole, place, faceNormal);
            data.chunkId = known.chunkId;
            data.gougeExcess = known.gougeExcess;
        }
        return data;
    }

    PictureVertex MakeVertex(const Point& place, const Point& faceNormal) const
    {
        constexpr float kSmooth = 0.9f; // the cosine of the largest angle between a triangle and the surface it shows
        const qdvVertexData data = FindData(place, faceNormal);
        const bool isSmooth = Dot(data.normal, faceNormal) > kSmooth;
        return {place, isSmooth ? data.normal : faceNormal, m_visualizer.GetVertexColor(data, m_sources)};
    }

    /// Returns whether the whole triangle has come to the picture as it is.
    bool Split(const Triangle& triangle, const Point& normal, Picture& picture) const
    {
        const auto& [a, b, c] = triangle;
        const std::array<float, 3> lengths{
            Length(b.position - a.position), Length(c.position - b.position), Length(a.position - c.position)};
        const auto longest = std::ranges::max_element(lengths) - lengths.begin();
        const bool isUniform = a.color == b.color && b.color == c.color;
        if (lengths[longest] <= (isUniform ? m_coarse : m_fine))
        {
            const bool isShown = IsShown(triangle, normal);
            if (isShown)
                picture.push_back(triangle);
            return isShown;
        }
        const PictureVertex& from = triangle[longest];
        const PictureVertex& to = triangle[(longest + 1) % 3];
        const PictureVertex& opposite = triangle[(longest + 2) % 3];
        const PictureVertex middle = MakeVertex((from.position + to.position) * 0.5f, normal);
        const std::size_t first = picture.size();
        const bool isFirstWhole = Split({from, middle, opposite}, normal, picture);
        const bool isSecondWhole = Split({middle, to, opposite}, normal, picture);
        if (!isUniform || !isFirstWhole || !isSecondWhole || !LooksAlike(triangle, middle))
            return false;
        picture.resize(first);
        picture.push_back(triangle);
        return true;
    }

    /// Whether a triangle shows all that can be seen in its halves.
    static bool LooksAlike(const Triangle& triangle, const PictureVertex& middle)
    {
        constexpr float kSameDirection = 0.9999f;
        return std::ranges::all_of(triangle, [&](const PictureVertex& corner)
            { return corner.color == middle.color && Dot(corner.normal, middle.normal) > kSameDirection; });
    }

    /// The host hides chunks; settings for debugging hide what lies outside a box, and what no move has touched.
    bool IsShown(const Triangle& triangle, const Point& normal) const
    {
        const auto& [a, b, c] = triangle;
        if (!m_shownSpace.Contains(a.position) || !m_shownSpace.Contains(b.position) ||
            !m_shownSpace.Contains(c.position))
            return false;
        if (!m_hidesInitialSurface && m_sources.hiddenChunks.empty())
            return true;
        const qdvVertexData data = FindData((a.position + b.position + c.position) / 3, normal);
        return (!m_hidesInitialSurface || data.HasMove()) && !m_sources.hiddenChunks.contains(data.chunkId);
    }

    const qdvWorkpiece& m_workpiece;
    const qdvWorkpiece& m_whole;
    const qdvVertexDataVisualizer& m_visualizer;
    const qdvVertexDataVisualizer::Sources& m_sources;
    float m_fine;
    float m_coarse;
    bool m_hidesInitialSurface;
    geom::TAlignedBox3<float> m_shownSpace = GetShownSpace();
};
} // namespace

void StockPicture::Update(qdvWorkpiece& workpiece, const FineParts& fineParts,
    const qdvVertexDataVisualizer& visualizer, const qdvVertexDataVisualizer::Sources& sources, bool hasOtherColors)
{
    std::vector<Corners> surface;
    std::vector<Painter> painters;
    std::vector<std::size_t> endsOfPainters;
    const auto add = [&](qdvWorkpiece& shape, const qdvWorkpiece& colors)
    {
        qdvTriangulator::Create(shape, 0)->Triangulate(
            [&surface](std::span<const Corners> more) { surface.insert(surface.end(), more.begin(), more.end()); });
        painters.emplace_back(colors, workpiece, visualizer, sources);
        endsOfPainters.push_back(surface.size());
    };
    if (fineParts.Get().empty())
        add(workpiece, workpiece);
    else
    {
        const auto rest = dynamic_cast<const qdvExtFieldWorkpiece&>(workpiece).Clone();
        for (const FineParts::Part& part : fineParts.Get())
            RemoveBox(*rest, part.box);
        add(*rest, workpiece);
        for (const FineParts::Part& part : fineParts.Get())
            add(*part.stock, *part.stock);
    }
    const auto getPainter = [&](std::size_t triangle) -> const Painter&
    { return painters[std::ranges::upper_bound(endsOfPainters, triangle) - endsOfPainters.begin()]; };

    std::unordered_map<Corners, std::size_t, CornersHash> before;
    if (!hasOtherColors)
        for (std::size_t i = 0; i < m_surface.size(); ++i)
            before.emplace(m_surface[i], i);
    const ChangedSpace changedSpace(workpiece);

    constexpr std::size_t kPortion = 256;
    std::vector<Picture> portions((surface.size() + kPortion - 1) / kPortion);
    std::vector<std::uint32_t> ends(surface.size());
    misc::ParallelFor(qdOpenMPParams::GetThreadCount(), static_cast<std::int32_t>(portions.size()),
        [&](std::int32_t portion)
        {
            Picture& picture = portions[portion];
            const std::size_t first = portion * kPortion;
            for (std::size_t i = first; i < std::min(first + kPortion, surface.size()); ++i)
            {
                const auto same = before.find(surface[i]);
                if (same == before.end() || changedSpace.Overlaps(surface[i]))
                    getPainter(i).Paint(surface[i], picture);
                else
                {
                    const std::size_t old = same->second;
                    picture.insert(picture.end(), m_picture.begin() + (old == 0 ? 0 : m_ends[old - 1]),
                        m_picture.begin() + m_ends[old]);
                }
                ends[i] = static_cast<std::uint32_t>(picture.size());
            }
        });

    Picture picture;
    picture.reserve(std::transform_reduce(portions.begin(), portions.end(), std::size_t(0), std::plus(),
        [](const Picture& portion) { return portion.size(); }));
    for (std::size_t portion = 0; portion < portions.size(); ++portion)
    {
        const std::size_t first = portion * kPortion;
        for (std::size_t i = first; i < std::min(first + kPortion, surface.size()); ++i)
            ends[i] += static_cast<std::uint32_t>(picture.size());
        picture.insert(picture.end(), portions[portion].begin(), portions[portion].end());
    }
    m_picture = std::move(picture);
    m_surface = std::move(surface);
    m_ends = std::move(ends);
    workpiece.MarkDrawn();
}

StockPicture::Edges StockPicture::FindSharpEdges() const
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

    Edges edges;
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
    return edges;
}

/// Such triangles are small, and one corner of them has another colour than the others.
StockPicture::Edges StockPicture::FindColorEdges() const
{
    Edges edges;
    for (const auto& triangle : m_picture)
        for (int i = 0; i < 3; ++i)
        {
            const PictureVertex& a = triangle[(i + 1) % 3];
            const PictureVertex& b = triangle[(i + 2) % 3];
            if (a.color == b.color && a.color != triangle[i].color)
                edges.push_back({a.position, b.position});
        }
    return edges;
}
} // namespace Verifier
