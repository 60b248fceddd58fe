# link.sh OUT: with the objects of this build as they are
cd /work/strips/build/release; mkdir -p $1
ninja -t commands libqdVerifier.so.1.0.0 | tail -1 | sed "s#-o libqdVerifier.so.1.0.0#-o $1/libqdVerifier.so.1#;s/-O3 -g1/-O3/" > /tmp/strips/link.cmd; bash /tmp/strips/link.cmd
