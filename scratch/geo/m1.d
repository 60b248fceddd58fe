done d 813000000 +25: 0 faulty
done d 813000025 +25: 0 faulty
done d 813000050 +25: 0 faulty
done d 813000075 +25: 0 faulty
done d 813000100 +25: 0 faulty
done d 813000125 +25: 0 faulty
done d 813000150 +25: 0 faulty
