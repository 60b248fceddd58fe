# cg.sh LIB FILTER
LD_LIBRARY_PATH=$1 valgrind --tool=callgrind --toggle-collect='qdZorvexDecorator::Render(VerifierUtil::qdvAbstractRendererBase*)' --callgrind-out-file=/tmp/films/cg.$$.out ./bench --benchmark_filter="$2" 2>&1 | grep -E "Collected|refs" | awk -v f="$1 $2" '{print f, $NF/1e6}'
