#include "qdVerifierCore/src/rendering/CutMaterialTextures.h"

#include "qdVerifierUtil/src/log/LogLine.h"

#include <GL/gl.h>
#include <SOIL/SOIL.h>

#include <algorithm>
#include <cmath>
#include <iterator>
#include <memory>
#include <numbers>
#include <ranges>

namespace Verifier
{
namespace
{
using Coordinates = std::array<float, 2>;
using Point = cadcam::qdTPoint3d<float>;

/// Looks at the surface along the axis that it faces most.
Coordinates MapFlat(const PictureVertex& vertex, float tileSize)
{
    const Point& p = vertex.position;
    const Point size{std::abs(vertex.normal.x), std::abs(vertex.normal.y), std::abs(vertex.normal.z)};
    if (size.z > size.x && size.z > size.y)
        return {p.x / tileSize, p.y / tileSize};
    return size.x >= size.y ? Coordinates{p.z / tileSize, p.y / tileSize} : Coordinates{p.z / tileSize, p.x / tileSize};
}

constexpr float kAcross = 0.5f; ///< the cosine of the angle between an axis and the normals of faces across it

/// Unrolls the surface from the axis. Faces across it show their radius while the stock turns, and else the image.
std::array<Coordinates, 3> MapRound(
    const Picture::value_type& triangle, const CutMaterialTextures::RoundStock& stock, float tileSize)
{
    constexpr float kTurn = 2 * std::numbers::pi_v<float>;
    std::array<Coordinates, 3> coordinates;
    std::optional<float> firstAngle;
    for (std::size_t i = 0; i < coordinates.size(); ++i)
    {
        const Point& place = triangle[i].position;
        const float x = place[(stock.axis + 1) % 3];
        const float y = place[(stock.axis + 2) % 3];
        const bool isAcross = std::abs(triangle[i].normal[stock.axis]) >= kAcross;
        if (isAcross && !stock.isTurning)
        {
            coordinates[i] = {x / tileSize + 0.5f, y / tileSize + 0.5f};
            continue;
        }
        const float radius = std::hypot(x, y);
        const float angle = std::atan2(y, x);
        firstAngle = firstAngle.value_or(angle);
        const float unrolled = *firstAngle + std::remainder(angle - *firstAngle, kTurn); // never the long way around
        coordinates[i] = {(isAcross ? radius : place[stock.axis]) / tileSize, unrolled * radius / tileSize};
    }
    return coordinates;
}

/// Whether a surface runs round the axis.
bool IsRound(const Picture::value_type& triangle, int axis)
{
    constexpr float kStraight = 0.1f; // the sine of the largest angle between normals and the ways out from the axis
    return std::ranges::all_of(triangle,
        [axis](const PictureVertex& vertex)
        {
            const int next = (axis + 1) % 3;
            const int last = (axis + 2) % 3;
            const Point& place = vertex.position;
            const float aside = vertex.normal[next] * place[last] - vertex.normal[last] * place[next];
            return std::abs(vertex.normal[axis]) < kAcross &&
                   std::abs(aside) <= kStraight * std::hypot(place[next], place[last]);
        });
}

/// How much one sees through the stock doesn't matter.
bool IsSame(const qdvColorData& a, const qdvColorData& b)
{
    return a.red == b.red && a.green == b.green && a.blue == b.blue;
}

class Texture
{
public:
    Texture(const std::vector<std::uint8_t>& pixels, int width, int height)
    {
        glGenTextures(1, &m_name);
        glBindTexture(GL_TEXTURE_2D, m_name);
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGB, width, height, 0, GL_RGB, GL_UNSIGNED_BYTE, pixels.data());
        for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
            glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
        glTexEnvi(GL_TEXTURE_ENV, GL_TEXTURE_ENV_MODE, GL_MODULATE);
        glEnable(GL_TEXTURE_2D);
    }
    ~Texture()
    {
        glDisable(GL_TEXTURE_2D);
        glDeleteTextures(1, &m_name);
    }
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

private:
    GLuint m_name = 0;
};
} // namespace

