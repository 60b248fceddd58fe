/*
 * Builds a judge from this folder's fragments, with fields and single as jobs.
 */
#include "frame.inc"
#include "ways.inc"
#include "cam.inc"
#include "skin.inc"
#include "more.inc"
#include "shop.inc"
#include "teach.inc"
const std::vector<Job> kJobs{
#include "fields.inc"
#include "single.inc"
};
#include "main.inc"
