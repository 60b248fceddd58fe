#pragma once

#include "qdverifiermath/qdTPoint3d.h"

#include <cstddef>
#include <vector>

namespace Verifier
{
class qdvExtFieldWorkpiece;

/// Of a stock with three boards: the grid points that lie in material for some of their three nails and outside for
/// others. Other stocks have none.
std::size_t CountNailDefects(const qdvExtFieldWorkpiece& stock);

/// Where they are.
std::vector<cadcam::qdTPoint3d<float>> FindNailDefects(const qdvExtFieldWorkpiece& stock);

/// Changes the nails that are alone with what they have at a grid point, so that no defects are left. A nail that ends
/// right there doesn't count, as rounding decides on which side. Nails without defects stay as they are. Returns how
/// many nails have changed.
std::size_t HealNails(qdvExtFieldWorkpiece& stock);
} // namespace Verifier
