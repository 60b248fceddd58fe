#!/bin/bash
cd /work/fieldcuts; export CMAKE_BUILD_PARALLEL_LEVEL=4
cmake --build --preset release --target engine_tests nails_tests SolidIntersection_tests libapi.a libdiagnostics.a liboffsetter.a >/tmp/fc.build 2>&1; echo built $? >> /tmp/fc.build
