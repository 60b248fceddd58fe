#!/bin/bash
ulimit -v 4000000
for ((i = 0; i < $3; ++i)); do "$1" $(($2 + 500 * i)) 500 v; done
