#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierGeom/qd3dBoundingBox.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

namespace Verifier
{
/// How a stock is made of its geometry. A stock that is made in the form of another one gets the same nails.
struct StockForm
{
    static StockForm Of(const qdvWorkpiece& stock);

    VerifierUtil::WorkpieceRepresentations model = VerifierUtil::QDV_FM_FIELD;
    float precision = 1;
    cadcam::qd3dBoundingBox<float> additiveBox{};  ///< where moves may add material
    cadcam::qd3dBoundingBox<float> constrainBox{}; ///< where the stock may lie; empty when that is free
};
} // namespace Verifier
