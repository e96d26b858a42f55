#include "platform/formats/zip_archive.h"

#include <gtest/gtest.h>

#include <functional>

#include "platform/base/last_error.h"
#include "platform/testing/temporary_folder.h"
#include "platform/testing/zip_writer.h"

namespace tovan {
namespace {

/// An archive with one packed and one plain file.
class ZipArchiveTest : public testing::Test {
  protected:
    ZipArchiveTest() {
        writeZip(folder_.host() / "test.skn", {{"Skin.xml", text_}, {"plain.png", "12345"}});
    }

    /// Overwrites a part of the archive, counted from where `mark` stands the first time.
    void damage(std::string_view mark, std::size_t offset, std::string_view bytes) {
        std::string content = folder_.read("test.skn");
        content.replace(content.find(mark) + offset, bytes.size(), bytes);
        folder_.write("test.skn", content);
    }

    static std::string textOf(const std::optional<std::vector<std::byte>>& data) {
        return data ? std::string(reinterpret_cast<const char*>(data->data()), data->size())
                    : "none";
    }

    static std::optional<ZipError> errorOf(const std::function<void()>& work) {
        try {
            work();
            return std::nullopt;
        } catch (ZipError error) {
            return error;
        }
    }

    const TemporaryFolder folder_;
    const std::u16string path_ = folder_.path(u"test.skn");
    const std::string text_ = std::string(5000, 'x') + "end";
};

// Central directory records: their mark, and where they hold the size.
constexpr std::string_view kRecord = "PK\x01\x02";
constexpr std::size_t kSizeOffset = 24;

TEST_F(ZipArchiveTest, ReadsFilesByNameWithoutCase) {
    const ZipArchive archive(path_);
    ASSERT_TRUE(archive);
    EXPECT_EQ(textOf(archive.read(u"SKIN.XML")), text_);
    EXPECT_EQ(textOf(archive.read(u"plain.png")), "12345");
    EXPECT_EQ(archive.sizeOf(u"skin.xml"), text_.size());
    EXPECT_EQ(archive.read(u"text.xml"), std::nullopt);
    EXPECT_EQ(errorOf([&] { archive.read(u"plain.png", 4); }), ZipError::damaged);
}

TEST_F(ZipArchiveTest, BelievesNoWrongSize) {
    // Four gigabytes, a little more and a little less than there is.
    for (const std::string_view size : {"\xF0\xFF\xFF\xFF", "\x8C\x13\0\0", "\x8A\x13\0\0"}) {
        damage(kRecord, kSizeOffset, std::string_view(size.data(), 4));
        const ZipArchive archive(path_);
        EXPECT_NE(errorOf([&] { archive.read(u"skin.xml", ~0u); }), std::nullopt);
        EXPECT_EQ(textOf(archive.read(u"plain.png")), "12345");
    }
}

TEST_F(ZipArchiveTest, TellsDamagedDataFromNone) {
    damage("12345", 0, "1234x");
    damage("Skin.xml", 12, "\xFF\xFF\xFF");
    const ZipArchive archive(path_);
    EXPECT_EQ(errorOf([&] { archive.read(u"plain.png"); }), ZipError::checksum);
    EXPECT_EQ(errorOf([&] { archive.read(u"skin.xml"); }), ZipError::damaged);
}

TEST_F(ZipArchiveTest, IsNoneWithoutAWholeDirectory) {
    EXPECT_FALSE(ZipArchive(folder_.path(u"missing.skn")));
    damage(kRecord, 0, "----");
    EXPECT_FALSE(ZipArchive(path_));
    EXPECT_EQ(GetLastError(), ERROR_INVALID_DATA);
    EXPECT_EQ(ZipArchive(path_).read(u"plain.png"), std::nullopt);
}

}  // namespace
}  // namespace tovan