CutMaterialTextures::CutMaterialTextures(const Parameters& parameters)
    : m_cut(MakeLayer(parameters.cutImage, parameters.cutTileWidth)),
      m_uncut(MakeLayer(parameters.uncutImage, parameters.uncutTileWidth))
{
}

CutMaterialTextures::Layer CutMaterialTextures::MakeLayer(const misc::qdstring& fileName, float tileSize)
{
    Layer layer;
    layer.image = Load(fileName);
    layer.rings = AverageColumns(layer.image);
    if (tileSize > 0)
        layer.tileSize = tileSize;
    return layer;
}

CutMaterialTextures::Image CutMaterialTextures::Load(const misc::qdstring& fileName)
{
    Image image;
    int channels = 0;
    const std::unique_ptr<unsigned char, decltype(&SOIL_free_image_data)> pixels(
        SOIL_load_image(fileName.ToUtf8().c_str(), &image.width, &image.height, &channels, SOIL_LOAD_RGB),
        SOIL_free_image_data);
    if (pixels)
        for (std::size_t row = image.height; row-- > 0;) // OpenGL counts them from the bottom
        {
            const unsigned char* const first = pixels.get() + std::size_t(3) * image.width * row;
            image.pixels.insert(image.pixels.end(), first, first + std::size_t(3) * image.width);
        }
    else
        LogLine() << "Warning: can't read the texture " << fileName.ToWString();
    return image;
}

CutMaterialTextures::Image CutMaterialTextures::AverageColumns(Image image)
{
    if (image.pixels.empty())
        return image;
    const std::size_t row = std::size_t(3) * image.width;
    for (std::size_t i = 0; i < row; ++i)
    {
        std::uint64_t sum = 0;
        for (std::size_t pixel = i; pixel < image.pixels.size(); pixel += row)
            sum += image.pixels[pixel];
        for (std::size_t pixel = i; pixel < image.pixels.size(); pixel += row)
            image.pixels[pixel] = static_cast<std::uint8_t>(sum / image.height);
    }
    return image;
}

void CutMaterialTextures::SetPicture(std::span<const Picture> pieces, const std::optional<RoundStock>& roundStock)
{
    m_isTurning = roundStock && roundStock->isTurning;
    m_others.clear();
    for (Layer* const layer : {&m_cut, &m_uncut})
    {
        layer->triangles.clear();
        layer->coordinates.clear();
    }
    for (const auto& triangle : pieces | std::views::join)
    {
        const auto isUncut = [](const PictureVertex& vertex) { return IsSame(vertex.color, kUncut); };
        const bool isMaterial = std::ranges::all_of(
            triangle, [&](const PictureVertex& vertex) { return isUncut(vertex) || IsSame(vertex.color, kCut); });
        if (!isMaterial)
        {
            m_others.push_back(triangle);
            continue;
        }
        Layer& layer = std::ranges::any_of(triangle, isUncut) ? m_uncut : m_cut;
        layer.triangles.push_back(triangle);
        if (roundStock && (m_isTurning || &layer == &m_uncut || IsRound(triangle, roundStock->axis)))
            std::ranges::copy(MapRound(triangle, *roundStock, layer.tileSize), std::back_inserter(layer.coordinates));
        else
            for (const PictureVertex& vertex : triangle)
                layer.coordinates.push_back(MapFlat(vertex, layer.tileSize));
    }
}

void CutMaterialTextures::DrawLayer(const Layer& layer) const
{
    const Image& image = m_isTurning ? layer.rings : layer.image;
    if (layer.triangles.empty() || image.pixels.empty())
        return OpenGLOutput::DrawSurface({&layer.triangles, 1});
    const Texture texture(image.pixels, image.width, image.height);
    glEnableClientState(GL_TEXTURE_COORD_ARRAY);
    glTexCoordPointer(2, GL_FLOAT, 0, layer.coordinates.data());
    OpenGLOutput::DrawSurface({&layer.triangles, 1});
    glDisableClientState(GL_TEXTURE_COORD_ARRAY);
}

void CutMaterialTextures::Draw() const
{
    DrawLayer(m_cut);
    DrawLayer(m_uncut);
    OpenGLOutput::DrawSurface({&m_others, 1});
}
} // namespace Verifier
