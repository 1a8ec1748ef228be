/*
 * Queues two files for the writer, the first in a folder the test doesn't create, and checks that
 * the failure is reported and the second file is written all the same.
 */
#include "document/background_writer.h"

#include "core/files/disk_file.h"
#include "core/files/disk_folder.h"
#include "score/stream/score_out_memory.h"

#include <gtest/gtest.h>

TEST(BackgroundWriter, AFileThatCannotBeWrittenKeepsNoOtherFromItsPlace) {
    const DiskFolder folder = DiskFolder::GetTemporaryFolder();
    const DiskFile good(folder, u"BackgroundWriterTest.vlm");
    std::vector<BackgroundWriter::Job> jobs;
    // The failing file comes first: a writer that stopped at it would leave the good one missing.
    for (const DiskFile& file : {DiskFile(DiskFolder(folder, u"NotThere"), u"Lost.vlm"), good})
        jobs.push_back({file.GetPathString(), std::make_unique<ScoreOutMemory>()});
    BackgroundWriter writer;
    writer.Start(std::move(jobs));
    EXPECT_FALSE(writer.Finish());
    EXPECT_TRUE(good.Exists());
    good.Delete();
}
