/// Prints for many ways of an insert's nose around an edge of 26.6 degrees how long its line is: 31.4, or 0.
TEST(RenderedBoards, HaveAWholeLineAroundASteepTurnedChamfer)
{
    constexpr float kRadius = 5;
    // A fall of one in two, which is 26.6 degrees.
    const float slope = std::atan(0.5f);
    using Insert = cadcam::qdTurningSolidDefinition<double>;
    const cadcam::qdHolderDefinition<double> holder{Insert(MillingHost::kMetric, Insert::InsertType::Diamond)};
    const auto at = [](float x, float z) -> MATH::Frame<float> {
        return {{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    for (const int steps : {1, 2, 4, 8})
        for (const float edge : {8.0f, 8.03f, 8.07f})
            for (const float nose : {0.2f, 0.4f})
            {
                // A new host for each case, so that no earlier cut is left in the stock.
                MillingHost host({0, 0, 0}, {1, 1, 1}, 0.1f, VerifierUtil::QDV_FM_DEXELBLOCK);
                host.engine->SetStockCylinder(10, 6, {0, 0, 0}, {0, 0, 1}, {}, {});
                host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(holder, 2.0, nose, 6.35, 55.0), 0);
                const auto getPlace = [&](int step)
                {
                    // The angle falls from the slope to 0 in equal parts: 26.6, 19.9, 13.3, 6.6
                    // and 0 degrees for four steps. Each place is one nose radius away from the
                    // edge at (kRadius, edge), so the moves go round that point.
                    const float angle = slope * (1 - static_cast<float>(step) / static_cast<float>(steps));
                    return at(kRadius + nose * std::cos(angle), edge + nose * std::sin(angle));
                };
                // The approach, from 2 less in x and 4 more in z, is at right angles to the first
                // place's direction from the edge, and so runs along the chamfer.
                host.engine->Cut(at(getPlace(0).position.x - 2, getPlace(0).position.z + 4), getPlace(0));
                for (int step = 0; step < steps; ++step)
                    host.engine->Cut(getPlace(step), getPlace(step + 1));
                host.engine->Cut(getPlace(steps), at(kRadius + nose, -1));
                Renderer renderer;
                host.engine->Render(&renderer);
                float length = 0;
                // Adds up the lines that have both ends within 0.1 of the edge's height. A whole
                // circle of radius 5 gives 2 * pi * 5 = 31.4.
                for (const qdvRenderLine& line : renderer.lines | std::views::values | std::views::join)
                    if (std::abs(line.start.z - edge) < 0.1f && std::abs(line.end.z - edge) < 0.1f)
                        length += Length(line.end - line.start);
                std::printf("%d %g %g: %g\n", steps, edge, nose, length);
            }
}
