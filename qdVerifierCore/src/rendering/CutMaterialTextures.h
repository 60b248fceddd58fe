#pragma once

#include "qdVerifierCore/src/rendering/OpenGLOutput.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"

#include <optional>

namespace Verifier
{
/// Images of the material laid over the stock: one where it was cut, and one where it wasn't yet.
class CutMaterialTextures
{
public:
    using Parameters = VerifierUtil::qdCutMaterialTextureHandlerParameters;

    /// What the picture's colours stand for; all others are drawn as they are.
    static constexpr qdvColorData kUncut{255, 255, 255, 255};
    static constexpr qdvColorData kCut{254, 254, 254, 255};

    explicit CutMaterialTextures(const Parameters& parameters);

    struct RoundStock
    {
        int axis;
        bool isTurning; ///< then one sees rings
    };
    void SetPicture(std::span<const Picture> pieces, const std::optional<RoundStock>& roundStock);
    void Draw() const;

private:
    struct Image
    {
        std::vector<std::uint8_t> pixels; ///< red, green and blue, row by row; none when the file can't be read
        int width = 0;
        int height = 0;
    };

    struct Layer
    {
        Image image;
        Image rings; ///< each column in its average colour
        float tileSize = 1;
        Picture triangles;
        std::vector<std::array<float, 2>> coordinates; ///< of each corner in the image
    };

    static Image Load(const misc::qdstring& fileName);
    static Image AverageColumns(Image image);
    static Layer MakeLayer(const misc::qdstring& fileName, float tileSize);
    void DrawLayer(const Layer& layer) const;

    Layer m_cut;
    Layer m_uncut;
    Picture m_others;
    bool m_isTurning = false;
};
} // namespace Verifier
