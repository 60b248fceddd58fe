#include "qdVerifierCore/src/rendering/CutMaterialTextures.h"

#include "qdVerifierCore/src/rendering/OpenGLOutput.h"
#include "qdVerifierUtil/src/log/LogLine.h"

#include <GL/gl.h>

// Its own copy, as other libraries of a host may have functions of the same names. Damaged files of other formats make
// it write beside its memory.
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_ONLY_BMP
#define STBI_ONLY_PNG
#define STBI_ONLY_TGA
#define STBI_MAX_DIMENSIONS 16384 // that OpenGL takes; a few bytes of a file can tell of gigabytes
#include <stb/stb_image.h>
#include <turbojpeg.h>

#include <algorithm>
#include <cmath>
#include <fstream>
#include <iterator>
#include <numbers>

namespace Verifier
{
namespace
{
using Coordinates = std::array<float, 2>;
using Point = cadcam::qdTPoint3d<float>;

/// Projects a vertex into the image along the axis that the surface faces most.
Coordinates MapFlat(const PictureVertex& vertex, float tileSize)
{
    const Point& p = vertex.position;
    const Point size{std::abs(vertex.normal.x), std::abs(vertex.normal.y), std::abs(vertex.normal.z)};
    if (size.z > size.x && size.z > size.y)
        return {p.x / tileSize, p.y / tileSize};
    return size.x >= size.y ? Coordinates{p.z / tileSize, p.y / tileSize} : Coordinates{p.z / tileSize, p.x / tileSize};
}

constexpr float kAcross = 0.5f; ///< the cosine of the angle between an axis and the normals of faces across it

/// Unrolls a round surface from its axis. Faces across the axis show the image flat, or rings while the stock turns.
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

/// Whether a triangle lies on a surface around the axis.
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

/// Compares colours without their transparency.
bool IsSame(const qdvColorData& a, const qdvColorData& b)
{
    return a.red == b.red && a.green == b.green && a.blue == b.blue;
}

/// An image, row by row from the bottom.
struct Image
{
    int width = 0;
    int height = 0;
    std::vector<std::uint8_t> pixels;

    std::size_t GetRowSize() const { return std::size_t(3) * width; }
};

/// Both functions below return an error text, or null.
const char* ReadJpeg(const std::vector<std::uint8_t>& file, Image& image)
{
    const std::unique_ptr<void, decltype(&tjDestroy)> reader{tjInitDecompress(), tjDestroy};
    int subsampling = 0;
    int colors = 0;
    if (tjDecompressHeader3(
            reader.get(), file.data(), file.size(), &image.width, &image.height, &subsampling, &colors) != 0)
        return "bad header";
    if (std::max(image.width, image.height) > STBI_MAX_DIMENSIONS)
        return "too large";
    image.pixels.resize(image.GetRowSize() * image.height);
    const bool isRead = tjDecompress2(reader.get(), file.data(), file.size(), image.pixels.data(), image.width, 0,
                            image.height, TJPF_RGB, TJFLAG_BOTTOMUP) == 0;
    return isRead || tjGetErrorCode(reader.get()) == TJERR_WARNING ? nullptr : "bad image"; // warnings are of lost ends
}

const char* ReadOther(const std::vector<std::uint8_t>& file, Image& image)
{
    int channels = 0;
    stbi_set_flip_vertically_on_load_thread(1);
    const std::unique_ptr<stbi_uc, decltype(&stbi_image_free)> pixels{
        stbi_load_from_memory(
            file.data(), static_cast<int>(file.size()), &image.width, &image.height, &channels, STBI_rgb),
        stbi_image_free};
    if (!pixels)
        return stbi_failure_reason();
    image.pixels.assign(pixels.get(), pixels.get() + image.GetRowSize() * image.height);
    return nullptr;
}

/// Loads an image. It has no pixels if the file can't be read.
Image Load(const misc::qdstring& fileName)
{
    std::ifstream stream(fileName.ToUtf8(), std::ios::binary);
    const std::vector<std::uint8_t> file{std::istreambuf_iterator<char>(stream), {}};
    const bool isJpeg = file.size() > 1 && file[0] == 0xFF && file[1] == 0xD8;
    Image image;
    if (const char* const error = isJpeg ? ReadJpeg(file, image) : ReadOther(file, image))
    {
        LogLine() << "Warning: can't read the texture " << fileName.ToWString() << ": " << error;
        return {};
    }
    return image;
}

/// One row is enough for columns of one colour.
std::vector<std::uint8_t> AverageColumns(const Image& image)
{
    std::vector<std::uint32_t> sums(image.GetRowSize());
    const std::uint8_t* pixel = image.pixels.data();
    for (int y = 0; y < image.height; ++y)
        for (std::uint32_t& sum : sums)
            sum += *pixel++;
    std::vector<std::uint8_t> row;
    for (const std::uint32_t sum : sums)
        row.push_back(static_cast<std::uint8_t>(sum / image.height));
    return row;
}
} // namespace

CutMaterialTextures::Layer::Layer(const misc::qdstring& fileName, float wantedTileSize)
    : tileSize(wantedTileSize > 0 ? wantedTileSize : 1)
{
    const Image file = Load(fileName);
    if (file.pixels.empty())
        return;
    image = std::make_unique<OpenGLTexture>(file.pixels, file.width, file.height);
    rings = std::make_unique<OpenGLTexture>(AverageColumns(file), file.width, 1);
}

CutMaterialTextures::CutMaterialTextures(const Parameters& parameters)
    : m_cut(parameters.cutImage, parameters.cutTileWidth), m_uncut(parameters.uncutImage, parameters.uncutTileWidth)
{
}

void CutMaterialTextures::SetPicture(const StockPicture& picture, const std::optional<RoundStock>& roundStock)
{
    m_isTurning = roundStock && roundStock->isTurning;
    m_others.clear();
    for (Layer* const layer : {&m_cut, &m_uncut})
    {
        layer->triangles.clear();
        layer->coordinates.clear();
    }
    for (const auto& triangle : picture.GetTriangles())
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
    OpenGLTexture* const image = (m_isTurning ? layer.rings : layer.image).get();
    if (layer.triangles.empty() || !image)
        return OpenGLOutput::DrawTriangles(layer.triangles);
    image->Enable();
    glEnableClientState(GL_TEXTURE_COORD_ARRAY);
    glTexCoordPointer(2, GL_FLOAT, 0, layer.coordinates.data());
    OpenGLOutput::DrawTriangles(layer.triangles);
    glDisableClientState(GL_TEXTURE_COORD_ARRAY);
    OpenGLTexture::Disable();
}

void CutMaterialTextures::Draw() const
{
    DrawLayer(m_cut);
    DrawLayer(m_uncut);
    OpenGLOutput::DrawTriangles(m_others);
}
} // namespace Verifier
