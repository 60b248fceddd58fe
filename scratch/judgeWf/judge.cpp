/*
 * Builds a judge from this folder's fragments, with either all the jobs or one chosen file of
 * them.
 */
#include "frame.inc"
#include "ways.inc"
#include "cam.inc"
#include "skin.inc"
#include "more.inc"
#include "shop.inc"
#include "teach.inc"
#include "sunk.inc"
#include "nest.inc"
#include "sharp.inc"
#include "rest.inc"
#include "steep.inc"
#include "trade.inc"
// PART has to be defined with the quotes of the file name, as it goes straight into an include.
const std::vector<Job> kJobs{
#ifdef PART
#include PART
#else
#include "fields1.inc"
#include "fields2.inc"
#include "fields3.inc"
#include "single.inc"
#endif
};
#include "main.inc"
