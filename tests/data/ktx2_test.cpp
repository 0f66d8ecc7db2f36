/*
 * Builds small KTX2 files in memory and compares what DecodeKtx2 makes of them with pixels worked
 * out beforehand. Ktx2File puts a header before the given pixel bytes, and Bytes spells out
 * compressed blocks. The tests go from plain and packed pixels through the block formats to files
 * that have to be refused, where ErrorOf turns the exception into text. Expected pixels are 32-bit
 * values with alpha in the top byte and red in the lowest.
 */
#include "data/images/ktx2.h"

#include "data/support.h"

namespace Kestrova::Assets {
namespace {

using ::testing::ElementsAre;
using ::testing::EndsWith;
using Testing::ErrorOf;

// Nothing is checked here, so a test can ask for sizes and formats that don't fit the pixels. The
// single level starts right behind the header: 12 bytes of identifier, 9 numbers of 4 bytes, 32
// zero bytes and 3 numbers of 8 bytes make 104, the offset written below. Another layout needs
// another offset.
std::string Ktx2File(std::uint32_t format, std::uint32_t width, std::uint32_t height,
                     const std::string& pixels, std::uint32_t packing = 0) {
    std::string bytes("\xABKTX 20\xBB\r\n\x1A\n", 12);
    const auto add = [&](std::uint64_t value, int size) {
        // The lowest byte goes first: 104 in 8 bytes becomes 0x68 and seven zeros.
        for (int i = 0; i < size; ++i) bytes += static_cast<char>(value >> 8 * i);
    };
    for (const std::uint32_t value : {format, 1u, width, height, 0u, 0u, 1u, 1u, packing}) add(value, 4);
    bytes.append(32, '\0');
    for (const std::uint64_t value : {std::uint64_t{104}, std::uint64_t{pixels.size()}, std::uint64_t{0}}) {
        add(value, 8);
    }
    return bytes + pixels;
}

// Takes ints because values above 127 in braces would not narrow to char. Zero bytes survive, as
// the length comes from the list.
std::string Bytes(std::initializer_list<int> values) {
    return {values.begin(), values.end()};
}

TEST(Ktx2, GivesPlainPixelsAlsoPackedOnes) {
    // Both literals contain zero bytes, so their lengths are given; without them the strings would
    // end at the first zero.
    const std::string zstd("\x28\xB5\x2F\xFD\0\x58\x19\0\0\1\2\3", 12);
    const std::string zlib("\x78\x9C\x63\x64\x62\x06\0\0\x0D\0\x07", 11);
    // Colours come out multiplied by alpha: green 0x80 with alpha 0x80 gives 128 * 128 / 255 = 64,
    // which is 0x40. The second pixel is opaque and keeps its bytes.
    EXPECT_THAT(DecodeKtx2(Ktx2File(37, 2, 1, {"\xFF\x80\0\x80\1\2\3\xFF", 8}), "a").pixels,
                ElementsAre(0x80004080, 0xFF030201));
    for (const std::string& file :
         {Ktx2File(23, 1, 1, "\1\2\3"), Ktx2File(23, 1, 1, zstd, 2), Ktx2File(23, 1, 1, zlib, 3)}) {
        EXPECT_THAT(DecodeKtx2(file, "a").pixels, ElementsAre(0xFF030201));
    }
}

// Each block has other choices in its corners, which tells rows from columns and one half from the other.
TEST(Ktx2, UnpacksBlocks) {
    // The two BC1 cases with the blocks in common differ in their format alone: the lower right
    // corner is opaque black for 132 and fully transparent for 133. Colours with alpha are
    // premultiplied here as well, so white at alpha 0x88 is expected as 0x88888888.
    const struct {
        const char* name;
        std::uint32_t format;
        std::string block;
        std::uint32_t upperLeft, upperRight, lowerLeft, lowerRight;
    } cases[] = {
        {"BC1", 131, Bytes({0, 0xF8, 0x1F, 0, 0x40, 0, 0, 0xC2}), 0xFF0000FF, 0xFFFF0000, 0xFF5500AA,
         0xFFAA0055},
        {"BC1, three colours", 132, Bytes({0x1F, 0, 0, 0xF8, 0x40, 0, 0, 0xC2}), 0xFFFF0000, 0xFF0000FF,
         0xFF800080, 0xFF000000},
        {"BC1, transparent", 133, Bytes({0x1F, 0, 0, 0xF8, 0x40, 0, 0, 0xC2}), 0xFFFF0000, 0xFF0000FF,
         0xFF800080, 0},
        {"BC2", 135, Bytes({0x0F, 0x80, 0, 0, 0, 0, 0, 0x10, 0xFF, 0xFF, 0, 0, 0, 0, 0, 0}), 0xFFFFFFFF,
         0x88888888, 0, 0x11111111},
        {"BC3", 137, Bytes({0xD2, 0, 0, 2, 0, 0, 0x20, 0xE0, 0xFF, 0xFF, 0, 0, 0, 0, 0, 0}), 0xD2D2D2D2, 0,
         0xB4B4B4B4, 0x1E1E1E1E},
        {"BC4", 139, Bytes({0x32, 0x64, 0, 2, 0, 0, 0x20, 0xE0}), 0xFF000032, 0xFF000064, 0xFF00003C,
         0xFF0000FF},
        {"BC5", 141, Bytes({0x32, 0x64, 0, 2, 0, 0, 0x20, 0xE0, 0xD2, 0, 0, 2, 0, 0, 0x20, 0xE0}), 0xFF00D232,
         0xFF000064, 0xFF00B43C, 0xFF001EFF},
        {"ETC, left and right", 147, Bytes({0x81, 0x81, 0x81, 0x20, 0x80, 8, 0x90, 0}), 0xFF8D8D8D,
         0xFF191919, 0xFF838383, 0xFF090909},
        {"ETC, upper and lower", 147, Bytes({0x87, 0x87, 0x87, 0x23, 0x80, 8, 0x90, 0}), 0xFF898989,
         0xFF959595, 0xFF797979, 0xFF737373},
        {"ETC, T", 147, Bytes({0xF9, 0x23, 0x45, 0x6B, 0x80, 8, 0x90, 0}), 0xFF3322DD, 0xFF867564, 0xFF665544,
         0xFF463524},
        {"ETC, H", 147, Bytes({0x21, 0x0D, 0xC3, 0x1E, 0x80, 8, 0x90, 0}), 0xFFD2395B, 0xFFA40B2D, 0xFF4A7D9F,
         0xFF1C4F71},
        {"ETC, slope", 148, Bytes({0, 0, 4, 0x7F, 0, 0, 0x1F, 0xC0}), 0xFF000000, 0xFF0000BF, 0xFF00BF00,
         0xFF00BFBF},
        {"ETC, transparent", 149, Bytes({0x87, 0x87, 0x87, 0x21, 0x80, 8, 0x90, 0}), 0xFF848484, 0xFF959595,
         0, 0xFF737373},
        {"ETC and EAC", 151, Bytes({0x64, 0x20, 0, 0x40, 0, 0, 6, 7, 0xFF, 0xFF, 0xFF, 0, 0, 0, 0, 0}),
         0x5E5E5E5E, 0x46464646, 0x68686868, 0x80808080},
        {"EAC", 153, Bytes({0x64, 0x20, 0, 0x40, 0, 0, 6, 7}), 0xFF00005E, 0xFF000046, 0xFF000068,
         0xFF000080},
        {"EAC, two channels", 155, Bytes({0x64, 0x20, 0, 0x40, 0, 0, 6, 7, 0x64, 0, 0, 0x40, 0, 0, 6, 7}),
         0xFF00645E, 0xFF006246, 0xFF006468, 0xFF006680},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        const engine::Bitmap picture = DecodeKtx2(Ktx2File(test.format, 4, 4, test.block), "a");
        const std::uint32_t corners[] = {picture.row(0)[0], picture.row(0)[3], picture.row(3)[0],
                                         picture.row(3)[3]};
        EXPECT_THAT(corners, ElementsAre(test.upperLeft, test.upperRight, test.lowerLeft, test.lowerRight));
    }
    // The second block reaches beyond the edge.
    const std::string red = Bytes({0, 0xF8, 0, 0, 0, 0, 0, 0}), blue = Bytes({0x1F, 0, 0, 0, 0, 0, 0, 0});
    // Five pixels need two blocks of 8 bytes; of the second one just the first column may reach
    // the picture.
    EXPECT_THAT(DecodeKtx2(Ktx2File(131, 5, 1, red + blue), "a").pixels,
                ElementsAre(0xFF0000FF, 0xFF0000FF, 0xFF0000FF, 0xFF0000FF, 0xFFFF0000));
}

TEST(Ktx2, SaysWhyAFileCannotBeRead) {
    // Sizes are chosen to miss narrowly or by far: 3 x 1 pixels need 12 bytes and get 5, a 5 x 4
    // picture needs two blocks and gets one, and the last file is cut one byte behind its 104-byte
    // header although it announces 8.
    const struct {
        std::string file;
        const char* code;
    } cases[] = {
        {"PNG", "UnknownFileFormat"},
        {Ktx2File(140, 4, 4, "8 bytes."), "UnsupportedFormat"},  // signed
        {Ktx2File(0, 4, 4, "16 bytes of it.."), "UnsupportedFormat (UASTC)"},
        {Ktx2File(0, 4, 4, "8 bytes.", 1), "UnsupportedFormat (ETC1S/BasisLZ)"},
        {Ktx2File(37, 1u << 20, 1, "abcd"), "InvalidSize"},
        {Ktx2File(37, 3, 1, "short"), "FileDataError"},
        {Ktx2File(131, 5, 4, "8 bytes."), "FileDataError"},
        {Ktx2File(23, 1, 1, "not packed", 2), "FileDataError"},
        {Ktx2File(37, 2, 1, "12345678").substr(0, 105), "FileDataError"},
    };
    for (const auto& test : cases) {
        // The kind of the exception stands before this text and is left open. The end is compared
        // exactly, so a plain "UnsupportedFormat" doesn't match one with a name in brackets behind
        // it.
        EXPECT_THAT(ErrorOf([&] { DecodeKtx2(test.file, "pic"); }),
                    EndsWith(std::string("Unable to load texture pic ") + test.code));
    }
}

}  // namespace
}  // namespace Kestrova::Assets
