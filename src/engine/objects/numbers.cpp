#include "engine/objects/numbers.h"

#include <cerrno>
#include <clocale>
#include <cmath>
#include <cstdlib>
#include <string>

namespace engine {

// The phone's library has no std::from_chars for fractions.
template <class T, class Reader> static bool ReadFraction(std::string_view text, T& number, Reader read) {
    // strtod also accepts leading blanks, a plus and hexadecimal numbers; these are refused.
    if (text.empty() || text[0] <= ' ' || text[0] == '+' || text.find_first_of("xX") != text.npos)
        return false;
    static const locale_t PLAIN = newlocale(LC_ALL_MASK, "C", nullptr);
    const std::string ended(text);
    char* end = nullptr;
    errno = 0;
    const T value = read(ended.c_str(), &end, PLAIN);
    if (end != ended.c_str() + ended.size()) return false;
    number = value;
    return errno != ERANGE || std::isfinite(value);
}

bool ReadNumber(std::string_view text, double& number) { return ReadFraction(text, number, strtod_l); }
bool ReadNumber(std::string_view text, float& number) { return ReadFraction(text, number, strtof_l); }

} // namespace engine
