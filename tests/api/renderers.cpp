/*
 * Renders milled stocks into renderers that record what they receive, then compares the records
 * with values known from the geometry. One renderer keeps separate triangles by group and replaces
 * or erases them as the engine says, so it can be rendered into again and again. The other
 * resolves indexed vertices and only accumulates, so it serves for a single render. Targets, cuts
 * and requested attributes are set on the host first, and their effect is looked at after the next
 * Render.
 */
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "qdVerifierUtil/src/interface/qdvExperimentalSettings.h"
#include "qdVerifierUtil/src/interface/qdvIndexedAbstractRenderer.h"
#include "tests/GetError.h"
#include "tests/api/MillingHost.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

#include <map>
#include <set>
#include <tuple>

namespace
{
using Options = VerifierUtil::RenderOptions;
using Triangle = VerifierUtil::qdvRenderTriangle;
using Point = MillingHost::Point;

/// Everything but the attributes, which need not be looked at.
using Corner = std::tuple<float, float, float, float, float, float, float, float, float>;

// Tuples compare their floats without tolerance, so two corners count as the same only if place,
// normal and colour all agree.
Corner MakeCorner(const Point& place, const Point& normal, const VerifierUtil::Color& color)
{
    return {place.x, place.y, place.z, normal.x, normal.y, normal.z, color.red, color.green, color.blue};
}

/// A host that keeps what it gets.
struct PlainRenderer : VerifierUtil::qdvAbstractRenderer
{
    struct Group
    {
        std::vector<Triangle> triangles;
        // One entry for each triangle corner: entry i belongs to corner i % 3 of triangle i / 3.
        // Stays empty if the engine passed no array, and so do the chunks.
        std::vector<float> deviations;
        std::vector<std::int32_t> chunks;
    };

    void DeleteGroup(std::uint32_t group) override { groups.erase(group); }
    void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine*, std::size_t) override {}
    void UpdateTriangles(std::uint32_t group, const Triangle* triangles, std::size_t count,
        const VerifierUtil::qdvRenderAttributeArrays& attributes) override
    {
        // An attribute that comes as null leaves its vector empty. The values are copied so that
        // they can be looked at after the call.
        const auto copy = [&](const auto* values, auto& copies)
        {
            if (values)
                copies.assign(values, values + attributes.vertexCount);
        };
        // The whole group is replaced, so attributes from an earlier update can't outlive the
        // triangles they belonged to.
        Group& changed = groups[group] = {{triangles, triangles + count}, {}, {}};
        copy(attributes.deviations, changed.deviations);
        copy(attributes.chunkIds, changed.chunks);
    }

    // Groups come in ascending number, whatever the order in which they were updated.
    std::vector<Triangle> GetTriangles() const
    {
        std::vector<Triangle> all;
        for (const auto& [number, group] : groups)
            all.insert(all.end(), group.triangles.begin(), group.triangles.end());
        return all;
    }

    double GetVolume() const
    {
        double volume = 0;
        // Each triangle spans a signed tetrahedron with the origin, and what lies outside the body
        // cancels out. This needs a closed surface with consistent winding; a group that is
        // missing, stale or held twice shifts the sum. Separate closed stocks simply add up.
        for (const auto& [a, b, c] : GetPlaces())
            volume += Dot(a, Cross(b, c)) / 6.0;
        return volume;
    }

    std::vector<std::array<Point, 3>> GetPlaces() const
    {
        std::vector<std::array<Point, 3>> places;
        for (const Triangle& triangle : GetTriangles())
            places.push_back(triangle.positions);
        return places;
    }

    // Kept from one Render to the next. A group stays until it is updated or deleted, which is how
    // the tests notice a deletion that never came.
    std::map<std::uint32_t, Group> groups;
};

