// subset FONT OUT: writes a subset of the font with the characters whose code points are on standard input.
#include <hb-subset.h>

#include <cstdio>
#include <fstream>
#include <iostream>
#include <memory>

int main(int, char** arguments) {
    const std::unique_ptr<hb_blob_t, decltype(&hb_blob_destroy)> file(hb_blob_create_from_file(arguments[1]),
                                                                      hb_blob_destroy);
    // Index 0 takes the first face, which matters when the file is a font collection.
    const std::unique_ptr<hb_face_t, decltype(&hb_face_destroy)> face(hb_face_create(file.get(), 0),
                                                                      hb_face_destroy);
    const std::unique_ptr<hb_subset_input_t, decltype(&hb_subset_input_destroy)> wanted(
        hb_subset_input_create_or_fail(), hb_subset_input_destroy);
    // Reads decimal numbers until the input ends or a token isn't one: "65 66 x 67" keeps 65 and
    // 66. Duplicates have no effect, since the code points go into a set.
    for (hb_codepoint_t character; std::cin >> character;)
        hb_set_add(hb_subset_input_unicode_set(wanted.get()), character);
    // The result is null on failure, and unique_ptr doesn't call its deleter for null.
    const std::unique_ptr<hb_face_t, decltype(&hb_face_destroy)> cut(
        hb_subset_or_fail(face.get(), wanted.get()), hb_face_destroy);
    if (!cut) {
        std::cerr << arguments[1] << ": no subset can be created\n";
        return 1;
    }
    const std::unique_ptr<hb_blob_t, decltype(&hb_blob_destroy)> made(hb_face_reference_blob(cut.get()),
                                                                      hb_blob_destroy);
    unsigned length = 0;
    const char* data = hb_blob_get_data(made.get(), &length);
    std::ofstream out(arguments[2], std::ios::binary);
    out.write(data, length);
    // Closing flushes the buffer, so a write that fails this late still reaches the exit code.
    out.close();
    return out ? 0 : 1;
}
