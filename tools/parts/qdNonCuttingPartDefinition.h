#pragma once

#include "tools/parts/qdToolPartDefinition.h" // hosts include each kind by its name
