/// The nose rounds it, but many nails on both sides of it miss that.
TEST(RenderedBoards, AreLitSmoothlyWhereTwoTurnedConesMeetInAShallowHollow)
{
    constexpr auto kMetric = MillingHost::kMetric;
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    using Point = MillingHost::Point;
    constexpr float kNose = 0.4f;
    MillingHost host({0, 0, 0}, {1, 1, 1}, 0.15f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(4, 15, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(
            cadcam::qdHolderDefinition<double>{Insert(kMetric, Insert::InsertType::Diamond)}, 2.0, kNose, 6.35, 55.0),
        0);
    const auto at = [](const Point& place) -> MATH::Frame<float> {
        return {place, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    // SS sets the slope of the first cone and must be in the environment, since atof can't take a
    // null pointer.
    const Point steep = Normalized(Point{1, 0, (float)std::atof(std::getenv("SS"))});
    const Point flat = Normalized(Point{1, 0, 1.5f});
    // Moves from where the cones meet, at radius 13 and height 2, to the point that lies one nose
    // radius from both: the sum of the unit normals, scaled so that its part along each is kNose.
    const Point corner = Point{13, 0, 2} + (steep + flat) * (kNose / (1 + Dot(steep, flat)));
    // The direction is square to steep, as the next cut's is to flat, so the nose follows each
    // cone.
    host.engine->Cut(at(corner + Point{-(float)std::atof(std::getenv("SS")), 0, 1} * 4), at(corner));
    host.engine->Cut(at(corner), at(corner + Point{1.5f, 0, -1} * 2));
    Renderer renderer;
    host.engine->Render(&renderer);
    std::map<std::array<float, 3>, Point> normals;
    int count = 0;
    int sharp = 0;
    for (const qdvRenderTriangle& triangle : renderer.triangles | std::views::values | std::views::join)
        for (int i = 0; i < 3; ++i)
            if (const auto& [x, y, z] = triangle.positions[i]; std::abs(z - 2) < 0.3f && std::hypot(x, y) < 13.5f)
            {
                // Keeps the first normal seen at a place; later corners there are held against it.
                const Point& known = normals.try_emplace({x, y, z}, triangle.normals[i]).first->second;
                ++count;
                // For unit normals 0.15 is about 8.6 degrees.
                sharp += Length(known - triangle.normals[i]) > 0.15f;
            }
    // Without enough corners near the hollow the share below would mean little.
    ASSERT_GT(count, 1000);
    std::printf("SHARP %d %d\n", sharp, count);
    EXPECT_LT(sharp, count / 100);
}
