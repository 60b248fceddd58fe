/*
 * Builds a judge from this folder's fragments, whose jobs come from two files of boards and
 * single.inc.
 */
#include "frame.inc"
#include "ways.inc"
#include "cam.inc"
#include "skin.inc"
#include "more.inc"
#include "shop.inc"
#include "nook.inc"
const std::vector<Job> kJobs{
#include "boards.inc"
#include "boards2.inc"
#include "single.inc"
};
#include "main.inc"
