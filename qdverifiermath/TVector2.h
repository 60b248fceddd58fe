/*
 * Makes the plane vector of `cadcam` available under `Verifier::math`.
 */
#pragma once

#include "qdverifiermath/qdTPoint2d.h"

namespace Verifier::math
{
template <class T>
using TVector2 = cadcam::qdTPoint2d<T>;
}
