/*
 * Packs small archives with libzip, has PlumoUnzipper unpack them while frames run, and checks the
 * files that result, the log and the completion event. The event's handler collects its path and
 * id in m_Done, which the fixture's Unzip returns and clears, so an empty result means that no
 * completion was raised. The tests cover where entries may land, how much is written per frame,
 * and what remains after a failure.
 */
#include "log_capture.h"
#include "platform/plumo_unzipper.h"

#include "services/saving/test_installation.h"

#include <gtest/gtest.h>

#include <zip.h>

using engine::Files;
using Plumo::PlumoUnzipper;

namespace {

class UnzipperTest : public testing::Test {
protected:
    UnzipperTest() {
        PlumoUnzipper::onUnzipComplete.Add({&m_Owner, [this](const std::string& path, const std::string& id) {
                                                m_Done += path + " " + id + " ";
                                            }});
    }

    // Names ending in "/" are folders.
    static void CreateArchive(const std::string& path,
                              const std::vector<std::pair<std::string, std::string>>& entries) {
        // libzip needs a real path and creates no folders, so the file is first written through
        // Files. ZIP_TRUNCATE then ignores its empty content.
        Files::Write(path, "");
        zip_t* archive = zip_open(Files::ResolvePath(path).c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
        // libzip neither copies nor frees the texts and reads them only in zip_close, so entries
        // must live until then.
        for (const auto& [name, text] : entries) {
            if (name.ends_with('/'))
                zip_dir_add(archive, name.c_str(), 0);
            else
                zip_file_add(archive, name.c_str(), zip_source_buffer(archive, text.data(), text.size(), 0),
                             0);
        }
        ASSERT_EQ(zip_close(archive), 0);
    }
    std::string Unzip(const std::string& path) {
        PlumoUnzipper::Instance().Unzip(path, "id");
        // Unpacking is spread over frames; 30 are plenty for the archives passed to this method.
        m_Runtime.Frames(30);
        return std::exchange(m_Done, {});
    }

    // Must stand before m_Runtime, which is built from its options.
    TestInstallation m_Installation;
    engine::Runtime m_Runtime{m_Installation.Options()};
    engine::Object m_Owner;
    std::string m_Done;
};

} // namespace

TEST_F(UnzipperTest, UnpacksBesideTheArchiveAndNowhereElse) {
    const std::string archive = ".PlumoGameFiles/Toys.zip"; // a hidden folder above it doesn't matter
    // Entries go into a folder named after the archive, so ducks/one.txt ends up in Toys/ducks,
    // but a leading "Toys/" isn't doubled. Hidden folders, __MACOSX and names that lead out are
    // skipped without stopping the rest.
    CreateArchive(archive, {{"Toys/", ""},
                            {"Toys/bear.txt", "a bear"},
                            {"ducks/one.txt", "quack"},
                            {"empty/", ""},
                            {"ducks/.git/config", "x"},
                            {"__MACOSX/junk", "x"},
                            {"../evil.txt", "x"},
                            {"Toys/../../evil.txt", "x"},
                            {"/evil.txt", "x"},
                            {"..\\evil.txt", "x"}});
    EXPECT_TRUE(PlumoUnzipper::IsZipFile(archive));
    LogCapture log;
    EXPECT_EQ(Unzip(archive), archive + " id ");
    EXPECT_NE(log.Take().find("leads out"), std::string::npos);
    // Toys.zip is no longer listed, as it is removed after success. The empty folder isn't listed
    // either and is checked separately.
    EXPECT_EQ(
        Files::List(".PlumoGameFiles"),
        (std::vector<std::string>{".PlumoGameFiles/Toys/bear.txt", ".PlumoGameFiles/Toys/ducks/one.txt"}));
    EXPECT_EQ(*Files::Read(".PlumoGameFiles/Toys/ducks/one.txt"), "quack");
    EXPECT_TRUE(Files::Exists(".PlumoGameFiles/Toys/empty"));
    EXPECT_TRUE(Files::List("", "evil.txt").empty());
}

TEST_F(UnzipperTest, WritesAFewBuffersEachFrame) {
    CreateArchive("Big.zip", {{"big", std::string(10 * 4096, 'x')}});
    PlumoUnzipper::Instance().Unzip("Big.zip", "");
    // The totals after each frame: four buffers, five more, then the last one, of 4096 bytes each.
    for (const size_t buffers : {4, 9, 10}) {
        m_Runtime.Frame();
        EXPECT_EQ(Files::Read("Big/big").value_or("").size(), buffers * 4096);
    }
}

TEST_F(UnzipperTest, FailuresKeepTheArchive) {
    LogCapture log;
    // Zeros shrink to a tiny archive, so its own size says nothing about the room its content
    // needs.
    CreateArchive("Bomb.zip", {{"zeros", std::string(3'000'000, '\0')}});
    engine::Device::Edit().FreeBytes = 100'000;
    EXPECT_EQ(Unzip("Bomb.zip"), "");
    // Writing stops before it has used half of the 100,000 free bytes.
    EXPECT_LE(Files::Read("Bomb/zeros")->size(), 50'000u);
    EXPECT_NE(log.Take().find("more than the disk has room for"), std::string::npos);

    CreateArchive("Cut.zip", {{"text", "once upon a time"}});
    std::string bytes = *Files::Read("Cut.zip");
    // Flipping the lowest bit turns the "o" into "n", so the checksum no longer fits. This needs
    // the text to be stored uncompressed, or find wouldn't meet it.
    bytes[bytes.find("once")] ^= 1;
    Files::Write("Cut.zip", bytes);
    Files::Write("None.zip", "no archive");
    for (const char* damaged : {"Cut.zip", "None.zip"}) {
        EXPECT_EQ(Unzip(damaged), "");
        EXPECT_TRUE(Files::Exists(damaged));
        EXPECT_NE(log.Take().find("the archive"), std::string::npos);
    }
    EXPECT_FALSE(PlumoUnzipper::IsZipFile("None.zip"));
    // A file that isn't an archive answers false, but a missing one throws.
    EXPECT_THROW(PlumoUnzipper::IsZipFile("Missing.zip"), std::runtime_error);
}
