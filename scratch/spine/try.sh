#!/bin/bash
# try.sh OUT "ENV": all saved jobs with a setting, views ab
o=$1; env $2 ./run.sh ${P:-./replay1} $o ${V:-ab}
