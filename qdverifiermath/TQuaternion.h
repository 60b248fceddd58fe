#pragma once

#include "qdverifiermath/Quaternion.h"

namespace Verifier::math
{
template <class T>
using TQuaternion = MATH::Quaternion<T>;
}
