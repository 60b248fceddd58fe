#pragma once

namespace Verifier
{
/// Name the direction of the nails where the code for each is chosen at compile time.
struct X
{
};
struct Y
{
};
struct Z
{
};
} // namespace Verifier
