/*
 * Builds a judge from this folder's fragments, with fields, boards and single flaws as jobs.
 */
#include "frame.inc"
#include "ways.inc"
#include "cam.inc"
const std::vector<Job> kJobs{
#include "fields.inc"
#include "boards.inc"
#include "single.inc" // single flaws
};
#include "main.inc"
