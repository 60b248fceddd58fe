/*
 * Draws triangles and lines into a square image in memory and writes that as a binary PPM.
 * SavePicture first turns the triangles' corners to find the extent of the picture, then projects
 * and fills the triangles pixel by pixel, and finally steps along the lines. Both go through
 * Picture::Add, which keeps the nearest point of each pixel, so triangles may come in any order.
 */
#include "tests/api/pictures/SavePicture.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <fstream>
#include <limits>
#include <ranges>
#include <vector>

namespace
{
using Point = cadcam::qdTPoint3d<float>;
using Color = std::array<float, 3>;

constexpr int kSize = 1200; // pixels

/// The place in the picture, from the left and from below, and how near it is to the viewer.
Point Turn(const Point& p)
{
    // The three rows are perpendicular and about 1 long, so this only rotates: distances stay, and
    // so does the sense in which a triangle's corners run.
    return {
        0.866f * p.x + 0.5f * p.y, -0.25f * p.x + 0.433f * p.y + 0.866f * p.z, 0.433f * p.x - 0.75f * p.y + 0.5f * p.z};
}

class Picture
{
public:
    void Add(int x, int y, float nearness, const Color& color)
    {
        if (x < 0 || y < 0 || x >= kSize || y >= kSize)
            return;
        // Rows are stored from the top while y counts from below, so y = 0 goes to the last row.
        const std::size_t place = static_cast<std::size_t>(kSize - 1 - y) * kSize + x;
        // At equal nearness the first point stays.
        if (nearness <= m_nearness[place])
            return;
        m_nearness[place] = nearness;
        std::ranges::transform(color, m_pixels[place].begin(),
            [](float part) { return static_cast<std::uint8_t>(255 * std::clamp(part, 0.0f, 1.0f)); });
    }

    void Save(const std::string& fileName) const
    {
        // In text mode, Windows would write bytes of the value 10 as two and shift the pixels.
        std::ofstream file(fileName, std::ios::binary);
        file << "P6 " << kSize << ' ' << kSize << " 255\n";
        file.write(reinterpret_cast<const char*>(m_pixels.data()), static_cast<std::streamsize>(3 * m_pixels.size()));
    }

private:
    std::vector<float> m_nearness = std::vector<float>(kSize * kSize, std::numeric_limits<float>::lowest());
    std::vector<std::array<std::uint8_t, 3>> m_pixels{kSize * kSize, {255, 255, 255}};
};
} // namespace

void SavePicture(const std::string& fileName,
    const std::map<std::uint32_t, std::vector<VerifierUtil::qdvRenderTriangle>>& triangles,
    const std::map<std::uint32_t, std::vector<VerifierUtil::qdvRenderLine>>& lines)
{
    // Only triangles set the extent. Parts of lines beyond it are dropped by Picture::Add.
    Point low{std::numeric_limits<float>::max(), std::numeric_limits<float>::max(), 0};
    Point high = -low;
    for (const auto& triangle : triangles | std::views::values | std::views::join)
        for (const Point& corner : triangle.positions)
        {
            const Point p = Turn(corner);
            low = {std::min(low.x, p.x), std::min(low.y, p.y), 0};
            high = {std::max(high.x, p.x), std::max(high.y, p.y), 0};
        }
    // The longer side spans pixels 0 to 1199. The nearness gets the same scale, so it's in pixels
    // too.
    const float scale = (kSize - 1) / std::max(high.x - low.x, high.y - low.y);
    const auto project = [&](const Point& p)
    {
        const Point turned = Turn(p);
        return Point{(turned.x - low.x) * scale, (turned.y - low.y) * scale, turned.z * scale};
    };

    Picture picture;
    for (const auto& triangle : triangles | std::views::values | std::views::join)
    {
        const Point a = project(triangle.positions[0]);
        const Point b = project(triangle.positions[1]);
        const Point c = project(triangle.positions[2]);
        // Twice the area, positive if the corners run counterclockwise for the viewer.
        const float area = (b.x - a.x) * (c.y - a.y) - (c.x - a.x) * (b.y - a.y);
        if (area <= 0)
            continue; // turned away, or seen from its edge
        for (int y = static_cast<int>(std::ceil(std::min({a.y, b.y, c.y}))); y <= std::max({a.y, b.y, c.y}); ++y)
            for (int x = static_cast<int>(std::ceil(std::min({a.x, b.x, c.x}))); x <= std::max({a.x, b.x, c.x}); ++x)
            {
                // The weights of the corners. For a (0, 0), b (4, 0), c (0, 4) and the pixel (1,
                // 1), the area is 16, atB and atC are 4 / 16 = 0.25, and atA is 0.5.
                const float atB = ((x - a.x) * (c.y - a.y) - (c.x - a.x) * (y - a.y)) / area;
                const float atC = ((b.x - a.x) * (y - a.y) - (x - a.x) * (b.y - a.y)) / area;
                const float atA = 1 - atB - atC;
                // A weight of zero passes, so pixels on a shared edge aren't left out by both
                // triangles.
                if (std::min({atA, atB, atC}) < 0)
                    continue;
                const Point normal = triangle.normals[0] * atA + triangle.normals[1] * atB + triangle.normals[2] * atC;
                const float light = 0.3f + 0.7f * std::max(0.0f, Dot(normal, Point{-0.17f, -0.51f, 0.84f}));
                // Faces are never as dark as lines, also if their test hasn't set any color.
                const auto shade = [light](float part) { return light * (0.4f + 0.6f * part); };
                const auto& [red, green, blue, opacity] = triangle.colors[0];
                picture.Add(x, y, a.z * atA + b.z * atB + c.z * atC, {shade(red), shade(green), shade(blue)});
            }
    }
    for (const auto& line : lines | std::views::values | std::views::join)
    {
        const Point start = project(line.start);
        const Point way = project(line.end) - start;
        // One more than the whole pixels of the longer extent keeps steps shorter than a pixel,
        // and never zero, also for a line seen from its end.
        const int steps = static_cast<int>(std::max(std::abs(way.x), std::abs(way.y))) + 1;
        for (int i = 0; i <= steps; ++i)
        {
            const Point p = start + way * (static_cast<float>(i) / static_cast<float>(steps));
            constexpr float kBeforeItsFace = 2; // pixels
            picture.Add(
                static_cast<int>(std::lround(p.x)), static_cast<int>(std::lround(p.y)), p.z + kBeforeItsFace, {});
        }
    }
    picture.Save(fileName);
}