// Follows the indices back to single corners, so its result can be compared with that of a
// renderer that gets plain triangles. Nothing is ever cleared here, so use a new object for each
// render.
struct IndexedRenderer : VerifierUtil::qdvIndexedAbstractRenderer
{
    void DeleteGroup(std::uint32_t) override {}
    void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLineVertex*, std::size_t, bool, const std::uint32_t*,
        std::size_t) override
    {
    }
    void UpdateTriangles(std::uint32_t, const VerifierUtil::qdvRenderVertex* vertices, std::size_t vertexCount, bool,
        const std::uint32_t* indices, std::size_t indexCount,
        const VerifierUtil::qdvRenderAttributeArrays& attributes) override
    {
        EXPECT_EQ(attributes.vertexCount, vertexCount);
        // Counts the vertices as sent, before the indices repeat them, which shows how much was
        // shared.
        allVertexCount += vertexCount;
        for (std::size_t i = 0; i < indexCount; ++i)
        {
            const VerifierUtil::qdvRenderVertex& vertex = vertices[indices[i]];
            corners.push_back(MakeCorner(vertex.position, vertex.normal, vertex.color));
            // Read without a null check, so the host must request chunk ids before it renders into
            // this.
            chunks.insert(attributes.chunkIds[indices[i]]);
        }
    }

    std::size_t allVertexCount = 0;
    std::vector<Corner> corners;
    std::set<std::int32_t> chunks;
};

/// A host with a stock of 60 x 40 x 20.
class RenderingHost : public MillingHost
{
public:
    /// Wider than the stock.
    void SetTarget(float height)
    {
        // The box reaches 50 beyond the stock at each side and below it, so for faces that look up
        // the nearest target face is its top. Their deviation is then just their height less the
        // given one.
        engine->SetTarget(
            misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({-50, -50, -50}, {110, 90, height})),
            true);
    }

    explicit RenderingHost(VerifierUtil::WorkpieceRepresentations model = VerifierUtil::QDV_FM_DEXELBLOCK)
        : MillingHost({0, 0, 0}, {60, 40, 20}, 1, model)
    {
        // Every test starts with this tool in place and may cut at once.
        engine->SetTool(MakeEndMill(10, 40), 7);
    }

    void Request(std::uint32_t attributes, std::uint32_t colorAttribute = 0)
    {
        // Starts from default options, so each call replaces the earlier request instead of adding
        // to it.
        Options options;
        options.requestedAttributes = attributes;
        options.colorAttribute = colorAttribute;
        engine->SetRenderOptions(options);
    }
};

TEST(HostRenderers, GetWhatTheyAskForWhateverTheDrawModeShows)
{
    // Both stock models must give the same answers.
    for (const auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        SCOPED_TRACE(model);
        RenderingHost host(model);
        PlainRenderer renderer;
        const auto getDeviations = [&]
        {
            // Looks only at corners whose normal points up, so the walls of the slot don't count.
            // Rounding removes float noise, and at() throws if there are fewer deviations than
            // corners.
            std::set<float> found;
            for (const auto& [number, group] : renderer.groups)
                for (std::size_t i = 0; i < 3 * group.triangles.size(); ++i)
                    if (const Triangle& triangle = group.triangles[i / 3]; triangle.normals[i % 3].z > 0.99f)
                        found.insert(std::round(group.deviations.at(i)));
            return found;
        };
        const auto countChunks = [&]
        {
            std::set<std::int32_t> found;
            for (const auto& [number, group] : renderer.groups)
                found.insert(group.chunks.begin(), group.chunks.end());
            // With chunk ids requested, no corner may be left with -1.
            EXPECT_FALSE(found.contains(-1));
            return found.size();
        };
        // No colour attribute is set, so the values must arrive although the colours don't depend
        // on them.
        host.Request(Options::RequestDeviationAttributes | Options::RequestChunkIdAttributes);
        host.SetTarget(17);
        host.engine->Cut(host.At(-10, 20, 12), host.At(70, 20, 12));
        host.engine->Render(&renderer);
        // The slot floor lies at 12 - 17 = -5 and the untouched top at 20 - 17 = 3.
        EXPECT_EQ(getDeviations(), (std::set<float>{-5, 3}));
        EXPECT_EQ(countChunks(), 1u);

        host.SetTarget(19);
        // Below the bottom at 0, so the slot loses its floor and the stock falls into two chunks.
        // Only the top is left to look up, at 20 - 19 = 1.
        host.engine->Cut(host.At(-10, 20, -1), host.At(70, 20, -1));
        host.engine->Render(&renderer);
        EXPECT_EQ(getDeviations(), std::set<float>{1});
        EXPECT_EQ(countChunks(), 2u);
    }
}

