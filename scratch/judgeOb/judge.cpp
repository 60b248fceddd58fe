/*
 * Builds a judge from this folder's fragments, with fields, boards and single as jobs.
 */
#include "frame.inc"
#include "ways.inc"
#include "cam.inc"
#include "skin.inc"
#include "more.inc"
#include "shop.inc"
const std::vector<Job> kJobs{
#include "fields.inc"
#include "boards.inc"
#include "single.inc"
};
#include "main.inc"
