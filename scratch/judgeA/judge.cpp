#include "frame.inc"
#include "ways.inc"
const std::vector<Job> kJobs{
#include "fields.inc"
#include "boards.inc"
#include "single.inc" // single flaws
#include "more.inc" // another fourteen
};
#include "main.inc"
