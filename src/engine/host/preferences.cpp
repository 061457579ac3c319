// The file has one line for each value: type, key and value, separated by tabs, sorted by key:
//
//     int	LaunchCount	3
//
// A line break, tab or backslash inside a text is written as \n, \t or \\. A last line without a line break was cut off
// and does not count.
#include "engine/host/preferences.h"

#include "engine/host/files.h"
#include "engine/objects/log.h"
#include "engine/objects/numbers.h"
#include "engine/objects/runtime.h"

#include <charconv>
#include <map>
#include <optional>
#include <variant>

namespace engine {

namespace {

constexpr std::string_view FILE_NAME = "preferences", BACKUP_NAME = "preferences.backup";
// In the order of Item's alternatives: Serialize takes the word by item.index(), so a text, index
// 2, is written as "text". A new kind must be added at the same place in both.
constexpr std::string_view KINDS[] = {"int", "float", "text"};
using Item = std::variant<int32_t, float, std::string>;

// The flags differ after a refused write: IsChanged is false, so the end of the frame doesn't try
// again, but IsSaved stays false, so an explicit Save or BackUp does. A store just read without
// damage counts as saved but not as backed up.
struct Store {
    std::map<std::string, Item, std::less<>> Items;
    bool IsChanged = false; // since the last attempt to save
    bool IsSaved = true;
    bool IsBackedUp = false;
};
std::optional<Store> s_Store; // loaded on first use

// Keeps tabs and line breaks free for the file's structure. The backslash is doubled so that
// Unescaped can tell a written \n from a backslash followed by n.
std::string Escaped(std::string_view text) {
    std::string escaped;
    escaped.reserve(text.size());
    for (const char c : text) {
        if (c == '\n')
            escaped += "\\n";
        else if (c == '\t')
            escaped += "\\t";
        else if (c == '\\')
            escaped += "\\\\";
        else
            escaped += c;
    }
    return escaped;
}

std::string Unescaped(std::string_view text) {
    std::string plain;
    plain.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '\\' || i + 1 == text.size()) {
            plain += text[i];
            continue;
        }
        const char c = text[++i];
        // Any other character stands for itself, which turns a doubled backslash into one. Since i
        // has moved past it, that second backslash can't start another pair.
        plain += c == 'n' ? '\n' : c == 't' ? '\t' : c;
    }
    return plain;
}

// For "int", tab, "LaunchCount", tab, "3", the tabs are at 3 and 15, so the key is the 11
// characters from 4 and the value starts at 16. When the result is false, the store is as it was.
bool ReadLine(std::string_view line, Store& store) {
    const size_t first = line.find('\t');
    const size_t second = first == line.npos ? first : line.find('\t', first + 1);
    if (second == line.npos) return false;
    const std::string_view kind = line.substr(0, first), value = line.substr(second + 1);
    Item item;
    if (kind == KINDS[0]) {
        // emplace makes the item an int before the number is read into it; a failed read drops the
        // item. "3x" fails, since ReadNumber wants the whole text.
        if (!ReadNumber(value, item.emplace<int32_t>())) return false;
    } else if (kind == KINDS[1]) {
        if (!ReadNumber(value, item.emplace<float>())) return false;
    } else if (kind == KINDS[2]) {
        item = Unescaped(value);
    } else {
        return false;
    }
    // When a key occurs twice, the later line wins.
    store.Items.insert_or_assign(Unescaped(line.substr(first + 1, second - first - 1)), std::move(item));
    return true;
}

void MarkChanged(Store& store) {
    store.IsChanged = true;
    store.IsSaved = store.IsBackedUp = false;
}

// False when the file is missing, empty or damaged.
bool Read(std::string_view file, Store& store) {
    const std::optional<std::string> text = Files::Read(file);
    if (!text) {
        if (Files::Exists(file)) Log::Error("the " + std::string(file) + " can't be read");
        return false;
    }
    int damaged = 0;
    for (std::string_view rest = *text; !rest.empty();) {
        const size_t end = rest.find('\n');
        if (end == rest.npos || !ReadLine(rest.substr(0, end), store)) ++damaged;
        rest.remove_prefix(end == rest.npos ? rest.size() : end + 1);
    }
    if (damaged > 0)
        Log::Error("the " + std::string(file) + " are damaged: " + std::to_string(damaged) +
                   " lines can't be read, " + std::to_string(store.Items.size()) + " values are kept");
    return damaged == 0 && !text->empty();
}

