cd /tmp/sr; rm -rf lk; mkdir lk; for f in g/v2.0/*.png; do n=$(basename $f); case $n in h4*|q26*|q27*) ;; *) [ -e done/$n ] || ln -s ../$f lk/$n;; esac; done; ./spots g/old lk s.png ${1:-30} 12
