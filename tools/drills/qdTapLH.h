#pragma once

#include "tools/drills/qdTap.h" // hosts include each tap by its name
