done s 813000000 +25: 0 faulty
done s 813000025 +25: 0 faulty
done s 813000050 +25: 0 faulty