Store& LoadedStore() {
    if (s_Store) return *s_Store;
    s_Store.emplace();
    // After a loss of power, a file that was just written may be empty or cut off. The missing values come from the backup.
    if (Store copy; !Read(FILE_NAME, *s_Store) && Files::Exists(BACKUP_NAME)) {
        // Read into a store of its own, since merge takes over only keys that are not there yet:
        // what the main file still has wins over the backup.
        Read(BACKUP_NAME, copy);
        s_Store->Items.merge(copy.Items);
        MarkChanged(*s_Store);
    }
    // A file without readable values isn't backed up: it may be anything, of any size.
    if (s_Store->Items.empty()) s_Store->IsBackedUp = true;
    return *s_Store;
}

// The map gives the order by key. to_chars ignores the locale and writes a float in the shortest
// form that reads back as the same value.
std::string Serialize(const Store& store) {
    std::string text;
    for (const auto& [key, item] : store.Items) {
        text += KINDS[item.index()];
        text += '\t' + Escaped(key) + '\t';
        char digits[32];
        if (const int32_t* whole = std::get_if<int32_t>(&item))
            text.append(digits, std::to_chars(digits, std::end(digits), *whole).ptr);
        else if (const float* number = std::get_if<float>(&item))
            text.append(digits, std::to_chars(digits, std::end(digits), *number).ptr);
        else
            text += Escaped(std::get<std::string>(item));
        text += '\n';
    }
    return text;
}

// Points into the map, so the getters copy the value before anything can change it. Null when the
// key is missing or its value is of another type.
template <class T> const T* Stored(std::string_view key) {
    const Store& store = LoadedStore();
    const auto found = store.Items.find(key);
    return found == store.Items.end() ? nullptr : std::get_if<T>(&found->second);
}

// Setting an equal value causes no write. The kind is compared too: a float 1 replaces an int 1.
template <class T> void Set(std::string_view key, T value) {
    Store& store = LoadedStore();
    const auto found = store.Items.find(key);
    if (found == store.Items.end())
        store.Items.emplace(key, std::move(value));
    else if (found->second == Item(value))
        return;
    else
        found->second = std::move(value);
    MarkChanged(store);
}

void SaveChanged() {
    if (s_Store && s_Store->IsChanged) Preferences::Save();
}
void Close() {
    Preferences::BackUp();
    s_Store.reset();
}

} // namespace

int32_t Preferences::GetInt(std::string_view key, int32_t defaultValue) {
    const int32_t* found = Stored<int32_t>(key);
    return found ? *found : defaultValue;
}
float Preferences::GetFloat(std::string_view key, float defaultValue) {
    const float* found = Stored<float>(key);
    return found ? *found : defaultValue;
}
std::string Preferences::GetText(std::string_view key, std::string_view defaultValue) {
    const std::string* found = Stored<std::string>(key);
    return found ? *found : std::string(defaultValue);
}

void Preferences::SetInt(std::string_view key, int32_t value) { Set(key, value); }
void Preferences::SetFloat(std::string_view key, float value) { Set(key, value); }
void Preferences::SetText(std::string_view key, std::string_view value) { Set(key, std::string(value)); }

bool Preferences::Has(std::string_view key) { return LoadedStore().Items.contains(key); }

Value Preferences::Find(std::string_view key) {
    const Store& store = LoadedStore();
    const auto found = store.Items.find(key);
    if (found == store.Items.end()) return {};
    return std::visit([](const auto& value) { return Value(value); }, found->second);
}

void Preferences::Delete(std::string_view key) {
    Store& store = LoadedStore();
    const auto found = store.Items.find(key);
    if (found == store.Items.end()) return;
    store.Items.erase(found);
    MarkChanged(store);
}

void Preferences::DeleteAll() {
    Store& store = LoadedStore();
    store.Items.clear();
    MarkChanged(store);
    // Otherwise the deleted values would return from the backup once the main file is missing or
    // damaged.
    Files::Delete(BACKUP_NAME);
}

bool Preferences::Save() {
    if (!s_Store || s_Store->IsSaved) return true;
    s_Store->IsChanged = false;
    s_Store->IsSaved = Files::Write(FILE_NAME, Serialize(*s_Store));
    return s_Store->IsSaved;
}

bool Preferences::BackUp() {
    if (!s_Store || s_Store->IsBackedUp) return true;
    // Save comes first, so that the copy holds the current values; if it fails, the old backup
    // stays. The result is kept in IsBackedUp, so a failure is tried again at the next call.
    return s_Store->IsBackedUp = Save() && (!Files::Exists(FILE_NAME) || Files::Copy(FILE_NAME, BACKUP_NAME));
}

FRAME_HOOK(END, SaveChanged)
RESET_HOOK(Close)

} // namespace engine
