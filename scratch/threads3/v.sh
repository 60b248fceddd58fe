# v.sh LIBNAME OUT VIEW... : near views with env
cd /tmp/threads; n=$1; o=$2; shift 2; mkdir -p $o
for v in "$@"; do echo $v; done | xargs -P3 -L1 sh -c 'case $0 in z*|h11*) g=M;; x*) g=L;; w*|h87*) g=K;; v*|h7*) g=J;; t*) g=H;; s*) g=G;; esac; OMP_NUM_THREADS=1 ./'$n'$g $0 '$o' > /dev/null'
