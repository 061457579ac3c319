#include "localization/hindi_processor.h"

#include "core/texts/text.h"

#include <algorithm>
#include <iterator>

namespace Plumo::Localization::Processors {

namespace {

struct Pair {
    std::u32string_view Unicode, Keys;
};

// Letters with a dot below, as letter and dot; only rra is one character.
constexpr Pair NUKTA[] = {{U"\u0958", U"\u0915\u093C"}, {U"\u0959", U"\u0916\u093C"},
                          {U"\u095A", U"\u0917\u093C"}, {U"\u095B", U"\u091C\u093C"},
                          {U"\u095C", U"\u0921\u093C"}, {U"\u095D", U"\u0922\u093C"},
                          {U"\u0929", U"\u0928\u093C"}, {U"\u0930\u093C", U"\u0931"},
                          {U"\u095E", U"\u092B\u093C"}, {U"\u095F", U"\u092F\u093C"}};

// The keys for each sequence. The rows are applied one after the other to the whole text, so longer sequences come before
// their parts. U+093C is the nukta (the dot below), U+094D the virama (for half letters).
constexpr Pair LAYOUT[] = {
    // marks and digits
    {U"‘", U"^"},
    {U"’", U"*"},
    {U"“", U"Þ"},
    {U"”", U"ß"},
    {U"(", U"¼"},
    {U")", U"½"},
    {U"{", U"¿"},
    {U"}", U"À"},
    {U"=", U"¾"},
    {U"।", U"A"},
    {U"?", U"\\"},
    {U"-", U"&"},
    {U"µ", U"&"},
    {U"॰", U"Œ"},
    {U",", U"]"},
    {U".", U"-"},
    {U"\u094D ", U"~ "},
    {U"०", U"å"},
    {U"१", U"ƒ"},
    {U"२", U"„"},
    {U"३", U"…"},
    {U"४", U"†"},
    {U"५", U"‡"},
    {U"६", U"ˆ"},
    {U"७", U"‰"},
    {U"८", U"Š"},
    {U"९", U"‹"},
    {U"x", U"Û"},
    // letters with a dot below
    {U"फ\u093C\u094D", U"¶"},
    {U"क\u093C", U"d"},
    {U"ख\u093C", U"[k"},
    {U"ग\u093C", U"x"},
    {U"ज\u093C\u094D", U"T"},
    {U"ज\u093C", U"t"},
    {U"ड\u093C", U"M+"},
    {U"ढ\u093C", U"<+"},
    {U"फ\u093C", U"Q"},
    {U"य\u093C", U";"},
    {U"\u0931", U"j"},
    {U"\u0929", U"u"},
    // clusters with a shape of their own
    {U"त्त्", U"Ù"},
    {U"त्त", U"Ùk"},
    {U"क्त", U"Dr"},
    {U"दृ", U"–"},
    {U"कृ", U"—"},
    {U"ह्न", U"à"},
    {U"ह्य", U"á"},
    {U"हृ", U"â"},
    {U"ह्म", U"ã"},
    {U"ह्र", U"ºz"},
    {U"ह्", U"º"},
    {U"द्द", U"í"},
    {U"क्ष्", U"{"},
    {U"क्ष", U"{k"},
    {U"त्र्", U"«"},
    {U"त्र", U"="},
    {U"ज्ञ", U"K"},
    {U"छ्य", U"Nî"},
    {U"ट्य", U"Vî"},
    {U"ठ्य", U"Bî"},
    {U"ड्य", U"Mî"},
    {U"ढ्य", U"<î"},
    {U"द्य", U"|"},
    {U"द्व", U"}"},
    {U"श्र", U"J"},
    {U"ट्र", U"Vª"},
    {U"ड्र", U"Mª"},
    {U"ढ्र", U"<ª"},
    {U"छ्र", U"Nª"},
    {U"क्र", U"Ø"},
    {U"फ्र", U"Ý"},
    {U"द्र", U"æ"},
    {U"प्र", U"ç"},
    {U"ग्र", U"xz"},
    {U"रु", U"#"},
    {U"रू", U":"},
    {U"\u094Dर", U"z"},
    // vowels that stand alone
    {U"ओ", U"vks"},
    {U"औ", U"vkS"},
    {U"आ", U"vk"},
    {U"अ", U"v"},
    {U"ई", U"bZ"},
    {U"इ", U"b"},
    {U"उ", U"m"},
    {U"ऊ", U"Å"},
    {U"ऐ", U",s"},
    {U"ए", U","},
    {U"ऋ", U"_"},
    // consonants
    {U"क्क", U"ô"},
    {U"क्", U"D"},
    {U"क", U"d"},
    {U"ख्", U"["},
    {U"ख", U"[k"},
    {U"ग्", U"X"},
    {U"ग", U"x"},
    {U"घ्", U"?"},
    {U"घ", U"?k"},
    {U"ङ", U"³"},
    {U"चौ", U"pkS"},
    {U"च्", U"P"},
    {U"च", U"p"},
    {U"छ", U"N"},
    {U"ज्", U"T"},
    {U"ज", U"t"},
    {U"झ्", U"÷"},
    {U"झ", U">"},
    {U"ञ", U"¥"},
    {U"ट्ट", U"ê"},
    {U"ट्ठ", U"ë"},
    {U"ट", U"V"},
    {U"ठ", U"B"},
    {U"ड्ड", U"ì"},
    {U"ड्ढ", U"ï"},
    {U"ड", U"M"},
    {U"ढ", U"<"},
    {U"ण्", U"."},
    {U"ण", U".k"},
    {U"त्", U"R"},
    {U"त", U"r"},
    {U"थ्", U"F"},
    {U"थ", U"Fk"},
    {U"द्ध", U")"},
    {U"द", U"n"},
    {U"ध्", U"/"},
    {U"ध", U"/k"},
    {U"न्", U"U"},
    {U"न", U"u"},
    {U"प्", U"I"},
    {U"प", U"i"},
    {U"फ्", U"¶"},
    {U"फ", U"Q"},
    {U"ब्", U"C"},
    {U"ब", U"c"},
    {U"भ्", U"H"},
    {U"भ", U"Hk"},
    {U"म्", U"E"},
    {U"म", U"e"},
    {U"य्", U"¸"},
    {U"य", U";"},
    {U"र", U"j"},
    {U"ल्", U"Y"},
    {U"ल", U"y"},
    {U"ळ", U"G"},
    {U"व्", U"O"},
    {U"व", U"o"},
    {U"श्", U"'"},
    {U"श", U"'k"},
    {U"ष्", U"\""},
    {U"ष", U"\"k"},
    {U"स्", U"L"},
    {U"स", U"l"},
    {U"ह", U"g"},
    // vowel signs and other marks
    {U"ऑ", U"v‚"},
    {U"\u0949", U"‚"},
    {U"\u094B", U"ks"},
    {U"\u094C", U"kS"},
    {U"\u093E", U"k"},
    {U"\u0940", U"h"},
    {U"\u0941", U"q"},
    {U"\u0942", U"w"},
    {U"\u0943", U"`"},
    {U"\u0947", U"s"},
    {U"\u0948", U"S"},
    {U"\u0902", U"a"},
    {U"\u0901", U"¡"},
    {U"\u0903", U"%"},
    {U"\u0945", U"W"},
    {U"ऽ", U"·"},
    {U"\u094D ", U"~ "},
    {U"\u094D", U"~"}};
static_assert(std::size(LAYOUT) == 170);

constexpr char32_t VIRAMA = 0x094D, RA = 0x0930, SHORT_I = 0x093F;
constexpr char32_t SHORT_I_KEY = U'f' + HindiProcessor::OFFSET, REPH_KEY = U'Z' + HindiProcessor::OFFSET;
constexpr std::u32string_view SYLLABLE_MARKS =
    U"\u093E\u093F\u0940\u0941\u0942\u0943\u0947\u0948\u094B\u094C\u0902:"
    U"\u0901\u0945";

std::u32string Decode(std::string_view text) {
    std::u32string result;
    for (size_t at = 0; at < text.size();) result += char32_t(ReadCodePoint(text, at));
    return result;
}

std::string Encode(std::u32string_view text) {
    std::string result;
    for (const char32_t code : text) AppendCodePoint(result, code);
    return result;
}

std::u32string Shift(std::u32string_view keys) {
    std::u32string result(keys);
    for (char32_t& key : result) key += HindiProcessor::OFFSET;
    return result;
}

void Replace(std::u32string& text, std::u32string_view from, std::u32string_view to) {
    for (size_t at = 0; (at = text.find(from, at)) != text.npos; at += to.size())
        text.replace(at, from.size(), to);
}

// The braces of placeholders such as {0} are keys of the layout, too. Meanwhile they are control characters that no
// text has.
void Protect(std::u32string& text) {
    for (char32_t& code : text) code = code == U'{' ? 0 : code == U'}' ? 7 : code;
}
void Restore(std::u32string& text) {
    for (char32_t& code : text) code = code == 0 ? U'{' : code == 7 ? U'}' : code;
}

// Straight quotation marks become opening and closing ones in turn.
void ReplaceQuotationMarks(std::u32string& text, char32_t mark, char32_t opening, char32_t closing) {
    bool isOpen = false;
    for (char32_t& code : text)
        if (code == mark) code = ((isOpen = !isOpen) ? opening : closing) + HindiProcessor::OFFSET;
}

// Moves the sign of the short i in front of its whole cluster of consonants.
void MoveShortI(std::u32string& text) {
    for (size_t at = 1; (at = text.find(SHORT_I, at)) != text.npos; ++at) {
        size_t begin = at - 1;
        while (begin >= 2 && text[begin - 1] == VIRAMA) begin -= 2;
        text.erase(at, 1);
        text.insert(begin, 1, SHORT_I_KEY);
    }
}

// An r that begins a cluster is written behind the syllable.
void MoveReph(std::u32string& text) {
    const std::u32string reph{RA, VIRAMA};
    for (size_t at = 1; (at = text.find(reph, at)) != text.npos; ++at) {
        size_t end = at + reph.size();
        if (end >= text.size() || text[end] == U' ') continue; // nothing follows it
        end = text.find_first_not_of(SYLLABLE_MARKS, end + 1);
        text.insert(std::min(end, text.size()), 1, REPH_KEY);
        text.erase(at, reph.size());
    }
}

} // namespace

bool HindiProcessor::IsSupported(const Locales::Locale& locale) const {
    return locale.GetLanguage().Alpha2 == Locales::Language::eAlpha2::HI;
}

std::string HindiProcessor::Process(std::string value) const {
    std::u32string text = Decode(value);
    Protect(text);
    ReplaceQuotationMarks(text, U'\'', U'^', U'*');
    ReplaceQuotationMarks(text, U'"', U'Þ', U'ß');
    for (const Pair& pair : NUKTA) Replace(text, pair.Unicode, pair.Keys);
    MoveShortI(text);
    MoveReph(text);
    for (const Pair& pair : LAYOUT) Replace(text, pair.Unicode, Shift(pair.Keys));
    Restore(text);
    return Encode(text);
}

std::string HindiProcessor::Revert(const std::string& value) const {
    std::u32string text = Decode(value);
    Protect(text);
    for (const char32_t mark : {U'^', U'*'}) Replace(text, Shift({&mark, 1}), U"'");
    for (const char32_t mark : {U'Þ', U'ß'}) Replace(text, Shift({&mark, 1}), U"\"");
    // Long sequences of keys first; of rows with the same keys, the plain letter comes last.
    for (size_t length = 3; length > 0; --length)
        for (const Pair& pair : LAYOUT) {
            const auto isSame = [&](const Pair& other) { return other.Keys == pair.Keys; };
            if (pair.Keys.size() == length && std::none_of(&pair + 1, std::end(LAYOUT), isSame))
                Replace(text, Shift(pair.Keys), pair.Unicode);
        }
    Replace(text, U"  ", U"");
    Restore(text);
    return Encode(text);
}

} // namespace Plumo::Localization::Processors
