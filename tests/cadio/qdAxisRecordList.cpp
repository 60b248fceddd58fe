/*
 * Fills a list with 1000 records from a thread that has ended before they are read, and checks
 * that the list holds its own values although one record is reused for each call. The first record
 * sets four axes, so one with three is refused.
 */
#include "cadio/qdAxisRecordList.h"

#include "qdverifiermath/qdcadcamException.h"

#include <gtest/gtest.h>

#include <thread>

namespace
{
TEST(qdAxisRecordList, KeepsRecordsOfOneNumberOfAxes)
{
    cadcam::qdAxisRecordList list;
    cadcam::qdAxisRecord record(4);
    record.firstName = L"G1 with a name that is longer than a short text";
    std::thread(
        [&] { // the values outlive the thread in whose heap they are
            for (int i = 0; i < 1000; ++i)
            {
                record.values.GetValues()[3] = static_cast<float>(i);
                list.Append(record);
            }
        })
        .join();

    EXPECT_THROW(list.Append(cadcam::qdAxisRecord(3)), qdcadcamException);
    EXPECT_EQ(list.GetRecords().size(), 1000u);
    EXPECT_EQ(list.GetRecords().back().values.GetValues()[3], 999.0f);
    EXPECT_EQ(list.GetRecords().front().firstName, record.firstName);
}
} // namespace