TEST(HostRenderers, GetCornersOnceThatLookTheSame)
{
    RenderingHost host;
    host.Request(Options::RequestChunkIdAttributes);
    host.engine->Cut(host.At(-10, 20, 12), host.At(70, 20, 12));
    PlainRenderer plain;
    host.engine->Render(&plain);
    std::vector<Corner> corners;
    std::size_t count = 0;
    for (const auto& [number, group] : plain.groups)
    {
        // Ids are compared within a group only, so both sets start anew for each one.
        std::map<std::uint32_t, Corner> byId;
        std::set<Corner> different;
        for (const Triangle& triangle : group.triangles)
            for (int i = 0; i < 3; ++i)
            {
                corners.push_back(MakeCorner(triangle.positions[i], triangle.normals[i], triangle.colors[i]));
                different.insert(corners.back());
                // emplace keeps the first corner stored under an id, so a later one with the same
                // id must equal it. The sizes below check the reverse: equal corners may not have
                // different ids.
                EXPECT_EQ(byId.emplace(triangle.vertexIds[i], corners.back()).first->second, corners.back());
            }
        EXPECT_EQ(byId.size(), different.size());
        count += different.size();
    }
    // On average a corner must be used more than twice.
    EXPECT_LT(count, corners.size() / 2);

    IndexedRenderer indexed;
    host.engine->Render(&indexed);
    // The order counts too. The plain corners were collected by ascending group number and the
    // indexed ones as they arrived, so the groups must arrive in ascending order as well.
    EXPECT_EQ(indexed.corners, corners);
    EXPECT_EQ(indexed.allVertexCount, count);
    EXPECT_EQ(indexed.chunks.size(), 1u);
}

TEST(HostRenderers, MustTakeTrianglesInSomeForm)
{
    // Derives from the common base alone, so it offers neither of the two forms of
    // UpdateTriangles.
    struct : VerifierUtil::qdvAbstractRendererBase
    {
        void DeleteGroup(std::uint32_t) override {}
    } renderer;
    EXPECT_EQ(GetError([&] { RenderingHost().engine->Render(&renderer); }),
        "Unknown renderer in qdvExtFieldRenderManager::RenderEdges!");
}

TEST(HostRenderers, TakeTheStocksOfSeveralEngines)
{
    PlainRenderer renderer;
    const RenderingHost first;
    const RenderingHost second(VerifierUtil::QDV_FM_FIELD);
    first.engine->Render(&renderer);
    second.engine->Render(&renderer);
    // If both engines used the same group numbers, one stock would overwrite the other and only
    // 48000 would be left.
    EXPECT_NEAR(renderer.GetVolume(), 2 * 60 * 40 * 20, 10);
    second.engine->SetStockCube({0, 0, 0}, {300, 200, 10}, {}, {}); // in more groups than before
    second.engine->Render(&renderer);
    // The first engine doesn't render again, so its 48000 must survive whatever the second one
    // updates or deletes.
    EXPECT_NEAR(renderer.GetVolume(), 60 * 40 * 20 + 300 * 200 * 10, 10);
    second.engine->SetStockCube({0, 0, 0}, {10, 10, 10}, {}, {});
    second.engine->Render(&renderer);
    EXPECT_NEAR(renderer.GetVolume(), 60 * 40 * 20 + 1000, 10);
    second.engine->Reset();
    second.engine->Render(&renderer);
    EXPECT_NEAR(renderer.GetVolume(), 60 * 40 * 20, 10);
}

/// As in a host with two windows.
TEST(HostRenderers, LoseWhatIsGoneAlsoWhenTheyTakeTurns)
{
    // Each renderer must hear of every deleted group. If the first Render used up the news, the
    // second renderer would keep old groups and its volume would be too large.
    PlainRenderer renderers[2];
    const RenderingHost host(VerifierUtil::QDV_FM_FIELD);
    for (const float size : {300.0f, 10.0f, 200.0f, 0.0f, 100.0f}) // in more groups and in fewer
    {
        host.engine->Reset();
        // For size 0 the engine stays reset, and both renderers must end up with no volume.
        if (size > 0)
            host.engine->SetStockCube({0, 0, 0}, {size, size, 10}, {}, {});
        for (PlainRenderer& renderer : renderers)
        {
            host.engine->Render(&renderer);
            EXPECT_NEAR(renderer.GetVolume(), size * size * 10, 10);
        }
    }
}

TEST(HostRenderers, GetColorsThatTellOneAttribute)
{
    using Greens = std::set<int>; // of the five colours: 17, 177, 174, 119, 196
    // The expected values fit a palette index taken modulo five: operation 13 gives 3 and so 119,
    // move 25 gives 0 and so 17, tool 7 gives 2 and so 174. The uncut top adds 196 in these three
    // cases.
    const std::tuple<std::uint32_t, Greens> cases[] = {
        {Options::RequestDeviationAttributes, {17, 177}}, // 0 and -4.996
        {Options::RequestOperationIdAttributes, {119, 196}},
        {Options::RequestCollisionAttributes, {196}},
        {Options::RequestChunkIdAttributes, {177}},
        {Options::RequestToolIdAttributes, {174, 196}},
        {Options::RequestModeIdAttributes, {17, 196}},
    };
    for (const auto& [attribute, greens] : cases)
    {
        RenderingHost host;
        // Level with the top of the stock, so the uncut part deviates by 0 and the slot floor by
        // 15.004 - 20.
        host.SetTarget(20);
        host.engine->SetOperation(13);
        host.engine->SetMoveID(25);
        host.engine->Cut(host.At(-10, 20, 15.004f), host.At(70, 20, 15.004f));
        host.Request(attribute, attribute);
        PlainRenderer renderer;
        host.engine->Render(&renderer);
        Greens found;
        for (const Triangle& triangle : renderer.GetTriangles())
            for (int i = 0; i < 3; ++i)
                if (triangle.normals[i].z > 0.99f)
                    found.insert(static_cast<int>(std::lround(triangle.colors[i].green * 255)));
        EXPECT_EQ(found, greens) << attribute;
    }
    RenderingHost host;
    // Request must accept the unknown colour attribute 3, as only Render is wrapped in GetError.
    host.Request(1, 3);
    PlainRenderer renderer;
    EXPECT_EQ(GetError([&] { host.engine->Render(&renderer); }),
        "VerifierUtil::qdvAbstractRendererImplementationBase::ColorForAttribute: unknown visualization attribute set!");
}

TEST(HostRenderers, GetFewerTrianglesIfTheHostWants)
{
    RenderingHost host;
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdSpherMill>(20, cadcam::MakeCylinderHolder(30, 10, host.kMetric), 40, 30,
            cadcam::MakeCylinderArbor(20, 5, host.kMetric), host.kMetric),
        0);
    // The grooves rise from 6 to 14 along x, so the surface has many triangles.
    for (const float y : {0.0f, 13.0f, 26.0f, 39.0f})
        host.engine->Cut(host.At(-15, y, 6), host.At(75, y, 14));
    PlainRenderer renderer;
    const auto render = [&](float quality, const char* size, const char* ignoresColor)
    {
        VerifierUtil::qdvExperimentalSettings settings;
        // Reads the current settings first, so that only the quality changes.
        host.engine->GetExperimentalSettings(settings);
        settings.m_decimationQuality = quality;
        host.engine->SetExperimentalSettings(settings);
        // An empty size switches this kind of decimation off. All the switches are set on each
        // call, so nothing carries over from the call before.
        host.engine->SetDebugIniSetting("EnableDrawDecimation", *size ? "1" : "0");
        host.engine->SetDebugIniSetting("DrawDecimationSize", *size ? size : "0");
        host.engine->SetDebugIniSetting("DrawDecimationIgnoreColor", ignoresColor);
        host.engine->Render(&renderer);
        return renderer.GetTriangles().size();
    };
    const std::size_t all = render(0, "", "0");
    const double volume = renderer.GetVolume();
    const std::size_t fine = render(0.05f, "", "0");
    EXPECT_LT(fine, all);
    // The allowed error is the quality times the 60 x 40 base, as if the whole top had moved by
    // that much: 120 here, 2400 for quality 1.
    EXPECT_NEAR(renderer.GetVolume(), volume, 0.05 * 60 * 40);
    EXPECT_LT(render(1, "", "0"), all / 4);
    EXPECT_NEAR(renderer.GetVolume(), volume, 60 * 40);
    for (const char* const ignoresColor : {"0", "1"})
    {
        EXPECT_NEAR(static_cast<double>(render(0, "100", ignoresColor)), 100, 2);
        EXPECT_NEAR(renderer.GetVolume(), volume, 0.02 * volume);
    }
    // Full detail must come back, so decimation may change only what is drawn and not the stock.
    EXPECT_EQ(render(0, "", "0"), all);
    EXPECT_NEAR(renderer.GetVolume(), volume, 1);
}
} // namespace
